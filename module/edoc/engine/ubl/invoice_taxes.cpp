// The taxes of the whole invoice, and its totals.
#include "module/core/containers/record_tree.h"
#include "module/edoc/engine/ubl/charges.h"
#include "module/edoc/engine/ubl/invoice_build.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "platform/base/errors.h"

// Subtotals that lines have too

void RefuseMissingExemption() { RaiseWarning("Özel/İstisna kodu girilmelidir!"); }

// The result points to the one active record inside the manager, not to a copy. Read what is
// needed from it before another code is looked up.
static const TTevkifatKod* FindWithholdingCode(const TInvoiceBuild& build, const QString& key)
{
    TTevkifatManager& codes = build.document.Withholding.TevkifatQ;
    // A key may be empty, blank or a single null character when no code was chosen. None of these
    // reaches the lookup.
    const bool known = !key.trimmed().isEmpty() && key != QChar()
        && codes.FindKey(build.ust.Sube, key, build.ust.Tarih);
    return known ? &codes.FAktifTevKod : nullptr;
}

// Falls back from the code that was found to the default of the options, and warns only when both
// are 0.
static int NeededWithholdingCode(TInvoiceBuild& build, int code)
{
    build.Step(25);
    const int needed = code != 0 ? code : build.options.DefaultWithholdingCode();
    if (needed == 0)
        RaiseWarning("Tevkifat Kodu girilmelidir!");
    return needed;
}

// A share with a missing part or whole counts as 0.9, which also avoids dividing by zero. A part
// of 5 and a whole of 10 give 0.5.
static double ShareOrNineTenths(double part, double whole) { return part == 0 || whole == 0 ? 0.9 : part / whole; }

// A code may have got another share since the invoice was made: then the amounts tell the one that counted. They are
// rounded, and VAT may have been typed, so a percent more or less is still the same share.
static double ShareOfAmounts(long double withheld, long double vat, double ofCode)
{
    const auto explains = [&](long double share) {
        // The tolerance is 0.01 plus one percent of the VAT: with VAT of 100, the withheld amount
        // may lie less than 1.01 away from what the share gives.
        return std::fabs(share * vat - withheld) < 0.01L + std::fabs(vat) / 100;
    };
    // Without VAT there is nothing to divide by, so the share of the code stands.
    if (vat == 0 || explains(ofCode))
        return ofCode;
    // Whole tenths are preferred to the raw quotient. If 90 of 100 is withheld and the code now
    // says 0.5, the result is 0.9. If 33.33 of 100 is withheld, 0.3 would miss by 3.33, so the
    // quotient 0.3333 is kept.
    const long double share = withheld / vat, tenths = std::round(share * 10) / 10;
    return double(explains(tenths) ? tenths : share);
}

double FreightWithholdingShare(const TInvoiceBuild& build)
{
    const TTevkifatKod* code = FindWithholdingCode(build, build.ust.NakTevKod);
    // The header holds the withheld freight VAT with a minus sign, hence the negation. Only the
    // VAT of the freight is compared with it, as the goods may have another share.
    return ShareOfAmounts(-build.ust.NakTevTutar, FreightVatApart(build.document),
        code ? ShareOrNineTenths(code->FPay, code->FPayda) : 0.9);
}

static double ShareOfLine(const TGnlKalem& line)  // the one it was sold with
{
    return ShareOrNineTenths(line.KalemDetay.Withheld.part, line.KalemDetay.Withheld.whole);
}

// Besides returning the share, this stores the code it found in build.withholdingCode. When no
// code is found, the earlier value stays there. A line is considered only where the kind of
// document withholds line by line; otherwise the code and the amounts of the header decide.
double FindWithholdingShare(TInvoiceBuild& build, const TGnlKalem* line)
{
    const bool byLine = line && IsSatirBaziTevkifat(build.ust.FtIrSip);
    const TTevkifatKod* code = FindWithholdingCode(build, byLine ? line->TDKod2 : WithholdingCodeOf(build.ust));
    if (code)
        build.withholdingCode = code->FEDevletTevKod;
    // The line keeps the part and whole it was sold with, so a later change of the code cannot
    // alter its share and no comparison of amounts is needed.
    if (byLine)
        return ShareOfLine(*line);
    const PARAM& prm = build.document.Prm;
    // The freight has its own withholding, so its VAT is taken out before the amounts of the goods
    // are compared. Without a known code, the part and whole of the parameters are the starting
    // point.
    return ShareOfAmounts(WithheldOfGoods(build.ust), build.ust.KDV - FreightVatApart(build.document),
        code ? ShareOrNineTenths(code->FPay, code->FPayda)
             : ShareOrNineTenths(prm.TevkifatOraniPay, prm.TevkifatOraniPayda));
}

double WithholdingShare(TInvoiceBuild& build, const TGnlKalem* line)
{
    // The share must be found first, because that step sets the code which the next line checks
    // and, if it is 0, replaces by the default.
    const double share = FindWithholdingShare(build, line);
    build.withholdingCode = NeededWithholdingCode(build, build.withholdingCode);
    return share;
}

// Its base, the VAT, follows from what is written.
TUblSubtotal WithholdingSubtotal(TInvoiceBuild& build, int code, double tax, double share)
{
    // The base is calculated from the percentage as rounded, so that the two written values fit
    // each other. A share of 0.9 becomes 90, and a tax of 90 then has a base of 100. At 0 percent
    // the base is 0 instead of a division by zero.
    const double percent = RoundAmount(2, share * 100.0L);
    build.Step(65);
    return {.Taxable = percent == 0 ? 0 : build.Amount(tax * 100.0L / percent),
        .Tax = tax,
        .Percent = percent,
        .Name = WithholdingName(build.conversion.Codes, code),
        .TypeCode = QString::number(code)};
}

TUblSubtotal OtvSubtotal(TInvoiceBuild& build, const TKalemOtvInfo& tax)
{
    // The flag is only ever switched on here: one group without a rate marks the whole invoice,
    // and later groups with a rate do not clear it.
    build.zeroRated |= tax.fKalemOTVPercent == 0;
    // Gekap belongs to the base but not to the tax. The cast makes the sum in long double, so it
    // is rounded once, by Amount.
    TUblSubtotal subtotal{.Taxable = build.Amount((long double)tax.fOTVMatrah + tax.Gekap),
        .Tax = build.Amount(tax.fOTVTutar),
        .Percent = tax.fKalemOTVPercent,
        .Name = OtvTypeName(tax.fOtvTip, build.settings),
        .TypeCode = tax.fOtvTip};
    if (const int code = tax.fKalemIstisna)
        subtotal.Exemption = {QString::number(code), build.conversion.Codes.SpecialCodeDescription(code)};
    return subtotal;
}

TUblSubtotal AccommodationSubtotal(TInvoiceBuild& build, const TKonaklamaInfo& tax)
{
    TUblSubtotal subtotal{.Taxable = build.Amount(tax.FKonMatrah), .Name = "Konaklama Vergisi", .TypeCode = "0059"};
    // Diplomats get the base and the reason of the exemption, while tax and percentage stay unset.
    if (build.diplomatic) {
        subtotal.Exemption = {"001", "Diplomatik İstisna"};
    } else {
        subtotal.Tax = build.Amount(tax.FKonVerTutar);
        subtotal.Percent = tax.FKonOran;
    }
    // Must follow the branch above, which decides whether a percentage is set.
    build.zeroRated |= subtotal.Percent == 0;
    return subtotal;
}

// Withheld VAT: one share for the whole document, or one for each code of its lines; and that of the freight

static std::vector<TUblSubtotal> WithholdingOfDocument(TInvoiceBuild& build)
{
    if (!HasInvoiceWithholding(build.document, -1))
        return {};
    // This call also puts the code into build.withholdingCode, so it has to come before the
    // subtotal that reads it.
    const double share = WithholdingShare(build);
    TUblSubtotal subtotal = WithholdingSubtotal(
        build, build.withholdingCode, build.Amount(WithheldOfGoods(build.ust)), share);
    // The VAT of the goods is known here, so it replaces the base that was calculated back from
    // the rounded percentage and could differ slightly.
    subtotal.Taxable = build.Amount(build.ust.KDV - FreightVatApart(build.document));
    return {subtotal};
}

// In a foreign currency the total is converted as a whole, while each code is calculated and rounded in it. The first
// code takes what lies between.
static long double RoundingOfConvertedWithholding(const TInvoiceBuild& build)
{
    if (!build.conversion.InForeignCurrency())
        return 0;
    // The sums of the codes are negative, so adding them to the withheld total leaves the
    // difference. A total of 100.00 with codes of -60.01 and -39.98 leaves 0.01.
    long double rest = WithheldOfGoods(build.ust);
    for (const auto& [key, sum] : build.document.Withholding.TevkifatTop)
        rest += sum.Tutar;
    return rest;
}

// Lines of one code differ when it got another share between them: what they withhold together counts.
double WithholdingShareOfSum(const TInvoiceBuild& build, const TTevkifatDetay& sum)
{
    double share = 0.9;
    long double vat = 0, withheld = 0;
    // Lines are matched by the address of their group, so the caller must pass the entry of
    // TevkifatTop itself and not a copy.
    for (const TGnlKalemPtr& line : build.lines.YedKlmList())
        if (build.document.Withholding.TevkifatTop.Find(line->TDKod2) == &sum && line->KalemDetay.Withheld.whole != 0) {
            share = ShareOfLine(*line);
            vat += line->SatirKdvTutari;
            withheld += (long double)share * line->SatirKdvTutari;
        }
    return vat == 0 ? share : double(withheld / vat);
}

static std::vector<TUblSubtotal> WithholdingByCodes(TInvoiceBuild& build)
{
    std::vector<TUblSubtotal> subtotals;
    long double rest = RoundingOfConvertedWithholding(build);
    build.document.Withholding.TevkifatTop.InKeyOrder([&](const QString&, const TTevkifatDetay& sum) {
        // The exchange hands over the rest once and leaves 0 for the codes that follow. With a
        // rest of 0.01, a first sum of -60.01 becomes 60.02, and a second one of -39.98 stays
        // 39.98, so together they make 100.00.
        const double tax = build.Amount(std::exchange(rest, 0) - sum.Tutar);
        const double share = WithholdingShareOfSum(build, sum);
        subtotals.push_back(WithholdingSubtotal(build, sum.TevkifatKod, tax, share));
    });
    return subtotals;
}

// The freight joins the subtotal of the goods when code and percentage agree, and otherwise gets a
// subtotal of its own. It must therefore run after the goods have been collected.
static void AddWithholdingOfFreight(TInvoiceBuild& build, std::vector<TUblSubtotal>& subtotals)
{
    if (build.ust.NakTevTutar == 0)
        return;
    const TTevkifatKod* own = FindWithholdingCode(build, build.ust.NakTevKod);
    const int code = NeededWithholdingCode(build, own ? own->FEDevletTevKod : 0);
    TUblSubtotal freight = WithholdingSubtotal(
        build, code, build.Amount(-build.ust.NakTevTutar), FreightWithholdingShare(build));
    // As with the goods of a whole document, the real VAT replaces the base derived from the
    // percentage.
    freight.Taxable = build.Amount(FreightVatApart(build.document));
    const auto same = std::ranges::find_if(subtotals, [&](const TUblSubtotal& goods) {
        // Both percentages were rounded to two decimals by WithholdingSubtotal, so comparing them
        // for equality is enough.
        return goods.TypeCode == freight.TypeCode && goods.Percent == freight.Percent;
    });
    if (same == subtotals.end()) {
        subtotals.push_back(freight);
        return;
    }
    // Both bases are set by the time they are read: every subtotal in the list was made by
    // WithholdingSubtotal, and so was that of the freight.
    same->Taxable = build.Amount((long double)*same->Taxable + *freight.Taxable);
    same->Tax = build.Amount((long double)same->Tax + freight.Tax);
}

static void WriteWithholdingTotal(TInvoiceBuild& build)
{
    if (!HasWithholdingCost(build.document))
        return;
    std::vector<TUblSubtotal> subtotals =
        IsSatirBaziTevkifat(build.ust.FtIrSip) ? WithholdingByCodes(build) : WithholdingOfDocument(build);
    AddWithholdingOfFreight(build, subtotals);
    if (!subtotals.empty())
        AddTaxTotal(
            build.invoice, "WithholdingTaxTotal", build.Amount(-build.ust.Fat_AltM[2]), subtotals, build.Currency());
}

// The taxes that are owed

namespace {
// Writes the TaxTotal element. Constructing it already adds the element to the invoice, and Write
// then puts in the amount and the subtotals, so each object is meant for one call of Write. It
// keeps references to the build and its header and must not outlive them.
class TInvoiceTaxTotal {
public:
    explicit TInvoiceTaxTotal(TInvoiceBuild& build) : build(build), ust(build.ust), total(build.invoice.add("TaxTotal"))
    {}

    void Write()
    {
        total.setAmount("TaxAmount", TaxAmount(), build.Currency());
        if (build.tobacco) {
            // Tobacco has its own way of stating VAT and skips the rate groups of the header
            // altogether.
            TobaccoVat();
        } else if (ust.KDV == 0 && ust.DovizKdvTut == 0) {
            ExemptVat();
            Stopaj();
        } else {
            VatByRate();
            Levies();
            Stopaj();
        }
        build.Step(58);
        // Special consumption and accommodation tax do not depend on the VAT branch and are
        // written for each kind of invoice.
        SpecialConsumptionTax();
        AccommodationTax();
    }
private:
    void Add(const TUblSubtotal& subtotal) { AddTaxSubtotal(total, subtotal, build.Currency()); }
    void AddVat(TUblSubtotal subtotal)
    {
        subtotal.Name = "KDV";
        subtotal.TypeCode = "0015";
        Add(subtotal);
    }

    TUblExemption NeededExemption() const
    {
        // A code of 0 or less means that none was chosen.
        if (build.exemptionCode <= 0)
            RefuseMissingExemption();
        return DescribedExemption(build.conversion.Codes, build.exemptionCode);
    }
    // The code of diplomats concerns the accommodation tax alone.
    TUblExemption ExemptionOfTaxedGoods() const
    {
        // Taxed goods may go without an exemption, so the code is tested before NeededExemption,
        // which would warn about a missing one.
        return build.exemptionCode > 0 && !build.diplomatic ? NeededExemption() : TUblExemption();
    }

    double TaxAmount() const
    {
        const long double others = SumOfGroups(build.levies, &TKalemOSBInfo::fTutar)
            + SumOfGroups(build.stopaj, &TKalemOIVInfo::fOIVTutar);
        // Levies and withheld income tax enter both sums with the same figures; only VAT and
        // special consumption tax have separate foreign ones.
        const long double local = others + ust.KDV + ust.OTV, foreign = others + ust.DovizKdvTut + ust.DovizOtvTut;
        if (HasWithholdingCost(build.document))
            return build.conversion.DocumentAmount(local + ust.Fat_AltM[2], foreign);
        const double accommodation = AccommodationTaxAmount(build.document);
        return build.tobacco ? 0 : build.conversion.DocumentAmount(local + accommodation, foreign + accommodation);
    }

    void TobaccoVat()
    {
        build.Step(52);
        // The first subtotal carries only the exemption and no tax, so a tobacco invoice always
        // needs an exemption code. The VAT follows, rate by rate.
        AddVat({.Exemption = NeededExemption()});
        for (const TKalemOIVInfo& vat : CollectTobaccoInvoiceVat(build.document))
            AddVat({.Tax = vat.fOIVTutar, .Percent = vat.fOIVPercent, .Exemption = ExemptionOfTaxedGoods()});
    }

    void ExemptVat()
    {
        build.Step(53);
        // With the communication tax setting, ust.OTV is kept out of the VAT base.
        const long double otv = build.settings.CommunicationTax ? 0 : ust.OTV;
        // With gross 1000, discounts 100, special consumption tax 50 and Gekap 5, the base is 955,
        // or 905 under the communication tax setting. A return of incentive goods is the one case
        // that needs no exemption code here.
        AddVat({.Taxable = build.Amount(ust.BrutTutar - DiscountTotal(ust) + otv + ust.GekapTutar),
            .Exemption = build.IsIncentiveReturn() ? TUblExemption() : NeededExemption()});
    }

    void VatByRate()
    {
        build.Step(38);
        for (const TKdvDetay& vat : ust.KDVDetay.items)
            if (vat.Tutar > 0)
                AddVat({.Taxable = build.Amount(vat.Matrah),
                    .Tax = build.Amount(vat.Tutar),
                    .Percent = vat.Oran,
                    .Exemption = ExemptionOfTaxedGoods()});
    }

    void Levies()
    {
        build.Step(42);
        for (const TKalemOSBInfo& levy : build.levies)
            Add({.Tax = build.Amount(levy.fTutar),
                .Percent = levy.fOran,
                .Name = OsbLevyName(levy.fKod),
                .TypeCode = levy.fKod,
                .Exemption = build.exemptionCode > 0 ? NeededExemption() : TUblExemption()});
    }

    void Stopaj()
    {
        for (const TKalemOIVInfo& tax : build.stopaj)
            Add({.Tax = build.Amount(tax.fOIVTutar), .Percent = tax.fOIVPercent, .Name = "STPJ", .TypeCode = "0003"});
    }

    void SpecialConsumptionTax()
    {
        for (const TKalemOtvInfo& group : build.otv.Groups) {
            TUblSubtotal subtotal = OtvSubtotal(build, group);
            // OtvSubtotal leaves Gekap out of the tax. It is replaced here because the second of
            // the two figures has to include it.
            subtotal.Tax = build.conversion.DocumentAmount(group.fOTVTutar, (long double)group.fOTVTutar + group.Gekap);
            Add(subtotal);
        }
        // Here the special consumption tax is itself the base. What is withheld of it is stored as
        // a negative amount and written as a positive one.
        if (build.document.Withholding.IsOTVTevkifatBelge())
            Add({.Taxable = build.Amount(ust.OTV),
                .Tax = build.Amount(-ust.OTVTevTutar),
                .Percent = 100,
                .Name = "ÖTV Tevkifatı",
                .TypeCode = "4171"});
    }

    void AccommodationTax()
    {
        // A diplomatic invoice has no accommodation tax to pay, but its groups must still appear
        // to state the exemption.
        if (AccommodationTaxAmount(build.document) > 0 || build.diplomatic)
            for (const TKonaklamaInfo& group : BuildAccommodationList(build.document))
                Add(AccommodationSubtotal(build, group));
    }

    TInvoiceBuild& build;
    const TUstBilgiler& ust;
    UblNode total;
};
}

void WriteInvoiceTaxes(TInvoiceBuild& build)
{
    build.Step(22);
    WriteWithholdingTotal(build);
    TInvoiceTaxTotal(build).Write();
}

// The totals. Where the amounts are shown in a foreign currency, the header's own fields hold them.

long double RoundingOf(const TInvoiceBuild& build)
{
    // What the grand total holds beyond the amount before VAT and the VAT itself: 1180.05 with
    // 1000 and 180 leaves 0.05. The functions below take it out again, since it is written as a
    // field of its own.
    return build.Amount((long double)build.ust.GenelToplam - build.document.Totals.BeforeVat() - build.ust.KDV);
}

static long double GrossOfLines(const TInvoiceBuild& build, long double stopaj)
{
    const TUstBilgiler& u = build.ust;
    // Net prices already contain the discounts. WriteMonetaryTotal writes allowances of 0 in this
    // case, so they are not deducted twice.
    if (build.settings.NetPrices)
        return u.BrutTutar - DiscountTotal(u);
    // Worked back from the grand total: 1200 without rounding, with discounts of 50 and Gekap of
    // 10, gives 1240.
    if (build.tobacco)  // with taxes; the packaging contribution is a charge beside the lines
        return u.GenelToplam - RoundingOf(build) + DiscountTotal(u) - u.GekapTutar;
    // Withheld income tax that stands as the first extra cost takes nothing from the lines.
    return ExtraCostTotal(build.document) + u.BrutTutar + (IncomeTaxCost(build.document) == 1 ? stopaj : 0);
}

// Restores what the grand total has already lost to deductions. The withheld VAT is negative, so
// subtracting it adds it back: 1018 with -162 becomes 1180.
static long double TotalBeforeDeductions(const TInvoiceBuild& build, long double stopaj)
{
    const TUstBilgiler& u = build.ust;
    long double total = u.GenelToplam - RoundingOf(build);
    if (HasWithholdingCost(build.document))
        total -= u.Fat_AltM[2];
    // The fees count only on a commission agent's invoice, when they are negative and the
    // parameter for this extra cost is on.
    if (u.HalFaturasi == THalFatTip::ftHalKomisyon && u.Fat_AltM[3] < 0 && build.document.Prm.FAT_ALTM3_VARMI)
        total -= u.Fat_AltM[3];  // the agent's fees
    return build.document.Totals.HasStopaj() ? total + stopaj : total;
}

static long double PayableOf(const TInvoiceBuild& build)
{
    const TUstBilgiler& u = build.ust;
    if (build.options.BedelsizIhracat)
        return 0;
    // Deferred taxes are part of the grand total but are not collected now: 1200 with VAT of 200
    // leaves 1000 to pay.
    return u.GenelToplam - (TaxesAreDeferred(build.document) ? (long double)u.KDV + u.OTV : 0);
}

void WriteMonetaryTotal(TInvoiceBuild& build)
{
    build.Step(74);
    const long double stopaj = SumOfGroups(build.stopaj, &TKalemOIVInfo::fOIVTutar);
    const double discounts = build.Amount(DiscountTotal(build.ust));
    const double withTaxes = build.Amount(TotalBeforeDeductions(build, stopaj));
    const double packaging = build.ust.GekapTutar;
    // Uses the discounts as already rounded, so this total agrees with the allowances that are
    // written.
    const double withoutTaxes = build.Amount(
        TaxedExtraCosts(build.document) + build.ust.BrutTutar - discounts + packaging);
    SetMonetaryTotal(build.invoice,
        {.LineExtension = build.Amount(GrossOfLines(build, stopaj)),
            .TaxExclusive = build.tobacco ? withTaxes : withoutTaxes,
            .TaxInclusive = withTaxes,
            .Allowances = build.settings.NetPrices ? 0 : discounts,
            .Charges = packaging != 0 ? std::optional(build.Amount(packaging)) : std::nullopt,
            .Rounding = build.Amount(build.options.BedelsizIhracat ? 0 : RoundingOf(build)),
            .Payable = build.Amount(PayableOf(build))},
        build.Currency());
}
