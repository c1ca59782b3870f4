/*
 * Turns a document's discounts, fees and extra costs into allowances and charges, once for the
 * header and once spread over the lines. BuildDocumentAllowanceCharges fills TDocumentCharges step
 * by step, and the order of these steps gives the entries their sequence numbers. TLineExtraCosts
 * takes its costs from the document or, by a setting, from a database row of the export dossier,
 * and shares them out by weight. CollectSubCostLines serves both ways, except for costs from the
 * dossier.
 */
#include "module/edoc/engine/ubl/charges.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/ubl/invoice_kind.h"
#include "module/edoc/engine/ubl/tax_groups.h"
#include "module/edoc/rules/codes/packaging_charge.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/engine/export/export_data.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"

// Sums

long double DiscountTotal(const TUstBilgiler& header)
{
    // The cast makes the sum run in long double from the first addition on; nothing is rounded
    // here.
    long double total = (long double)header.Sat_IskT + header.MFaz_IskT;
    for (const TGenIsk& discount : header.Gen_Isk.items)
        total += discount.Tutar;
    return total;
}

static bool HoldsAccommodationTax(const TGnlFat& document, int cost) { return AccommodationTax(document).cost == cost; }

long double ExtraCostTotal(const TGnlFat& document)
{
    long double total = 0;
    // The first cost counts with either sign, the others only above zero: with -5, -3 and 10 the
    // total is 5. A cost that holds the accommodation tax is left out.
    for (int cost = 1; cost <= 3; cost++)
        if (!HoldsAccommodationTax(document, cost) && (cost == 1 || document.Ust.Fat_AltM[cost] > 0))
            total += document.Ust.Fat_AltM[cost];
    return total;
}

long double TaxedExtraCosts(const TGnlFat& document)
{
    long double total = 0;
    // Here the sign doesn't matter, only that the cost has a VAT rate other than 0.
    for (int cost = 1; cost <= 3; cost++)
        if (CostVatRateAtHome(document, cost) != 0)
            total += document.Ust.Fat_AltM[cost];
    return total;
}

static std::vector<TKalemOSBInfo> CollectSubCostLines(const TGnlFat& document)  // by name
{
    std::vector<TKalemOSBInfo> costs;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList()) {
        // Names that differ only in case count as the same cost, and their amounts add up in one
        // entry.
        const auto named = [&](const TKalemOSBInfo& each) {
            return each.fKod.compare(line->MALADI, Qt::CaseInsensitive) == 0;
        };
        if (IsSubCostLine(*line))
            GroupAmong(costs, {line->MALADI}, named).fTutar += document.FGnlKalemler.KalemTutar(*line);
    }
    return costs;
}

// The header's list

namespace {
// Collects the entries in the order of the calls; the caller takes the list when all are in.
class TDocumentCharges {
public:
    std::vector<TAllowanceCharge> list;

    // An amount of zero leaves no entry. Charge has no such test, so its callers decide beforehand
    // whether the cost is used.
    void Allowance(const QString& reason, double rate, double amount)
    {
        if (amount != 0)
            Add(false, reason, rate, amount);
    }
    void Charge(const QString& reason, double amount) { Add(true, reason, 0, amount); }

    // What the commission agent of a wholesale market keeps back. Transport is not listed.
    void MarketFees(const TGnlFatHalEk& fees)
    {
        // Each fee gives up to two allowances, itself and its VAT, such as "HKSNAVLUN" and
        // "HKSNAVLUNKDV". Either is left out when its amount is zero.
        const auto fee = [&](const QString& reason, double rate, double amount, double vatRate, double vat) {
            Allowance(reason, rate, amount);
            Allowance(reason + "KDV", vatRate, vat);
        };
        const TGnlFatHalEk& f = fees;
        fee("HKSKOMISYON", f.HKSKOMISYONORAN, f.HKSKOMISYONTUTAR, f.HKSKOMISYONKDVORAN, f.HKSKOMISYONKDVTUTAR);
        fee("HKSNAVLUN", f.HKSNAVLUNORAN, f.HKSNAVLUNTUTAR, f.HKSNAVLUNKDVORAN, f.HKSNAVLUNKDVTUTAR);
        fee("HKSHAMMALIYE", f.HKSHAMMALIYEORAN, f.HKSHAMMALIYETUTAR, f.HKSHAMMALIYEKDVORAN, f.HKSHAMMALIYEKDVTUTAR);
        fee("HKSGELIRVERGISITEVKIFAT", f.HKSGELIRVERGORAN, f.HKSGELIRVERTUTAR, f.HKSGELIRVERKDVORAN,
            f.HKSGELIRVERKDVTUTAR);
        fee("HKSBAGKURTEVKIFAT", f.HKSBAGTEVGORAN, f.HKSBAGTEVTUTAR, f.HKSBAGTEVKDVORAN, f.HKSBAGTEVKDVTUTAR);
        fee("HKSHALRUSUMU", f.HKSRUSUMORAN, f.HKSRUSUMTUTAR, f.HKSRUSUMKDVORAN, f.HKSRUSUMKDVTUTAR);
        fee("HKSTICARETBORSASI", f.HKSTICBORSASI, f.HKSTICBORSASITUTAR, f.HKSTICBORSASIKDVORAN,
            f.HKSTICBORSASIKDVTUTAR);
        fee("HKSMILLISAVUNMAFONU", f.HKSMILLISAVUNMAFON, f.HKSMILLISAVUNMAFONTUTAR, f.HKSMILLISAVUNMAFONKDVORAN,
            f.HKSMILLISAVUNMAFONKDVTUTAR);
        fee("HKSDIGERMASRAF", f.HKSDIGERFON, f.HKSDIGERTUTAR, f.HKSDIGERKDVORAN, f.HKSDIGERKDVTUTAR);
    }
private:
    void Add(bool charge, const QString& reason, double rate, double amount)
    {
        // The number is the place in the list, counted from 1. Amounts that were passed over never
        // get here, so the numbers have no gaps.
        list.push_back({.FChargeIndicator = charge,
            .FAllowanceChargeReason = reason,
            .FMultiplierFactorNumeric = RoundAmount(6, rate),
            .FSequenceNumeric = int(list.size()) + 1,
            .FAmount = RoundAmount(2, amount)});
    }
};

// Taxes that stand among the extra costs are no charges.
bool IsExtraCostUsed(const TGnlFat& document, int cost)
{
    const double amount = document.Ust.Fat_AltM[cost];
    if (HoldsAccommodationTax(document, cost))
        return false;
    // The cost that IncomeTaxCost names must be above zero while the totals have Stopaj: at -50 it
    // is no charge, whereas another cost of -50 would be one.
    return cost == IncomeTaxCost(document) && document.Totals.HasStopaj() ? amount > 0 : amount != 0;
}
}

std::vector<TAllowanceCharge> BuildDocumentAllowanceCharges(const TGnlFat& document, const TDesignValues& design)
{
    const TUstBilgiler& u = document.Ust;
    const bool commission = u.HalFaturasi == THalFatTip::ftHalKomisyon;
    // Where the second cost stands for a withholding, it must not appear as a charge as well.
    const bool secondIsWithholding = HasWithholdingCost(document) || (IsSatirBaziTevkifat(u.FtIrSip) && u.KDV > 0);
    TDocumentCharges charges;
    if (commission)
        charges.MarketFees(document.FatHalEkBilgiler);
    // The order of the calls from here on is the order of the sequence numbers; moving one
    // renumbers those behind it.
    charges.Allowance("SATIR ISK.", 0, u.Sat_IskT);
    for (int k = 1; k <= 3; k++)
        charges.Allowance("GENEL ISK." + QString::number(k), u.Gen_Isk[k].Oran, u.Gen_Isk[k].Tutar);
    charges.Allowance("MAL FAZ. ISK.", 0, u.MFaz_IskT);
    if (IsExtraCostUsed(document, 1))
        charges.Charge(design.HeaderOr(1135, "EK MALIYET1"), u.Fat_AltM[1]);
    if (IsExtraCostUsed(document, 2) && !secondIsWithholding)
        charges.Charge(design.HeaderOr(1136, "EK MALIYET2"), u.Fat_AltM[2]);
    // A commission invoice leaves out the third cost; its fees came in through MarketFees.
    if (IsExtraCostUsed(document, 3) && !commission)
        charges.Charge("EK MALIYET3", u.Fat_AltM[3]);
    if (u.GekapTutar != 0)
        charges.Charge(PackagingCharge, u.GekapTutar);
    for (const TKalemOSBInfo& cost : CollectSubCostLines(document))
        charges.Charge(cost.fKod, cost.fTutar);
    // A member of a local object isn't moved by a plain return, so without std::move the list
    // would be copied.
    return std::move(charges.list);
}

// The lines' shares

static std::vector<TKalemOSBInfo> CostsOfDocument(const TGnlFat& document, const TEDocOptions& options)
{
    const TUstBilgiler& u = document.Ust;
    std::vector<TKalemOSBInfo> costs = CollectSubCostLines(document);
    if (u.Fat_AltM[1] != 0)
        costs.push_back({.fKod = "EK MALIYET1", .fTutar = u.Fat_AltM[1]});
    // In an export the second cost is a cost in any case; elsewhere it is left out when a
    // withholding may stand there.
    if (u.Fat_AltM[2] != 0 && (options.Ihracat || (!HasWithholdingCost(document) && !IsSatirBaziTevkifat(u.FtIrSip))))
        costs.push_back({.fKod = "EK MALIYET2", .fTutar = u.Fat_AltM[2]});
    return costs;
}

static std::vector<TKalemOSBInfo> CostsOfDossier(const TGnlFat& document)  // freight and insurance of the whole invoice
{
    const CachedRows row(
        Database().run("Select F_YEDEK1, SIGORTA_TUTAR From IHRSIGORTATRA Where FATIRSNO = $1 And IHRACATDOSYANO = $2",
            {QString(document.Ust.FatIrs_No).toStdString(), DossierOfReference(document.Ust).toStdString()}));
    // Both amounts are added before rounding. A sum of zero or less gives no cost at all, and so
    // no charges on the lines.
    const double amount = RoundAmount(2, (long double)row.Float("F_YEDEK1") + row.Float("SIGORTA_TUTAR"));
    return amount > 0 ? std::vector<TKalemOSBInfo>{{.fKod = "Navlun+Sigorta Maliyeti", .fTutar = amount}}
                      : std::vector<TKalemOSBInfo>();
}

TLineExtraCosts::TLineExtraCosts(
    const TGnlFat& document, const TEDocConversion& conversion, std::span<const TKalemSiraInfo> shown)
{
    // When the option is off, no line is shown or there are no costs, the charges stay empty.
    if (!conversion.Options.EkMalKalemler || shown.empty())
        return;
    const std::vector<TKalemOSBInfo> costs = conversion.Settings.FreightInSecondPrice
        ? CostsOfDossier(document)
        : CostsOfDocument(document, conversion.Options);
    if (costs.empty())
        return;

    // A line weighs its ST_BRAGIR times its main quantity. Where that field is 0 it counts as 1,
    // so if no line has it, the quantities alone decide.
    const auto weightOf = [&](const TKalemSiraInfo& place) {
        const TGnlKalem& line = *document.FGnlKalemler.GetYedekKalem(place.fKalemIndex);
        return (line.ST_BRAGIR == 0 ? 1.0L : line.ST_BRAGIR) * MainQuantityOf(document, line);
    };
    // What is left starts as the sum of all costs and loses each rounded share as it is given out.
    long double weight = 0, left = SumOfGroups(costs, &TKalemOSBInfo::fTutar);
    for (const TKalemSiraInfo& place : shown)
        weight += weightOf(place);
    for (const TKalemSiraInfo& place : shown)
        for (const TKalemOSBInfo& cost : costs) {
            // A cost of 100 on three lines of equal weight gives 33.33 each and leaves 0.01. If
            // all weights add up to 0, every share is 0 and the whole sum is left.
            const double share = weight == 0 ? 0 : RoundAmount(2, weightOf(place) * cost.fTutar / weight);
            charges[place.fKalemIndex].push_back(
                {.FChargeIndicator = true, .FAllowanceChargeReason = cost.fKod, .FAmount = share});
            left -= share;
        }
    // The remainder goes to the first cost of the first line, in the example 33.34, so that the
    // lines together bear exactly the sum of the costs. It is one remainder for all costs, so a
    // single cost may be off by its rounding. Both calls of front() rely on the early returns for
    // empty lists.
    double& first = charges[shown.front().fKalemIndex].front().FAmount;
    first = RoundAmount(2, first + left);
}
