// What a header and the rows beside it hold: each member once, with its column. Rows are read and written by these
// lists (header_columns.cpp), and so are the texts of documents (json_members.h), where a member has its own name. A
// new one needs nothing else to be stored, archived, brought back and copied.
#pragma once
#include "module/data/dataset/numbered_columns.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/header_columns.h"

// Hands the column, the member itself and the member's name as text to the map; map and r must be
// in scope. Renaming a member therefore also changes the text name that a map receives.
#define FIELD(column, member) map(column, r.member, #member)

// A general discount, by its number.
template <class Map, class R> void DiscountColumns(const Map& map, R& r, int number)
{
    // Number 2 gives GEN_ISK2O, GEN_ISK2T, GENISK2TIP and DOVTUTGENISK2; the last two have no
    // underscore.
    const QString n = QString::number(number);
    map("GEN_ISK" + n + 'O', r.Oran, "O");
    map("GEN_ISK" + n + 'T', r.Tutar, "T");
    map("GENISK" + n + "TIP", r.Tip, "Tip");
    map("DOVTUTGENISK" + n, r.DovTutar, "DovTutar");
}

// R is deduced, so one list can serve a const header that is written out and a changeable one that
// is filled.
template <class Map, class R> void HeaderColumns(const Map& map, R& r)
{
    // True at compile time when the map's type has a member called inText; its value is not looked
    // at. Such a map gets the columns of all kinds, while for other maps the kind of r decides
    // further down. FtIrSip is not in the list itself, so it has to be set before a row is read
    // through it.
    constexpr bool anyKind = requires { Map::inText; };
    FIELD("FATIRS_NO", FatIrs_No);
    FIELD("CARI_KOD2", Cari_Kod2);
    FIELD("TARIH", Tarih);
    FIELD("BRUTTUTAR", BrutTutar);
    FIELD("SAT_ISKT", Sat_IskT);
    FIELD("MFAZ_ISKT", MFaz_IskT);
    // Gen_Isk is used from 1 to 3 here; element 0 is not mapped.
    if constexpr (!anyKind)  // texts have a list of them
        for (int i = 1; i <= 3; i++)
            DiscountColumns(map, r.Gen_Isk[i], i);
    NumberedColumns(map, "FAT_ALTM", "", r.Fat_AltM, "Fat_AltM");
    NumberedColumns(map, "DOVTUTEKMAL", "", r.Fat_AltMDetay, "Fat_AltMDetay");
    FIELD("KDV", KDV);
    FIELD("KDV_DAHILMI", KDV_Dahilmi);
    FIELD("ACIKLAMA", Aciklama);
    FIELD("KOD1", Kod1);
    FIELD("KOD2", Kod2);
    FIELD("ODEMEGUNU", OdemeGunu);
    FIELD("PLA_KODU", Pla_Kodu);
    FIELD("SIRANO", SiraNo);
    FIELD("GENELTOPLAM", GenelToplam);
    FIELD("YUVARLAMA", Yuvarlama);
    FIELD("UPDATE_KODU", Update_Kodu);
    FIELD("DOVIZTIP", DovizTip);
    FIELD("DOVIZTUT", DovizTut);
    FIELD("AMBAR_KBLNO", AmbFisNo);
    FIELD("YEDEK", Yedek);
    FIELD("PROJE_KODU", Proje_Kodu);
    FIELD("KS_KODU", KasaKodu);
    FIELD("EXPORTREFNO", Exportrefno);
    FIELD("EXPORTTYPE", Exporttype);
    FIELD("EXGUMTARIH", ExGumTarih);
    FIELD("EXGUMRUKNO", ExGumrukNo);
    FIELD("EXFIILITARIH", ExFiiliTarih);
    FIELD("KOSULKODU", KosulKodu);
    FIELD("KOSULTARIHI", KosulTarihi);
    FIELD("FIYATTARIHI", FiyatTarihi);
    FIELD("KOSVADEGUNU", KosVadeGunu);
    FIELD("TOPLAM_MIK", Toplam_Mal_Agirligi);
    FIELD("S_YEDEK1", S_Yedek1);
    // Some columns from here on hold something their name does not tell: BAG_TUTAR has BaglantiNo,
    // D_YEDEK10 has FiiliTarih, F_YEDEK3 has OTV and F_YEDEK4 has Sabitlensin. A query on the
    // table goes by the column, code by the member.
    FIELD("BAG_TUTAR", BaglantiNo);
    FIELD("D_YEDEK10", FiiliTarih);
    FIELD("F_YEDEK3", OTV);
    FIELD("F_YEDEK4", Sabitlensin);
    FIELD("TOPDEPO", TopDepo);
    FIELD("TOPGIRDEPO", TopGirDepo);
    FIELD("BRMALIYET", BrMaliyet);
    FIELD("GIB_FATIRS_NO", Gib_Fatirs_No);
    FIELD("EXTERNALAPPID", ExternalAppId);
    FIELD("EXTERNALREFID", ExternalRefId);
    FIELD("HALFAT", HalFaturasi);
    FIELD("SARJFAT", SarjFaturasi);
    FIELD("ILACFAT", IlacFaturasi);
    FIELD("OTVTEVTUTAR", OTVTevTutar);
    FIELD("EHODBS", EHODBS);

    // For other kinds a map without inText is not given I_YEDEK8, so this list neither reads nor
    // overwrites it.
    if (anyKind || IsRequestOrOffer(r.FtIrSip))
        FIELD("I_YEDEK8", KullaniciNo);
    if (anyKind || IsInvoice(r.FtIrSip)) {
        // Written out because the text name Bform differs from the member BForm, which FIELD would
        // have passed on.
        map("BFORM", r.BForm, "Bform");
        FIELD("NAKTEVKODU", NakTevKod);
        FIELD("NAKTEVTUTAR", NakTevTutar);
        FIELD("KONAKLAMA", Konaklama);
        FIELD("KDVORANLARI", KdvOranlari);
        // The prefix is that of Fat_AltM above; the suffix keeps the two sets of columns apart.
        NumberedColumns(map, "FAT_ALTM", "_KDVORAN", r.MasrafKdvOrani, "MasrafKdvOrani");
    }
    if (anyKind || IsInvoice(r.FtIrSip) || IsWaybill(r.FtIrSip))
        FIELD("HESAPKURALI", HesapKurali);
    if (anyKind || r.FtIrSip == afSFat)
        FIELD("TEVKIFATIADE", TevkifatIade);
    if (anyKind || r.FtIrSip == afSIrs)
        FIELD("FATURALASMAYACAK", Faturalasmayacak);
}

template <class Map, class R> void ExtensionColumns(const Map& map, R& r)
{
    // The first pass maps column ACIK1 to r.Acik[1] under the name Acik1, the last one ACIK16.
    for (int i = 1; i <= 16; i++) {
        const std::string name = "Acik" + std::to_string(i);
        // The pointer from c_str() is valid only during this pass, so a map that keeps the name
        // must copy it. toUpper does not follow the user's language, so the i becomes a plain I.
        map(QString::fromStdString(name).toUpper(), r.Acik[i], name.c_str());
    }
    // These five have text names in capitals, unlike their members, so FIELD does not fit.
    map("OKCSERINO", r.OKCSeriNo, "OKCSERINO");
    map("ZRAPORNO", r.ZRaporNo, "ZRAPORNO");
    map("OKCTARIH", r.OKCTarih, "OKCTARIH");
    map("OKCFISNO", r.OKCFisno, "OKCFISNO");
    map("OKCFISTIP", r.OKCFisTip, "OKCFISTIP");
    FIELD("PROFILEID", PROFILEID);
    FIELD("SIRALAMATURU", SiralamaTuru);
    FIELD("EBELGEDETAY", EbelgeDetayJson);
    FIELD("LIMITALTITEVKIFAT", LimitAltiTevkifatHesaplandi);
}

// A customer without a card.
template <class Map, class R> void CustomerColumns(const Map& map, R& r)
{
    // Some columns carry a CARI_ prefix that the member lacks and others do not, as CARI_IL and
    // POSTAKODU show, so both names are spelled out.
    FIELD("CARI_ISIM", Isim);
    FIELD("CARI_TIP", Tip);
    FIELD("VERGI_DAIRESI", Vergi_Dairesi);
    FIELD("VERGI_NUMARASI", Vergi_Numarasi);
    FIELD("TCKIMLIKNO", TCKimlikNo);
    FIELD("CARI_ADRES", Adres);
    FIELD("CARI_ILCE", Ilce);
    FIELD("CARI_IL", Il);
    FIELD("ULKE_KODU", ULKE_KODU);
    FIELD("POSTAKODU", POSTAKODU);
    FIELD("GRUP_KODU", Grup_Kodu);
    FIELD("RAPOR_KODU1", Rapor_Kodu1);
    FIELD("RAPOR_KODU2", Rapor_Kodu2);
    FIELD("RAPOR_KODU3", Rapor_Kodu3);
    FIELD("RAPOR_KODU4", Rapor_Kodu4);
    FIELD("RAPOR_KODU5", Rapor_Kodu5);
}
#undef FIELD

// For records whose members are spelled like their columns. One word gives column, member and text
// name, so renaming a member would also ask for another column.
#define COLUMN(name) map(#name, r.name, #name)
// Beside an e-waybill: carrier, plates and the printed form.
template <class Map, class R> void WaybillColumns(const Map& map, R& r)
{
    // The column name that CarrierColumns passes in serves as the text name too.
    CarrierColumns(r, [&](const char* column, auto& field) { map(QString(column), field, column); });
    COLUMN(SEVKTAR);
    COLUMN(MATBUKULLANILSIN);
    COLUMN(MATBUNO);
    COLUMN(MATBUTARIH);
}

// The fees of a produce exchange.
template <class Map, class R> void ExchangeColumns(const Map& map, R& r)
{
    // The fees come in groups of four columns, ending in ORAN, KDVORAN, TUTAR and KDVTUTAR.
    COLUMN(HKSKOMISYONORAN);
    COLUMN(HKSKOMISYONKDVORAN);
    COLUMN(HKSKOMISYONTUTAR);
    COLUMN(HKSKOMISYONKDVTUTAR);
    COLUMN(HKSNAVLUNORAN);
    COLUMN(HKSNAVLUNKDVORAN);
    COLUMN(HKSNAVLUNTUTAR);
    COLUMN(HKSNAVLUNKDVTUTAR);
    COLUMN(HKSHAMMALIYEORAN);
    COLUMN(HKSHAMMALIYEKDVORAN);
    COLUMN(HKSHAMMALIYETUTAR);
    COLUMN(HKSHAMMALIYEKDVTUTAR);
    COLUMN(HKSGELIRVERGORAN);
    COLUMN(HKSGELIRVERKDVORAN);
    COLUMN(HKSGELIRVERTUTAR);
    COLUMN(HKSGELIRVERKDVTUTAR);
    COLUMN(HKSBAGTEVGORAN);
    COLUMN(HKSBAGTEVKDVORAN);
    COLUMN(HKSBAGTEVTUTAR);
    COLUMN(HKSBAGTEVKDVTUTAR);
    COLUMN(HKSRUSUMORAN);
    COLUMN(HKSRUSUMKDVORAN);
    COLUMN(HKSRUSUMTUTAR);
    COLUMN(HKSRUSUMKDVTUTAR);
    // From here the first column of a group lacks the ending ORAN: HKSTICBORSASI stands where the
    // group above has HKSRUSUMORAN. The last group starts with HKSDIGERFON but goes on with
    // HKSDIGER as its stem.
    COLUMN(HKSTICBORSASI);
    COLUMN(HKSTICBORSASIKDVORAN);
    COLUMN(HKSTICBORSASITUTAR);
    COLUMN(HKSTICBORSASIKDVTUTAR);
    COLUMN(HKSMILLISAVUNMAFON);
    COLUMN(HKSMILLISAVUNMAFONKDVORAN);
    COLUMN(HKSMILLISAVUNMAFONTUTAR);
    COLUMN(HKSMILLISAVUNMAFONKDVTUTAR);
    COLUMN(HKSNAKLIYE);
    COLUMN(HKSNAKLIYEKDVORAN);
    COLUMN(HKSNAKLIYETUTAR);
    COLUMN(HKSNAKLIYEKDVTUTAR);
    COLUMN(HKSDIGERFON);
    COLUMN(HKSDIGERKDVORAN);
    COLUMN(HKSDIGERTUTAR);
    COLUMN(HKSDIGERKDVTUTAR);
}
#undef COLUMN
