// Documents made by hand, and their ways between the two companies.
#pragma once
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/exchange/xml_manager.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/engine/transport/party_facts.h"
#include "platform/base/check.h"

inline const QString DemoTax = "1234567890", PartnerTax = "9876543217";
inline const TEnvelopeParty DemoSender{DemoTax, "urn:mail:defaultgb@demo.example"},
    PartnerPostbox{PartnerTax, "urn:mail:defaultpk@ortak.example"};

// All rows of a statement: "a b|c d", with "-" for NULL.
inline QString Cells(const QString& sql)
{
    const auto result = NeededSession().Connection().run(sql.toStdString());
    QStringList rows;
    for (size_t row = 0; row < result->rows(); ++row) {
        QStringList cells;
        for (size_t column = 0; column < result->columns().size(); ++column)
            cells << QString::fromStdString(std::string(result->text(row, column).value_or("-")));
        rows << cells.join(' ');
    }
    return rows.join('|');
}

#define CHECK_SAME(found, expected) \
    do { \
        if (const QString text = (found); text != (expected)) { \
            std::printf("%s:%d: %s\n", __FILE__, __LINE__, qUtf8Printable(text)); \
            failures++; \
        } \
    } while (false)

inline QString RefusalOf(const std::function<void()>& work)
{
    try {
        work();
    } catch (const EKorvanWarning& error) {
        return error.what();
    }
    return "none";
}

inline void WriteTrader(UblNode party, const QString& taxNumber)
{
    TPartyFacts facts;
    facts.TaxNumber = taxNumber;
    facts.Name = "Firma " + taxNumber.left(3);
    facts.TaxOffice = facts.District = "Merkez";
    facts.City = "Ankara";
    facts.Country = "Türkiye";
    facts.WriteTo(party);
}

inline UblNode HandMade(UblKind kind, int number, const char* series, const char* profile, const QString& from)
{
    UblNode document = UblNode::Document(kind);
    const QDateTime now = QDateTime::currentDateTime();
    document.set("UBLVersionID", "2.1").set("CustomizationID", "TR1.2").set("ProfileID", profile);
    document.set("ID", series + now.toString("yyyy") + QString("%1").arg(number, 9, 10, QChar('0')));
    document.set("IssueDate", now).set("IssueTime", now).setId("Signature/ID", from, "VKN_TCKN");
    document.set("Signature/DigitalSignatureAttachment/ExternalReference/URI", "#Signature");
    WriteTrader(document.make("Signature/SignatoryParty"), from);
    return document;
}

inline void AddSubtotal(UblNode total, double base, double percent, const char* code, const QString& currency)
{
    total.setAmount("TaxAmount", base * percent / 100, currency);
    UblNode subtotal = total.add("TaxSubtotal");
    subtotal.setAmount("TaxableAmount", base, currency).setAmount("TaxAmount", base * percent / 100, currency);
    subtotal.set("Percent", percent).set("TaxCategory/TaxScheme/TaxTypeCode", code);
}

// Ten lamps at 100, and 200 of VAT.
inline UblNode HandMadeInvoice(int number, const char* profile = "TICARIFATURA", const QString& to = PartnerTax,
    const QString& currency = "TRY", const QString& from = DemoTax)
{
    UblNode invoice = HandMade(UblKind::Invoice, number, "DMF", profile, from);
    invoice.set("InvoiceTypeCode", "SATIS").set("DocumentCurrencyCode", currency).set("LineCountNumeric", "1");
    WriteTrader(invoice.make("AccountingSupplierParty/Party"), from);
    WriteTrader(invoice.make("AccountingCustomerParty/Party"), to);
    AddSubtotal(invoice.make("TaxTotal"), 1000, 20, "0015", currency);
    UblNode totals = invoice.make("LegalMonetaryTotal"), line = invoice.add("InvoiceLine");
    totals.setAmount("LineExtensionAmount", 1000, currency).setAmount("TaxExclusiveAmount", 1000, currency);
    totals.setAmount("TaxInclusiveAmount", 1200, currency).setAmount("PayableAmount", 1200, currency);
    line.set("ID", "1").setQuantity("InvoicedQuantity", 10, "C62").setAmount("LineExtensionAmount", 1000, currency);
    line.set("Item/Name", "Masa lambası")
        .set("Item/SellersItemIdentification/ID", "STK-001")
        .setAmount("Price/PriceAmount", 100, currency);
    AddSubtotal(line.make("TaxTotal"), 1000, 20, "0015", currency);
    return invoice;
}

// Ten lamps and four chairs, as lines 10 and 20.
inline UblNode HandMadeWaybill(int number, const QString& to = PartnerTax)
{
    UblNode waybill = HandMade(UblKind::DespatchAdvice, number, "DMI", "TEMELIRSALIYE", DemoTax);
    waybill.set("DespatchAdviceTypeCode", "SEVK").set("Shipment/ID", "");
    WriteTrader(waybill.make("DespatchSupplierParty/Party"), DemoTax);
    WriteTrader(waybill.make("DeliveryCustomerParty/Party"), to);
    waybill.make("Shipment/ShipmentStage/DriverPerson").set("FirstName", "Ali").set("FamilyName", "Can");
    for (const auto& [id, name, quantity] : {std::tuple{"10", "Masa lambası", 10}, {"20", "Ofis koltuğu", 4}})
        waybill.add("DespatchLine")
            .set("ID", id)
            .setQuantity("DeliveredQuantity", quantity, "C62")
            .set("OrderLineReference/LineID", "")
            .set("Item/Name", name);
    return waybill;
}

inline QString OwnNumberOf(const UblNode& document) { return document.text("ID").remove(3, 1); }

inline int StoreDraft(const UblNode& document, const TEDocOptions& options = {}, int apiKey = 0)
{
    TBuiltDocument built{.Document = document, .Fatirsno = OwnNumberOf(document), .CariKod = "120100"};
    TXmlManager manager;
    manager.PrepareXml(built, options, apiKey);
    return manager.LastKey;
}

// Answers what went wrong.
inline QString SendDrafts(const std::vector<UblNode>& documents, const QString& alias = {})
{
    TEnvelopeManager manager;
    manager.Irsaliye = documents[0].kind() == UblKind::DespatchAdvice;
    manager.Alias = alias;
    QStringList numbers;
    for (const UblNode& document : documents)
        numbers << OwnNumberOf(document);
    manager.PrepareEnvelopes(numbers);
    manager.SendDocumentToplu();
    return manager.Errors.join('\n');
}

inline QString SendAnswer(const QString& uuid)
{
    TEnvelopeManager manager;
    manager.PrepareAppResponseEnvelopes({{.FAppUUID = uuid}});
    manager.SendDocumentToplu();
    return manager.Errors.join('\n');
}

// "sent received", and the problems.
inline QString Transfer()
{
    const TExchangeResult result = RunEDocumentDataTransfer();
    return QString("%1 %2 %3").arg(result.Sent).arg(result.Received).arg(result.Problems.join('\n')).trimmed();
}

inline QString OfDocument(const QString& columns, const UblNode& document)
{
    return Cells("select " + columns
        + " from tblefatura e left join tblefatzarf z on z.zarfid = e.zarfid "
          "and z.tip = (case when e.ftirsip in ('2', '4') then 2 else 1 end) where e.uuid = '"
        + document.text("UUID") + "' order by e.inckeyno");
}
inline QString EnvelopeIdOf(const UblNode& document) { return OfDocument("e.zarfid", document).section('|', 0, 0); }
