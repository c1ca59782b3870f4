// The taxes of an invoice line, worked out from the figures that it shows.
#include "module/edoc/engine/ubl/invoice_build.h"
#include "module/edoc/rules/routines/small_routines.h"
#include "module/invoice/document/module_settings.h"

namespace {
class TLineTaxTotal {
public:
    TLineTaxTotal(TInvoiceBuild& build, int index, const TInvoiceLineFigures& figures)
        : build(build), ust(build.ust), index(index), line(build.Line(index)), figures(figures),
          withheld(HasInvoiceWithholding(build.document, index)), gekap(build.lines.GetKalemGEKAPToplamTutar(line)),
          // No VAT falls on the communication tax; goods without a special tax keep something else in its field.
          otvUnderVat(build.settings.CommunicationTax || !line.OtvFlag
                  ? 0
                  : (long double)line.SpecialTaxOfPiece * figures.MainQuantity)
    {}

    void Write(UblNode node)
    {
        if (withheld)
            WriteWithholding(node);
        if (ShowsVat())
            Vat();
        SpecialConsumptionTax();
        Stopaj();
        AccommodationTax();
        if (!subtotals.empty())
            AddTaxTotal(node, "TaxTotal", build.Amount(amount), subtotals, build.Currency());
    }

    // They know VAT alone, and what is withheld of it as one more subtotal.
    void WriteByOlderRules(UblNode node)
    {
        const bool showsVat = ShowsVat() && GetLineEDocQuantity(line) >= 0;
        if (showsVat) {
            const double vat = VatAmount();
            TUblSubtotal& subtotal = Add({.Taxable = std::max(build.Round(VatBase()), 0.0),
                .Tax = vat,
                .Percent = line.STra_KDV,
                .Name = "KDV",
                .TypeCode = "0015"});
            if (vat == 0)
                subtotal.Exemption.Reason = OlderExemptionReason(ust, line.STra_KDV);
            amount = vat;
        }
        if (withheld) {
            const double share = FindWithholdingShare(build, &line);
            TUblSubtotal& subtotal = Add(OlderWithholdingSubtotal(build.Amount(share * ExactVat()), share));
            subtotal.Taxable = build.Round(ExactVat());
            amount = (long double)*subtotal.Taxable - subtotal.Tax;
        }
        if (build.tobacco || build.settings.ZoneLevies)
            subtotals.clear();
        if (showsVat || withheld)
            AddTaxTotal(node, "TaxTotal", amount, subtotals, build.Currency());
    }
private:
    TUblSubtotal& Add(const TUblSubtotal& subtotal)
    {
        subtotals.push_back(subtotal);
        subtotals.back().Sequence = 1;
        return subtotals.back();
    }

    bool ShowsVat() const { return line.STra_KDV >= 0 && !build.tobacco && !build.settings.ZoneLevies; }

    // Free goods may bear VAT, and so may what discounts took off: then more is taxed than the line amounts to. A
    // refund is given its VAT, and an exempt investment is told the one that it does not pay.
    long double VatBase() const
    {
        const bool calculated = line.STra_KDV > 0 && ust.TevkifatIade == 0
            && !(ust.YatirimTesvik && build.lines.GetYatIstisnaKalem(line));
        return calculated ? figures.Vat * 100 / line.STra_KDV
                          : figures.Gross() - figures.Difference - figures.Discount + otvUnderVat + gekap;
    }
    long double ExactVat() const { return VatBase() * line.STra_KDV / 100; }

    void WriteWithholding(UblNode node)
    {
        const double share = WithholdingShare(build, &line);
        TUblSubtotal subtotal = WithholdingSubtotal(
            build, build.withholdingCode, build.Amount(share * ExactVat()), share);
        subtotal.Sequence = 1;
        AddTaxTotal(node, "WithholdingTaxTotal", subtotal.Tax, {subtotal}, build.Currency());
        withheldVat = subtotal.Tax;
    }

    double VatAmount() const
    {
        if (line.STra_KDV == 0)
            return 0;
        if (ust.TevkifatIade != 0 && !build.options.OlderRules())  // the VAT that is given back was typed
            return build.Amount(line.KalemDetay.KdvTutar);
        return build.Amount(ExactVat());
    }

    // A line's own code counts unless the document has one.
    TUblExemption VatExemption(bool exempt) const
    {
        TEDocCodes& codes = build.conversion.Codes;
        const int own = line.KalemDetay.ExemptionCode;
        const int code = ust.EfatOzelKod == 0 && own > 0 ? own : build.exemptionCode;
        if (!exempt)
            return code > 0 && !build.diplomatic ? DescribedExemption(codes, code) : TUblExemption();
        if (build.IsIncentiveReturn())
            return {};
        if (code <= 0 && !withheld)
            RefuseMissingExemption();
        build.zeroRated |= code > 0;
        return DescribedExemption(codes, code > 0 ? code : 351);
    }

    void Vat()
    {
        build.Step(38);
        const double vat = VatAmount();
        TUblSubtotal& subtotal = Add(
            {.Taxable = build.Amount(VatBase() - (build.settings.LineBaseWithoutOtv ? otvUnderVat : 0)),
                .Tax = vat,
                .Percent = line.STra_KDV,
                .Name = "KDV",
                .TypeCode = "0015",
                .Exemption = VatExemption(vat == 0)});
        amount += (long double)vat - withheldVat;

        // An investment with an incentive is told the VAT that it does not pay.
        if (ust.YatirimTesvik && build.kind.TypeCode.endsWith(u"ISTISNA")) {
            subtotal.Sequence = -1;
            amount -= vat;
            build.zeroRated = true;
        }
    }

    void SpecialConsumptionTax()
    {
        if (IsLineOtvWritten(build.document, line, build.settings))
            amount += Add(OtvSubtotal(build, build.otv.PerLine.at(size_t(index)))).Tax;
    }

    void Stopaj()
    {
        const TGnlKalemDetay& detail = line.KalemDetay;
        if (detail.StopajTutar > 0)
            amount += Add({.Taxable = build.Amount((long double)line.STra_NF * figures.MainQuantity),
                              .Tax = build.Amount(detail.StopajTutar),
                              .Percent = detail.StopajOran,
                              .Name = "STPJ",
                              .TypeCode = "0003"})
                          .Tax;
    }

    void AccommodationTax()  // is not counted into the line's total
    {
        if (ust.Konaklama == 1 && line.Stra_OTVFiyat > 0)
            Add(AccommodationSubtotal(build, AccommodationOfLine(build.document, line)));
    }

    TInvoiceBuild& build;
    const TUstBilgiler& ust;
    const int index;
    const TGnlKalem& line;
    const TInvoiceLineFigures& figures;
    const bool withheld;
    const long double gekap, otvUnderVat;
    double withheldVat = 0;
    long double amount = 0;
    std::vector<TUblSubtotal> subtotals;
};
}

void WriteLineTaxes(TInvoiceBuild& build, UblNode node, int index, const TInvoiceLineFigures& figures)
{
    TLineTaxTotal taxes(build, index, figures);
    if (build.options.OlderRules())
        taxes.WriteByOlderRules(node);
    else
        taxes.Write(node);
}
