#include "module/edoc/engine/api/api_taxes.h"
#include "module/edoc/engine/ubl/tax_groups.h"
#include "module/edoc/rules/routines/small_routines.h"
#include "platform/base/errors.h"

TApiTaxes::TApiTaxes(TEDocConversion& conversion, const TGnlEFatura& source)
    : conversion(conversion), source(source), header(source.UstBilgiler), older(conversion.Options.OlderRules()),
      fromRows(UseTaxIntermediateTable())
{
    for (const TEfaturaKalemTax& row : source.KalemTaxlar)
        rowsOfLines[row.InvoiceLineId].push_back(&row);
}

// Stored rows

TUblExemption TApiTaxes::ExemptionOf(const QString& reason, const QString& code) const
{
    return {.Code = !older && code.toInt() > 0 ? code : QString(),
        .Reason = reason.isEmpty() ? std::nullopt : std::optional(reason)};
}

TUblSubtotal TApiTaxes::SubtotalOf(const TEfaturaUstTax& row) const
{
    return {.Tax = row.TaxAmount,
        .Percent = row.TaxPercent,
        .Name = row.Name,
        .TypeCode = row.TaxTypeCode,
        .Exemption = ExemptionOf(row.TaxExemptionReason, row.TaxExemptionReasonCode)};
}

// The older rules have one code for all withholdings, and let any text pass.
bool TApiTaxes::IsWithholding(const TEfaturaUstTax& row) const
{
    bool isNumber = false;
    const int code = row.TaxTypeCode.toInt(&isNumber);
    if (!isNumber && !older)
        RaiseWarning(QString("'%1' is not a valid integer value").arg(row.TaxTypeCode));
    return (code >= 600 && code <= 700) || (older && code == 9015);
}

// The document

TApiTaxes::TTaxes TApiTaxes::HeaderRows() const
{
    conversion.Step(25);
    TTaxes taxes;
    for (const TEfaturaUstTax& row : source.UstTaxlar) {
        TUblSubtotal subtotal = SubtotalOf(row);
        if (older || !IsWithholding(row)) {
            taxes.Owed.push_back(subtotal);
        } else if (header.EFatTip == eftTevkifat) {
            subtotal.Exemption.Code.clear();
            taxes.Withheld.push_back(subtotal);
        }
    }
    return taxes;
}

static std::vector<TKalemOIVInfo> GroupLineOivByRate(const std::vector<TEFaturaKalem>& lines)  // communication tax
{
    std::vector<TKalemOIVInfo> groups;
    for (const TEFaturaKalem& line : lines) {
        const auto sameRate = [&](const TKalemOIVInfo& group) { return group.fOIVPercent == line.OIVOran; };
        if (line.OIVTutar > 0)
            GroupAmong(groups, {line.OIVOran}, sameRate).fOIVTutar += line.OIVTutar * line.Stra_GCMik;
    }
    return groups;
}

TApiTaxes::TTaxes TApiTaxes::HeaderRates() const
{
    std::vector<TUblSubtotal> owed;
    const TUblExemption exemption =
        older ? TUblExemption() : ExemptionOf(header.TaxExemptionReason, header.TaxExemptionReasonCode);
    const long double toForeign = header.KDV > 0 && header.DovizKDV > 0 ? (long double)header.DovizKDV / header.KDV : 0;
    if (header.KDV >= 0 || header.DovizKDV >= 0)
        for (const auto& [rate, vat] : header.KdvDetay)
            if (vat > 0)
                owed.push_back(
                    VatSubtotal(conversion.DocumentAmount(vat, RoundAmount(2, vat * toForeign)), rate, exemption));
    if (header.KDV == 0 && header.DovizKDV == 0)
        owed.push_back(
            VatSubtotal(0, std::nullopt, older ? TUblExemption{.Reason = "KDV Vergi Muafiyeti"} : exemption));
    if (header.OTV > 0 || header.DovizOTV > 0)
        owed.push_back({.Tax = conversion.DocumentAmount(header.OTV, header.DovizOTV),
            .Percent = std::nullopt,
            .Name = "OTV",
            .TypeCode = header.OTVtip});
    if (SumOfGroups(source.Kalemler, &TEFaturaKalem::OIVTutar) > 0)
        for (const TKalemOIVInfo& group : GroupLineOivByRate(source.Kalemler))
            owed.push_back({.Tax = conversion.DocumentAmount(group.fOIVTutar),
                .Percent = conversion.DocumentAmount(group.fOIVPercent),
                .Name = "Ö.İLETİŞİM V",
                .TypeCode = "4080"});
    return {owed};
}

void TApiTaxes::WriteOfDocument(UblNode invoice)
{
    const TTaxes taxes = fromRows ? HeaderRows() : HeaderRates();
    if (!taxes.Withheld.empty())
        AddTaxTotal(invoice, "WithholdingTaxTotal", SumOfGroups(taxes.Withheld, &TUblSubtotal::Tax), taxes.Withheld,
            conversion.Currency());
    const double total = conversion.DocumentAmount(
        (long double)header.KDV + header.OTV, (long double)header.DovizKDV + header.DovizOTV);
    AddTaxTotal(invoice, "TaxTotal", total, taxes.Owed, conversion.Currency());
}

// A line

TApiTaxes::TTaxes TApiTaxes::LineRows(const TEFaturaKalem& line) const
{
    TTaxes taxes;
    for (const TEfaturaKalemTax* row : rowsOfLines.value(line.Sira)) {
        TUblSubtotal subtotal = SubtotalOf(*row);
        subtotal.Taxable = row->TaxableAmount;
        subtotal.Sequence = row->CalculationSequenceNumeric;
        if (!IsWithholding(*row)) {
            taxes.Owed.push_back(subtotal);
        } else if (older) {
            taxes.Owed.push_back(subtotal);
            taxes.Withheld.push_back(subtotal);
        } else if (taxes.Withheld.empty()) {  // a line has one
            subtotal.Sequence = 1;
            subtotal.Exemption = {};
            taxes.Withheld.push_back(subtotal);
        }
    }
    return taxes;
}

TApiTaxes::TTaxes TApiTaxes::LineRates(const TEFaturaKalem& line, double taxable) const
{
    const auto atRate = [&](double rate, const char* name, const char* code) -> TUblSubtotal {
        const long double share = rate / 100.0L * line.Stra_GCMik;
        const double tax = conversion.DocumentAmount(share * line.Stra_BF, share * std::max(line.Stra_DovFiat, 0.0));
        return {.Taxable = taxable,
            .Tax = RoundAmount(2, tax),
            .Percent = rate,
            .Name = name,
            .TypeCode = code,
            .Sequence = 1};
    };
    TTaxes taxes;
    if (line.Stra_Kdv > 0) {
        TUblSubtotal& vat = taxes.Owed.emplace_back(atRate(line.Stra_Kdv, "KDV", "0015"));
        if (older)
            vat.Exemption.Reason = vat.Tax == 0 ? "Bedelsiz Ürün" : "";
        else if (vat.Tax == 0)
            vat.Exemption = {ExemptionOf({}, line.TaxExemptionReasonCode).Code, line.TaxExemptionReason};
    }
    if (line.OIVTutar > 0)
        taxes.Owed.push_back(atRate(line.OIVOran, "Ö. İLETİŞİM V", "4080"));
    return taxes;
}

void TApiTaxes::WriteOfLine(UblNode node, const TEFaturaKalem& line)
{
    const TTaxes taxes = fromRows ? LineRows(line) : LineRates(line, node.number("LineExtensionAmount"));
    const long double withheld = SumOfGroups(taxes.Withheld, &TUblSubtotal::Tax);
    // The older rules list the withholdings among the taxes.
    const long double owed = SumOfGroups(taxes.Owed, &TUblSubtotal::Tax) - (older ? withheld : 0);
    if (!taxes.Owed.empty())
        AddTaxTotal(node, "TaxTotal", owed - withheld, taxes.Owed, conversion.Currency());
    if (!taxes.Withheld.empty() && !older)
        AddTaxTotal(node, "WithholdingTaxTotal", withheld, taxes.Withheld, conversion.Currency());
}
