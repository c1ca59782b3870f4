/*
 * Copies stored e-documents from their XML into flat rows for header, lines, taxes and references.
 * Write chooses the table family by the first document's kind and the archive flag, lets
 * InvoiceRows or WaybillRows build the rows of each document, adds the keys that tie them to their
 * header, and inserts all blocks together at the end. A warning raised while a document's rows are
 * built becomes a sentence in the answer, and the other documents go on. The matches of units and
 * currencies are members, so one object can serve many documents.
 */
#include "module/edoc/engine/records/intermediate_rows.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/waybills_in_notes.h"
#include "module/edoc/engine/transport/party_facts.h"
#include "module/edoc/rules/codes/special_tax.h"
#include "platform/base/errors.h"
#include <map>

// The rows of one document, still without keys; Write adds those. Waybills leave taxes and
// references empty.
struct TIntermediateRows::TRows {
    edoc::Fields header;
    std::vector<edoc::Fields> lines, taxes, references;
};

// 0 means local currency, also where the document names none, and InvoiceRows tests the number as
// a flag for a foreign one. A code without a match raises, which costs the document its rows in
// Write.
int TIntermediateRows::CurrencyNumber(const QString& code) const
{
    if (code.isEmpty() || code == "TRY" || code == "TRL")
        return 0;
    const TCode* match = currencies.FindByCodeWithKorControl(code);
    if (!match)
        RaiseWarning(Msg(31345, "The currency %1 is not matched.").arg(code.left(10)));
    return match->fKorvanCode.toInt();
}

// A unit without a match is no error, unlike a currency: the line then keeps the document's own
// code.
QString TIntermediateRows::OwnUnit(const QString& code) const
{
    const TCode* match = units.FindByCodeWithKorControl(code);
    return match ? match->fKorvanCode : QString();
}

static void AppendFields(edoc::Fields& row, edoc::Fields more) { std::ranges::move(more, std::back_inserter(row)); }

static edoc::Fields CommonHeader(const TStoredEDocument& stored)
{
    const UblNode& document = stored.Document;
    // Without a number of the module's the document is not booked yet. Its own ID then serves as
    // the number and, for a received one, the issuer's tax number as the customer code.
    const bool unbooked = stored.Number.isEmpty();
    return {{"sube_kodu", stored.Branch}, {"ftirsip", stored.Kind},
        {"fatirs_no", unbooked ? document.text("ID") : stored.Number},
        {"carikod", unbooked && stored.Received() ? IssuerFacts(document).TaxNumber : stored.Customer},
        {"tarih", document.date("IssueDate")}, {"durum", stored.Draft ? 1 : 2},
        {"profileid", ProfileNumber(document.text("ProfileID"))}, {"uuid", document.text("UUID")}};
}

// The tax number fills one of two columns and leaves the other empty: tckimlikno for a person,
// verginumarasi for anyone else. The prefix lets a waybill store two parties in one header, as
// supp_cari_isim and cust_cari_isim.
static edoc::Fields PartyFields(const std::string& prefix, const TPartyFacts& party)
{
    return {{prefix + "isim", party.Name}, {prefix + "verginumarasi", party.IsPerson() ? QString() : party.TaxNumber},
        {prefix + "tckimlikno", party.IsPerson() ? party.TaxNumber : QString()},
        {prefix + "vergidairesi", party.TaxOffice}, {prefix + "adres", party.Street},
        {prefix + "ulkekodu", party.CountryCode.isEmpty() ? party.Country : party.CountryCode},
        {prefix + "il", party.City}, {prefix + "ilce", party.District}, {prefix + "eposta", party.Email}};
}

// ---- Invoices

static QString TaxCodeOf(const UblNode& subtotal) { return subtotal.text("TaxCategory/TaxScheme/TaxTypeCode"); }
// Compared as a number, so that 0015 and 15 both fit; a code that is no number becomes 0 and does
// not.
static bool IsVatSubtotal(const UblNode& subtotal) { return TaxCodeOf(subtotal).toInt() == 15; }

// The code is stored as the text it has in the XML. The sums in the e-document list pick these
// rows by that text.
static edoc::Fields TaxFields(const UblNode& subtotal)
{
    return {{"name", subtotal.text("TaxCategory/TaxScheme/Name")}, {"taxtypecode", TaxCodeOf(subtotal)},
        {"taxableamount", subtotal.number("TaxableAmount")}, {"taxamount", subtotal.number("TaxAmount")},
        {"taxpercent", subtotal.number("Percent")},
        {"taxexemptionreason", subtotal.text("TaxCategory/TaxExemptionReason")},
        {"taxexemptionreasoncode", subtotal.text("TaxCategory/TaxExemptionReasonCode")}};
}

// Sums the invoice's own tax subtotals: VAT in total and by rate, special taxes apart. Other taxes
// enter neither sum, and withholding is not read here; both still get their rows through
// TaxFields.
static edoc::Fields AmountFields(const UblNode& invoice, bool foreign)
{
    long double vat = 0, otv = 0;
    std::map<double, long double> vatByRate;
    for (const UblNode& subtotal : invoice.all("TaxTotal/TaxSubtotal")) {
        const double amount = subtotal.number("TaxAmount");
        if (IsVatSubtotal(subtotal)) {
            vat += amount;
            vatByRate[subtotal.number("Percent")] += amount;
        } else if (SpecialTaxCodes.contains(TaxCodeOf(subtotal)))
            otv += amount;
    }

    edoc::Fields fields;
    // Rounds once, after summing. Both columns of a pair get the amount in the document's
    // currency, and the foreign one is 0 for a local invoice: 120 in a foreign currency gives
    // geneltoplam 120 and doviztutar 120, 120 in TRY gives 120 and 0.
    const auto add = [&](const char* column, const char* foreignColumn, long double sum) {
        const double amount = RoundToDecimals(sum, 2);
        AppendFields(fields, {{column, amount}, {foreignColumn, foreign ? amount : 0.0}});
    };
    add("geneltoplam", "doviztutar", invoice.number("LegalMonetaryTotal/PayableAmount"));
    add("bruttutar", "dovizbruttutar", invoice.number("LegalMonetaryTotal/LineExtensionAmount"));
    add("kdv", "dovizkdv", vat);
    add("otv", "dovizotv", otv);
    auto bucket = vatByRate.begin();
    // The map is ordered by rate, so kdv1 holds the lowest. Tax of 10 at 1 percent and 40 at 20
    // percent gives kdv1o 1, kdv1t 10, kdv2o 20 and kdv2t 40, and the places up to 7 are filled
    // with zeros. An eighth rate would be in kdv alone.
    for (int i = 1; i <= 7; ++i) {
        const auto [rate, sum] = bucket == vatByRate.end() ? decltype(vatByRate)::value_type() : *bucket++;
        const std::string name = "kdv" + std::to_string(i);
        AppendFields(fields, {{name + 'o', rate}, {name + 't', double(RoundToDecimals(sum, 2))}});
    }
    return fields;
}

static double ExchangeRateOf(const UblNode& invoice)
{
    // The first positive rate wins: pricing, then payment, then tax. A rate that is missing or 0
    // falls through to the next path.
    for (const UblPath path : {"PricingExchangeRate/CalculationRate", "PaymentExchangeRate/CalculationRate",
             "TaxExchangeRate/CalculationRate"})
        if (const double rate = invoice.number(path); rate > 0)
            return rate;
    return 0;
}

// A description equal to the name is not repeated: Shirt with the description M gives "Shirt, M",
// and Shirt with Shirt stays "Shirt".
QString GoodsOf(const UblNode& item)
{
    const QString name = item.text("Name"), description = item.text("Description");
    return description.isEmpty() || description == name ? name : name + ", " + description;
}

static edoc::Fields InvoiceLineFields(const UblNode& line, int currency, double rate)
{
    const std::vector<UblNode> taxes = line.all("TaxTotal/TaxSubtotal");
    // The first VAT subtotal gives the rate of the line; a line that has none gets 0.
    const auto vat = std::ranges::find_if(taxes, IsVatSubtotal);
    long double discount = 0;
    // Only allowances count as a discount; an entry whose ChargeIndicator is set is a surcharge
    // and is passed over.
    for (const UblNode& allowance : line.all("AllowanceCharge"))
        if (!allowance.flag("ChargeIndicator"))
            discount += allowance.number("Amount");
    const double price = line.number("Price/PriceAmount");
    const UblNode waybill = line.find("DespatchLineReference/DocumentReference"),
                  order = line.find("OrderLineReference/OrderReference");
    // stra_dovfiat keeps the foreign price, while stra_bf is the price times the rate, to eight
    // decimals. A price of 10 at a rate of 32.5 gives 10 and 325; in local currency the rate is 1,
    // which gives 0 and 10.
    return {{"stok_kodu", line.text("Item/SellersItemIdentification/ID")}, {"stok_adi", GoodsOf(line.find("Item"))},
        {"uretici_kodu", line.text("Item/ManufacturersItemIdentification/ID")},
        {"alici_stok_kodu", line.text("Item/BuyersItemIdentification/ID")}, {"aciklama", line.text("Note")},
        {"stra_gcmik", line.number("InvoicedQuantity")}, {"stra_dovtip", currency},
        {"stra_dovfiat", currency ? price : 0.0},
        {"stra_bf", double(RoundToDecimals(static_cast<long double>(price) * rate, 8))},
        {"kdv", vat == taxes.end() ? 0.0 : vat->number("Percent")}, {"isktut", double(RoundToDecimals(discount, 2))},
        {"f_yedek1", line.number("LineExtensionAmount")}, {"irsaliyeno", waybill.text("ID")},
        {"irsaliye_tarih", waybill.date("IssueDate")}, {"siparisno", order.text("ID")},
        {"siparis_tarih", order.date("IssueDate")}};
}

TIntermediateRows::TRows TIntermediateRows::InvoiceRows(const TStoredEDocument& stored) const
{
    const UblNode& invoice = stored.Document;
    const int currency = CurrencyNumber(invoice.text("DocumentCurrencyCode"));
    // Rate 1 for local currency lets the lines multiply without a case of their own.
    const double rate = currency ? ExchangeRateOf(invoice) : 1;
    const TPartyFacts issuer = IssuerFacts(invoice);
    const bool exported = invoice.text("ProfileID") == "IHRACAT";  // it is made out to the customs
    // An export invoice names its real buyer in a separate party, so the addressee would give the
    // wrong customer.
    const TPartyFacts buyer =
        exported ? TPartyFacts(invoice.find("BuyerCustomerParty/Party")) : AddresseeFacts(invoice);

    TRows rows{CommonHeader(stored), {}, {}, {}};
    // cari_ is the other side: the issuer of a received invoice, the buyer of a sent one.
    // sendername and sendervno below are the issuer's in both directions.
    AppendFields(rows.header, PartyFields("cari_", stored.Received() ? issuer : buyer));
    AppendFields(rows.header, AmountFields(invoice, currency != 0));
    AppendFields(rows.header,
        {{"doviztip", currency}, {"f_yedek2", rate}, {"tipi", InvoiceTypeNumber(invoice.text("InvoiceTypeCode"))},
            {"sendername", issuer.Name}, {"sendervno", issuer.TaxNumber},
            {"siparisno", invoice.text("OrderReference/ID")},
            {"siparis_tarih", invoice.date("OrderReference/IssueDate")}});
    for (const UblNode& line : invoice.all("InvoiceLine")) {
        const QString code = line.attribute("InvoicedQuantity", "unitCode"), unit = OwnUnit(code);
        // olcubr gets a matched unit or nothing. The document's code goes into s_yedek2 only when
        // there is no match, so one of the two tells that the unit is still open.
        AppendFields(rows.lines.emplace_back(InvoiceLineFields(line, currency, rate)),
            {{"olcubr", unit}, {"s_yedek2", unit.isEmpty() ? code : QString()}});
    }
    // Withholding goes into the same table as the other taxes; the type code tells them apart.
    for (const UblPath path : {"TaxTotal/TaxSubtotal", "WithholdingTaxTotal/TaxSubtotal"})
        for (const UblNode& subtotal : invoice.all(path))
            rows.taxes.push_back(TaxFields(subtotal));
    if (stored.Received()) {  // whoever enters one of these waybills finds its invoice
        for (const UblNode& waybill : invoice.all("DespatchDocumentReference"))
            rows.references.push_back({{"docrefid", waybill.text("ID")}, {"docreftype", "IRSALIYE"},
                {"docrefdate", waybill.date("IssueDate")}});
        // A waybill found in the notes brings its number alone, so docrefdate is not set for it.
        for (const TNamedWaybill& waybill : WaybillsInNotes(invoice))
            rows.references.push_back({{"docrefid", waybill.number}, {"docreftype", "IRSALIYE"}});
    }
    return rows;
}

// ---- Waybills

static edoc::Fields ShipmentFields(const UblNode& shipment)
{
    const UblNode despatch = shipment.find("Delivery/Despatch");
    const TPartyFacts carrier(shipment.find("Delivery/CarrierParty"));
    edoc::Fields fields = {
        {"ship_sevktar", QDateTime(despatch.date("ActualDespatchDate"), despatch.time("ActualDespatchTime"))},
        {"ship_licenseplateid", shipment.text("ShipmentStage/TransportMeans/RoadTransport/LicensePlateID")},
        {"ship_carriervkn", carrier.TaxNumber}, {"ship_carriername", carrier.Name},
        {"ship_carriersubcity", carrier.District}, {"ship_carriercity", carrier.City},
        {"ship_carriercountry", carrier.Country}};
    std::vector<UblNode> drivers = shipment.all("ShipmentStage/DriverPerson");
    std::vector<UblNode> trailers = shipment.all("TransportHandlingUnit/TransportEquipment/ID");
    // The header has places for three drivers and three trailers. resize pads a shorter list with
    // empty nodes, so that the loop can read three without a check, and cuts a longer one.
    drivers.resize(3);
    trailers.resize(3);
    for (int i = 0; i < 3; ++i) {
        const std::string number = std::to_string(i + 1), driver = "ship_dperson" + number;
        AppendFields(fields,
            {{driver + "firstname", drivers[i].text("FirstName")},
                {driver + "familyname", drivers[i].text("FamilyName")}, {driver + "title", drivers[i].text("Title")},
                {driver + "nid", drivers[i].text("NationalityID")}, {"shipdorseplaka" + number, trailers[i].text()}});
    }
    return fields;
}

TIntermediateRows::TRows TIntermediateRows::WaybillRows(const TStoredEDocument& stored) const
{
    const UblNode& waybill = stored.Document;
    TRows rows{CommonHeader(stored), {}, {}, {}};
    // Both parties are stored, whatever the direction. The waybill list shows the cust_cari_
    // columns for a sent waybill and the supp_cari_ columns for a received one.
    for (const auto& [prefix, party] : {std::pair<std::string, TPartyFacts>{"supp_cari_", IssuerFacts(waybill)},
             {"cust_cari_", AddresseeFacts(waybill)}}) {
        AppendFields(rows.header, PartyFields(prefix, party));
        AppendFields(rows.header, {{prefix + "postakodu", party.PostalCode}, {prefix + "web", party.Website}});
    }
    AppendFields(rows.header, ShipmentFields(waybill.find("Shipment")));
    AppendFields(rows.header, {{"geneltoplam", waybill.number("Shipment/GoodsItem/ValueAmount")}});
    for (const UblNode& line : waybill.all("DespatchLine")) {
        const QString code = line.attribute("DeliveredQuantity", "unitCode"), unit = OwnUnit(code);
        const UblNode order = line.find("OrderLineReference");
        // Here a unit code without a match goes into olcubr itself, where invoice lines leave that
        // column empty. An order line ID that is no number is stored as 0.
        rows.lines.push_back({{"stok_kodu", line.text("Item/SellersItemIdentification/ID")},
            {"stok_adi", GoodsOf(line.find("Item"))}, {"stra_gcmik", line.number("DeliveredQuantity")},
            {"olcubr", unit.isEmpty() ? code : unit},
            {"stra_bf", line.number("Shipment/GoodsItem/InvoiceLine/Price/PriceAmount")},
            {"siparisno", order.text("OrderReference/ID")}, {"siparis_tarih", order.date("OrderReference/IssueDate")},
            {"sipkont", order.text("LineID").toInt()}});
    }
    return rows;
}

QStringList TIntermediateRows::Write(
    const std::vector<TStoredEDocument>& documents, bool archive, edoc::Block* own) const
{
    if (documents.empty())
        return {};
    const bool waybills = documents[0].Document.kind() == UblKind::DespatchAdvice;
    const std::string family = waybills ? "tbleirs" : archive ? "tblearsiv" : "tblefat";
    const char* const toHeader = waybills ? "eirsmasinc" : archive ? "earsmasinc" : "efatmasinc";
    edoc::Block headers(family + "mas"), lines(family + "kalem"), taxes(family + "mastax"),
        references(family + "docref");
    // Keys and documents are matched by position. Either all documents bring a CopyKey or none
    // does: with a mix, the list would be shorter than the documents and the loop would give wrong
    // keys or read past its end.
    std::vector<int> keys;
    for (const TStoredEDocument& document : documents)
        if (document.CopyKey)
            keys.push_back(document.CopyKey);
    if (keys.empty())
        keys = edoc::NewKeys((family + "mas").c_str(), documents.size());

    QStringList problems;
    for (size_t i = 0; i < documents.size(); ++i) {
        TRows rows;
        try {
            rows = waybills ? WaybillRows(documents[i]) : InvoiceRows(documents[i]);
        } catch (const EKorvanWarning& error) {
            // The rows are built in full before the first Add, so nothing of a failed document has
            // reached the blocks. Its key stays unused.
            problems << documents[i].Document.text("ID") + ": " + error.what();
            continue;
        }
        AppendFields(
            rows.header, {{"inckeyno", keys[i]}, {archive ? "earsinckeyno" : "efatinckeyno", documents[i].Key}});
        headers.Add(std::move(rows.header));
        // sira numbers the lines from 1 within each document.
        for (int position = 0; edoc::Fields & line : rows.lines) {
            AppendFields(line, {{toHeader, keys[i]}, {"sira", ++position}});
            lines.Add(std::move(line));
        }
        for (edoc::Fields& tax : rows.taxes) {
            tax.push_back({toHeader, keys[i]});
            taxes.Add(std::move(tax));
        }
        for (edoc::Fields& reference : rows.references) {
            reference.push_back({toHeader, keys[i]});
            references.Add(std::move(reference));
        }
    }
    // A block for no table takes the first place when the caller brings no rows. The caller's
    // block is written whole, also for documents that got a sentence instead of rows here.
    edoc::Block none("");
    edoc::Block::InsertTogether({own ? own : &none, &headers, &lines, &taxes, &references});
    return problems;
}
