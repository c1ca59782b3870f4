// What goods and customers may have beside a price: how a company is set up with it, and what is typed there besides.
#pragma once
#include "module/core/format/dates.h"
#include <QStringList>
#include <algorithm>
#include <vector>

struct TEntry {  // what may be typed into a field
    const char* field;
    QStringList texts;
    int often = 4;  // of 4 documents or lines
};

inline constexpr const char* kSize = "dbyapkod.dbeYapKod";
inline constexpr const char* kParcel = "KOLI";  // a line of one gets no other goods

struct TFeature {
    const char* name;
    QString settings;                            // of the company, beside those of all
    std::vector<TEntry> header = {}, line = {};  // typed at the end of the header, and after the code of the goods
    QStringList goods = {"STK-001", "STK-003"};
};

// What the goods cost under a condition: rows of TBLKOSDETAY.
inline QString UnderConditions(const QString& rows, const QString& ofDocument = {})
{
    QString all = "update tblsfatuprm set c_yedek16 = 'E'; update tblafatuprm set c_yedek16 = 'E'; update tblteklifprm"
                  " set c_yedek16 = 'E'; insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values ('INDIRIM', 'H'),"
                  " ('TOPTAN', 'H');"
                  " update tblcasabit set kosulkodu = case when cari_kod in ('120002', '320002') then 'TOPTAN' when"
                  " cari_kod <> '120003' then 'INDIRIM' end;";
    if (!ofDocument.isEmpty())
        all += "insert into tblkosgenel (kosul_kod, baslangictar, " + ofDocument + ';';
    if (!rows.isEmpty())
        all += "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, orantutar, " + rows + ';';
    return all;
}

inline const std::vector<TFeature>& Features()
{
    const QString inBoxes =
        "update tblsfatuprm set farkli_birimden_giri = 'E'; update tblafatuprm set farkli_birimden_giri = 'E';"
        " update tblteklifprm set farkli_birimden_giri = 'E'; update tblparam set detayli_fiat_listesi = 'E';"
        " update tblstsabit set olcu_br2 = 'KL', pay_1 = 1, payda_1 = case stok_kodu when 'STK-001' then 12 else 2"
        " end where stok_kodu in ('STK-001', 'STK-002', 'STK-003', 'STK-005'); insert into tblstokfiat (stokkodu,"
        " a_s, bastar, sube_kodu, fiyat1, fiyat2, fiyatdoviztipi, olcubr) select stokkodu, a_s, bastar, sube_kodu,"
        " fiyat1 * 0.9, fiyat2 * 0.9, fiyatdoviztipi, 2 from tblstokfiat where stokkodu = 'STK-001'";
    const QString inSizes =
        "update tblstokparam set esnekyap = 'E'; delete from tblesnyapfiyat; insert into tblesnyapfiyat (stokkodu, "
        "a_s, ozkod, degerkod, dovtip, fiyat1,"
        " fiyat2) values ('AYK-001', 'S', 'NUMARA', '41', 0, 20, 15), ('AYK-001', 'A', 'NUMARA', '41', 0, 10, 10);"
        " delete from tblstokfiat where stokkodu = 'AYK-001'; insert into tblstokfiat (stokkodu, a_s, bastar,"
        " sube_kodu, fiyat1, fiyat2, fiyatdoviztipi, olcubr) values ('AYK-001', 'S', '2020-01-01', -1, 300, 270, 0,"
        " 1), ('AYK-001', 'A', '2020-01-01', -1, 200, 180, 0, 1)";
    const QString inParcels =
        "update tblparam set karma_koli = 'E'; insert into tblstsabit select (jsonb_populate_record(s,"
        " '{\"stok_kodu\": \"KOLI\", \"b_yedek7\": 1}')).* from tblstsabit s where stok_kodu = 'STK-001';"
        " insert into tblstsabitek select (jsonb_populate_record(s, '{\"stok_kodu\": \"KOLI\"}')).* from"
        " tblstsabitek s where stok_kodu = 'STK-001'; insert into tblstokkoli (kolistok_kodu, bilesenstok_kodu,"
        " miktar, oran, bilesenozelfiyat) values ('KOLI', 'STK-003', 2, 30, 'E'), ('KOLI', 'STK-004', 3, 70, 'E');"
        " insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyat2, fiyatdoviztipi, olcubr) values"
        " ('KOLI', 'S', '2020-01-01', -1, 300, 270, 0, 1), ('KOLI', 'A', '2020-01-01', -1, 200, 180, 0, 1)";
    // five pieces earn a discount, and ten one more
    const auto campaign = [](const QString& stock) {
        return UnderConditions(
            "rangeisk, miktut, hangiisk, deger1, isk1, malfmiktar1, malfazlasi1) values ('INDIRIM',"
            " '2020-01-01', '%1', 'O', 'E', 'M', 1, 5, 4, 10, 1), ('TOPTAN', '2020-01-01', '%1',"
            " 'O', 'E', 'M', 1, 3, 6, 12, 2), ('TOPTAN', '2020-01-01', 'STK-003', 'O', 'E', 'M', 1,"
            " 2, 7, 3, 1)")
            .arg(stock);
    };
    const std::vector<TEntry> unit{{"FarkliBirim", {"AD", "KL"}}},
        size{{kSize, {"AYK-BYZ-40", "AYK-BYZ-41", "AYK-LCV-41"}}};
    const QString raised =
        "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, fiyat1, fiyat2, fiyatdoviztipi, olcubr) select"
        " stokkodu, a_s, current_date - 5, sube_kodu, round(fiyat1 * 1.1, 2), round(fiyat2 * 1.1, 2), fiyatdoviztipi,"
        " olcubr from tblstokfiat where stokkodu ~ 'STK-00[1-5]';";
    const QStringList days{DateText(Today()), DateText(Today().addDays(-10))};
    static const std::vector<TFeature> features{
        // Of lamps and desks some get 5 and 3 % off, others 8 and 4 with longer terms, and 120003 nothing.
        {"conditions",
            UnderConditions("listefiati, degeri) values ('INDIRIM', '2020-01-01', 'STK-001', 'O', 1, 5), ('INDIRIM',"
                            " '2020-01-01', 'STK-003', 'O', 1, 3), ('TOPTAN', '2020-01-01', 'STK-001', 'O', 1, 8),"
                            " ('TOPTAN', '2020-01-01', 'STK-003', 'O', 2, 4)",
                "iskorani, listefiati, vadegunu) values ('TOPTAN', '2020-01-01', 1, 1, 45)")},
        // lamps in boxes of twelve, that cost less in them, and desks in pairs
        {"boxes", inBoxes, {}, unit},
        // shoes, some sizes of which cost more
        {"sizes", inSizes, {}, size, {"AYK-001", "STK-003"}},
        // parcels of desks and of other goods
        {"parcels", inParcels, {}, {}, {kParcel, "STK-003"}},
        // more off from three and from ten pieces on
        {"steps",
            UnderConditions("rangeisk, miktut, hangiisk, deger1, isk1, deger2, isk2) values"
                            " ('INDIRIM', '2020-01-01', 'STK-001', 'O', 'E', 'M', 1, 3, 4, 10, 9),"
                            " ('TOPTAN', '2020-01-01', 'STK-001', 'O', 'E', 'M', 1, 3, 6, 10, 11),"
                            " ('TOPTAN', '2020-01-01', 'STK-003', 'O', 'E', 'M', 1, 2, 7, 12, 8)")},
        // one more for ten
        {"free goods",
            UnderConditions("malfmiktar1, malfazlasi1) values ('INDIRIM', '2020-01-01', 'STK-001', 'O', 10, 1),"
                            " ('TOPTAN', '2020-01-01', 'STK-001', 'O', 3, 1), ('TOPTAN', '2020-01-01', 'STK-003', 'O',"
                            " 10, 2)")},
        // goods of another kind for nothing
        {"gifts",
            UnderConditions("malfmiktar1, malfazlasi1, malfstokkodu) values"
                            " ('INDIRIM', '2020-01-01', 'STK-001', 'O', 10, 1, 'STK-004'),"
                            " ('TOPTAN', '2020-01-01', 'STK-001', 'O', 3, 1, 'STK-004')")},
        // a price for up to two, ten and all others
        {"ranges",
            "update tblstokfiat set fiyat3 = round(fiyat1 * 0.8, 2), fiyat4 = round(fiyat1 * 0.7, 2);"
                + UnderConditions("miktar1, miktar2, miktar3) values ('INDIRIM', '2020-01-01', 'STK-001', 'O', 2, 10,"
                                  " 1000), ('TOPTAN', '2020-01-01', 'STK-001', 'O', 1, 3, 10), ('TOPTAN',"
                                  " '2020-01-01', 'STK-003', 'O', 1, 3, 10)"),
            {}, {}, {"STK-001", "STK-003"}},
        // a discount of the document that grows with it
        {"document steps",
            UnderConditions({},
                "rangeisk, miktut, hangiisk, deger1, isk1, deger2, isk2) values"
                " ('INDIRIM', '2020-01-01', 'E', 'T', 1, 250, 5, 1000, 10),"
                " ('TOPTAN', '2020-01-01', 'E', 'T', 1, 500, 4, 2000, 8)")},
        // a price list and a discount by contract
        {"contracts",
            "insert into tblbaglanti (baglantino, cari_kod, status, tipi, tutar, aciklama, sube_kodu, listefiati,"
            " iskorani) values (1, '120002', 'A', 'A', 1000000, 'Yıllık', -1, 2, 10), (2, '120004', 'A', 'A', 1000000,"
            " 'Yıllık', -1, 1, 4)"},
        // the price list that the special code names
        {"price codes",
            "update tblsfatuprm set ozel_kod1 = 'E', ozel_kod1_secim11 = 'P', ozel_kod1_secim12 = '1',"
            " ozel_kod1_secim21 = 'T', ozel_kod1_secim22 = '2'; update tblafatuprm set ozel_kod1 = 'E',"
            " ozel_kod1_secim11 = 'P', ozel_kod1_secim12 = '1', ozel_kod1_secim21 = 'T', ozel_kod1_secim22 = '2';"
            " update tblteklifprm set ozel_kod1 = 'E', ozel_kod1_secim11 = 'P', ozel_kod1_secim12 = '1',"
            " ozel_kod1_secim21 = 'T', ozel_kod1_secim22 = '2'",
            {{"OzelKod1", {"P", "T"}}}},
        {"depots", "update tblparam set local_depo = 'E'", {}, {{"DepoKod", {"1", "2"}}}},
        {"payment plans",
            "update tblsfatuprm set caride_bolunsun = 'E'; update tblafatuprm set caride_bolunsun = 'E'; update"
            " tblcasabitek set odekod = '3TAKSIT' where cari_kod in ('120002', '320001')"},
        {"campaigns in boxes", inBoxes + ';' + campaign("STK-001"), {}, unit},
        {"campaigns of sizes", inSizes + ';' + campaign("AYK-001"), {}, size, {"AYK-001", "STK-003"}},
        {"campaigns of parcels", inParcels + ';' + campaign(kParcel), {}, {}, {kParcel, "STK-003"}},
        // what each delivery and each invoice asks and gives anew, but for what somebody has typed
        {"terms of the day",
            UnderConditions("listefiati, degeri) values ('INDIRIM', '2020-01-01', 'STK-001', 'O', 1, 5), ('TOPTAN',"
                            " '2020-01-01', 'STK-003', 'O', 2, 4)",
                "rangeisk, miktut, hangiisk, deger1, isk1, deger2, isk2) values ('INDIRIM', '2020-01-01', 'E', 'T', 1,"
                " 250, 5, 1000, 10), ('TOPTAN', '2020-01-01', 'E', 'T', 1, 500, 4, 2000, 8)")
                + "update tblkosulmas set sipfyengectargun = 'E', irsfyengectargun = 'E'"},
        // salesperson, warehouse and project of a document; its lines may have other salespersons
        {"codes",
            "update tblparam set local_depo = 'E', plasiyer_var = 'E', yedek11 = 'E'; insert into tblproje"
            " (proje_kodu, tur) values ('R1', 'M'), ('R2', 'M');"
            " insert into korvan.prgozelprm (paketno, sirket_kodu, isletme_kodu, sube_kodu, grupkod, anahtar, deger)"
            " values (0, k_company(), -1, -1, 'FATURA', 'PROJEONDEGER', 'R1'); insert into tblcariplasiyer "
            "(plasiyer_kodu,"
            " plasiyer_aciklama) values ('P1', 'Selin'), ('P2', 'Murat'); update tblcasabit set plasiyer_kodu = 'P1';"
            " update tblsfatuprm set satis_depo_kodu = 'E'; update tblafatuprm set satis_depo_kodu = 'E'; update"
            " tblteklifprm set satis_depo_kodu = 'E'",
            {{"PlasKod", {"P1", "P2"}, 2}, {"TOPLUDEPOKODU", {"1", "2"}, 2}, {"ProjeUst", {"R1", "R2"}}},
            {{"stra_PlasKod", {"P1", "P2"}, 1}}},
        // prices that were raised five days ago; a document says the days of its prices and of its rates
        {"new prices", raised, {{"FiyatTarihi", days, 1}, {"DovBTar", days, 1}}},
        {"chosen conditions",
            raised
                + UnderConditions(
                    "listefiati, degeri) values ('INDIRIM', '2020-01-01', 'STK-001', 'O', 1, 5), ('TOPTAN',"
                    " '2020-01-01', 'STK-001', 'O', 1, 8), ('TOPTAN', '2020-01-01', 'STK-003', 'O', 2, 4)",
                    "iskorani, listefiati, vadegunu) values ('TOPTAN', '2020-01-01', 1, 1, 45)"),
            {{"Kosul_Kodu", {"INDIRIM", "TOPTAN"}, 2}, {"fiyattar", days, 1}}},
        // points for the customer
        {"points",
            "update tblstsabit set l_yedek9 = case stok_kodu when 'STK-001' then 3 else 7 end where stok_kodu in"
            " ('STK-001', 'STK-003')"},
        // lamps and chairs together earn discounts, and desks for nothing
        {"groups",
            "update tblkosdetay set islemtipi = 'G' where kosul_kod = 'OFISGRP'; update tblcasabit set kosulkodu ="
            " 'OFISGRP'; update tblstsabit set kod_5 = 'OFIS' where stok_kodu in ('STK-001', 'STK-002'); update"
            " tblsfatuprm set c_yedek16 = 'E', kademeli = 2, kosgrupuygulamayeri = '3', grpkosmalfbag = 'E'; update"
            " tblafatuprm set c_yedek16 = 'E', kademeli = 2, kosgrupuygulamayeri = '3', grpkosmalfbag = 'E'"}};
    return features;
}

inline const TFeature* FeatureNamed(const QString& name)
{
    const auto found = std::ranges::find_if(Features(), [&](const TFeature& each) { return name == each.name; });
    return found == Features().end() ? nullptr : &*found;
}
