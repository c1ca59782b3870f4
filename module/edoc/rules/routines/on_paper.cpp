/*
 * Builds the text of the square code as one flat JSON object, whose pairs are collected as strings
 * and joined at the end. The kind of document decides which parties, type code and closing group
 * of values are read: transport for a waybill, amounts and taxes otherwise. The two parameters
 * switch off the draft mark on paper, separately for e-archive invoices and e-invoices.
 */
#include "module/edoc/rules/routines/on_paper.h"
#include "module/edoc/rules/model/ubl_node.h"

const TSpecialParam ArchiveDraftsUnmarked{
    "EARSIV", "TASLAKBASIM", 43926, "Drafts of e-archive invoices are printed without the mark"},
    DraftsUnmarked{"EFATURA", "TASLAKBASIM", 43927, "Drafts of e-invoices are printed without the mark of a draft."};

// A party may have several identifications; the first with one of the two tax schemes wins.
// Without one the result is empty, and its key is still written with an empty value.
static QString TaxNumberOf(const UblNode& party)
{
    for (const UblNode& id : party.all("PartyIdentification/ID"))
        if (const QString scheme = id.attribute({}, "schemeID"); scheme == "VKN" || scheme == "TCKN")
            return id.text();
    return {};
}

QString SquareCodeOf(const UblNode& document)
{
    QStringList values;
    const auto add = [&](const QString& name, QString value) {
        // Backslashes must be doubled before quotes are escaped; in the other order the backslash
        // put before a quote would be doubled too. A value a"b becomes a\"b.
        values += '"' + name + "\":\"" + value.replace('\\', "\\\\").replace('"', "\\\"") + '"';
    };
    const bool waybill = document.kind() == UblKind::DespatchAdvice, receipt = document.kind() == UblKind::CreditNote;
    add("vkntckn",
        TaxNumberOf(document.find(waybill ? "DespatchSupplierParty/Party" : "AccountingSupplierParty/Party")));
    add("avkntckn",
        TaxNumberOf(document.find(waybill ? "DeliveryCustomerParty/Party" : "AccountingCustomerParty/Party")));
    add("senaryo", document.text("ProfileID"));
    // Whatever is neither waybill nor credit note is read as an invoice.
    add("tip", document.text(waybill ? "DespatchAdviceTypeCode" : receipt ? "CreditNoteTypeCode" : "InvoiceTypeCode"));
    add("tarih", document.text("IssueDate"));
    add("no", document.text("ID"));
    add("ettn", document.text("UUID"));
    if (waybill) {
        add("sevktarihi", document.text("Shipment/Delivery/Despatch/ActualDespatchDate"));
        add("sevkzamani", document.text("Shipment/Delivery/Despatch/ActualDespatchTime"));
        add("tasiyicivkn", TaxNumberOf(document.find("Shipment/Delivery/CarrierParty")));
        add("plaka", document.text("Shipment/ShipmentStage/TransportMeans/RoadTransport/LicensePlateID"));
    } else {
        add("parabirimi", document.text("DocumentCurrencyCode"));
        add("malhizmettoplam", document.text("LegalMonetaryTotal/LineExtensionAmount"));
        // Each subtotal with tax code 0015 adds a pair of keys that carry its rate: a Percent of
        // 20 gives "kdvmatrah(20)" and "hesaplanankdv(20)". Other taxes are passed over.
        for (const UblNode& tax : document.all("TaxTotal/TaxSubtotal"))
            if (tax.text("TaxCategory/TaxScheme/TaxTypeCode") == "0015") {
                add("kdvmatrah(" + tax.text("Percent") + ')', tax.text("TaxableAmount"));
                add("hesaplanankdv(" + tax.text("Percent") + ')', tax.text("TaxAmount"));
            }
        add("vergidahil", document.text("LegalMonetaryTotal/TaxInclusiveAmount"));
        add("odenecek", document.text("LegalMonetaryTotal/PayableAmount"));
    }
    return '{' + values.join(',') + '}';
}
