/*
 * Builds the parts that UBL invoices share: the frame, the company's own party, taxes, totals,
 * references and lines. The functions keep no state; they write into the node they are given, and
 * many answer a node so that the caller can go on filling it. Optional fields of the small structs
 * decide which elements appear at all. Order matters in places, since some functions read back
 * what must have been written earlier, such as the document's ID.
 */
#include "module/edoc/engine/ubl/shape.h"
#include "module/edoc/engine/parties/parties.h"
#include "module/edoc/engine/showing/rendering.h"
#include "module/edoc/rules/model/style_sheet.h"
#include "platform/base/errors.h"
#include <QDir>

// The frame

UblNode NewUblInvoice(const QString& profile)
{
    return UblNode::Document(UblKind::Invoice)
        .set("UBLVersionID", "2.1")
        .set("CustomizationID", "TR1.2")
        .set("ProfileID", profile);
}

void SetIssueDateAndTime(UblNode document, const TDesignValues& design, const QDateTime& date)
{
    // Date and time fall back separately: an absent date becomes the caller's, while a time that
    // is absent or can't be read becomes that of the clock.
    const QString givenDate = design.Header(1001), givenTime = design.Header(1002);
    document.set("IssueDate", givenDate.isEmpty() ? date : DesignDate(givenDate));
    document.set("IssueTime", ParseDesignDateTime(givenTime).value_or(QDateTime::currentDateTime()));
}

void AddDesignNotes(UblNode document, const TDesignValues& design, std::initializer_list<int> tags)
{
    // Walking the values rather than the tags keeps the design's order. Trimming serves the test
    // only; the note is written with its blanks.
    for (const TDizaynValue& value : design.All())
        if (std::ranges::count(tags, value.Tag) && !QStringView(value.Value).trimmed().isEmpty())
            document.addText("Note", value.Value);
}

void SetPricingExchangeRate(UblNode invoice, TEDocConversion& conversion, double rate, const QDateTime& date)
{
    const QString foreign = conversion.Codes.GetCurrency(conversion.DovizTip, true),
                  local = conversion.Options.UBLVersion == 1 ? "TRY" : "TRL";
    // With foreign values shown, USD and UBLVersion 1, the source is USD and the target TRY;
    // otherwise the two change places. The rate is not inverted with them: its absolute value is
    // written either way, rounded to the places set for rates.
    const bool fromForeign = conversion.Options.DovizliDegerBasilsin;
    UblNode exchange = invoice.make("PricingExchangeRate");
    exchange.set("SourceCurrencyCode", fromForeign ? foreign : local);
    exchange.set("TargetCurrencyCode", fromForeign ? local : foreign);
    exchange.set("CalculationRate", RoundAmount(conversion.NDSVal[ndstKur], std::fabs(rate)));
    if (date.isValid())
        exchange.set("Date", date);
}

void EmbedStyleSheetOf(UblNode document, const TDesignValues& design, TEBelge kind)
{
    EmbedNamedStyleSheet(document, design.GetXsltPath(kind));
}

void EmbedNamedStyleSheet(UblNode document, const QString& sheet)
{
    // An absolute path is used as it stands; anything else, a relative path included, goes through
    // StyleSheetFile.
    EmbedStyleSheet(document, QDir::isAbsolutePath(sheet) ? sheet : StyleSheetFile(sheet));
}

void WriteOwnParty(UblNode document, TEDocConversion& conversion, const QStringList& identifications)
{
    conversion.Step(15);
    const TOwnParty company(conversion.Codes);
    // The signature takes the document's ID from the node, so the ID must be set before this is
    // called.
    document.attach("Signature", company.FillSignatureAndSupplier(document.text("ID")));
    conversion.Step(18);
    document.attach("AccountingSupplierParty", company.FillSupplierParty(conversion.Design, identifications));
}

QString CustomerEmailOf(const UblNode& invoice, const TEDocOptions& options)
{
    // Reads the address from the finished node, so the customer's party must be written first. A
    // missing address raises only for an e-archive invoice that goes by e-mail; otherwise the
    // answer is simply empty.
    const QString email = invoice.text("AccountingCustomerParty/Party/Contact/ElectronicMail");
    if (email.isEmpty() && options.IsEArsiv && options.EpostaBas)
        RaiseWarning("Elektronik Belge Gönderimi İçin Eposta Girilmelidir.");
    return email;
}

// Taxes

TUblSubtotal VatSubtotal(double tax, std::optional<double> percent, const TUblExemption& exemption)
{
    // Taxable and Sequence stay unset, and AddTaxSubtotal leaves them out unless the caller fills
    // them in. A percent of nullopt leaves out Percent, whereas 0 is written as 0.
    return {.Tax = tax, .Percent = percent, .Name = "KDV", .TypeCode = "0015", .Exemption = exemption};
}

void AddTaxSubtotal(UblNode taxTotal, const TUblSubtotal& subtotal, const QString& currency)
{
    UblNode node = taxTotal.add("TaxSubtotal");
    if (subtotal.Taxable)
        node.setAmount("TaxableAmount", *subtotal.Taxable, currency);
    node.setAmount("TaxAmount", subtotal.Tax, currency);
    if (subtotal.Sequence)
        node.set("CalculationSequenceNumeric", *subtotal.Sequence);
    if (subtotal.Percent)
        node.set("Percent", *subtotal.Percent);
    UblNode category = node.make("TaxCategory");
    // An empty code is left out, but a reason that is set is written even when empty. The two are
    // decided apart, so either can stand without the other.
    category.setIfAny("TaxExemptionReasonCode", subtotal.Exemption.Code);
    if (subtotal.Exemption.Reason)
        category.set("TaxExemptionReason", *subtotal.Exemption.Reason);
    category.make("TaxScheme").set("Name", subtotal.Name).set("TaxTypeCode", subtotal.TypeCode);
}

void AddTaxTotal(UblNode parent, UblPath path, long double amount, const std::vector<TUblSubtotal>& subtotals,
    const QString& currency)
{
    // The amount is the caller's and is not compared with the sum of the subtotals.
    const UblNode total = parent.add(path).setAmount("TaxAmount", amount, currency);
    for (const TUblSubtotal& subtotal : subtotals)
        AddTaxSubtotal(total, subtotal, currency);
}

TUblExemption DescribedExemption(TEDocCodes& codes, int code)
{
    const QString reason = codes.SpecialCodeDescription(code);
    if (reason.isEmpty())
        RaiseWarning("Özel/İstisna kod açıklaması girilmelidir!");
    // The reason is never empty at this point, so an exemption made here has both code and text.
    return {QString::number(code), reason};
}

QString WithholdingName(TEDocCodes& codes, int code)
{
    const QString name = codes.WithholdingDescription(code);
    if (name.isEmpty())
        RaiseWarning("Tevkifat Açıklaması Girilmelidir!");
    return name;
}

// Totals

void SetMonetaryTotal(UblNode document, const TUblMonetaryTotal& total, const QString& currency)
{
    // The table fixes the order in which the amounts are written. Plain doubles turn into filled
    // optionals, so those four are written even when 0. Of the other three, an unset one is left
    // out, while Charges set to 0 still gives a ChargeTotalAmount of 0.
    const std::pair<UblPath, std::optional<double>> amounts[] = {{"LineExtensionAmount", total.LineExtension},
        {"TaxExclusiveAmount", total.TaxExclusive}, {"TaxInclusiveAmount", total.TaxInclusive},
        {"AllowanceTotalAmount", total.Allowances}, {"ChargeTotalAmount", total.Charges},
        {"PayableRoundingAmount", total.Rounding}, {"PayableAmount", total.Payable}};
    UblNode node = document.make("LegalMonetaryTotal");
    for (const auto& [name, amount] : amounts)
        if (amount)
            node.setAmount(name, *amount, currency);
}

void AddAllowanceCharge(UblNode parent, const TAllowanceCharge& entry, const QString& currency)
{
    UblNode node = parent.add("AllowanceCharge");
    node.set("ChargeIndicator", entry.FChargeIndicator);
    if (entry.FAllowanceChargeReason)
        node.set("AllowanceChargeReason", *entry.FAllowanceChargeReason);
    // The factor is written even when 0; only the reason and the sequence number can be missing.
    node.set("MultiplierFactorNumeric", entry.FMultiplierFactorNumeric);
    if (entry.FSequenceNumeric)
        node.set("SequenceNumeric", *entry.FSequenceNumeric);
    node.setAmount("Amount", entry.FAmount, currency).setAmount("BaseAmount", entry.FBaseAmount, currency);
}

// References

UblNode AddDocumentReference(UblNode parent, UblPath path, const TUblReference& reference)
{
    UblNode node = parent.add(path);
    // The date is written without a test, so the caller must settle on a valid one first.
    node.set("ID", reference.ID).set("IssueDate", reference.IssueDate);
    // The scheme is an attribute of the ID element, so it comes after the ID has been set.
    if (!reference.SchemeID.isEmpty())
        node.setAttribute("ID", "schemeID", reference.SchemeID);
    // The node is answered so that a caller can add what TUblReference has no field for, as the
    // cash register receipt does with its attachment and issuer.
    return node.setIfAny("DocumentTypeCode", reference.TypeCode)
        .setIfAny("DocumentType", reference.Type)
        .setIfAny("DocumentDescription", reference.Description);
}

// Lines

UblNode AddInvoiceLine(UblNode invoice, const TUblLineHead& head)
{
    // Number is written as given, so the caller does the counting. The price goes into a nested
    // Price element by way of the path.
    return invoice.add("InvoiceLine")
        .set("ID", QString::number(head.Number))
        .setQuantity("InvoicedQuantity", head.Quantity, head.UnitCode)
        .setAmount("Price/PriceAmount", head.Price, head.Currency);
}

UblNode SetItem(UblNode line, const TUblItem& item)
{
    // Name and seller's code are set without a test and so are present even when empty; an empty
    // text in any other field leaves no element.
    return line.make("Item")
        .setIfAny("Description", item.Description)
        .set("Name", item.Name)
        .setIfAny("BrandName", item.Brand)
        .setIfAny("ModelName", item.Model)
        .setIfAny("BuyersItemIdentification/ID", item.BuyersID)
        .set("SellersItemIdentification/ID", item.SellersID)
        .setIfAny("ManufacturersItemIdentification/ID", item.ManufacturersID);
}
