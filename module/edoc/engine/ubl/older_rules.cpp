// The invoice of a saved document under the rules before UBL-TR 1.2: withholding is one more subtotal, exemptions have
// reasons and no codes, and extra costs are lines.
#include "module/core/containers/record_tree.h"
#include "module/edoc/engine/parties/parties.h"
#include "module/edoc/engine/ubl/charges.h"
#include "module/edoc/engine/ubl/invoice_build.h"
#include "module/edoc/rules/routines/small_routines.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/withholding.h"

// Serves the document's own subtotal and those of its lines, so that both give the same reason. It
// is asked only where the VAT is zero; a rate above 0 then means goods given free, while an export
// has its reason whatever the rate.
QString OlderExemptionReason(const TUstBilgiler& header, double vatRate)
{
    if (header.Tipi == ftIhracat)
        return "3065 Sayılı KDV Kanunu 11/1- C maddesi gereği KDV den istisnadır";
    return vatRate > 0 ? "Bedelsiz Ürün" : "KDV Vergi Muafiyeti";
}

// A share of 0.9 is shown as 90 percent. The taxable base is left to the caller: a line puts its
// VAT there, the document reckons it back from the tax.
TUblSubtotal OlderWithholdingSubtotal(double tax, double share)
{
    return {.Tax = tax, .Percent = RoundAmount(2, share * 100.0L), .Name = "KDV TEVKİFAT", .TypeCode = "9015"};
}

namespace {
// Lives for one Write and holds references into the build, so the build must outlast it. Only the
// subtotals are its own; Taxes gathers them from several methods and writes them once.
class TOlderInvoice {
public:
    explicit TOlderInvoice(TInvoiceBuild& build)
        : build(build), conversion(build.conversion), document(build.document), ust(build.ust), invoice(build.invoice)
    {}

    // The goods lines come before the extra costs, whose numbers follow on from theirs.
    void Write()
    {
        Header();
        Parties();
        Taxes();
        Totals();
        WriteInvoiceLines(build);
        ExtraCostLines();
        References();
    }

private:
    void Header()
    {
        build.Step(5);
        invoice.set("ID", InvoiceIdOf(document, build.options));
        invoice.set("ProfileID", document.UsesSecondEInvoiceScenario() ? "TICARIFATURA" : "TEMELFATURA");
        // Withholding and exemption do not change the type here; they show only among the
        // subtotals.
        invoice.set("InvoiceTypeCode", IsReturn(ust.Tipi) ? "IADE" : "SATIS");
        invoice.set("LineCountNumeric", build.shown.size());  // the lines of extra costs do not count

        build.Step(7);
        SetIssueDateAndTime(invoice, build.design, ust.Tarih);
        // Comes after SetIssueDateAndTime so that a value from the design is the last one set.
        if (const QString time = build.design.Header(1002); !time.isEmpty())
            invoice.set("IssueTime", DesignDate(time));  // a date, as the other one
        invoice.attach("OrderReference", build.orders.OfInvoice());
        build.waybills.AddTo(invoice);
        AddDesignNotes(invoice, build.design, {1100});

        build.Step(11);
        invoice.set("DocumentCurrencyCode", build.Currency());
        build.Step(12);
        if (ust.DovizTip != 0)
            SetPricingExchangeRate(invoice, conversion, DocumentExchangeRate(build), {});
    }

    void Parties()
    {
        WriteOwnParty(invoice, conversion);
        build.Step(19);
        // The delivery account is the receiver only if it has a code; otherwise the invoiced
        // account is both.
        const TCariMas& receiver = ust.TesCari.Kod.isEmpty() ? ust.Cari : ust.TesCari;
        invoice.attach("AccountingCustomerParty", FillCustomerParty(conversion, document.Ust.Cari, receiver));
    }

    // Taxes

    void Taxes()
    {
        build.Step(26);
        // Tobacco is asked first, for its VAT is told in a way of its own whatever the header
        // holds. One exempt subtotal over the gross stands for the whole document only when the
        // VAT is zero in both currencies.
        if (build.tobacco)
            TobaccoVat();
        else if (ust.KDV == 0 && ust.DovizKdvTut == 0)
            Add(VatSubtotal(0, std::nullopt, {.Reason = OlderExemptionReason(ust, 0)}), ust.BrutTutar);
        else
            VatByRateAndLevies();
        build.Step(58);
        Withholding();
        SpecialConsumptionTax();

        // The total is taken from the levies and the header, not added up from the subtotals, so
        // the withholding that stands among those is not deducted here.
        const long double levies = SumOfGroups(build.levies, &TKalemOSBInfo::fTutar);
        const double total = conversion.DocumentAmount(
            levies + ust.KDV + ust.OTV + ust.Fat_AltM[2], levies + ust.DovizKdvTut + ust.DovizOtvTut);
        AddTaxTotal(invoice, "TaxTotal", total, subtotals, build.Currency());
    }

    void Add(TUblSubtotal subtotal, long double taxable)  // only e-archive invoices tell the base
    {
        if (build.options.IsEArsiv)
            subtotal.Taxable = build.Amount(taxable);
        subtotals.push_back(subtotal);
    }

    void TobaccoVat()
    {
        // The zero subtotal carries the explanation for the whole document; the VAT contained in
        // the prices follows, one subtotal for each entry collected.
        subtotals.push_back(VatSubtotal(0, std::nullopt,
            {.Reason = "Bu Fatura özel matrah KDV şekline tabi olduğundan dolayı, KDV dahil hazırlanmıştır."}));
        for (const TKalemOIVInfo& vat : CollectTobaccoInvoiceVat(document))
            subtotals.push_back(VatSubtotal(vat.fOIVTutar, vat.fOIVPercent, {.Reason = ""}));
    }

    void VatByRateAndLevies()
    {
        // Rates without an amount are passed over, so exempt lines beside taxed ones leave no
        // subtotal at this level.
        for (const TKdvDetay& vat : ust.KDVDetay.items)
            if (vat.Tutar > 0)
                Add(VatSubtotal(build.Amount(vat.Tutar), vat.Oran), vat.Matrah);
        for (const TKalemOSBInfo& levy : build.levies)
            subtotals.push_back({.Tax = build.Amount(levy.fTutar),
                .Percent = levy.fOran,
                .Name = OsbLevyName(levy.fKod),
                .TypeCode = levy.fKod});
    }

    void Withholding()
    {
        // The base is reckoned back from the rounded tax and the rounded percent, so that the
        // three figures agree: 90 withheld at 90 percent gives 90 * 100 / 90 = 100.
        // OlderWithholdingSubtotal always fills the percent, which is why it can be read without a
        // test.
        const auto add = [&](double withheld, double share) {
            const TUblSubtotal subtotal = OlderWithholdingSubtotal(build.Amount(withheld), share);
            Add(subtotal, subtotal.Tax * 100.0L / RateOrOne(*subtotal.Percent));
        };
        if (!HasWithholdingCost(document))
            return;
        // Withholding by line has a sum for each key, and each becomes a subtotal; otherwise one
        // share holds for all goods. The sums are negated so that the subtotal shows a positive
        // amount.
        if (IsSatirBaziTevkifat(ust.FtIrSip))
            document.Withholding.TevkifatTop.InKeyOrder(
                [&](const QString&, const TTevkifatDetay& sum) { add(-sum.Tutar, WithholdingShareOfSum(build, sum)); });
        else if (HasInvoiceWithholding(document, -1))
            add(WithheldOfGoods(ust), FindWithholdingShare(build));
        // What is withheld of the freight has its own share and comes on top of either way above.
        if (ust.NakTevTutar != 0)
            add(-ust.NakTevTutar, FreightWithholdingShare(build));
    }

    void SpecialConsumptionTax()
    {
        if (!HasOtv(document))
            return;
        // There is no percent, since what is collected under one code is told as an amount with
        // its base.
        for (const TKalemOtvInfo& tax : CollectOtvByTaxCode(document, build.settings))
            Add({.Tax = build.Amount(tax.fOTVTutar),
                    .Percent = std::nullopt,
                    .Name = OtvTypeName(tax.fOtvTip, build.settings),
                    .TypeCode = tax.fOtvTip},
                tax.fOTVMatrah);
    }

    // Totals

    double GrossOfAllLines() const
    {
        // With net prices the lines already have the discounts taken off, so Totals shows no
        // allowance beside them. A gross of 100 with discounts of 10 gives 90 and no allowance
        // here, but 100 and an allowance of 10 otherwise, extra costs aside.
        if (build.settings.NetPrices)
            return build.Amount(ust.BrutTutar - DiscountTotal(ust));
        // Tobacco lines contain their VAT, so their gross is found from the final total with the
        // discounts put back.
        if (build.tobacco)
            return conversion.DocumentAmount(ust.GenelToplam + DiscountTotal(ust), ust.DovizTut);
        // Extra costs belong to the sum because they are written as lines.
        return conversion.DocumentAmount(ExtraCostTotal(document) + ust.BrutTutar, ust.DovizBrutToplam);
    }

    void Totals()
    {
        build.Step(74);
        const double discounts = build.Round(DiscountTotal(ust)), total = build.Amount(ust.GenelToplam),
                     rounding = build.Amount(RoundingOf(build));
        // The tax inclusive figure is derived from the rounded total, so that adding the rounding
        // gives the payable amount exactly: 100.00 payable with a rounding of 0.02 shows 99.98.
        SetMonetaryTotal(invoice,
            {.LineExtension = GrossOfAllLines(),
                .TaxExclusive = build.Round((long double)build.Amount(ust.BrutTutar) - discounts),
                .TaxInclusive = build.Amount((long double)total - rounding),
                .Allowances = build.settings.NetPrices ? 0 : discounts,
                .Rounding = rounding,
                .Payable = total},
            build.Currency());
    }

    // Extra costs. The header holds them in the currency that is shown.

    void ExtraCostLines()
    {
        const PARAM& prm = document.Prm;
        // Raised before each use, so after 3 lines the first cost written is number 4, whichever
        // of the two it is.
        int number = build.lines.KalemAdedi();
        if (const double freight = ust.Fat_AltM[1]; freight > 0) {
            const UblNode line = AddCostLine(++number, freight, prm.FAT_ALTM1_TANIM, "Alt Maliyet 1");
            const int rate = CostVatRate(document, 1);
            // The rate is a whole number, and dividing it by 100.0L keeps the fraction: 200 at 18
            // percent gives 36, where an integer division would give 0.
            TUblSubtotal vat = VatSubtotal(build.Amount(freight * (rate / 100.0L)), rate);
            vat.Taxable = freight;
            vat.Sequence = 1;
            if (rate > 0)
                AddTaxTotal(line, "TaxTotal", vat.Tax, {vat}, build.Currency());
        }
        // Under the name TEVKİFAT this field is no charge and gets no line. Unlike the freight,
        // this cost is written without a tax of its own.
        if (ust.Fat_AltM[2] > 0 && prm.FAT_ALTM2_TANIM != u"TEVKİFAT")
            AddCostLine(++number, ust.Fat_AltM[2], prm.FAT_ALTM2_TANIM, "Alt Maliyet 2");
    }

    // The cost is the price of a single piece, so price and line amount are the same. The line is
    // returned for the freight to add its VAT to.
    UblNode AddCostLine(int number, double cost, const QString& name, const QString& nameless)
    {
        return AddInvoiceLine(invoice, {number, 1, "NIU", cost, build.Currency()})
            .setAmount("LineExtensionAmount", cost, build.Currency())
            .set("Item/Name", name.isEmpty() ? nameless : name);
    }

    void References()
    {
        AddPlainDesignReferences(invoice, build.design);
        if (!build.options.IsEArsiv)
            return;
        // Taken once, so that date and time are of the same moment even around midnight. It is the
        // time of writing, not the invoice's own date.
        const QDateTime now = QDateTime::currentDateTime();
        AddDocumentReference(invoice, "AdditionalDocumentReference",
            {.ID = "duzenlemeTarihi", .IssueDate = now, .Type = now.toString("HH:mm:ss")});
        AddEArchiveReferences(invoice, build.options);
    }

    TInvoiceBuild& build;
    TEDocConversion& conversion;
    TGnlFat& document;
    const TUstBilgiler& ust;
    UblNode& invoice;
    std::vector<TUblSubtotal> subtotals;
};
}

void WriteOlderInvoice(TInvoiceBuild& build) { TOlderInvoice(build).Write(); }
