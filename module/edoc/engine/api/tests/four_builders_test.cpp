// The same business from a saved document and from the API tables, under the present rules and the older ones.
#include "module/edoc/engine/api/tests/api_sample.h"
#include "module/edoc/engine/parties/tests/outline.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/rules/model/tests/judges.h"

namespace {
using D = TUblSample;
using A = TApiSample;

// One piece of business told twice, as a saved document and as API rows, with the values expected
// in the XML. An expectation is a path and its value; several values are parted by a bar, and
// nothing after the equals sign means that the element must be empty or absent.
struct TCase {
    const char* name;
    // Fills a fresh sample that already has its rule version. It may be null only where both
    // expectations for documents are null too, as it is not tested before the call.
    std::function<void(D&)> document;
    std::function<void(A&)> rows;
    // Expected from each builder that runs the case, together with that builder's own list. An
    // empty list of its own still runs the case.
    const char* all;
    const char *ofDocument, *ofOlderDocument, *ofRows, *ofOlderRows;  // null: the case is not for this builder
    std::map<QString, double> departuresOfRows = {};                  // stored figures need not add up as ours do
    QStringList known = {};                                           // what the authority's rules find in those rows
};

// Of the 200 VAT on one line nine tenths are withheld: 180, leaving 20 and a payable amount of
// 1020. The present rules put the 180 into a withholding total of its own, the older ones into a
// second subtotal with the code 9015. The share belongs to code T, which main puts into the table.
void Withheld(D& d)
{
    d.Lamps();
    d.ust.Kod2 = 'T';
    d.Withhold();
}

// An export described wholly by rows: the line has no VAT, and destination, customs number and
// packages come from the invoice itself.
void ExportRows(A& a)
{
    // Rate 0 gives the line no VAT, so the total stays at the net 1000.
    TEFaturaKalem& line = a.Lamps(0);
    line.DlvAddCityName = "Berlin", line.DlvAddCountry = "Almanya";
    line.DlvShpGoodCustomId = "940529000000", line.DlvShpTraModeCode = "3";
    // The authority's rules cannot judge a line with two kinds of package.
    a.source.Deliveries = {{10, "P1", "BX", 2}, {20, "of another line", "BX", 1}, {10, "P2", "", 3}};
    a.TaxRow("KDV", "0015", 1000, 0);
    // TaxRow stored separate copies for the header and for the line, so the exemption has to be
    // written to both.
    for (TEfaturaUstTax* row : std::initializer_list<TEfaturaUstTax*>{&a.source.UstTaxlar[0], &a.source.KalemTaxlar[0]})
        row->TaxExemptionReason = "Mal ihracatı", row->TaxExemptionReasonCode = "301";
    // The type and the terms of delivery are data of the invoice, while the export profile is
    // asked for by the option below. Under the older rules the same input still gives TEMELFATURA
    // and no terms of delivery.
    a.header.EFatTip = eftIstisna, a.header.DlvTermsId = "FOB", a.header.PaymentMeansCode = "42";
    a.options.Ihracat = true;
}

// These are plain string literals that the compiler joins with their neighbours, so LINE TAX
// "Percent=20" reads as InvoiceLine/TaxTotal/TaxSubtotal/Percent=20. REASON followed by "Code="
// names the element TaxExemptionReasonCode, not a child of the reason. They work only next to
// other literals.
#define LINE "InvoiceLine/"
#define TAX "TaxTotal/TaxSubtotal/"
#define CODE "TaxCategory/TaxScheme/TaxTypeCode"
#define REASON "TaxCategory/TaxExemptionReason"
#define TOTAL "LegalMonetaryTotal/"

// clang-format off
const TCase kCases[] = {
    {"a sale", [](D& d) { d.Lamps(); }, [](A& a) { a.Lamps(), a.source.Notlar = {{.Description = "Teslimat", .Note = "Kapıda"}}; },
        "ProfileID=TEMELFATURA; InvoiceTypeCode=SATIS; TaxTotal/TaxAmount=200.00; " TOTAL "PayableAmount=1200.00; " LINE "ID=1; " LINE TAX "TaxableAmount=1000.00",
        "DocumentCurrencyCode=TRY; " TAX "TaxableAmount=1000.00; " TOTAL "PayableRoundingAmount=0.00",
        "DocumentCurrencyCode=TRL; " TAX "TaxableAmount=; " TOTAL "PayableRoundingAmount=0.00",
        "DocumentCurrencyCode=TRY; " TAX "TaxableAmount=; " TOTAL "AllowanceTotalAmount=; Note=Teslimat;Kapıda",
        "DocumentCurrencyCode=TRL; " TAX "TaxableAmount=; " TOTAL "AllowanceTotalAmount=; Note=Teslimat;Kapıda"},
    {"a discount", [](D& d) { d.Add("STK-001", 10, 100, 10); },
        [](A& a) { a.Lamps().IskTut = a.header.F_Yedek2 = 100, a.header.KDV = a.header.KdvDetay[0].second = 180, a.header.GenelToplam = 1080; },
        TOTAL "AllowanceTotalAmount=100.00; " TOTAL "TaxExclusiveAmount=900.00; " TOTAL "PayableAmount=1080.00; " LINE "AllowanceCharge/Amount=100.00",
        LINE "LineExtensionAmount=900.00; AllowanceCharge/Amount=100.00; " LINE "AllowanceCharge/MultiplierFactorNumeric=0.1",
        LINE "LineExtensionAmount=900.00; AllowanceCharge/Amount=; " LINE "AllowanceCharge/AllowanceChargeReason=[10]; " LINE "TaxTotal/TaxAmount=180.00",
        LINE "LineExtensionAmount=1000.00; " LINE "AllowanceCharge/BaseAmount=100.00; " LINE "AllowanceCharge/MultiplierFactorNumeric=1",
        LINE "LineExtensionAmount=1000.00; " LINE "TaxTotal/TaxAmount=200.00",
        {{"line 1 amount", 100}, {"sum of lines", -100}}},
    {"withholding", Withheld,
        [](A& a) { a.Lamps(), a.TaxRow("KDV", "0015", 1000, 20), a.TaxRow("Tevkifat", "606", 200, 90), a.header.EFatTip = eftTevkifat, a.header.GenelToplam = 1020; },
        TOTAL "PayableAmount=1020.00; " LINE "TaxTotal/TaxAmount=20.00",
        "InvoiceTypeCode=TEVKIFAT; WithholdingTaxTotal/TaxAmount=180.00; " TAX CODE "=0015; " TOTAL "TaxInclusiveAmount=1200.00",
        "InvoiceTypeCode=SATIS; WithholdingTaxTotal/TaxAmount=; TaxTotal/TaxAmount=20.00; " TAX CODE "=0015|9015; " TAX "Percent=20|90; "
            LINE TAX "TaxableAmount=1000.00|200.00; " LINE TAX "TaxAmount=200.00|180.00; " TOTAL "TaxInclusiveAmount=1020.00",
        "InvoiceTypeCode=TEVKIFAT; WithholdingTaxTotal/TaxAmount=180.00; TaxTotal/TaxAmount=200.00; " TAX CODE "=0015; " LINE "WithholdingTaxTotal/TaxSubtotal/CalculationSequenceNumeric=1",
        "InvoiceTypeCode=SATIS; WithholdingTaxTotal/TaxAmount=; " TAX CODE "=0015|606; " LINE TAX "CalculationSequenceNumeric=1|2",
        {{"TaxInclusiveAmount", -180}, {"PayableAmount", 180}}},
    {"an exemption", [](D& d) { d.Lamps().STra_KDV = 0, d.ust.EfatOzelKod = 350; },
        [](A& a) { a.Lamps(0), a.header.EFatTip = eftIstisna, a.header.TaxExemptionReason = "Diğerleri", a.header.TaxExemptionReasonCode = "350"; },
        TAX "TaxAmount=0.00; " TOTAL "PayableAmount=1000.00",
        "InvoiceTypeCode=ISTISNA; " TAX REASON "Code=350; " TAX "Percent=0",
        "InvoiceTypeCode=SATIS; " TAX REASON "Code=; " TAX REASON "=KDV Vergi Muafiyeti; " TAX "Percent=; " LINE TAX REASON "=KDV Vergi Muafiyeti",
        "InvoiceTypeCode=ISTISNA; " TAX REASON "Code=350; " TAX "Percent=; " LINE "TaxTotal/TaxAmount=",
        "InvoiceTypeCode=SATIS; " TAX REASON "Code=; " TAX REASON "=KDV Vergi Muafiyeti"},
    {"a gift", [](D& d) { d.Lamps(), d.Add("STK-002", 1, 0).KalemDetay.ExemptionCode = 351; },
        [](A& a) { a.Lamps(), a.source.Kalemler.push_back({.StokAdi = "Hediye", .OlcuBr = "AD", .Stra_GCMik = 1, .Stra_Kdv = 20, .TaxExemptionReason = "Promosyon", .TaxExemptionReasonCode = "351"}); },
        LINE "TaxTotal/TaxAmount=200.00|0.00",
        "", LINE TAX REASON "=Bedelsiz Ürün", LINE TAX REASON "=Promosyon; " LINE TAX REASON "Code=351", LINE TAX REASON "=|Bedelsiz Ürün"},
    {"seven rates", [](D& d) { for (int rate = 1; rate <= 7; rate++) d.Lamps().STra_KDV = rate; }, [](A& a) { for (int rate = 1; rate <= 7; rate++) a.Lamps(rate); },
        TAX "TaxAmount=10.00|20.00|30.00|40.00|50.00|60.00|70.00; " LINE "ID=1|2|3|4|5|6|7", "", "", "", ""},
    {"nine subtotals", nullptr, [](A& a) {
            // Seven lines at 1 to 7 percent fill seven VAT subtotals of 10 to 70, together 280.
            // The two taxes below bring the count to nine.
            for (int rate = 1; rate <= 7; rate++)
                a.Lamps(rate);
            // On the first two lines this tax comes to 75 each, 150 in all, so their tax totals
            // are 10 + 75 = 85 and 20 + 75 = 95.
            a.source.Kalemler[0].OIVTutar = a.source.Kalemler[0].OIVOran = a.source.Kalemler[1].OIVTutar = a.source.Kalemler[1].OIVOran = 7.5;
            // The 190 is the 40 of the one tax and the 150 of the other. The document's tax total
            // is expected to be 280 + 40 = 320 without the 150, which is why the case allows a
            // departure of -150.
            a.header.OTV = 40, a.header.OTVtip = "0074", a.header.GenelToplam += 190;
        },
        TAX "TaxAmount=10.00|20.00|30.00|40.00|50.00|60.00|70.00|40.00|150.00; TaxTotal/TaxAmount=320.00; "
        LINE "TaxTotal/TaxAmount=85.00|95.00|30.00|40.00|50.00|60.00|70.00", nullptr, nullptr, "", "", {{"TaxTotal", -150}}},
    {"special consumption tax", [](D& d) { TGnlKalem& line = d.Lamps(); line.OtvFlag = 1, line.Otvtut = 10; },
        [](A& a) { a.Lamps(), a.TaxRow("KDV", "0015", 1100, 20), a.TaxRow("OTV", "0074", 1000, 10), a.header.KDV = 220, a.header.OTV = 100, a.header.GenelToplam = 1320; },
        "TaxTotal/TaxAmount=320.00; " TAX CODE "=0015|0074; " TOTAL "PayableAmount=1320.00",
        TAX "TaxCategory/TaxScheme/Name=KDV|ÖTV 4.LİSTE", TAX "TaxCategory/TaxScheme/Name=KDV|OTV; " TAX "Percent=20; " LINE TAX "TaxableAmount=1100.00",
        LINE "TaxTotal/TaxAmount=320.00", LINE "TaxTotal/TaxAmount=320.00"},
    {"dollars", [](D& d) { d.InDollars(d.Add("STK-001", 10, 2.5)), d.converter.DovizliDegerBasilsin = true; }, [](A& a) { a.Lamps(), a.InDollars(); },
        "DocumentCurrencyCode=USD; " TAX "TaxAmount=5.00; " TOTAL "PayableAmount=30.00; " LINE "Price/PriceAmount=2.50; " LINE "TaxTotal/TaxAmount=5.00",
        "PricingExchangeRate/TargetCurrencyCode=TRY; PricingExchangeRate/CalculationRate=40",
        "PricingExchangeRate/TargetCurrencyCode=TRL; PricingExchangeRate/CalculationRate=40; PricingExchangeRate/Date=",
        "PricingExchangeRate/TargetCurrencyCode=TRY; PricingExchangeRate/CalculationRate=40", "PricingExchangeRate/CalculationRate="},
    {"extra costs", [](D& d) { d.Lamps(), d.prm.NAKLIYE_KDV_ORANI = 10, d.ust.Fat_AltM[1] = 100, d.ust.Fat_AltM[2] = 30, d.prm.FAT_ALTM1_TANIM = "", d.prm.FAT_ALTM2_TANIM = "Sigorta"; }, nullptr,
        TOTAL "LineExtensionAmount=1130.00; " TOTAL "PayableAmount=1340.00; LineCountNumeric=1",
        "AllowanceCharge/Amount=100.00|30.00; " LINE "ID=1",
        LINE "ID=1|2|3; " LINE "Item/Name=Masa lambası|Alt Maliyet 1|Sigorta; " LINE "InvoicedQuantity@unitCode=C62|NIU|NIU; " LINE "TaxTotal/TaxAmount=200.00|10.00; TaxTotal/TaxAmount=240.00",
        nullptr, nullptr},
    {"withholding by line", [](D& d) { d.Set("SATIRBAZITEVKIFAT", "KOD_1", "FATURA"), d.Lamps().TDKod2 = "T", d.Lamps().TDKod2 = "Y", d.Lamps(), d.Withhold(); }, nullptr,
        LINE "TaxTotal/TaxAmount=20.00|100.00|200.00", "WithholdingTaxTotal/TaxSubtotal/" CODE "=606|604",
        TAX CODE "=0015|9015|9015; " TAX "Percent=20|90|50; " TAX "TaxAmount=600.00|180.00|100.00; TaxTotal/TaxAmount=320.00", nullptr, nullptr},
    {"a line that is not shown", [](D& d) { d.Add("STK-004", 1, 250).KalemDetay.SetCostOfExport(true), d.Lamps(); }, nullptr,
        "LineCountNumeric=1", LINE "ID=1", LINE "ID=2", nullptr, nullptr},
    {"net prices", [](D& d) { d.Set("NET_FIYAT"), d.Add("STK-001", 10, 100, 10); }, nullptr,
        LINE "Price/PriceAmount=90.00; " TOTAL "LineExtensionAmount=900.00; " TOTAL "AllowanceTotalAmount=0.00; " TOTAL "TaxExclusiveAmount=900.00", "", "", nullptr, nullptr},
    {"tobacco", [](D& d) { d.Lamps().SigaraStok = true, d.converter.SigaraFatOlus = true; }, nullptr,
        TAX "TaxAmount=0.00; " LINE "TaxTotal/TaxAmount=", TAX REASON "Code=806",
        TAX REASON "=Bu Fatura özel matrah KDV şekline tabi olduğundan dolayı, KDV dahil hazırlanmıştır.", nullptr, nullptr},
    {"orders and waybills", [](D& d) { TGnlKalem& line = d.Lamps(); line.Irsaliyeno = "A1", line.Irsaliyetar = DateOf(2026, 3, 1), line.Stra_IrsKont = 4, d.Design(1004, "S-1"), d.Design(1005, "01.02.2026"), d.converter.SiparisBas = true; },
        [](A& a) {
            // The two waybill numbers differ only in case, and one reference is expected for both,
            // with the spelling and date of the first line. The day also sets the VAT rate: 10 and
            // 20 percent.
            for (const auto& [waybill, day] : {std::pair{"A1", 1}, {"a1", 2}}) {
                TEFaturaKalem& line = a.Lamps(10 * day);
                line.IrsaliyeNo = waybill, line.IrsaliyeTarih = DateOf(2026, 3, day), line.IrsKont = 4, line.Aciklama = "own";
            }
            // Only the second line belongs to the order, so under the present rules one order line
            // number is expected against two waybill line numbers.
            a.header.SiparisNum = a.source.Kalemler[1].SiparisNo = "S-1", a.source.Kalemler[1].SipKont = 3;
            a.header.SiparisTarih = a.source.Kalemler[1].SiparisTarih = DateOf(2026, 2, 1);
            // The 20 is the Sira of the second line. Its note from this list is expected before
            // the line's own text, and the older rules leave it out.
            a.source.KalemNotlari = {{20, "of the second"}};
        },
        "OrderReference/IssueDate=2026-02-01; DespatchDocumentReference/ID=A1; DespatchDocumentReference/IssueDate=2026-03-01",
        LINE "DespatchLineReference/LineID=4", LINE "DespatchLineReference/LineID=; " LINE "OrderLineReference/LineID=",
        LINE "DespatchLineReference/LineID=4|4; " LINE "OrderLineReference/LineID=3; " LINE "Note=own|of the second|own",
        LINE "DespatchLineReference/LineID=; " LINE "Note=own|own"},
    {"e-archive", [](D& d) { d.Lamps(), d.converter.IsEArsiv = d.converter.EpostaBas = true; },
        [](A& a) { a.Lamps(), a.options.IsEArsiv = a.options.EpostaBas = true, a.header.CariEposta = "a@b.example", a.source.AddDocRefler = {{.DocRefType = "nameless"}, {.DocRefID = "R1", .DocRefType = "T"}}; },
        "",
        "ProfileID=EARSIVFATURA; AdditionalDocumentReference/DocumentType=0|ELEKTRONIK|XSLT",
        "ProfileID=TEMELFATURA; " TAX "TaxableAmount=1000.00",
        "ProfileID=EARSIVFATURA; AdditionalDocumentReference/DocumentType=T|0|ELEKTRONIK|XSLT",
        "ProfileID=TEMELFATURA; AdditionalDocumentReference/DocumentType=XSLT"},
    {"an export", [](D& d) { d.Lamps().STra_KDV = 0, d.ust.Tipi = ftIhracat, d.converter.Ihracat = true; }, ExportRows, "",
        nullptr,
        "ProfileID=TEMELFATURA; BuyerCustomerParty/Party/PartyName/Name=; " TAX REASON "=3065 Sayılı KDV Kanunu 11/1- C maddesi gereği KDV den istisnadır",
        "ProfileID=IHRACAT; AccountingCustomerParty/Party/PartyIdentification/ID=1460415308; BuyerCustomerParty/Party/PartyName/Name=Ortak; "
            "PaymentMeans/PaymentMeansCode=42; " LINE "Delivery/DeliveryTerms/ID=FOB; " LINE "Delivery/Shipment/TransportHandlingUnit/ActualPackage/ID=P1|P2",
        "ProfileID=TEMELFATURA; AccountingCustomerParty/Party/PartyIdentification/ID=9876543217; " LINE "Delivery/DeliveryTerms/ID=; " TAX REASON "Code="},
    {"a return", [](D& d) { d.Lamps(), d.ust.Tipi = ftZIade; }, [](A& a) { a.Lamps(), a.header.EFatTip = eftIade; }, "InvoiceTypeCode=IADE", nullptr, "", "", "",
        {}, {"IADEInvioceCheck"}},  // the tables have no place for the invoice that is returned
    {"the social security", nullptr, [](A& a) { a.Lamps(), a.header.ProfileId = epCommercial, a.header.CariVergi_Numarasi = "7750409379"; },
        "ProfileID=TICARIFATURA", nullptr, nullptr, "InvoiceTypeCode=SGK", "InvoiceTypeCode=SATIS"},
    {"a rounded price", nullptr, [](A& a) { a.Lamps().Stra_BF = 99.999999; }, LINE "Price/PriceAmount=100.00; " LINE "LineExtensionAmount=1000.00", nullptr, nullptr, "", ""},
};
// clang-format on

// The authority's rules are the present ones; its schemas fit both.
void Compare(const QString& name, const char* all, const char* own, const auto& convert)
try {
    // The conversion happens inside the function's try block. A case that throws is therefore
    // recorded as a finding under its name, and the remaining cases still run.
    const QByteArray xml = convert();
    CHECK(Shows(name, xml, QString(all) + "; " + own));
    // The schemas are read from a folder that need not be there; without it only the expected
    // values are compared.
    if (!AuthorityFolder().isEmpty())
        CHECK(NoFindings(name, AuthoritySchemaFindings(XmlDocument(xml).root())));
} catch (const std::exception& fault) {
    CHECK(NoFindings(name, {fault.what()}));
}

// Runs one case under one version of the rules, first from the document and then from the rows,
// each with a sample of its own so that nothing carries over between them.
void Judge(TJudges& judges, const TCase& each, bool older)
{
    const QString name = each.name + QString(older ? ", older rules" : "");
    // A null expectation skips the builder. This also guards the call below, because such a case
    // may have no function to fill the sample.
    if (const char* own = older ? each.ofOlderDocument : each.ofDocument)
        Compare(name + ", document", each.all, own, [&] {
            D sample;
            // Version 0 selects the older rules and 1 the present ones. It is set before the case
            // runs, so a case could still change it.
            sample.converter.UBLVersion = older ? 0 : 1;
            each.document(sample);
            return sample.Convert();
        });
    if (const char* own = older ? each.ofOlderRows : each.ofRows)
        Compare(name + ", rows", each.all, own, [&] {
            A sample;
            sample.options.UBLVersion = older ? 0 : 1;
            each.rows(sample);
            const QByteArray xml = sample.Convert();
            // Sums and the authority's rules are checked only for the present rules, since the
            // authority does not judge by the older ones.
            if (!older) {
                CHECK(NoFindings(name, SumFindings(xml, {.departures = each.departuresOfRows})));
                // Passes on what the authority is known to find in this case, such as the return,
                // whose rows cannot name the invoice that is returned.
                judges.Submit(name, xml, each.known);
            }
            return xml;
        });
}

// Each case spoils one thing in a sample that would otherwise convert, so the complaint can be
// traced to that change alone.
void WhatStopsTheRows()
{
    const struct {
        std::function<void(A&)> spoil;
        // Only the beginning is compared: the error code and the first words, which often include
        // the offending value.
        const char* complaint;
    } cases[] = {
        {[](A& a) { a.header.DovTip = 77; }, "Hata Kod:11Korvan currency code( 77 )"},
        {[](A& a) { a.header.CariVergi_Numarasi = ""; }, "Hata Kod:19Fatura Carisinin Vergi numarası"},
        {[](A& a) { a.options.IsEArsiv = a.options.EpostaBas = true; }, "Hata Kod:19Elektronik Belge"},
        {[](A& a) { a.TaxRow("KDV", "KDV", 1000, 20); }, "Hata Kod:25'KDV' is not a valid integer"},
        {[](A& a) { a.source.Kalemler[0].OlcuBr = "TP"; }, "Hata Kod:91Korvan unit code( TP )"},
        {[](A& a) { a.source.Kalemler[0].IskTut = 5, a.source.Kalemler[0].Stra_BF = 0; }, "Hata Kod:101STK-001"},
        {[](A& a) { a.header.XsltPath = "/etc/passwd"; }, "Hata Kod:106/etc/passwd bir XSLT"},
        {[](A& a) { a.source.Kalemler.clear(); }, "Hata Kod:85XML Validation Error"},
    };
    for (const auto& each : cases) {
        // A new sample for every case, because the change made by one would otherwise stop the
        // next. Its destructor also takes back the setting that the tax row switches on.
        A sample;
        sample.Lamps();
        each.spoil(sample);
        const QString complaint = Complaint([&] { sample.Convert(); });
        // The right side runs only when the beginning does not match. It then reports the
        // complaint that really came under the one that was expected.
        CHECK(complaint.startsWith(each.complaint) || NoFindings(each.complaint, {complaint}));
    }
}

// Covers what the table does not reach under the older rules: values printed by the design, and a
// unit without a code. One sample serves both, first as a good document and then spoiled.
void DesignAndUnitUnderTheOlderRules()
{
    D sample;
    sample.converter.UBLVersion = 0;
    sample.converter.IsEArsiv = sample.converter.EpostaBas = true;
    TGnlKalem& line = sample.Lamps();
    sample.Design(1046, "R1", -1, 3), sample.Design(1050, "M1"), sample.Design(2011, "C1", 0);
    const UblNode invoice = UblNode::FromXml(sample.Convert());
    const std::vector<UblNode> references = invoice.all("AdditionalDocumentReference");
    // The design's own reference comes first, and the fixed ones of an e-archive invoice follow in
    // this order.
    CHECK(Outline(invoice.all("AdditionalDocumentReference/ID"))
              .startsWith("R1|duzenlemeTarihi|faturaIptal|gonderimSekli|"));
    // Index 3 is gonderimSekli, as the outline above shows. KAGIT is expected here although
    // EpostaBas is set.
    CHECK(references.at(3).text("DocumentType") == "KAGIT" && invoice.text("ReceiptDocumentReference/ID") == "M1");
    CHECK(invoice.text("InvoiceLine/Item/CommodityClassification/ItemClassificationCode") == "C1");
    // The line is still the one inside the sample, so changing its unit now spoils the next
    // conversion. The refusal has code 92, where rows under the present rules give 91.
    line.OBR[1] = "TP";
    CHECK(sample.Refusal().startsWith("Hata Kod:92Korvan unit code( TP )"));
}
}

int main()
{
    // Comes first because it provides the companies and their database, which the statements below
    // write to.
    const TTwoCompanies companies;
    // Gives the withholding cases their shares: T withholds 9 of 10 under code 606, Y 5 of 10
    // under 604. On three lines with 200 VAT each, marked T, Y and not at all, 180 and 100 are
    // withheld, and 20 + 100 + 200 = 320 remains.
    Database().run(
        "insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu, pay, payda, i_yedek3) "
        "values ('T', -1, -1, '136-01-001', 9, 10, 606), ('Y', -1, -1, '136-01-001', 5, 10, 604)");
    // The tobacco case expects reason code 806. The row may be there already, and then it is kept
    // as it is.
    Database().run("insert into tblefatozelkod (tip, kod, aciklama) values (3, 806, 'Tütün') on conflict do nothing");
    Database().run("update tblstsabitek set s_yedek1 = '0077'");
    TJudges judges;
    // Both versions run for every case, and the name gets a suffix under the older rules, so a
    // failure shows which one it belongs to.
    for (const TCase& each : kCases)
        for (const bool older : {false, true})
            Judge(judges, each, older);
    WhatStopsTheRows();
    DesignAndUnitUnderTheOlderRules();
    // Asked after the last submission, so that the judges' findings on the rows enter the count of
    // failures before it decides the exit code.
    CHECK(judges.Verdict());
    return failures != 0;
}
