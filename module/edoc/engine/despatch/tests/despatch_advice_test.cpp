/*
 * Builds e-waybills from sample documents, from a saved document and from rows put straight into
 * the waybill tables, and compares the XML with the values expected. A TWaybillDesk holds the
 * document, options and codes that a build reads, so a test changes these and builds again. Tests
 * that take the TJudges also submit validated XML to it. For that reason main asks for the verdict
 * last, after the tests that submit, and returns the count of failures.
 */
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/despatch/api_waybill.h"
#include "module/edoc/engine/despatch/despatch.h"
#include "module/edoc/engine/parties/tests/outline.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/engine/ubl/document_converter.h"
#include "module/edoc/rules/model/style_sheet.h"
#include "module/edoc/rules/model/tests/judges.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/designs/design_data.h"
#include <QCoreApplication>

// Writes OwnSheet to a temporary file and passes only its path with the design values, so the
// builder has to read the sheet from disk before it can embed it.
static TDesignValues WithOwnSheet(const QString& values)
{
    const QString file = NewTempFile("own.xslt");
    WriteWholeFile(file, OwnSheet);
    return DesignOf(values, TDesignValues("XSLTPath#-1#-1#0#$" + file));
}

// Ten lamps at 100 and four chairs at 250, issued on 10 March 2024 and leaving the day after.
struct TWaybillDesk : TSampleDocument {
    explicit TWaybillDesk(TAltFat kind = afSIrs) : TSampleDocument(kind)
    {
        fat.Ust.Tarih = DateOf(2024, 3, 10);
        Head("DMI000000000007", "120100");
        fat.Ust.Gib_Fatirs_No = "DMI2024000000007";
        Line("STK-001", 10, 100);
        Line("STK-002", 4, 250);
        // The lines come to 10 x 100 + 4 x 250 = 2000; the total is set by hand to 2400, as with
        // 20 per cent VAT, and it is the amount expected later as the goods value of the whole
        // shipment.
        fat.Ust.GenelToplam = 2400;
        typed.DPERSON2FIRSTNAME = "Ali", typed.DPERSON2FAMILYNAME = "Can", typed.DPERSON2NID = "10000000146";
        // Departure lies one day after the issue. WhatStopsAWaybill relies on this date: a 12
        // March in the design comes too late for it.
        typed.SEVKTAR = QDateTime({2024, 3, 11}, {9, 30});
    }
    // Makes a new conversion from the current options on each call, so what a test changes between
    // two builds takes effect in the second. The codes are kept from one build to the next.
    UblNode Build(const QString& values = {})
    {
        TEDocConversion conversion(options, codes, WithOwnSheet(values), fat.Ust.DovizTip);
        return BuildDespatch(conversion, fat);
    }
    TGnlKalem& Kalem(int index) { return *fat.FGnlKalemler.GetKalem(index); }

    // Refers into the desk's own fat, which the base has constructed by now, so what a test writes
    // here is what BuildDespatch reads. A copied desk would still refer to the fat of the first
    // one.
    TEIrsEkBilgiler& typed = fat.EIrsEkBilgiler;
    TEDocOptions options{.Irsaliye = true};
    TEDocCodes codes;
};

static void APlainWaybill(TJudges& judges)
{
    TWaybillDesk desk;
    const UblNode advice = desk.Build();
    CHECK(advice.text("ID") == "DMI2024000000007" && advice.text("ProfileID") == "TEMELIRSALIYE");
    CHECK(advice.text("DespatchAdviceTypeCode") == "SEVK" && advice.text("IssueDate") == "2024-03-10");
    CHECK(advice.text("DeliveryCustomerParty/Party/PartyIdentification/ID") == "9876543217");
    CHECK(EmbeddedStyleSheet(advice) == OwnSheet);
    EXPECT_OUTLINE(
        advice.find("Shipment"), "-|Ali|Can|-|TCKN:10000000146|Çankaya|Ankara|-|Türkiye|2024-03-11|09:30:00");
    EXPECT_OUTLINE(advice.all("DespatchLine"), "1|C62:10|-|Masa lambası|STK-001|2|C62:4|-|Ofis koltuğu|STK-002");
    judges.Submit("plain", ValidatedXml(advice));

    // Without a number of its own the waybill must get the same ID again: the prefix DMI, the year
    // 2024 and the last nine digits of DMI000000000007.
    desk.fat.Ust.Gib_Fatirs_No = "";
    desk.fat.Prm.EFATBIRIMKOD = "DMI";
    desk.fat.Ust.Cari.EBelgeUnvan = "Ortak";
    // Details given in the options take the place of the typed ones as a whole. Ali Can is still
    // in typed, but since these name only a carrier, no driver may appear.
    desk.options.EirsEkBilgiler = TEIrsEkBilgiler{.CARRIERVKN = "10000000146", .CARRIERNAME = "Hızlı"};
    const UblNode again = desk.Build();
    CHECK(
        again.text("ID") == "DMI2024000000007" && again.text("DeliveryCustomerParty/Party/PartyName/Name") == "Ortak");
    CHECK(!again.find("Shipment/ShipmentStage/DriverPerson"));
    // The number has eleven digits, so it is expected as a TCKN although it came in CARRIERVKN;
    // the ten-digit carriers in the tests below become VKN.
    EXPECT_OUTLINE(again.find("Shipment/Delivery/CarrierParty"), "TCKN:10000000146|Hızlı|-|-|-");
}

static void TheDesignFillsWhatWasNotTyped(TJudges& judges)
{
    // Each entry is a field number, with .n for the nth of a repeated group or @n for a line
    // counted from 0. Some groups are incomplete on purpose: 1074.1 has no 1073.1, 1083.2 has no
    // 1084.2 and 1100.2 is blank. They must leave no trace, so one driver, one trailer plate and
    // one note are expected.
    const QString design =
        "1072=06A1|1074.1=x|1073.2=Can|1074.2=Er|1076.2=10000000146|1077=1111111111|1079=Yol|1080=D|1081=C|1082=L|"
        "1083.1=DORSEPLAKA|1084.1=06B2|1083.2=x|2043=06100|2045=Bolu|1085=10.03.2024|1086=08:15|1002=18:00|"
        "1100.1=Kırılır|1100.2= |1046.1=R1|1047.1=T|1049.1=01.03.2024|1004=S-1|1005=02.03.2024|"
        "2003@1=Koltuk|2004@1=Not|2002@1=B|2005@1=S|2006@1=M|2009@1=Marka|2035@1=P1|2036@1=2|2037@1=BX|2032@1=a";
    TWaybillDesk desk;
    desk.options.SiparisBas = true;
    // Assigning a whole new set also empties the driver and the departure that the desk had typed;
    // otherwise they would hide the driver of the design.
    desk.typed = {.MATBUKULLANILSIN = 1, .MATBUNO = "A-5", .MATBUTARIH = DateOf(2024, 3, 9)};
    const UblNode advice = desk.Build(design);
    EXPECT_OUTLINE(advice.find("Shipment"),
        "-|PLAKA:06A1|Can|Er|-|TCKN:10000000146|Çankaya|Bolu|06100|Türkiye|VKN:1111111111|Yol|D|C|L|2024-03-10|08:15:"
        "00|DORSEPLAKA:06B2");
    // Field 1002 says 18:00, but the goods leave at 08:15 on the day of issue, and 08:15 is
    // expected as the time of issue too.
    CHECK(advice.text("IssueTime") == "08:15:00" && advice.text("DespatchAdviceTypeCode") == "MATBUDAN");
    EXPECT_OUTLINE(advice.all("Note"), "Kırılır");
    EXPECT_OUTLINE(advice.all("OrderReference"), "S-1|2024-03-02");
    EXPECT_OUTLINE(advice.all("AdditionalDocumentReference").at(0), "R1|2024-03-01|T");
    EXPECT_OUTLINE(advice.all("AdditionalDocumentReference").at(1), "A-5|2024-03-09|MATBU İRSALİYE BİLGİLERİ");
    // The fields marked @1 belong to the chairs: Koltuk replaces their stock name, while the
    // quantity stays 4. The order S-1 comes from the header fields 1004 and 1005.
    EXPECT_OUTLINE(advice.all("DespatchLine").at(1), "2|Not|C62:4|2|S-1|2024-03-02|Koltuk|Marka|B|S|M|a|-|-|P1|2|BX");
    judges.Submit("designed", ValidatedXml(advice));

    TWaybillDesk typed;
    // What was typed wins over the design for the plate, the driver, the carrier and the trailer.
    // City, postal code and departure still come from the design, even though the desk has typed a
    // departure of 11 March 09:30.
    typed.typed.LICENSEPLATEID = "34A1", typed.typed.DORSEPLAKA3 = "34B2", typed.typed.CARRIERVKN = "2222222222";
    EXPECT_OUTLINE(typed.Build(design).find("Shipment"),
        "-|PLAKA:34A1|Ali|Can|-|TCKN:10000000146|Çankaya|Bolu|06100|Türkiye|VKN:2222222222|-|-|-|-|2024-03-10|08:15:00|"
        "DORSEPLAKA:34B2");
}

// Ten pieces at 100; a piece weighs 2.5 kg.
static void QuantityAndPriceFitTheirUnit(TJudges& judges)
{
    // Ten pieces are 10 x 2.5 = 25 kg, and 100 a piece is 100 / 2.5 = 40 a kilo, so both ways give
    // 1000. With NONE the unit entered decides, with FIYAT_OLCUBIRIMI the unit of the price. The
    // first unit is expected with OLCUBIRIMI, when other units are not allowed ('H'), and when the
    // unit is 0.
    const struct {
        const char* setting;
        char otherUnitsAllowed;
        uint8_t entered, priced;
        const char *quantity, *price;
    } cases[] = {
        {"NONE", 'E', 2, 1, "KGM:25", "TRY:40.00"},
        {"NONE", 'H', 2, 1, "C62:10", "TRY:100.00"},
        {"OLCUBIRIMI", 'E', 2, 2, "C62:10", "TRY:100.00"},
        {"FIYAT_OLCUBIRIMI", 'E', 1, 2, "KGM:25", "TRY:40.00"},
        {"FIYAT_OLCUBIRIMI", 'E', 2, 1, "C62:10", "TRY:100.00"},
        {"FIYAT_OLCUBIRIMI", 'E', 0, 0, "C62:10", "TRY:100.00"},
    };
    for (const auto& each : cases) {
        TWaybillDesk desk;
        desk.options.IrsaliyeFiyatBas = true;
        desk.fat.Prm.FARKLI_BIRIMDEN_GIRI = each.otherUnitsAllowed;
        TGnlKalem& line = desk.Kalem(0);
        // The second unit has its name in OBR[2] but its factor in BrCevrim[1].
        line.OBR[2] = "KG", line.BrCevrim[1] = 2.5, line.Olcubr = each.entered, line.Stra_FiyatBirimi = each.priced;
        WriteSetting("EFATURA", each.setting, "");
        const UblNode advice = desk.Build();
        // The setting is taken away before anything is checked, so the next case starts without
        // it.
        RemoveSetting("EFATURA", each.setting);
        EXPECT_OUTLINE(advice.find("DespatchLine/DeliveredQuantity"), each.quantity);
        EXPECT_OUTLINE(advice.find("DespatchLine/Shipment"), QString("-|-|0|TRY:1000.00|-|") + each.price);
        EXPECT_OUTLINE(advice.find("Shipment/GoodsItem"), "TRY:2400.00");
        // Compares addresses and is true for the first case alone. This works because each is a
        // reference into the array; the address of a copy would never match.
        if (&each == cases)
            judges.Submit("with prices", ValidatedXml(advice));
    }
}

// The buyer adds the VAT himself.
static void PricesWithVat()
{
    TWaybillDesk desk;
    desk.options.IrsaliyeFiyatBas = desk.fat.Ust.KDV_Dahilmi = true;
    // 120 with 20 per cent VAT inside is 100 without it, and 10 x 100 gives the goods value of
    // 1000.
    desk.Kalem(0).STra_BF = 120;
    EXPECT_OUTLINE(desk.Build().find("DespatchLine/Shipment"), "-|-|0|TRY:1000.00|-|TRY:100.00");
}

// Four kinds of waybill that leave the plain path: goods in parcels, market goods, labelled steel
// and a transfer between stores. Each has its own desk, so the fields set for one do not reach the
// next.
static void SpecialWaybills(TJudges& judges)
{
    TWaybillDesk parcel;
    parcel.Kalem(0).Koli_Inc = 5;  // packed in the other line
    // The package line counts by STra_GCMIK2, so 3 is expected and not the 4 it was entered with.
    // The lamps packed in it get no line, which leaves a LineCountNumeric of 1.
    parcel.Kalem(1).Koli_Inc = -1, parcel.Kalem(1).STra_GCMIK2 = 3, parcel.Kalem(1).KoliStok = true;
    CHECK(parcel.Build().text("LineCountNumeric") == "1");
    EXPECT_OUTLINE(parcel.Build().all("DespatchLine"), "1|C62:3|-|Ofis koltuğu|STK-002");
    parcel.fat.Prm.FARKLI_BIRIMDEN_GIRI = 'E';  // a carton of four, one of them free
    parcel.Kalem(1).OBR[2] = "KG", parcel.Kalem(1).BrCevrim[1] = 0.25, parcel.Kalem(1).Olcubr = 2;
    // The 3 pieces and the free one make 4, and 4 x 0.25 is the KGM:1 expected; without the free
    // one it would be 0.75.
    parcel.Kalem(1).KKMalF = 1;
    EXPECT_OUTLINE(parcel.Build().find("DespatchLine/DeliveredQuantity"), "KGM:1");

    TWaybillDesk market;
    market.fat.Ust.HalFaturasi = THalFatTip::ftEirsaliye;
    market.Kalem(0).KalemDetay.KunyeNo = "1234567890123456789";
    CHECK(market.Build().text("ProfileID") == "HKSIRSALIYE");
    // The second line has no KunyeNo, yet its identification is still expected.
    EXPECT_OUTLINE(
        market.Build().all("DespatchLine/Item/AdditionalItemIdentification"), "KUNYENO:1234567890123456789|KUNYENO:-");
    judges.Submit("market", ValidatedXml(market.Build()));

    TWaybillDesk steel;
    steel.fat.Ust.IDIS = true;
    // The label rows below find their lines by these keys, so they must be set and must differ.
    steel.Kalem(0).IncKeyNo = 901, steel.Kalem(1).IncKeyNo = 902;
    CHECK(Complaint([&] { steel.Build(); }).contains("sevkiyat numarası"));
    const auto label = [&](int line, const char* shipment, const char* number) {
        TXQuery().Execute(
            Sql("Insert Into TBLIDISDETAY (TABLOTIPI, REFINCKEYNO, SEVKIYATNO, ETIKETNO) Values (%1, %2, %3, %4)",
                BelgeTipiGrubu(AltFatKod[afSIrs]), steel.Kalem(line).IncKeyNo, shipment, number));
    };
    // Two labels of one shipment, spelt in different case: later both labels must appear, but SE-1
    // only once. The second line has no label yet, so the next build must still fail.
    label(0, "SE-1", "E1"), label(0, "se-1", "E2");
    CHECK(Complaint([&] { steel.Build(); }).contains("etiket numarası"));
    label(1, "SE-2", "E3");
    EXPECT_OUTLINE(steel.Build().all("DespatchSupplierParty/Party/PartyIdentification"),
        "VKN:1234567890|SEVKIYATNO:SE-1|SEVKIYATNO:SE-2");
    EXPECT_OUTLINE(
        steel.Build().all("DespatchLine/Item/AdditionalItemIdentification"), "ETIKETNO:E1|ETIKETNO:E2|ETIKETNO:E3");
    judges.Submit("steel", ValidatedXml(steel.Build()));

    TWaybillDesk transfer;
    transfer.fat.Ust.FtIrSip = afDepo;
    CHECK(CariBilgiGetir("120101", transfer.fat.Ust.TesCari, transfer.stocks));
    // Builds anew on each call and joins the number of the receiver and that of its agent, so one
    // comparison covers both.
    const auto ids = [&] {
        const UblNode party = transfer.Build().find("DeliveryCustomerParty/Party");
        return party.text("PartyIdentification/ID") + ' ' + party.text("AgentParty/PartyIdentification/ID");
    };
    transfer.fat.Ek.Acik[3] = "VIRMAN", transfer.fat.Ek.Acik[4] = "120101";
    CHECK(ids() == "9876543217 9876543217");
    // 9876543217 belongs to customer 120100 and 10000000146 to 120101. The option moves only the
    // agent to 120101; the setting below moves the receiver as well.
    transfer.options.TeslimCariKullan = true;
    CHECK(ids() == "9876543217 10000000146");
    WriteSetting("POS", "EIRSALIYE_CARISI", "");
    // The document itself must keep its customer 120100: the exchange may show in the XML only.
    CHECK(ids() == "10000000146 10000000146" && transfer.fat.Ust.Cari.Kod == "120100");
}

static void ASavedWaybillInDollars()
{
    TSampleDocument saved(afSIrs);
    saved.Head("DMI000000000001", "120100");
    saved.Line("STK-001", 10, 100);
    TGnlKalem& line = *saved.fat.FGnlKalemler.IlkKalem();
    saved.fat.Ust.DovizTip = line.STra_DOVTIP = 1;
    saved.fat.Ust.DovBazTar = saved.fat.Ust.Tarih;
    // 100 lira against 2.5 dollars is a rate of 40. Ten pieces make 25 dollars, or 30 with 20 per
    // cent VAT, which matches 1200 / 40.
    line.STra_DOVFIAT = 2.5;
    // The converter below is given only the kind and the number, so the document has to be stored
    // first.
    CHECK(saved.Save() || saved.Tell());

    TDocumentConverter converter;
    converter.AltFat = afSIrs;
    converter.Irsaliye = converter.IrsaliyeFiyatBas = true;
    converter.EirsEkBilgiler = TEIrsEkBilgiler{.CARRIERVKN = "1111111111"};
    for (const auto& [inDollars, amounts] :
        {std::pair{false, "TRY:1200.00|TRY:100.00"}, {true, "USD:30.00|USD:2.50"}}) {
        converter.DovizliDegerBasilsin = inDollars;
        const UblNode advice = UblNode::FromXml(
            converter.Convert("DMI000000000001", [](TBuiltDocument& built) { return ValidatedXml(built.Document); }));
        const std::vector shown{
            advice.find("Shipment/GoodsItem"), advice.find("DespatchLine/Shipment/GoodsItem/InvoiceLine/Price")};
        EXPECT_OUTLINE(shown, amounts);
    }
}

static void WhatStopsAWaybill()
{
    // In the first case 12 March lies after the typed departure of 11 March. The others put words
    // where a date or a quantity is needed, and the complaint must quote them.
    const struct {
        const char *design, *complaint;
    } cases[] = {
        {"1001=12.03.2024", "12.03.2024 Sevk Tarihi: 11.03.2024"},
        {"1001=soon", "soon"},
        {"1046=R|1049=soon", "IssueDate is not Valid [ soon ]"},
        {"2035@0=P|2036@0=many", "many"},
    };
    TWaybillDesk desk;
    for (const auto& each : cases)
        CHECK(Complaint([&] { desk.Build(each.design); }).contains(each.complaint));
    // Unlike a date, an unreadable time does not stop the waybill; a valid one is expected in its
    // place.
    CHECK(desk.Build("1002=soon").time("IssueTime").isValid());
    desk.Kalem(1).OBR[1] = "TP";
    CHECK(Complaint([&] { desk.Build(); }).contains("( TP ) is not matched"));
    // The unmatched unit TP is still there, so this also shows that carrier and driver are checked
    // before the units of the lines.
    desk.typed = {};
    CHECK(Complaint([&] { desk.Build(); }).startsWith("Taşıyıcı Bilgisi veya Şoför"));
}

static void RowsOfAnotherProgram(TJudges& judges)
{
    // Selecting from kur puts the key of the dollar into doviztip. Two values are there to be
    // changed on the way: the number in small letters must come out in capitals, and 12.345 as
    // 12.35.
    Database().run(
        "insert into tbleirsmas (inckeyno, sube_kodu, ftirsip, durum, fatirs_no, carikod, tarih, doviztip, geneltoplam,"
        " cust_cari_verginumarasi, cust_cari_isim, cust_cari_ulkekodu, cust_cari_il, cust_cari_ilce, "
        "cust_cari_postakodu,"
        " ship_sevktar, ship_licenseplateid, ship_dperson3firstname, ship_dperson3familyname, ship_dperson3nid,"
        " ship_carriervkn, ship_carriername, ship_carriersubcity, ship_carriercity, ship_carriercountry, "
        "shipdorseplaka2)"
        " select 900, 0, '3', 0, 'dmi2024000000009', '120100', '2024-03-10', sira, 12.345, '9876543217', 'Ortak', "
        "'TR', 'Ankara',"
        " 'Çankaya', '06100', '2024-03-11 09:30', '34A1', 'Ali', 'Can', '10000000146', '1111111111', 'Yol', 'Gebze', "
        "'Kocaeli',"
        " 'Türkiye', '34B2' from kur where isim = 'USD'");
    Database().run("insert into tbleirskalem (eirsmasinc, sira, stok_kodu, stok_adi, stra_gcmik, olcubr, stra_bf, "
                   "siparisno, siparis_tarih, sipkont)"
                   " values (900, 2, 'B', 'Un', 0.333, 'KG', 3, 'S-1', '2024-03-01', 3), (900, 1, 'A', 'Çuval', 2, "
                   "'AD', 0, null, null, 3)");
    Database().run("insert into tbleirsnotes (eirsmasinc, description, note) values (900, 'A', 'B')");

    TEDocCodes codes;
    const auto convert = [&](int key) {
        return ConvertApiWaybill(key, codes, [](TBuiltDocument& built) { return ValidatedXml(built.Document); });
    };
    const UblNode advice = UblNode::FromXml(convert(900));
    CHECK(!EmbeddedStyleSheet(advice).isEmpty() && !advice.find("DeliveryCustomerParty/Party/Contact"));
    CHECK(advice.text("ID") == "DMI2024000000009" && advice.text("Note") == "A;B");
    EXPECT_OUTLINE(advice.find("Shipment"),
        "-|USD:12.35|PLAKA:34A1|Ali|Can|-|TCKN:10000000146|Çankaya|Ankara|06100|Türkiye|"
        "VKN:1111111111|Yol|Gebze|Kocaeli|Türkiye|2024-03-11|09:30:00|DORSEPLAKA:34B2");
    EXPECT_OUTLINE(
        advice.all("DespatchLine"), "1|C62:2|-|Çuval|A|2|KGM:0.333|3|S-1|2024-03-01|Un|B|-|-|0|USD:1.00|-|USD:3.00");
    judges.Submit("API", ValidatedXml(advice));

    TGnlEIrsaliye waybill;
    CHECK(waybill.BulveGetir(900));
    CHECK(GetApiDesignFieldValues(waybill.DesignData(), edtWaybill).Header(1043) == "muhasebe@ortak.example");

    const struct {
        const char *change, *complaint;
    } cases[] = {
        {"ship_carriervkn = null", "Taşıyıcı Bilgisi Boş Geçilemez!"},
        {"ship_dperson3firstname = null", "Sürücü Bilgileri"},
        {"ship_licenseplateid = null", "Taşıyıcı Bilgileri Boş Olamaz!"},
        {"ftirsip = '4'", "İrsaliye bilgilerine ulaşılamadı..."},
    };
    // The changes add up, as no row is restored. The missing driver must be reported although the
    // carrier is missing too, and the missing plate before both, so the order of the cases proves
    // the order of the checks.
    for (const auto& each : cases) {
        Database().run(std::string("update tbleirsmas set ") + each.change + " where inckeyno = 900");
        CHECK(Complaint([&] { convert(900); }).startsWith(each.complaint));
    }
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const TTwoCompanies companies;
    TJudges judges;
    APlainWaybill(judges);
    TheDesignFillsWhatWasNotTyped(judges);
    QuantityAndPriceFitTheirUnit(judges);
    PricesWithVat();
    SpecialWaybills(judges);
    ASavedWaybillInDollars();
    WhatStopsAWaybill();
    RowsOfAnotherProgram(judges);
    CHECK(judges.Verdict());
    return failures;
}
