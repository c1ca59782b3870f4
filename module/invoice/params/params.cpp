/*
 * Fills a PARAM record for one kind of document from the cached rows of the parameter tables.
 * Lists of column and field pairs say what is copied, and Read walks them with a conversion that
 * follows the type of the field. GetFatParamRecord runs the steps: the part's own row, some flags
 * of the sales for purchases, the amount rules for returns, the tables of other modules, then
 * those of the e-documents. The order counts, because later steps test or overwrite fields that
 * earlier ones have set. The record goes back by value, while the rows stay shared until
 * RefreshFatParams renews them.
 */
#include "module/invoice/params/params.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "platform/base/errors.h"

namespace {
// Pairs a column with the PARAM field that takes its value. As the field is held as a member
// pointer, a plain new parameter needs one more entry in the fitting table and no new code.
template <class T> struct Entry {
    const char* column;
    T PARAM::*field;
};
using Flag = Entry<QChar>;
using Switch = Entry<bool>;
}
// The column is spelled from the field's name, so renaming a field of PARAM also changes the
// column that is asked for. Where the two differ the entry is written in full, as with
// MUSTMALBAZIFIAT, which fills OZELKOD1_TABLODANMI.
#define SAME(name) \
    { \
        #name, &PARAM::name \
    }

// Flags by the value that an empty column gives them.
static constexpr Flag kFlags[] = {SAME(MAL_BAZI_ISKONTOSU), {"MAL_FAZLASI_ISKONTO", &PARAM::MAL_FAZLASI_ISKONTOSU},
    SAME(MAL_FAZLASI_KDVSI), SAME(MALFAZKDVSIBRUTNET), SAME(ISKONTO3), SAME(ISKONTO4), SAME(ISKONTO5),
    SAME(FAT_ALTM1_VARMI), SAME(FAT_ALTM1_HESAPLANSI), SAME(FAT_ALTM2_VARMI), SAME(FAT_ALTM2_HESAPLANSI),
    SAME(EKSI_BAKIYE_GOSTERIM), SAME(OZEL_KOD1), SAME(OZEL_KOD2), SAME(ACIKLAMA), SAME(FATURADA_SERI_VARMI),
    SAME(TUTARDAN_BIRIM_FIATA), SAME(MUSTERI_RISK_UYARISI), SAME(AMBNO_TAKIBI), SAME(CARIDE_BOLUNSUN), SAME(DEP_SIPNO),
    SAME(AMBARCIKISTAKODDEGIS), SAME(FIAT_DEGISIM), SAME(SIPHERTES), SAME(ALISTAEK), SAME(SATISTAEK), SAME(BENZIN),
    {"MUSTMALBAZIFIAT", &PARAM::OZELKOD1_TABLODANMI}, SAME(KDVDEGIS), SAME(SIPKN), SAME(SABISKMALBAZ),
    SAME(URET_RECETE), SAME(FARKLI_BIRIMDEN_GIRI), SAME(DEP_TRANS_CARIYE), SAME(MALIYET_TIPI),
    SAME(MALIYET_TIPI_ONCEKI), SAME(IRS_ODEME_GUN_TAKIBI), SAME(FAT_SIPARIS_TAKIBI), SAME(FON_BRUT_NET),
    SAME(KDV_SORULSUN), SAME(KDV_DH), SAME(EK_ALAN), SAME(STOK_AYIR), SAME(EBAT_GIRILECEK), SAME(ALIS_FIATI),
    {"ISKONTO3_ORANLANSIN", &PARAM::LokalDepoOnay}, SAME(EBATLAR_KACA_BOLUNSU), SAME(EBAT_TUTULSUN),
    SAME(ACIK_ZORLANSIN), SAME(YUZDE_SORULSUN), SAME(BRUT_GECSIN), SAME(GECICI_KDV_SIFIRLAMA), SAME(KOD2_SKOD),
    SAME(IRS_CARI), SAME(FON_SADECE_ALISTA), SAME(ADET_ISKONTOSU), SAME(BAZTSOR), SAME(SATIR_BAZI_FIAT),
    SAME(TRANSIT_IRS), SAME(IRS_TARIHI_KALSIN), SAME(KDV_AYRILSIN), SAME(KDV_OZEL_KODU), SAME(FARKLI_TESLIM_YERI),
    SAME(FIAT_KONTROLU), SAME(DOVIZ_TAKIP), SAME(ASIPMAZ), SAME(SSIPMAZ), SAME(EKSIDE_CIKMA), SAME(vade_gun),
    SAME(STANDART_BASIM), SAME(SIP_IRS_MUDAHALE_ETM), SAME(SAT_FIATA_MUD_ETME), SAME(kdv_vade_tar), SAME(SATIR_ONLINE),
    SAME(DEP_TRANS_ONAYLI), SAME(satisfiat_dovfiat), SAME(BARKODSYS), SAME(TOPLU_DEPO), SAME(DEPODA_ISKONTO),
    SAME(SONRABAS), SAME(BarkodDosyadanMi), SAME(Fiyat_Listesi), SAME(isk_vade_mudahale), SAME(SipKurGuncelle),
    SAME(vade_tar), SAME(stok_lokal_depo), SAME(miktar_bir_gelsin), SAME(satis_depo_kodu), SAME(SIPTE_STOK_KONT),
    SAME(FACIK_KUL), SAME(MIKKONT), SAME(KDVEKLENSIN), SAME(OKCBILGI), SAME(BarkodSeridenMi), SAME(EBATHACIMHESAPLA),
    SAME(HizmetMuhDetay), SAME(FARKLISUBESIPSEVK), SAME(IRSMUHLASTIR)};
// An empty column counts as 'H' here, while in kFlags it leaves a null character that equals
// neither 'E' nor 'H'. Moving an entry between the two tables therefore changes the outcome of
// tests such as IrsSaklansin == 'H' in ReadOwnRow.
static constexpr Flag kFlagsOffByDefault[] = {SAME(ISKONTO5_HESAPLANSI), SAME(ALISLAR_BASILSIN),
    SAME(IKINCI_MIKTAR_GIRILS), SAME(BFISK_ILK), SAME(KOD2_ZORLANSIN), SAME(GEC_KDV_SIF_EKMAL), SAME(BOLGF_HERSATIR),
    SAME(KDVDAHILONCEKDVDUSUL), SAME(SIPARISFIFO), SAME(LOKAL_MUH), SAME(ITHMUHYAZMA),
    {"C_YEDEK10", &PARAM::KDVFARKLIKOD}, SAME(OZEL_NAKLIYE), SAME(SF_FIAT0),
    {"ALIS_PRM_AYRI", &PARAM::IrsaliyeVadeDegis}, SAME(aF_FIAT0), SAME(c_yedek1), SAME(c_yedek2), SAME(c_yedek3),
    SAME(c_yedek4), SAME(c_yedek5), SAME(c_yedek6), SAME(C_Yedek7), SAME(c_yedek8), SAME(C_Yedek9),
    {"C_YEDEK11", &PARAM::RefSor}, {"ACIK_TEKRAR", &PARAM::AcikTekrar}, {"C_YEDEK13", &PARAM::musteri_risk_borcalac},
    {"C_YEDEK14", &PARAM::CariEditSilme}, {"C_YEDEK15", &PARAM::OzelKod2_Tablodanmi},
    {"C_YEDEK16", &PARAM::Kosul_Uygula}, {"C_YEDEK17", &PARAM::Ambar_Acik_Kul}, {"C_YEDEK18", &PARAM::MusSipSatSipOlus},
    SAME(Kaplama), {"C_YEDEK19", &PARAM::Tl_Yuvarlansin}, {"C_YEDEK20", &PARAM::SiparisVadeDegis},
    {"GETIRME_SIRASI", &PARAM::TekrarliStokKodu}, SAME(AsgariAzami), SAME(irsfatengelle),
    {"OTV_SIFIRLAMA", &PARAM::Otv_Sifirla}, SAME(Otv_Sifir_Kod2), SAME(SiralamaSorulsun), SAME(MiktarNetlestirilsin),
    {"ISKFARKLIHESAP", &PARAM::Isk_Farkli_Hesap}, SAME(satirbazikosul), SAME(BarkodluIslem), SAME(KosulKoduFatseri),
    SAME(SATIRBAZITESLIMCARI), SAME(OlcuBirimiTablodan), SAME(FiyatbirimiSor), SAME(bakiyekadargetir),
    SAME(OzelhesapKontrol), SAME(Konsinye), SAME(Ihrexportmik), SAME(kereste), SAME(sipmaliyet), SAME(irsmaliyet),
    SAME(datmaliyet), SAME(kosuldegismesin), SAME(Altin), SAME(CARIYE_ISK_YAZILSIN), SAME(Otv_Ayrilsin),
    SAME(GRPKOSMALFBAG), SAME(DAT_TESAYRI), SAME(IHREXPORTREF), SAME(IHR_OTV_HESAPLA), SAME(IHR_OTV_HESAP_KOD2),
    SAME(FIYATOLCUBR), SAME(ALISTANSATISBELGE), SAME(IADETESMIK), SAME(SIPKAPA), SAME(KDVHARICBRUTNET),
    SAME(HIZLIODEME), SAME(TEV_RISKEDAHILETME), SAME(TevkifatIade), SAME(TECTERDETAY), SAME(IHRKDVDETAY),
    SAME(IHRKURKDVBORCDET), SAME(IHRKURKDVALDET), SAME(TarihselBakiye), SAME(ALISIADEDET), SAME(SIPDEPOKODKULLAN),
    SAME(IrsSaklansin), SAME(IrsaliyeParcalama), SAME(IRSKN), SAME(TEV_KDV_KOD_DEGIS)};
// Read for TParamPart::Purchase alone, with a blank for an empty column. The records of the other
// parts keep what PARAM starts with.
static constexpr Flag kPurchaseAccounts[] = {SAME(ALIS_KODU_1), SAME(ALIS_KODU_2), SAME(ALIS_KODU_3), SAME(ALIS_KODU_4),
    SAME(ALIS_KODUN_DEGERI_1), SAME(ALIS_KODUN_DEGERI_2), SAME(ALIS_KODUN_DEGERI_3), SAME(ALIS_KODUN_DEGERI_4)};
// An empty column gives the character '0' here, not the number 0 and not 'H'.
static constexpr Flag kCollectionFlags[] = {
    SAME(KOSGRUPUYGULAMAYERI), SAME(KAPALIFATURACARI), SAME(HIZLITAHSILAT), SAME(MuhtelifHizliTahsilat)};
static constexpr Switch kSwitches[] = {SAME(TECTERKULLAN), SAME(HALFATURASI), SAME(FAT_ALTM3_VARMI),
    {"GEKAP", &PARAM::GEKAPUYGULAMASI}, {"YUKGUNTESCARI", &PARAM::TeslimCariBaziYuklemeGunu},
    {"YUKGUNFIRMATAK", &PARAM::YuklemeGunuHesabindaFirmaTakvimi}, {"SARJFATURASI", &PARAM::SARJUYGULAMASI},
    SAME(MuhtelifCariKaydet), {"ILACFATURASI", &PARAM::ILACUYGULAMASI}, SAME(YATIRIMTESVIK),
    {"IDISFATURASI", &PARAM::IDISUYGULAMASI}, SAME(FAZTESORANKONT)};
// Read takes these through Float and casts them, so a fraction is cut off: 7.9 would become 7.
static constexpr Entry<int> kNumbers[] = {SAME(NAKLIYE_KDV_ORANI), SAME(SIGORTA_FON_KDV_ORAN), SAME(hizmetdepo),
    SAME(FAT_ALTM3_KDVORAN), SAME(SINIRYILI), SAME(MALIYETYILI), SAME(STOPAJUYGULAMASI), SAME(KONAKLAMA),
    {"KONVERHES", &PARAM::KonaklamaVergisiHesabi}, {"KONVERIADEHES", &PARAM::KonaklamaVergisiIadeHesabi}};
// These are cast from Float into eight bits, so the columns have to hold values from 0 to 255.
static constexpr Entry<uint8_t> kSmallNumbers[] = {
    SAME(FIAT_ORANI_YUKSEK), SAME(FIAT_ORANI_DUSUK), SAME(DOVIZ_TAKIP_HANGISI), SAME(tutarondalik)};
static constexpr Entry<double> kAmounts[] = {SAME(SIGORTA_FON_ORANI), SAME(FazTesOran), SAME(FAT_ALT_LIMIT),
    SAME(KONVERORAN), SAME(FAT_ALT_LIMIT_ONCEKI), SAME(KKEGKIRASINIR_ONCEKI), SAME(KKEGKDVOTVSINIR_ONCEKI)};
static constexpr Entry<TText<20>> kCaptions[] = {SAME(ISKONTO3_TANIM), SAME(ISKONTO4_TANIM), SAME(ISKONTO5_TANIM),
    SAME(FAT_ALTM1_TANIM), SAME(FAT_ALTM2_TANIM), SAME(FAT_ALTM3_TANIM)};
static constexpr Entry<TText<35>> kAccounts[] = {SAME(TecTerKdvKodu), SAME(BorcluKdvKodu), SAME(Yurt_Disi_Gider),
    SAME(Yurt_ici_Gider), SAME(TecTerOTVKodu), SAME(BorcluOTVKodu), SAME(KdvBorcKodu), SAME(kdvAlacakKodu),
    SAME(TevkifatIadeKdvKod), SAME(IRSMUHKOD)};

// The tables of the e-documents, production, depots and customer relations.
static constexpr Switch kEInvoiceSwitches[] = {{"COKLUBIRIM", &PARAM::EFATCOKLUBIRIMKOD},
    {"CHGPROFILEID", &PARAM::CHANGEPROFILEID}, {"IRSALIYE", &PARAM::EIRSALIYE}, SAME(ESLFATGOSTERME),
    SAME(ESLDEKGOSTERME), SAME(ALIASSEC), SAME(HARICIFATSIL), SAME(CARISABLON), SAME(IRSKABUL), SAME(IRSTASLAK),
    SAME(EKBILGIZORUNLU)};
#undef SAME

// The type of the field picks the branch at compile time, so one loop serves all the tables. bool
// has to be tested before is_arithmetic_v, which holds for bool too. What is neither flag, switch
// nor number is assigned as text. "empty" matters to flags alone.
template <class T>
static void Read(const CachedRows& row, std::span<const Entry<T>> entries, PARAM& prm, QChar empty = QChar())
{
    for (const auto& [column, field] : entries)
        if constexpr (std::is_same_v<T, QChar>)
            prm.*field = row.Flag(column, empty);
        else if constexpr (std::is_same_v<T, bool>)
            prm.*field = row.IsOn(column);
        else if constexpr (std::is_arithmetic_v<T>)
            prm.*field = T(row.Float(column));
        else
            prm.*field = row.Text(column);
}
// Lets callers pass a table by its name, since T can't be deduced from an array where a span is
// expected. The explicit span picks the overload above, so this one doesn't call itself.
template <class T, size_t N>
static void Read(const CachedRows& row, const Entry<T> (&entries)[N], PARAM& prm, QChar empty = QChar())
{
    Read(row, std::span<const Entry<T>>(entries), prm, empty);
}

// A number that once was a yes or no: 'E' has a value of its own.
static uint8_t Graded(const CachedRows& row, const char* column, uint8_t yes)
{
    // With yes = 3, "E" gives 3, "H" and an empty column give 0, and "2" gives 2. Other text that
    // is no number gives 0 as well, because toInt returns 0 when it fails.
    const QString text = row.Text(column).trimmed();
    return text.startsWith('E') ? yes : text.isEmpty() || text.startsWith('H') ? 0 : uint8_t(text.toInt());
}

// Both bounds are excluded, and a value on or beyond them is replaced, not clamped: with 0, 100
// and 30, a value of 99 stays, while 0 and 100 both become 30.
static double Within(double value, double above, double below, double otherwise)
{
    return value > above && value < below ? value : otherwise;
}

// Copies the columns first and then lets settings overrule each other, so the rules further down
// must stay behind the reads whose fields they test or change.
static void ReadOwnRow(PARAM& prm, const CachedRows& row, TParamPart part)
{
    Read(row, kFlags, prm);
    Read(row, kFlagsOffByDefault, prm, 'H');
    Read(row, kCollectionFlags, prm, '0');
    Read(row, kSwitches, prm);
    Read(row, kNumbers, prm);
    Read(row, kSmallNumbers, prm);
    Read(row, kAmounts, prm);
    Read(row, kCaptions, prm);
    Read(row, kAccounts, prm);
    prm.Refkod = row.Text("REFKOD");
    prm.KdvCkodMaske = row.Text("KDVCKODMASKE");
    prm.OlcuBirimKodu = row.Flag("OLCUBIRIMKODU", 'G');
    prm.GRPKOSISKPOLITIKA = row.Flag("GRPKOSISKPOLITIKA", 'B');
    prm.TevkifatOraniPay = row.Integer("TEVKIFATORANIPAY");
    prm.TevkifatOraniPayda = row.Integer("TEVKIFATORANIPAYDA");
    prm.KADEMELI = Graded(row, "KADEMELI", 3);
    // AmountRulesIn grades the same column with the same 4. The two have to change together, or
    // the rounding of returns would be told on another scale than that of the document itself.
    prm.Yuvarlama = Graded(row, "C_YEDEK12", 4);
    // No column is asked for this one; a record whose row was found gets 'H'.
    prm.Betekmi = 'H';
    // The array counts from 1, the columns by a pair and a place in it: 1 gives (1+1)/2 = 1 and
    // (1+1)%2+1 = 1, so column 11; 2 gives 12, 3 gives 21 and 8 gives 42.
    for (int i = 1; i <= 8; i++)
        prm.OZEL_KOD1_SECIM[i] = row.Flag(
            QString("OZEL_KOD1_SECIM%1%2").arg((i + 1) / 2).arg((i + 1) % 2 + 1), QChar());
    // Also counts from 1: ACIKLAR16 goes to element 16, and element 0 isn't touched.
    for (int i = 1; i <= 16; i++)
        prm.Ek_Aciklamalar[i] = row.Text("ACIKLAR" + QString::number(i));
    // A percentage, so 100 is already out of range and gives 30. The two limits below have no
    // upper bound but infinity; there a zero or negative amount takes the default.
    prm.KKEGMASRAFORAN = Within(row.Float("KKEGMASRAFORAN"), 0, 100, 30);
    prm.KKEGKIRASINIR = Within(row.Float("KKEGKIRASINIR"), 0, HUGE_VAL, 5500);
    prm.KKEGKDVOTVSINIR = Within(row.Float("KKEGKDVOTVSINIR"), 0, HUGE_VAL, 140000);

    const TG_VClass& company = NeededSession().Company();
    // With serial numbers lines are listed as entered, unless by stock.
    prm.SIRALAMA_TURU = row.Flag("SIRALAMA_TURU", 'G');
    if (company.SeriTakibi == 'E' && prm.SIRALAMA_TURU != 'M')
        prm.SIRALAMA_TURU = 'G';
    // Parts of a waybill are invoiced only where the invoiced waybill stays, and then a stock must not stand on it
    // twice.
    if (prm.IRS_CARI == 'E' || prm.IrsSaklansin == 'H' || company.KarmaKoli == 'E')
        prm.IrsaliyeParcalama = 'H';
    // Comes after the switch-off above, so IRSKN is forced on only where parts are still allowed.
    // Otherwise it keeps the value of its column.
    if (prm.IrsaliyeParcalama == 'E')
        prm.IRSKN = 'E';
    // VAT accounts by item leave no room for those of the withholding, unless it is kept by line.
    const TSpecialParam* const byLine = part == TParamPart::Purchase ? &PurchasesWithholdByLine
        : part == TParamPart::Sales
        ? &SalesWithholdByLine
        : nullptr;
    // byLine is null for requests and offers, whose column is left as it is. For sales and
    // purchases either switch, the general one or that of the part, is enough to keep the column's
    // value.
    if (byLine && company.Ent_F.ItemBasedVAT && !WithholdsByLine.IsOn() && !byLine->IsOn())
        prm.TEV_KDV_KOD_DEGIS = 'H';
    if (part == TParamPart::Purchase || part == TParamPart::PurchaseRequest || part == TParamPart::PurchaseOffer)
        prm.SF_FIAT0 = prm.aF_FIAT0;  // that is what the parameters of purchases ask about
    if (part == TParamPart::Purchase) {
        prm.OKOD1_ALMUHKODD = row.Flag("OKOD1_ALMUHKODD");
        Read(row, kPurchaseAccounts, prm, ' ');
    }
}

// Needs the own row, and for purchases the flags of the sales, to be in the record already: RefSor
// is overruled here, and EKSI_BAKIYE_GOSTERIM and EKSIDE_CIKMA decide whether the MRP table is
// asked at all. Unlike the other readers it passes no branch.
static void ReadOtherTables(PARAM& prm)
{
    const auto ledger = GetCachedParamQuery(PRM_MUHASEBE);
    prm.MuhRef = ledger->Flag("REF", QChar());
    // Without references in the ledger there is nothing to ask for, so RefSor goes off even where
    // C_YEDEK11 holds 'E'.
    if (prm.MuhRef == 'E')
        prm.MuhRefUz = uint8_t(ledger->Integer("REFUZ"));
    else
        prm.RefSor = 'H';
    const auto stock = GetCachedParamQuery(PRM_STOK);
    prm.MikOndHane = uint8_t(stock->Integer("MIKONDHANE"));
    // Zero counts as not set and becomes 3.
    if (!prm.MikOndHane)
        prm.MikOndHane = 3;
    prm.FiyatlarListeden = stock->Flag("C_YEDEK4");
    const auto production = GetCachedParamQuery(PRM_URETIM);
    prm.dat_isemribaktakip = production->Flag("DAT_ISEMRIBAKTAKIP");
    prm.USTISEMRIKULLANIMI = production->IsOn("USTISEMRIKULLANIMI");
    const QChar reserved = production->Flag("USK_ISEMRIBAKTAKIP");
    // Both letters mean that it is on; the record doesn't keep which of them it was.
    prm.REZERVASYON_BAKIYE_TAKIP = reserved == 'E' || reserved == 'M';
    const auto depots = GetCachedParamQuery(PRM_DINDEPO);
    prm.BrutNetTakibi = depots->Flag("BRUTNET_TAKIBI");
    prm.SeriDDepoda = depots->Flag("SERIFATURADAMI");
    const auto relations = GetCachedParamQuery(PRM_CRM);
    prm.SIPSATAKTOLUS = relations->Flag("SIPSATAKTOLUS");
    prm.TEKSATAKTOLUS = relations->Flag("TEKSATAKTOLUS");
    // Reserving is planned only where nothing leaves below the balance.
    prm.MRP_REZERVASYON_SISTEMI = prm.EKSI_BAKIYE_GOSTERIM == 'E' && prm.EKSIDE_CIKMA == 'E'
        && GetCachedParamQuery(PRM_MRP)->IsOn("MRP_REZERVASYON_SISTEMI");
}

// Runs last, as it may overrule IrsSaklansin, which ReadOwnRow has filled from the part's own
// table.
static void ReadEDocuments(PARAM& prm, int branch, TParamPart part)
{
    // Shared by the invoice and archive tables, so that both fall back to "GIB" when no unit code
    // is entered.
    const auto unit = [](const CachedRows& row) {
        const QString code = row.Text("BIRIMKOD");
        return code.isEmpty() ? QString("GIB") : code;
    };
    const auto invoice = GetCachedParamQuery(PRM_EFAT, branch);
    // Has to come before the waybill rule below, which tests the EIRSALIYE that is read here.
    Read(*invoice, kEInvoiceSwitches, prm);
    prm.EFATBIRIMKOD = unit(*invoice);
    prm.EFATUYGULANSIN = invoice->Flag("EFATENTEG");
    // The export switch counts only while the integration itself is on: IHRACAT = 'E' with
    // EFATENTEG = 'H' gives false.
    prm.EFATIHRACAT = prm.EFATUYGULANSIN == 'E' && invoice->IsOn("IHRACAT");
    prm.UBLVERSION = invoice->Integer("UBLVERSION");
    prm.EFatBelgeKont = uint8_t(invoice->Integer("EFATBELGEKONT"));
    prm.EFatBelgeKontGun = invoice->Integer("EFATBELGEKONTGUN");
    prm.EIrsBelgeKont = uint8_t(invoice->Integer("EIRSBELGEKONT"));
    prm.EIrsBelgeKontGun = invoice->Integer("EIRSBELGEKONTGUN");
    prm.EBelgeDepoKodu = invoice->Integer("EBELGEDEPOKODU");
    // A waybill that went out officially stays when it is invoiced.
    if (prm.EIRSALIYE && part == TParamPart::Sales && !WaybillsMayGo.IsOn())
        prm.IrsSaklansin = 'E';

    const auto archive = GetCachedParamQuery(PRM_EARSIV, branch);
    prm.EARSIVBIRIMKOD = unit(*archive);
    prm.EARSIVUYGULANSIN = archive->Flag("EARSIVENTEG");
    prm.EARSIVCOKLUBIRIMKOD = archive->IsOn("COKLUBIRIM");
    prm.EARSIVBELGEKONT = uint8_t(archive->Integer("BELGEKONT"));
    prm.EARSIVBELGEKONTSURE = archive->Integer("BELGEKONTSURE");
    // Where the archive integration is on, the column GIBEARSIV is passed over, whatever it holds.
    prm.GIBEArsiv = prm.EARSIVUYGULANSIN == 'E' ? QChar('H') : archive->Flag("GIBEARSIV");
}

// Indexed by the number of a TParamPart, so the order must be that of the enum: Sales is 0 and
// reads PRM_SFATURA, SalesOffer is 5 and reads PRM_STEKLIF.
static constexpr TKorModulPrm kTables[] = {PRM_SFATURA, PRM_AFATURA, PRM_ATALEP, PRM_ATEKLIF, PRM_STALEP, PRM_STEKLIF};

static TAmountRules AmountRulesIn(const CachedRows& row)
{
    // discountsFromPrice is the reverse of its column: ISKFARKLIHESAP switched on makes it false.
    // Designated initialisers have to follow the order of the members in TAmountRules.
    return {.vatFirst = row.IsOn("KDVDAHILONCEKDVDUSUL"),
        .discountsFromPrice = !row.IsOn("ISKFARKLIHESAP"),
        .vatFromGross = row.IsOn("KDVHARICBRUTNET"),
        .freeGoodsTaxed = row.IsOn("MAL_FAZLASI_KDVSI"),
        .freeAtListPrice = row.Flag("MALFAZKDVSIBRUTNET", QChar()) == 'B',
        .rounding = Graded(row, "C_YEDEK12", 4)};
}

PARAM GetFatParamRecord(TParamPart part, int branch)
{
    PARAM prm;
    // Without a row the record keeps PARAM's own initial values, and the rules at the end of
    // ReadOwnRow aren't applied either.
    if (const auto row = GetCachedParamQuery(kTables[int(part)], branch); row->Found())
        ReadOwnRow(prm, *row, part);
    if (part == TParamPart::Purchase) {  // whether stocks may lack goods is decided once, with the sales
        // Overwrites what the row of the purchases gave, and has to precede ReadOtherTables, which
        // tests the first two flags.
        const auto sales = GetCachedParamQuery(PRM_SFATURA, branch);
        prm.EKSI_BAKIYE_GOSTERIM = sales->Flag("EKSI_BAKIYE_GOSTERIM", QChar());
        prm.EKSIDE_CIKMA = sales->Flag("EKSIDE_CIKMA", QChar());
        prm.TarihselBakiye = sales->Flag("TARIHSELBAKIYE", QChar());
    }
    if (part == TParamPart::Sales || part == TParamPart::Purchase) {
        // A return undoes a document of the other side, so a sales record takes these rules from
        // the purchase table and a purchase record from the sales table. Requests and offers leave
        // ofReturns as PARAM has it.
        const auto other = GetCachedParamQuery(part == TParamPart::Sales ? PRM_AFATURA : PRM_SFATURA, branch);
        prm.ofReturns = AmountRulesIn(*other);
        // Both are needed: the other side gives free goods as a discount, and it taxes them.
        prm.takesFreeGoodsBack = other->IsOn("MAL_FAZLASI_ISKONTO") && prm.ofReturns->freeGoodsTaxed;
    }
    ReadOtherTables(prm);
    ReadEDocuments(prm, branch, part);
    return prm;
}

void RefreshFatParams()
{
    // Names the tables that are asked for above, the six of kTables among them. A table that is
    // newly read has to be added, or its old row would go on being served after a change of the
    // settings.
    for (const TKorModulPrm table : {PRM_SFATURA, PRM_AFATURA, PRM_ATALEP, PRM_ATEKLIF, PRM_STALEP, PRM_STEKLIF,
             PRM_MUHASEBE, PRM_STOK, PRM_URETIM, PRM_DINDEPO, PRM_CRM, PRM_MRP, PRM_EFAT, PRM_EARSIV})
        RefreshParamQuery(table);
}
