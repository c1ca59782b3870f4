// Received documents made in code, as ORTAK gets them from its supplier 320100.
#pragma once
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/rules/model/ubl_node.h"

// Builds an invoice tree in memory and stores a finished tree as the rows of a received document.
// TSampleInvoice holds the root, its methods hang nodes under it, and the amounts they write carry
// the sample's currency. Totals are not summed from the lines, so the caller states them. Receive
// sets the number, writes the XML and inserts the envelope, the document and its invoice or
// waybill row, so the tree has to be complete before that call.
struct TSampleInvoice {
    UblNode root = UblNode::Document(UblKind::Invoice);
    QString currency;

    explicit TSampleInvoice(const QString& money = "TRY", const char* sender = "1234567890") : currency(money)
    {
        root.set("ProfileID", "TICARIFATURA").set("InvoiceTypeCode", "SATIS").set("IssueDate", QDate::currentDate());
        root.make("AccountingSupplierParty/Party").setId("PartyIdentification/ID", sender, "VKN");
    }
    // The node that comes back still belongs to the tree, so a caller can hang an allowance or a
    // further tax under the same line.
    UblNode Line(const char* code, double quantity, double price, double vat = 20)
    {
        UblNode line = root.add("InvoiceLine");
        line.set("Item/Name", QString("Mal ") + code).set("Item/SellersItemIdentification/ID", code);
        line.setQuantity("InvoicedQuantity", quantity, "C62").setAmount("Price/PriceAmount", price, currency);
        Tax(line, "0015", "Katma Değer Vergisi", vat);
        return line;
    }
    UblNode Tax(UblNode owner, const char* code, const char* name, double percent, double amount = 0) const
    {
        UblNode tax =
            owner.add("TaxTotal/TaxSubtotal").set("Percent", percent).setAmount("TaxAmount", amount, currency);
        return tax.set("TaxCategory/TaxScheme/TaxTypeCode", code).set("TaxCategory/TaxScheme/Name", name);
    }
    UblNode Allowance(UblNode owner, double rate, double amount, const QString& reason = {}) const
    {
        UblNode allowance =
            owner.add("AllowanceCharge").set("ChargeIndicator", false).set("MultiplierFactorNumeric", rate);
        return allowance.setAmount("Amount", amount, currency).setIfAny("AllowanceChargeReason", reason);
    }
    void Totals(double gross, double payable)
    {
        UblNode totals = root.make("LegalMonetaryTotal").setAmount("LineExtensionAmount", gross, currency);
        totals.setAmount("TaxInclusiveAmount", payable, currency).setAmount("PayableAmount", payable, currency);
    }
    void First()  // the first example invoice
    {
        Allowance(Line("STK-001", 10, 100), 0.145, 145, "[10 + 5]");
        Allowance(Line("STK-002", 4, 250), 0.05, 50, "[ + 5]");
        Allowance(Line("STK-003", 5, 80, 10), 0.05, 20, "[ + 5]");
        Allowance(root, 0, 100, "SATIR ISK.");
        Allowance(root, 5, 115, "GENEL ISK.1");
        Totals(2400, 2584);
    }
};

struct TSampleReceived {
    QString envelope, number;
    int key = 0, envelopeKey = 0;
};

// Its rows, in an envelope of its own. Without a number it gets the next one.
inline TSampleReceived Receive(UblNode document, const QString& number = {})
{
    // Kept between calls: the first document without a number becomes DMF2026000001001.
    static int count = 1000;  // others are named by hand
    const bool invoice = document.kind() == UblKind::Invoice;
    const char* const kind = invoice ? "2" : "4";
    TSampleReceived received{
        NewUuid(), number.isEmpty() ? QString("DMF2026%1").arg(++count, 9, 10, QChar('0')) : number};
    // The number goes into the tree before the XML is written, so that the XML and the rows below
    // name the same document.
    const QByteArray xml = document.set("ID", received.number).toXml();
    received.envelopeKey = edoc::Insert("tblefatzarf",
        {{"zarfid", received.envelope}, {"tip", 2}, {"ftirsip", kind}, {"zarftip", 1}, {"xmlveri", xml}});
    received.key = edoc::Insert("tblefatura",
        {{"zarfid", received.envelope}, {"ftirsip", kind}, {"gib_fatirs_no", received.number}, {"xmlveri", xml},
            {"uuid", document.text("UUID")}, {"sendervno", "1234567890"}, {"sendername", "Demo"},
            {"yedek4", invoice ? 0 : 3}, {"tarih", document.date("IssueDate")}});
    // Comes last because it needs the key of the tblefatura row. A waybill has no payable total
    // and gets 0.
    edoc::Insert(invoice ? "tblefatmas" : "tbleirsmas",
        {{"efatinckeyno", received.key}, {"ftirsip", kind}, {"fatirs_no", received.number},
            {"geneltoplam", invoice ? document.number("LegalMonetaryTotal/PayableAmount") : 0}});
    return received;
}
