/*
 * Maps each kind of record to the program that shows it and to the controls of its form that take
 * the key. GetLinkAction leads from a program to an action, GetKorLink from an action and its
 * values to a finished link, and ShowActionLookup lets a user pick the row whose columns become
 * those values. They share two constant tables: targets, which is indexed by the action and so
 * must keep step with the enum, and lookups, which is searched. MayReadDocuments goes from a
 * document's kind through targets to the program whose date lock it checks.
 */
#include "module/ui/links/link_actions.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "module/ui/controls/table_picker.h"
#include <QJsonArray>

namespace {
// What a link opens and which controls the key goes into. The values come only in GetKorLink, so
// the rows are constant and their order can be checked while compiling.
struct TLinkTarget {
    // Equals the row's own index in targets; InOrder compares the two.
    TKorLinkAction action;
    // -1 in both stands for no program, as in the rows of ActNone and ActFiktif.
    int module, program;
    const char* controls;   // "NAME=2" takes the second value, by itself its own place counts; ":Date" is the
                            // property that takes it; "?" leaves the control out when there is no value
    bool ofProgram = true;  // GetLinkAction answers it for this program
};
// Indexed by action without a search, so a new action needs its row at the same place here as in
// the enum. Several actions may open one program: 4/70 belongs to ActLocalDepo and ActDepoKodu,
// and since ActLocalDepo has ofProgram false, GetLinkAction(4, 70) answers ActDepoKodu. For such a
// pair, leave the flag true only on the row that should be the answer, because the search stops at
// the first one.
constexpr TLinkTarget targets[] = {
    {ActNone, -1, -1, ""},
    {ActStsabit, 4, 16, "STOK_KODUDB"},
    {ActSthar, 4, 18, "STOK_KODU"},
    {ActLocalDepo, 4, 70, "DEPO", false},
    {ActCasabit, 5, 2, "CARI_KOD"},
    {ActCahar, 5, 9, "CARI_KOD"},
    {ActSatFat, 1, 1, "NUMARA CARIKOD"},
    {ActAlisFat, 1, 2, "NUMARA CARIKOD"},
    {ActSatIrs, 1, 3, "NUMARA CARIKOD"},
    {ActAlisIrs, 1, 4, "NUMARA CARIKOD"},
    {ActSSip, 1, 8, "NUMARA CARIKOD"},
    {ActMSip, 1, 7, "NUMARA CARIKOD"},
    {ActRecete, 16, 1, "MAMUL_KODU"},
    {ActUretSonFis, 16, 2, "FISNO"},
    {ActIsEmriUstIEKapali, 16, 12, "ISEMRINO"},
    {ActIsEmriUstIEAcik, 16, 12, "ISEMRINO", false},
    {ActUretOpKodu, 16, 51, "OPKODU"},
    {ActUretIstKodu, 16, 48, "ISTKODU"},
    {ActUretPlanRevNo, 16, 35, "REVNO"},
    {ActUrunGrubu, 16, 57, "GRUPKODU"},
    {ActMuplan, 12, 2, "HESAP_KODU"},
    {ActProje, 12, 234, "PROJE_KODU"},
    {ActReferans, 12, 6, "grup_kod"},
    {ActDepoKodu, 4, 70, "DEPO"},
    {ActPlasiyer, 5, 6, "grup_kod"},
    {ActStokKod1, 4, 24, "grup_kod"},
    {ActStokKod2, 4, 26, "grup_kod"},
    {ActStokKod3, 4, 328, "grup_kod"},
    {ActStokKod4, 4, 329, "grup_kod"},
    {ActStokKod5, 4, 330, "grup_kod"},
    {ActYapilandirma, 4, 341, "YAPKOD"},
    {ActStokGrupKod, 4, 22, "grup_kod"},
    {ActCariKod1, 5, 4, "grup_kod"},
    {ActCariKod2, 5, 5, "grup_kod"},
    {ActCariKod3, 5, 89, "grup_kod"},
    {ActCariGrupKod, 5, 3, "grup_kod"},
    {ActDAT, 1, 11, "NUMARA CARIKOD"},
    {ActAmbarCikis, 1, 75, "NUMARA CARIKOD"},
    {ActAmbarGiris, 1, 12, "NUMARA CARIKOD"},
    {ActGenelDekont, 11, 2, "SERI_NO SIRA_NO"},
    {ActMustahsil, 21, 1, "FISNO CARI_KOD"},
    {ActAsorti, 4, 346, "ASORTIKOD"},
    {ActMuhDetayKod, 4, 20, "MUH_DETAYKODU"},
    {ActFiyatGrup, 4, 319, "FIYATGRUBU"},
    {ActMuhasebeGrupKod, 12, 3, "grup_kod"},
    {ActYevmiyeFis, 12, 4, "yilkodu aykodu MAS_FISNO"},
    {ActMasrafMer, 1, 18, "MKod"},
    {ActNakliye, 1, 64, "NAKLIYENO"},
    {ActNakliyeArac, 1, 66, "ARACKODU"},
    {ActDovizIsim, 18, 1, "SIRA"},
    {ActIlce, 22, 26, "dbneIlce"},
    {ActIl, 22, 8, "SehirKodu"},
    {ActSMMDekont, 11, 14, "SERI_NO SIRA_NO"},
    {ActMsenDevir, 7, 2, "sc_no"},
    {ActMcekDevir, 9, 2, "sc_no"},
    {ActBsenDevir, 8, 2, "sc_no"},
    {ActBcekDevir, 10, 2, "sc_no"},
    {ActBankaMusHavaleEft, 37, 13, "RGTip KorHesKodu ReferansNo"},
    {ActKasaKayit, 6, 2, "tarih_maskedit IO TIP ZAMAN"},
    {ActAlIrsTopFat, 1, 6, "IrsNo__1 CarKod__1"},
    {ActTcmbBankaKay, 37, 5, "BANKAKODU"},
    {ActTcmbSubeKay, 37, 6, "BANKAKODU SUBEKODU"},
    {ActBaglantiKay, 5, 59, "BAGLANTI_KODU"},
    {ActCariAltKod, 5, 66, "CARI_KOD"},
    {ActGenelGiderCariHesapFatura, 11, 12, "SERI_NO SIRA_NO"},
    {ActSevkEmri, 1, 59, "dbNo"},
    {ActYuklemeEmri, 1, 60, "dbNo"},
    {ActBankaHesapKayitlari, 37, 9, "KorHesKodu"},
    {ActAlTemMektup, 5, 80, "MEKTUPNO"},
    {ActAlTalep, 40, 1, "NUMARA CARIKOD"},
    {ActAlTeklif, 40, 2, "NUMARA CARIKOD"},
    {ActSatTalep, 40, 3, "NUMARA CARIKOD"},
    {ActSatTeklif, 40, 4, "NUMARA CARIKOD"},
    {ActDinDepoHucre, 33, 1, "HUCREKODU"},
    {ActDinDepoGrup, 33, 3, "GRUPKODU"},
    {ActDinDepoHacim, 33, 2, "HACIMKODU"},
    {ActIhrDosya, 48, 2, "DOSYA_KODU"},
    {ActIthDosya, 48, 23, "DOSYA_KODU"},
    {ActGumrukKodu, 48, 15, "GUMRUKKODU"},
    {ActBnkSabit, 37, 7, "BANKAKODU"},
    {ActBnkSubeSabit, 37, 8, "BANKAKODU SUBEKODU"},
    {ActBnkHesHareket, 37, 10, "HESKODU"},
    {ActBnkTemTip, 37, 25, "TIPKODU"},
    {ActBnkGKSSabit, 37, 11, "GKSKODU"},
    {ActVBnkTemSabit, 37, 12, "TEMINATKODU"},
    {ActBnkHesArasHavaleEft, 37, 14, "RGTip KorHesKodu ReferansNo"},
    {ActBnkHesArasVirman, 37, 15, "RGTip KorHesKodu ReferansNo"},
    {ActFaizlemeKapatma, 37, 19, "HESKODU"},
    {ActTeminatMektubuKomisyon, 37, 20, "TEMINATKODU"},
    {ActVadeliHesapAma, 37, 17, "HESKODU"},
    {ActSpotKrediAma, 37, 18, "HESKODU"},
    {ActUzunOrtaVadeliKrediAma, 37, 48, "HESKODU"},
    {ActTaksitliKrediAma, 37, 49, "HESKODU"},
    {ActSeriKodu, 11, 1, "grup_kod"},
    {ActSıraNo, 11, 30, "Tarih=2 sirano=1"},
    {ActSozlesmeKodu, 11, 29, "SOZLESMEKODU"},
    {ActIsAkisYoluKodu, 38, 1, "YOLKODU"},
    {ActIsTipTanimlama, 13, 3, "grup_kod"},
    {ActHizliTahsilat, 6, 15, "CariKodu"},
    {ActKalKontKodu, 35, 38, "KKKOD"},
    {ActKalKontAriza, 35, 7, "ARIZAKODU"},
    {ActKalKontPersonel, 35, 25, "PERSONELKODU"},
    {ActKalKontDepartman, 35, 2, "DEPARTMANKODU"},
    {ActKalKontOlcum, 35, 4, "OLCUMKODU"},
    {ActUAKAriza, 34, 1, "ARIZAKODU"},
    {ActUAKAktivite, 34, 2, "AKTIVITEKODU"},
    {ActUAKPersonel, 34, 14, "PERSONELKODU"},
    {ActUAK, 34, 3, "UAKKODU"},
    {ActMrpMakine, 30, 12, "MAKINEKODU"},
    {ActIUCMakine, 30, 45, "MAKINEKODU"},
    {ActIUCMakineGrp, 30, 51, "grup_kod"},
    {ActIUCKaynak, 30, 48, "KAYNAKKODU"},
    {ActIUCKaynakGrp, 30, 52, "grup_kod"},
    {ActIUCOperasyon, 30, 47, "OPKODU"},
    {ActIUCOperasyonGrp, 30, 50, "grup_kod"},
    {ActIUCVardiyaPlani, 30, 49, "FrVardiyaPlanlama1.txtVardiyaPlanNo"},
    {ActIUCRota, 30, 46, "ROTAKODU"},
    {ActMamulAna, 28, 1, "ANAKOD"},
    {ActMamulGrup, 28, 2, "GRUPKOD"},
    {ActKasaTanimlama, 6, 1, "ks_kod"},
    {ActKalKontProsesGiris, 35, 40, "BELGENO"},
    {ActUakUsk, 34, 5, "emirno__1=1 emirno__2=1 ke_isemri_1=1 ke_isemri_2=1"},
    {ActKamyonSabit, 1, 66, "PLAKA", false},
    {ActIHRMasrafDekont, 48, 11, "SERI_NO SIRA_NO"},
    {ActITHMasrafDekont, 48, 32, "SERI_NO SIRA_NO"},
    {ActMasrafKod, 48, 10, "MASRAFKODU"},
    {ActMakBkmOtonomBakimEmri, 43, 26, "BELGENO"},
    {ActMakBkmBakimIslemKodu, 43, 9, "ISLEMKODU"},
    {ActLogRaporu, 27, 3,
        "TarihBas__1:Date TarihBit__1:Date cbDetayBas:Checked neModul__1 neProgram__1 txtKey1? txtKey2? txtKey3? "
        "txtKey4? txtKey5? txtKey6?"},
    {ActFireTanim, 16, 98, "FIREKODU"},
    {ActFIFORapor, 4, 168, "STOK_KODU"},
    {ActFiktif, -1, -1, "", false},
    {ActOzellikTanim, 4, 339, "OZELLIKKODU", false},
    {ActDinDepoHucreToplama, 33, 6, "=0"},
    {ActLogWSettings, 0, 29, ""},
    {ActCariRiskGirisi, 5, 82, "CARI_KOD"},
    {ActSUsk, 16, 15, "FISNO"},
    {ActTUsk, 16, 37, "FISNO"},
    {ActMamulParcalama, 16, 92, "FISNO"},
    {ActPersonelTanimlama, 30, 13, "PERSONELKODU"},
    {ActMakBkmTalimatSablonlari, 43, 1, "SABLONKODU"},
    {ActMakBkmBakimEmirleri, 43, 4, "BELGENO"},
    {ActMakBkmTalepKayitlari, 43, 22, "TALEPKODU"},
    {ActBankaSozlesmeTanimlari, 37, 42, "SOZLESMENO BASTAR"},
    {ActMcekAlindi, 9, 3, "SC_NO"},
    {ActMsenAlindi, 7, 3, "SC_NO"},
    {ActBelgeBazindaLogRaporu, 27, 99,
        "TarihBas__1:Date TarihBit__1:Date cbDetayBas:Checked neModul__1 neProgram__1 cbRaporTipi txtKey1? txtKey2? "
        "txtKey3? txtKey4? txtKey5? txtKey6?"},
    {ActIletisimIzinKayitlari, 22, 67, "IZINNO"},
    {ActKisiselVeriYonet, 22, 62, "CARI_KOD", false},
    {ActFiyatListeKod, 4, 354, "LISTEKODU"},
    {ActEfaturaStok, 4, 16, "StokKodu StokAdi OlcuBr1 Fiyat Kdv DovFiyat DovizTip DepoKodu", false},
    {ActStokBarkodKayitlari, 4, 28, "STOK_KODU"},
    {ActStokHarDok, 4, 158, "STOK_KODU"},
    {ActSerbestMalAmbRap, 4, 164, "STOK_KODU"},
    {ActCariBankaKayitlari, 5, 83, "CARI_KOD"},
    {ActCariİrtibat, 5, 63, "CARI_KOD"},
    {ActCariHarDok, 5, 15, "CARI_KOD"},
    {ActGenelBorcAlacak, 5, 18, "CARI_KOD"},
    {ActTarihAraliYas, 5, 22, "CARI_KOD"},
    {ActPoliceTanim, 5, 127, "POLICENO", false},
    {ActStokSayimGirisi, 4, 360, "BELGENO", false},
    {ActStokSayimIsleme, 4, 361, "BELGENO", false},
    {ActMasrafTip, 22, 73, "TIPKODU", false},
    {ActMasrafNeden, 22, 74, "NEDENKODU", false},
    {ActMasrafForm, 22, 75, "FORMNO", false},
    {ActDovizKur, 18, 2, "SIRA TARIH"},
    {ActPerfGosterge, 22, 94, "GOSTERGEKODU", false},
    {ActOzelHesapKap, 5, 14, "CariKod_Edit1"},
    {ActDemirBasDetayKod, 202, 1, "DETAYKODU", false},
    {ActReceteListesi, 16, 24, "MAMUL_KODU", false},
    {ActUSKReceteKarsilastirma, 16, 104, "BelgeTarih:Date BelgeTarih__2:Date Rapor_no Rapor_No__1", false},
    {ActDemirBasBilgiKarti, 201, 1, "DEMIRBASKODU", false},
    {ActDemirBasSatis, 201, 13, "DEMIRBASKODU", false},
    {ActHizliOdeme, 6, 17, "CariKodu"},
    {ActIsEmriReceteKarsilastirma, 16, 105, "BelgeTarih:Date BelgeTarih__2:Date EmirNo__1 EmirNo__2", false},
    {ActSiparisAcKapa, 1, 22, "SiparisNumarasi CariKod"},
    {ActSiparisOnayGeriAl, 1, 49, "SiparisNumarasi CariKod"},
    {actDenKay, 22, 100, "BELGENO", false},
    {ActSozlesmeTanim, 5, 134, "SOZLESMENO", false},
    {ActScriptLogRap, 22, 105, "SCRIPTNO"},
    {ActIsAkisTakip, 38, 3, ""},
    {ActOnlineTalep, 40, 34, "edtOnlineRequestNo"},
};
// Proves while compiling that targets[action] is the row of that action. With two rows swapped,
// links would still be built, but they would open the wrong program.
constexpr bool InOrder()
{
    // Stops at the first row whose action differs from its index, so a row that is left out,
    // doubled or swapped in the middle is caught here.
    for (size_t i = 0; i < std::size(targets); i++)
        if (targets[i].action != i)
            return false;
    // The loop can't notice rows missing at the end, so the length is compared too. ActOnlineTalep
    // stands for the last action: whoever appends one to the enum has to name the new one here.
    return std::size(targets) == ActOnlineTalep + 1;
}
static_assert(InOrder());
}

// --- links

TKorLinkAction TKorFormlinkFactory::GetLinkAction(int module, int program)
{
    // Two rows share 16/12 and the search below would find only ActIsEmriUstIEKapali, so the
    // setting decides before it. Both actions fill the same control, but lookups has a row only
    // for ActIsEmriUstIEAcik, so the setting also decides whether LookupOf finds a list.
    if (module == 16 && program == 12)  // work orders: the form depends on whether they have superior ones
        return GetCachedParamQuery(PRM_URETIM)->IsOn("USTISEMRIKULLANIMI") ? ActIsEmriUstIEAcik : ActIsEmriUstIEKapali;
    // No row has 37/59. Its records are opened in 37/9, the program of the action answered here.
    if (module == 37 && program == 59)
        return ActBankaHesapKayitlari;
    // The way back is not the same as the way there: 36 gives ActOnlineTalep, whose link opens 34,
    // while 34 itself gives ActNone. This has to come before the search, which would find the row
    // of ActOnlineTalep for 34.
    if (module == 40 && (program == 36 || program == 34))  // requests are listed in one program and shown in another
        return program == 36 ? ActOnlineTalep : ActNone;
    // Rows with ofProgram false are passed over. They can be reached only by naming their action,
    // so a program that has no other row, such as 5/127, ends as ActNone.
    const auto found = std::find_if(std::begin(targets), std::end(targets),
        [&](const TLinkTarget& t) { return t.ofProgram && t.module == module && t.program == program; });
    return found == std::end(targets) ? ActNone : found->action;
}

// Only the first character of the kind counts, and the mark matters for 8 and 9 alone: "8" with
// "X" gives ActAmbarCikis, "8" without it ActDAT. The kinds and the mark are the values that the
// conditions in lookups test as FTIRSIP and YEDEK, so a change to one side needs a look at the
// other. The blank given as the default matches no case and ends as ActNone.
TKorLinkAction DocumentLinkAction(const QString& kind, const QString& mark)
{
    const bool slip = mark.startsWith('X');  // depot transfers share their letters with warehouse slips
    switch (FirstCharOrDefault(kind, ' ').unicode()) {
    case '1': return ActSatFat;
    case '2': return ActAlisFat;
    case '3': return ActSatIrs;
    case '4': return ActAlisIrs;
    case '6': return ActMSip;
    case '7': return ActSSip;
    case '8': return slip ? ActAmbarCikis : ActDAT;
    case '9': return slip ? ActAmbarGiris : ActDAT;
    case 'C': return ActAlTalep;
    case 'D': return ActAlTeklif;
    case 'G': return ActSatTalep;
    case 'H': return ActSatTeklif;
    default: return ActNone;
    }
}

// Finds the program that shows such documents and returns what the date lock says about viewing
// them there. A kind that leads to no program gets a default Verdict, and the lock is not asked.
Verdict MayReadDocuments(const QString& kind, const QString& mark)
{
    // DocumentLinkAction has no case for these letters, so without this step they would end as
    // ActNone and skip the lock. "A" becomes "3", then ActSatIrs, and so the lock of 1/3 is asked.
    // Kinds that are not listed pass through unchanged.
    static const QHash<QString, QString> invoicedWaybills{{"A", "3"}, {"E", "3"}, {"Z", "3"}, {"B", "4"}, {"F", "4"}};
    const TLinkTarget& target = targets[DocumentLinkAction(invoicedWaybills.value(kind, kind), mark)];
    return target.action == ActNone ? Verdict() : CheckDateLockForDate({target.module, target.program}, poView);
}

// Builds the link from the row of the action, reading its control string word by word and giving
// each control its value. Missing values don't fail: ActSatFat with only "A1" gives NUMARA=A1 and
// an empty CARIKOD. ActNone gives a link to -1/-1 without controls.
TKorFormLink TKorFormlinkFactory::GetKorLink(
    TKorLinkAction action, const QStringList& values, std::function<void(TKorFormLink&)> beforeExecute)
{
    const TLinkTarget& target = targets[action];
    TKorFormLink link{.ModulNo = target.module, .ProgramNo = target.program};
    link.OnLinkBeforeExecute = std::move(beforeExecute);
    // Its control string is empty, so the loop further down adds nothing and each value becomes a
    // control without a name, in the order given.
    if (action == ActFiktif)
        for (const QString& value : values)
            link.Controls.push_back({QString(), value});
    // Counts from 1 and goes up for controls that are left out as well, so an empty txtKey2
    // doesn't shift txtKey3 to another value.
    qsizetype place = 0;
    for (QString control : QString::fromUtf8(target.controls).split(' ', Qt::SkipEmptyParts)) {
        place++;
        // The question mark has to go before the word is taken apart, or it would end up in the
        // name, the property or the number.
        const bool optional = control.endsWith('?');
        control.remove('?');
        // An explicit number replaces the place. With "Tarih=2 sirano=1" and the values "5",
        // "01.01.2024", Tarih takes the second and sirano the first. Several controls may name the
        // same number, as in ActUakUsk, where one value fills all four.
        const QString number = control.section('=', 1, 1);
        // value() gives an empty string for an index outside the list, so too few values are
        // harmless. "=0" asks for index -1 and therefore gets a nameless control with an empty
        // value.
        const QString value = values.value((number.isEmpty() ? place : number.toInt()) - 1);
        if (optional && value.isEmpty())
            continue;
        const QString name = control.section('=', 0, 0);
        // "TarihBas__1:Date" is split into the control TarihBas__1 and the property Date. Without
        // a colon the property stays empty.
        link.Controls.push_back({name.section(':', 0, 0), value, name.section(':', 1)});
    }
    // Controls[0] exists here because DEPO is not optional in the row of ActDepoKodu. ActLocalDepo
    // opens the same program but keeps its "0".
    if (action == ActDepoKodu && link.Controls[0].CtrlValue == "0")  // no depot
        link.Controls[0].CtrlValue.clear();
    return link;
}

// Takes module, program and control names as they come, without looking into targets. Text that is
// not a JSON object gives nothing, while an object without "Data" gives a link without controls.
// Names and values have to be JSON strings: toString() turns a number such as 5 into an empty
// string.
std::optional<TKorFormLink> TKorFormlinkFactory::GetKorCustomLink(int module, int program, const QString& json)
{
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8());
    if (!document.isObject())
        return {};
    TKorFormLink link{.ModulNo = module, .ProgramNo = program};
    for (const QJsonValue& control : document["Data"].toArray())
        link.Controls.push_back({control["CtrlName"].toString(), control["CtrlValue"].toString()});
    return link;
}

// --- lists of records

namespace {
// The place of a column decides which control it fills, so the key stands in front: FATIRS_NO goes
// to NUMARA and CARI_KODU to CARIKOD. The columns after them help the user to choose, and
// GetKorLink ignores them.
constexpr char document[] = "FATIRS_NO CARI_KODU CARI_ISIM TARIH ACIKLAMA",
               invoice[] = "FATIRS_NO CARI_KODU CARI_ISIM TARIH ACIKLAMA GIB_FATIRS_NO";
constexpr char slip[] = "FATIRS_NO CARI_KODU TARIH ACIKLAMA", product[] = "URETSON_FISNO URETSON_MAMUL URETSON_TARIH";
constexpr char worker[] = "SICILNO ISIM", machine[] = "MAKINE_KODU MAKINE_ADI", operation[] = "OPKODU OPISIM";
// Searched by action, so the order of the rows is free and an action may be absent. Where actions
// share a table, the condition keeps their records apart, as YEDEK does for ActDAT and
// ActAmbarCikis in FATUIRS. Rows marked distinct must have a single column, because
// ShowActionLookup fills in only the first one for them.
constexpr TLinkLookup lookups[] = {
    {ActSatFat, "FATREHBER", invoice, "FTIRSIP = '1'"},
    {ActAlisFat, "FATREHBER", invoice, "FTIRSIP = '2'"},
    {ActSatIrs, "IRSREHBER", document, "FTIRSIP IN ('3', 'A', 'E')"},
    {ActAlisIrs, "IRSREHBER", document, "FTIRSIP = '4'"},
    {ActMSip, "SIPREHBER", document, "FTIRSIP = '6'"},
    {ActSSip, "SIPREHBER", document, "FTIRSIP = '7'"},
    {ActDAT, "FATUIRS", slip, "FTIRSIP = '8' AND (YEDEK IS NULL OR YEDEK <> 'X')"},
    {ActAmbarCikis, "FATUIRS", slip, "FTIRSIP = '8' AND YEDEK = 'X'"},
    {ActAmbarGiris, "FATUIRS", slip, "FTIRSIP = '9' AND YEDEK = 'X'"},
    {ActAlTalep, "TEKLIFREH", document, "FTIRSIP = 'C'"},
    {ActAlTeklif, "TEKLIFREH", document, "FTIRSIP = 'D'"},
    {ActSatTalep, "TEKLIFREH", document, "FTIRSIP = 'G'"},
    {ActSatTeklif, "TEKLIFREH", document, "FTIRSIP = 'H'"},
    {ActYuklemeEmri, "SEVKTRA", "BELGENO", "TIP = 3 AND IRSFLAG = 0", true},
    {ActStsabit, "STSABIT", "STOK_KODU STOK_ADI"},
    {ActRecete, "STSABIT", "STOK_KODU STOK_ADI", "STOK_KODU In (Select MAMUL_KODU From STOKURM)"},
    {ActMuhDetayKod, "STMUHDETAY", "MUH_DETAYKOD SATIS_HESABI"},
    {ActCasabit, "CASABIT", "CARI_KOD CARI_ISIM"},
    {ActCariRiskGirisi, "CASABIT", "CARI_KOD CARI_ISIM"},
    {ActYevmiyeFis, "MUHMAS", "YIL_KODU AY_KODU MAS_FISNO MASACIK1"},
    {ActUretSonFis, "STOKURS", product},
    {ActSUsk, "STOKURS", product},
    {ActTUsk, "STOKURS", product},
    {ActMamulParcalama, "STOKURS", product},
    {ActIsEmriUstIEAcik, "ISEMRIEKR", "ISEMRINO STOK_KODU TARIH"},
    {ActUretPlanRevNo, "PLANLANAN_BILDEG", "REVNO", "", true},
    {ActUretIstKodu, "ISTASYON", "ISTKODU ISTISIM"},
    {ActUretOpKodu, "OPERATIONS_KATALOG", operation},
    {ActIUCOperasyon, "OPERATIONS_KATALOG", operation},
    {ActMustahsil, "MUSTAHSI", "FATIRS_NO CARI_KODU TARIH"},
    {ActMamulAna, "MALIANAG", "ANAKOD ANAISMI"},
    {ActMamulGrup, "MALIGRUP", "GRUPKOD ISIM"},
    {ActMrpMakine, "MRPMAKINE_FOR_KAPASITE", machine},
    {ActIUCMakine, "MRPMAKINE_FOR_CIZELGE", machine},
    {ActPersonelTanimlama, "MRPISCI", worker},
    {ActUAKPersonel, "MRPISCI", worker},
    {ActKalKontPersonel, "MRPISCI", worker},
    {ActIUCKaynak, "KORVANLOG", "KEY1", "MODNO = 30 AND PRGNO = 48", true},
    {ActUAK, "UAKANA", "KOD ISIM"},
    {ActKalKontKodu, "KKMAS", "KKNO IRSALIYENO STOKKODU"},
    {ActBankaHesapKayitlari, "BNKHESSABITOTR", "KORHESKODU ACIKLAMA"},
    {ActBankaSozlesmeTanimlari, "KRTSOZMAS", "SOZKOD BASTAR ACIKLAMA"},
    {ActMakBkmTalimatSablonlari, "BKMSB", "BKMKODU ACIKLAMA"},
    {ActMakBkmBakimEmirleri, "BKMTALEP", "BELGENO TLPBASTAR TLPACIKLAMA"},
    {ActMakBkmTalepKayitlari, "FAILUREPREQUISITION", "CODE OWNER DESCRIPTION"},
    {ActIHRMasrafDekont, "DEKSERI", "SERI_NO ACIKLAMA"},
    {ActITHMasrafDekont, "DEKSERI", "SERI_NO ACIKLAMA"},
};

// Columns that are not in the table get one of two general titles, depending on whether they come
// first: SICILNO gets -9104 and the ISIM after it -9105. A missing entry reads as 0, so 0 can't
// serve as a message number here.
QByteArray TitleOf(const QString& column, bool first)
{
    static const QHash<QString, int> titles = {{"FATIRS_NO", 1802}, {"CARI_KODU", 943}, {"CARI_KOD", 943},
        {"CARI_ISIM", 1122}, {"TARIH", 503}, {"ACIKLAMA", 731}, {"GIB_FATIRS_NO", 3739}, {"STOK_KODU", 500},
        {"STOK_ADI", 1575}, {"BELGENO", 1114}};
    const int known = titles.value(column);
    return (known ? GetModuleMessageText(known, 1) : GetModuleMessageText(first ? -9104 : -9105)).remove('&').toUtf8();
}
}

// The result points into lookups, which lasts as long as the program runs, so the caller must not
// free it.
const TLinkLookup* LookupOf(TKorLinkAction action)
{
    const auto found = std::find_if(
        std::begin(lookups), std::end(lookups), [&](const TLinkLookup& lookup) { return lookup.action == action; });
    return found == std::end(lookups) ? nullptr : found;
}

// Turns the action's row in lookups into a request for the picker and returns the chosen row in
// the order of its columns, ready for GetKorLink. Actions without a row return before anything is
// shown.
std::optional<QStringList> ShowActionLookup(TKorLinkAction action)
{
    const TLinkLookup* lookup = LookupOf(action);
    if (!lookup)
        return {};
    // This split keeps empty parts, unlike the one in GetKorLink, so a doubled blank in the row
    // would make a column without a name.
    const QStringList columns = QString::fromLatin1(lookup->columns).split(' ');
    const TTableCondition condition{QString::fromLatin1(lookup->condition), {}};
    // Owns the bytes that constData() hands to the request below. It lives until the function
    // returns, so those pointers hold while the picker is open.
    std::vector<std::pair<QByteArray, QByteArray>> texts;
    // texts is still empty only while the first column is handled, which tells TitleOf which
    // general title to use.
    for (const QString& column : columns)
        texts.emplace_back(column.toLatin1(), TitleOf(column, texts.empty()));

    TPickerRequest request{.table = QString::fromLatin1(lookup->table), .restriction = condition};
    request.caption = GetProgramName({targets[action].module, targets[action].program});
    for (const auto& [column, title] : texts)
        request.columns.push_back({column.constData(), title.constData()});
    // The search is made here so that a record with several rows in the table is offered once. The
    // results go into the request as ready rows; for other lookups it carries only the table and
    // its restriction.
    if (lookup->distinct) {
        TTableSearch rows(request.table, columns, condition);
        rows.Distinct = true;
        for (const int row : rows.Find({}, 100'000))
            request.rows.push_back({rows.Text(row, 0)});
        // Without rows this request would look just like one that is not distinct, so it is not
        // passed on.
        if (request.rows.empty())
            return {};
    }
    const auto picked = ShowTablePicker(request);
    if (!picked)
        return {};
    // Read by place and not by name, since GetKorLink assigns the values by place too.
    QStringList values;
    for (int i = 0; i < columns.size(); i++)
        values += picked->Value(i);
    return values;
}
