// What a conversion refuses and how it says so, what designs add, and what it reads.
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/engine/ubl/tests/ubl_sample.h"
#include "module/edoc/rules/model/tests/judges.h"
#include "module/invoice/engine/export/export_data.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include <QFile>

namespace {
using S = TUblSample;

void Refusals()
{
    const auto withheld = [](S& s, int code) { s.Lamps(), s.Withhold(), s.converter.TevkifatGenel = code; };
    const auto exported = [](S& s, TIhrIthTip terms) {
        s.Lamps(), s.converter.Ihracat = true, s.ust.Exporttype = terms;
    };
    // clang-format off
    const std::pair<std::function<void(S&)>, const char*> cases[] = {
        {[](S& s) { s.Lamps(), s.ust.SarjFaturasi = TSarjTip::ftSarj; }, "Hata Kod:6Şarj işleminin başlama"},
        {[](S& s) { s.Lamps(), s.Design(1001, "31.02.2026"); }, "Hata Kod:7'31.02.2026' is not a valid date"},
        {[](S& s) { s.Lamps(), s.ust.EfatOzelKod = 555; }, "Hata Kod:7KDV Oran Kontrolüne"},
        {[](S& s) { s.Lamps(), s.ust.Exporttype = ftIhrKayit; }, "Hata Kod:9İhraç Kayıtlı Faturada Özel Kod Girilmelidir!"},
        {[](S& s) { s.Lamps(), s.ust.Tipi = ftIhracat, s.ust.Exporttype = ftIhrKurFarki; }, "Hata Kod:9İhraç Kayıtlı Faturada Özel Kod Girilmelidir!"},
        {[](S& s) { s.Lamps(), s.ust.EfatOzelKod = 701; }, "Hata Kod:9İhraç kayıtlı satışların özel kodu (701)"},
        {[](S& s) { s.Lamps(), s.ust.YatirimTesvik = true, s.ust.EfatOzelKod = 701; }, "Hata Kod:9Yatırım Teşvik Faturasında"},
        {[](S& s) { s.InDollars(s.Lamps()), s.ust.DovizTip = 77; }, "Hata Kod:12Korvan currency code( 77 )"},
        {[](S& s) { s.Lamps(), s.ust.YatirimTesvik = true; }, "Hata Kod:14Yatırım teşvik belge no"},
        {[](S& s) { s.Lamps(), s.ust.IDIS = true; }, "Hata Kod:18İDİS"},
        {[](S& s) { s.Lamps(), s.converter.IsEArsiv = s.converter.EpostaBas = true, s.converter.DizaynNo = -2; }, "Hata Kod:19Elektronik Belge Gönderimi"},
        {[](S& s) { s.Lamps(), s.ust.Cari.MuhasebatCari = true, s.Design(1088, "TRY"); }, "Hata Kod:19PaymentMeans-PayeeFinancialAccount-ID"},
        {[&](S& s) { withheld(s, 0); }, "Hata Kod:25Tevkifat Kodu girilmelidir!"},
        {[&](S& s) { withheld(s, 699); }, "Hata Kod:65Tevkifat Açıklaması Girilmelidir!"},
        {[](S& s) { s.Add("STK-004", 1, 250); }, "Hata Kod:53Özel/İstisna kodu girilmelidir!"},
        {[](S& s) { s.Add("STK-004", 1, 250), s.ust.EfatOzelKod = 399; }, "Hata Kod:53Özel/İstisna kod açıklaması girilmelidir!"},
        {[](S& s) { s.Lamps(), s.Add("STK-004", 1, 250); }, "Hata Kod:38Özel/İstisna kodu girilmelidir!"},
        {[](S& s) { s.Lamps().OBR[1] = "ZZ"; }, "Bir kalemin ölçü birimi"},
        {[&](S& s) { exported(s, ftCf); }, "Hata Kod:101Uyumsuz İhracat Tipi:ftCf"},
        {[&](S& s) { exported(s, ftFob); }, "Hata Kod:101 Stok Kodu: STK-001 Gümrük Tarife Kodu Bulunamadı!"},
        {[](S& s) {
             s.Lamps().KalemDetay.STHAR_GTIP = "940529000000", s.ust.EfatOzelKod = 702;
             s.ust.Tipi = ftIhracat, s.ust.Exporttype = ftIhrKayit;
         }, "Hata Kod:101 Stok Kodu: STK-001 Alıcı DİİB No Bilgisi Dolu"},
        {[](S& s) { s.Lamps().StokMevzuat = 7, s.ust.IlacFaturasi = TIlacTip::ftIlac; }, "Hata Kod:103İlaç ve tıbbi cihaz"},
        {[](S& s) { s.Lamps(), s.ust.EfatOzelKod = 350; }, "Hata Kod:106İstisna tipli"},
        {[](S& s) { s.Lamps(), s.Design(1046, "A"), s.Design(1049, "yarın"); }, "Hata Kod:106AdditionalDocumentReference IssueDate is not Valid [ yarın ]"},
        {[](S& s) { s.InDollars(s.Lamps()), s.Lamps(), s.converter.DovizliDegerBasilsin = true; }, "Kalemlerinin hepsi"},
        {[](S& s) { s.Lamps(), s.typedVat = -197; }, "Toplam KDV 3,00 yazılmış, kalemlerin KDV'si 200,00."},
        {[](S& s) { s.Lamps(), s.typedVat = 0.02; }, "Toplam KDV 200,02"},
        {[](S& s) { s.Lamps(), s.Lamps(), s.typedVat = 0.02; }, "none"},
    };
    // clang-format on
    for (const auto& [make, expected] : cases) {
        S sample;
        make(sample);
        if (const QString said = sample.Refusal(); !said.startsWith(expected))
            std::printf("%s instead of %s\n", qUtf8Printable(said), expected), failures++;
    }
}

void OnlyCompleteDocuments()
{
    S s;
    s.saved = true;
    s.Lamps();
    CHECK(s.Refusal() == "none");
    const QString number = s.ust.FatIrs_No;
    const auto refusalAfter = [&](const char* change) {
        TXQuery().Execute(Sql(change, number));
        return s.Refusal();
    };
    CHECK(refusalAfter("update tblfatuirs set fatkalem_adedi = 2 where fatirs_no = %1").endsWith(" (" + number + ')'));
    CHECK(refusalAfter("update tblfatuirs set update_kodu = 'Y' where fatirs_no = %1")
              .endsWith("Belgenizi Toplamlar Sayfasından Tamamlayınız.(" + number + ')'));
    CHECK(refusalAfter("delete from tblfatuirs where fatirs_no = %1").contains("Invoice not found.(" + number));
}

void WhatADesignAdds()
{
    S s;
    s.Lamps().Irsaliyeno = "DMI202600000123";
    s.Lamps().Irsaliyeno = "DMI202600000123";
    s.Lamps();
    s.Set("SIFIRLARITEMIZLE", "9");
    s.converter.SiparisBas = true;
    s.Design(1001, "05.03.2024"), s.Design(1002, "14:30"), s.Design(1004, "SIP-1"), s.Design(1005, "01.03.2024");
    s.Design(1100, "Fiyat $ ile"), s.Design(1100, "  "), s.Design(1003, "Satırdan", 1);
    s.Design(2052, "SIP-2", 1), s.Design(2030, "02.03.2024", 1), s.Design(2031, "40", 1);
    s.Design(2019, "IRS-9", 2), s.Design(2020, "no date", 2), s.Design(2056, "TESELLUM-1");
    s.Design(1046, "B", -1, 5), s.Design(1046, "", -1, 1), s.Design(1046, "A", -1, 2), s.Design(1047, "EK", -1, 2);
    s.Design(1050, "MAKBUZ", -1, 3), s.Design(1063, "04.04.2024"), s.Design(1060, "1,5");
    CHECK(Shows("design", s.Convert(),
        "IssueDate=2024-03-05; IssueTime=14:30:00; Note=Fiyat $ ile|Satırdan; OrderReference/ID=SIP-1; "
        "InvoiceLine/OrderLineReference/LineID=1|40|3; "
        "InvoiceLine/OrderLineReference/OrderReference/ID=SIP-1|SIP-2|SIP-1; "
        "DespatchDocumentReference/ID=600000123|IRS-9; "
        "InvoiceLine/DespatchLineReference/DocumentReference/ID=DMI202600000123|DMI202600000123|IRS-9; "
        "InvoiceLine/ReceiptLineReference/DocumentReference/IssueDate=2024-03-05|2024-03-05|2024-03-05; "
        "AdditionalDocumentReference/DocumentType=EK|XSLT; ReceiptDocumentReference/ID=MAKBUZ; "
        "PaymentTerms/PaymentDueDate=2024-04-04; PaymentTerms/PenaltySurchargePercent=1.5"));
}

// A note that looks like a key gives no value; a customer's design is asked for once.
void TheCompanysDesigns()
{
    Database().run(R"(insert into tbldizaynsabit (dizayntipi, dznadi, basim, metin) values
        (99, 'OZEL', 'H', 'value 1100 each=Notlar "{Not}"' || chr(10) || 'value 1046 group=2 "{No}"'))");
    S s;
    s.Lamps();
    s.fat.Ek.Acik[1] = "Bir\n1066#-1#1#0#$iki";
    int asked = 0;
    s.converter.CariDizayn = true;
    s.converter.DesignNameOf = [&](const QString&) { return asked++, "7;H;OZEL"; };
    s.Convert();
    const QByteArray xml = s.Convert();
    CHECK(asked == 1);
    CHECK(Shows("own design", xml, "Note=Bir 1066#-1#1#0#$iki; AccountingCost="));
    CHECK(UblNode::FromXml(xml).text("AdditionalDocumentReference/ID") == s.ust.FatIrs_No);
}

void ATemporaryStyleSheetGoes()
{
    const QString sheet = NewTempFile("own.xslt");
    WriteWholeFile(sheet, OwnSheet);
    S s;
    s.Lamps();
    s.design = "XSLTPath#-1#-1#0#$" + sheet;
    CHECK(s.Convert().contains(OwnSheet.toBase64()));
    CHECK(!QFile::exists(sheet));
}

void TheDeliveryCustomerBuys()
{
    S s;
    s.Lamps();
    s.ust.TesCari.Kod = "120101";
    CHECK(OtherReceiver(s.ust, s.converter).isEmpty());
    s.converter.TeslimCariKullan = true;
    CHECK(OtherReceiver(s.ust, s.converter) == "120101");
    QString customer, address;
    s.Convert(
        [&](TBuiltDocument& built) { return customer = built.CariKod, address = built.CariEposta, QByteArray(); });
    CHECK(customer == "120101" && address == "ayse.yilmaz@posta.example");
}

void AWaybillGoesToItsOwnBuilder()
{
    TSampleDocument waybill(afSIrs);
    waybill.Head("DMI000000000001", "120100");
    waybill.Line("STK-001", 10, 100);
    CHECK(waybill.Save() || waybill.Tell());
    TDocumentConverter converter;
    converter.AltFat = afSIrs;
    converter.Irsaliye = true;
    converter.EirsEkBilgiler = {.LICENSEPLATEID = "34ABC123",
        .DPERSON1FIRSTNAME = "Ali",
        .DPERSON1FAMILYNAME = "Kaya",
        .DPERSON1NID = "10000000146",
        .SEVKTAR = Today()};
    CHECK(Shows("waybill", converter.Convert("DMI000000000001", Validated), "DespatchLine/DeliveredQuantity=10"));

    // Four of them have been invoiced: these are set aside.
    for (const char* table : {"tblfatuirs", "tblsthar"}) {
        const QString letter = table == QString("tblsthar") ? "sthar_ftirsip" : "ftirsip";
        Database().run(
            Sql("create temp table part as select * from %1 where %2 = '3'", SqlPiece{table}, SqlPiece{letter})
                .toStdString());
        Database().run(Sql("update part set %1 = 'E'", SqlPiece{letter}).toStdString());
        if (letter != "ftirsip")
            Database().run("update part set sthar_gcmik = 0, f_yedek3 = 4, inckeyno = inckeyno + 1000");
        Database().run(Sql("insert into %1 select * from part", SqlPiece{table}).toStdString());
        Database().run("drop table part");
    }
    Database().run("update tblsthar set sthar_gcmik = 6 where sthar_ftirsip = '3'");
    CHECK(Shows("in parts", converter.Convert("DMI000000000001", Validated), "DespatchLine/DeliveredQuantity=6|4"));
    converter.KalemKumule = true;
    CHECK(Shows("as one", converter.Convert("DMI000000000001", Validated), "DespatchLine/DeliveredQuantity=10"));
}

void ThePackingList()
{
    S s;
    s.saved = true;
    s.Lamps().KalemDetay.STHAR_GTIP = "940529000000";
    s.Convert();
    TIhracatEfatObj data(s.fat);
    for (const auto& [goods, packages] : {std::pair{4, 0}, std::pair{6, 2}}) {
        TIhracatCekiItem& row = data.NewCekiItem(*data.KalemItemList[0]);
        row.PaketTip = "KOLI";
        row.KapAdedi = packages;
        CHECK(data.SetMiktar(row, goods));
    }
    data.SaveAndUpdate();
    TXQuery().Execute(Sql("update tblfatuirs set exporttype = 1 where fatirs_no = %1", QString(s.ust.FatIrs_No)));
    s.converter.Ihracat = true;
    CHECK(Shows("packing list", s.Convert(),
        "InvoiceLine/Note=Package Brand: DEMO; InvoiceLine/Delivery/DeliveryTerms/ID=FOB; "
        "InvoiceLine/Delivery/Shipment/TransportHandlingUnit/ActualPackage/Quantity=4|2; "
        "InvoiceLine/Delivery/Shipment/TransportHandlingUnit/ActualPackage/PackagingTypeCode=CT|CT"));
}

void DrugsBySerialNumbers()
{
    S s;
    s.saved = true;
    s.Lamps();
    s.Convert();
    TGnlKalem& line = *s.fat.FGnlKalemler.IlkKalem();
    TXQuery().Execute(
        Sql("insert into tblseritra (sube_kodu, stok_kodu, kayit_tipi, stra_inc, belgeno, seri_no, barkod, "
            "acik1, son_kullanma_tarihi) values (0, 'STK-001', 'A', %1, %2, 'S9', '869', 'P9', '2027-12-31')",
            line.IncKeyNo, QString(s.ust.FatIrs_No)));
    Database().run("update tblsfatuprm set urunno = 'BARKOD', partino = 'ACIK1', sirano = 'SERI_NO', "
                   "sonkultar = 'SON_KULLANMA_TARIHI'");
    Database().run("update tblparam set seri_takibi = 'E'");
    NeededSession().ParamDoldur();
    RefreshParamQuery(PRM_SFATURA);
    s.saved = false;
    s.ust.IlacFaturasi = TIlacTip::ftIlac;
    line.StokMevzuat = 7;
    line.SeriTakibi = 'E';
    CHECK(Shows(
        "serials", s.Convert(), "InvoiceLine/Item/AdditionalItemIdentification/ID=(GTIN)869(BN)P9(SN)S9(XD)271231"));
}

void MachinesBySerialNumbers()
{
    S s;
    s.saved = true;
    s.Lamps();
    s.Convert();
    TGnlKalem& line = *s.fat.FGnlKalemler.IlkKalem();
    TXQuery().Execute(
        Sql("insert into tblseritra (sube_kodu, stok_kodu, kayit_tipi, stra_inc, belgeno, seri_no, acik1) "
            "values (0, 'STK-001', 'A', %1, %2, 'S9', 'M-9')",
            line.IncKeyNo, QString(s.ust.FatIrs_No)));
    Database().run("update tblsfatuprm set ytbmakineid = 'ACIK1', ytbmakinesirano = 'SERI_NO'");
    RefreshParamQuery(PRM_SFATURA);
    s.saved = false;
    s.ust.YatirimTesvik = true;
    s.fat.Ek.EbelgeDetayJson = R"({"YTBNo":"123456","YTBTarih":"05.02.26"})";
    line.StokMevzuat = 9;
    line.SeriTakibi = 'E';
    CHECK(Shows("machines", s.Convert(),
        "InvoiceLine/Item/ItemInstance/SerialID=M-9; InvoiceLine/Item/ItemInstance/ProductTraceID=S9"));
}

// The buyer has it under its official number. Billed whole, it stands among those that were set aside. Another branch
// has repeated a number.
void WaybillsByTheirOfficialNumbers()
{
    Database().run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, gib_fatirs_no) values "
                   "(0, '3', 'IRS000000000123', '120100', 'IRS2026000000123'), "
                   "(0, 'A', 'IRS000000000124', '120100', 'IRS2026000000124'), "
                   "(0, '3', 'IRS000000000125', '120100', null), "
                   "(1, '3', 'IRS000000000123', '120100', 'SUB2020000000123')");
    S s;
    for (const char* const number : {"IRS000000000123", "IRS000000000124", "IRS000000000125"})
        s.Lamps().Irsaliyeno = number;
    const QString named = "ID=IRS2026000000123|IRS2026000000124|IRS000000000125";
    CHECK(Shows("official waybills", s.Convert(),
        "DespatchDocumentReference/" + named + "; InvoiceLine/DespatchLineReference/DocumentReference/" + named));
}

void TheWaybillOfAnExport()
{
    S s;
    s.ust.Tipi = ftIhracat;
    s.Lamps().Irsaliyeno = "PARTI-1";
    s.Lamps().Irsaliyeno = "PARTI-2";
    Database().run(
        "insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_ftirsip, sthar_aciklama, sthar_tarih, ekalan, "
        "stra_irskont) values (0, 'STK-001', 'IRS-7', 'Z', '120100', '2026-02-03', '2', 41)");
    CHECK(Shows("export waybill", s.Convert(),
        "DespatchDocumentReference/ID=PARTI-1|IRS-7; InvoiceLine/DespatchLineReference/LineID=0|41"));
}

void ASharedDossier()
{
    Database().run("insert into tblihrsigortatra (ihracatdosyano, fatirsno, f_yedek1, sigorta_tutar) values "
                   "('D-17', 'IHR-1', 80, 20)");
    S s;
    s.Set("ORTAKDOSYA", "E", "IHRACAT");
    s.saved = true;
    for (int i = 0; i < 3; i++) {  // 300 in all, of which 100 are freight and insurance
        TGnlKalem& line = s.Add("STK-001", 1, 100);
        line.STra_GCMIK2 = i ? 67 : 66;
        line.KalemDetay.PackageKind() = "KOLI";
        line.KalemDetay.STHAR_GTIP = "940529000000";
    }
    s.Convert();  // saves it: its lines have keys

    s.saved = false;
    s.ust.FatIrs_No = "IHR-1";
    s.ust.Exportrefno = "D-17&2";
    s.ust.Exporttype = ftCIf;
    s.converter.Ihracat = s.converter.EkMalKalemler = true;
    TIhracatEfatObj data(s.fat);
    data.NakliyeTipi = "1";
    data.OdemeTipi = 3;
    data.SaveAndUpdate();
    CHECK(Shows("dossier", s.Convert(),
        "PaymentMeans/PaymentMeansCode=ZZZ; InvoiceLine/Note=Package Brand: DEMO|Package Brand: DEMO|Package Brand: "
        "DEMO; "
        "InvoiceLine/Price/PriceAmount=66.00|67.00|67.00; InvoiceLine/LineExtensionAmount=99.34|100.33|100.33; "
        "LegalMonetaryTotal/LineExtensionAmount=300.00; "
        "InvoiceLine/AllowanceCharge/Amount=0.00|33.34|0.00|33.33|0.00|33.33; "
        "InvoiceLine/Delivery/Shipment/ShipmentStage/TransportModeCode=1|1|1; "
        "InvoiceLine/Delivery/Shipment/TransportHandlingUnit/ActualPackage/Quantity=1|1|1"));
}

void NoStatementALine()
{
    Database().run("insert into tblsipamas (sube_kodu, isletme_kodu, ftirsip, fatirs_no, cari_kodu, tarih) values "
                   "(0, 1, '6', 'SIP-7', '120100', '2026-01-07')");
    Database().run("insert into tblcaristok (stok_kodu, cari_kod, caristok_kodu) values ('STK-001', '120100', 'LMB')");
    const auto statementsOf = [](int lines) {
        S s;
        s.saved = s.converter.SiparisBas = true;
        s.Set("ILKSIPARISLER_AYRITAG");
        for (int i = 0; i < lines; i++)
            s.Lamps();
        s.Convert();
        TXQuery().Execute(Sql("update tblsthar set sthar_sipnum = 'SIP-7' where fisno = %1", QString(s.ust.FatIrs_No)));
        const db::ServerCalls heard;
        const QByteArray xml = s.Convert();
        CHECK(Shows("order", xml, "OrderReference/IssueDate=2026-01-07"));
        CHECK(UblNode::FromXml(xml).text("InvoiceLine/Item/BuyersItemIdentification/ID") == "LMB");
        CHECK(xml.count("YH_ORDER") == lines - 1);
        return heard.texts.size();
    };
    CHECK(statementsOf(5) == statementsOf(100));
}
}

int main()
{
    const TTwoCompanies companies;
    Refusals();
    OnlyCompleteDocuments();
    WhatADesignAdds();
    TheCompanysDesigns();
    ATemporaryStyleSheetGoes();
    TheDeliveryCustomerBuys();
    AWaybillGoesToItsOwnBuilder();
    ThePackingList();
    DrugsBySerialNumbers();
    MachinesBySerialNumbers();
    WaybillsByTheirOfficialNumbers();
    TheWaybillOfAnExport();
    ASharedDossier();
    NoStatementALine();
    return failures != 0;
}
