// Due dates by line, rules over the freight of the whole document, and the VAT of extra costs.
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/totals_pass.h"
#include "module/invoice/document/totals/withheld_amount.h"

bool TDocumentTotals::IsExportInvoice() const
{
    return Ust.Tipi == ftIhracat && (FAltFat == afSFat || (FAltFat == afAFat && Prm.TECTERKULLAN));
}

static bool IsRegisteredExport(const TUstBilgiler& header)
{
    return header.Exporttype == ftIhrKayit || header.Exporttype == ftIhrKurFarki;
}

// Each line falls due with all its taxes; of registered exports the net amount alone is paid.
void TotalsPass::DueDate(const Line& line)
{
    if (!dueDatesFromLines)
        return;
    Trace(65);
    TVadeProje& due = doc.DueDates.VadeTop[doc.DueDates.VadeProjeKey(line.copy.STra_ODEGUN, line.copy.ProjeKodu)];
    due.VadeGunu = line.copy.STra_ODEGUN;
    due.ProjeKodu = line.copy.ProjeKodu;
    due.Tutar += double(IsIhracKayitli(doc) ? line.copy.STra_NF * line.quantity : line.total);
}

static const TSpecialParam freightTonnageColumn{"FATURA", "NAKLIYETONAJSAHA", 43318,
    "Column of the customer's card with the weight from which", TSpecialParam::Text},
    freightRateColumn{"FATURA", "NAKLIYEORANSAHA", 43319, "Column of the customer's card with the part of the freight",
        TSpecialParam::Text};

void TotalsPass::FreightRules()
{
    double& freight = ust.Fat_AltM[1];
    if (doc.FAltFat == afSSip && freightTonnageColumn.IsOn() && freightRateColumn.IsOn() && RebuildsCost(1)) {
        Trace(66);
        if (!firstRun)  // the customer pays a part of it up to a weight, and nothing from there on
            GetCasabitekValues(
                ust.TesCari.Kod, freightTonnageColumn.Value(), freightRateColumn.Value(), doc.Totals.FNakliyeDeger);
        freight = doc.Totals.FNakliyeDeger.Tonaj > lines.ToplamMiktar('1', true)
            ? Round((long double)freight * doc.Totals.FNakliyeDeger.Oran)
            : 0;
    }
    if (doc.FAltFat == afSSip && settings.freightSupport) {  // support is a deduction, and no more than the freight
        Trace(67);
        ust.Fat_AltM[2] = -std::fabs(std::min(ust.Fat_AltM[2], freight));
    }
    if (settings.holdingTaxCost >= 1 && settings.holdingTaxCost <= 3) {
        Trace(68);
        ust.Fat_AltM[settings.holdingTaxCost] = -Round(holdingTax);
    }
}

// Freight and insurance of exports, from the offer on.
static bool IsUntaxed(const TGnlFat& document, int cost)
{
    const TUstBilgiler& u = document.Ust;
    const bool exported = document.Totals.IsExportInvoice()
        || (document.IsSatisTarafi() && (u.Tipi == ftIhracat || u.Tipi == ftYurtDisi));
    return cost != 3 && exported && !IsRegisteredExport(u);
}

// What is withheld of an income is no part of what its VAT is taken from. No other amount stands beside it.
static bool IsIncomeTax(const TGnlFat& document, int cost)
{
    return document.Ust.Fat_AltM[cost] < 0 && IncomeTaxCost(document) == cost && document.Totals.HasStopaj();
}

int CostVatRate(const TGnlFat& document, int cost)
{
    return IsUntaxed(document, cost) ? 0 : CostVatRateAtHome(document, cost);
}

int CostVatRateAtHome(const TGnlFat& document, int cost)
{
    const PARAM& prm = document.Prm;
    if (AccommodationTax(document).cost == cost)
        return 0;  // the tax on a stay is no part of the VAT's base
    if (cost == 2 && document.Ust.Fat_AltM[2] < 0 && NamesWithholding(prm))
        return 0;  // nor is what is withheld of the VAT
    const Numbered<int, 3> now{{prm.NAKLIYE_KDV_ORANI, prm.SIGORTA_FON_KDV_ORAN, prm.FAT_ALTM3_KDVORAN}};
    const std::optional<int>& saved = document.Ust.MasrafKdvOrani[cost];
    if (IsIncomeTax(document, cost))
        return document.EskiUst.Fat_AltM[cost] < 0 ? saved.value_or(0) : 0;  // earlier versions taxed it
    return saved.value_or(now[cost]);
}

void FollowPricesWithCosts(TGnlFat& document)
{
    const PARAM& prm = document.Prm;
    const bool fund = prm.FAT_ALTM2_HESAPLANSI == 'H' && !NamesWithholding(prm) && !IsGeciciKdvSifirlama(document);
    for (int cost = 1; cost <= (fund ? 2 : 1); cost++) {
        const long double factor = 1 + CostVatRate(document, cost) / 100.0L;
        double& amount = document.Ust.Fat_AltM[cost];
        amount = double(document.Ust.KDV_Dahilmi ? amount / factor : amount * factor);
    }
}

void KeepCostVatRates(TGnlFat& document)
{
    if (!document.IsFatura())
        return;
    TUstBilgiler& u = document.Ust;
    for (int cost = 1; cost <= 3; cost++) {
        const int rate = CostVatRate(document, cost);
        const bool bears = u.Fat_AltM[cost] != 0 && !IsUntaxed(document, cost)
            && (rate || !IsIncomeTax(document, cost));
        u.MasrafKdvOrani[cost] = bears ? std::optional(rate) : std::nullopt;
    }
}

void TotalsPass::VatOfExtraCosts()
{
    const auto add = [&](int cost) {
        const int rate = CostVatRate(doc, cost);
        if (rate > 0 && ust.Fat_AltM[cost] != 0 && !IsGeciciKdvSifirlama(doc))
            AddToVatBucket(rate, 0, ust.Fat_AltM[cost]);
    };
    add(1);
    if (prm.FAT_ALTM2_HESAPLANSI != 'E')
        add(2);
    else if (ust.Fat_AltM[2] != 0)  // the insurance fund is taxed as the goods that it insures
        for (const TGnlKalemPtr& line : lines.YedKlmList()) {
            const long double gross =
                vatIncluded ? line->Yed_Bf / (1 + line->STra_KDV / 100.0L) : (long double)line->STra_BF;
            const long double price = prm.FON_BRUT_NET == 'B' ? gross
                : prm.FON_BRUT_NET == 'N'                     ? (long double)line->STra_NF
                                                              : 0;
            if (line->STra_KDV != 0)
                AddToVatBucket(line->STra_KDV, 0, line->STra_GCMIK / 1000.0L * prm.SIGORTA_FON_ORANI * price);
        }
    add(3);
}
