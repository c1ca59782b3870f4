// Line discounts and general discounts, in their order.
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/totals/totals_pass.h"
#include <numeric>

// A discount of 20 % takes a fifth off; by the other method the price was 20 % higher than what remains.
long double TotalsPass::Discounted(long double price, double rate) const
{
    return discountsFromPrice ? price * (1 - rate / 100.0L) : price / (1 + rate / 100.0L);
}

void TotalsPass::LineDiscounts(Line& line)
{
    TGnlKalem& copy = line.copy;
    if (copy.IskontoMuaf == '1' || Round(line.price * line.quantity) == 0)  // nothing is paid that it could come off
        return;
    Trace(27);
    const double rates[] = {copy.STra_SatIsk, copy.STra_SatIsk2, copy.STra_SatIsk3, copy.STra_SatIsk4,
        copy.STra_SatIsk5, copy.STra_SatIsk6};
    double* const amounts[] = {&copy.KalemDetay.SatIsk1, &copy.KalemDetay.SatIsk2, &copy.KalemDetay.SatIsk3,
        &copy.KalemDetay.SatIsk4, &copy.KalemDetay.SatIsk5, &copy.KalemDetay.SatIsk6};
    // A pharmacist's first discount counts on the price from which the free goods are not yet taken.
    const long double before = line.price, whole = before + line.lateFreeGoods;
    const long double inLira = copy.Isk_Flag == itTutar ? copy.STra_SatIsk / (1 + line.taxInside) : 0;
    long double left = before, flatRate = 0;
    for (size_t i = 0; i < 6; i++) {
        if (rates[i] == 0)
            continue;
        const bool amount = i == 0 && copy.Isk_Flag == itTutar;
        const long double from = settings.flatLineDiscounts || i == 0 ? whole : left;
        const long double off = amount ? inLira : from - Discounted(from, rates[i]);
        left -= off;
        flatRate += amount ? 0 : rates[i];
        *amounts[i] = double(off * line.quantity);
    }
    if (settings.flatLineDiscounts && flatRate != 0)  // by the other method the rates count together, not one by one
        left = Discounted(whole, double(flatRate)) - line.lateFreeGoods - inLira;

    // As much comes off all that a parcel holds as off the parcel.
    long double& owed = copy.IsInParcel() ? owedToParcels[copy.Koli_Inc] : OwedToWhole(copy).discount;
    const long double exact = (before - left) * line.quantity;
    const long double discount = settings.exactAmounts ? exact : (long double)Round(exact + owed);
    owed += exact - discount;
    const long double sum = std::accumulate(std::begin(amounts), std::end(amounts), 0.0L,
        [](long double before, const double* amount) { return before + *amount; });
    long double given = 0;
    double* last = nullptr;
    for (double* const amount : amounts)  // each discount's part of it; the last takes what rounding leaves
        if (*amount != 0 && sum != 0) {
            given += * amount = Round(*amount * exact / sum);
            last = amount;
        }
    if (last)
        *last = Round(*last + Round(discount) - given);
    if (line.quantity != 0)
        copy.ToplamIsk = double(discount / line.quantity);
    line.price -= line.quantity != 0 ? discount / line.quantity : 0;
    ust.Sat_IskT = double((long double)ust.Sat_IskT + discount);
}

// Lines made from orders or conditions bring rates of their own. They count as long as nobody changes the average that
// the header shows.
double TotalsPass::GeneralDiscountRate(int number, const TGnlKalem& line)
{
    const bool averageShown = ShowsAverage(ust.Gen_Isk[number]);
    const double given = line.KalemGenIskOran[number], stored = averageShown ? line.KalemDetay.GenIskOran[number] : 0;
    const double own = given != 0 ? given : stored;
    if (own == 0 || !(firstAssignment || averageShown))
        return headerRates[number];
    const double rate = std::max(own, 0.0);
    lineRatesUsed[number] |= rate != headerRates[number];
    return rate;
}

void TotalsPass::GeneralDiscounts(Line& line)
{
    TGnlKalem& copy = line.copy;
    if (copy.IskontoMuaf == '1' || line.quantity == 0)
        return;
    Trace(33);
    double* const amounts[] = {&copy.KalemDetay.GenIsk1, &copy.KalemDetay.GenIsk2, &copy.KalemDetay.GenIsk3};
    const bool flat = settings.flatGeneralDiscounts && !freightDiscount;
    const long double before = line.price;
    for (int k = 1; k <= 3; k++) {
        if (k == 3 && freightDiscount) {
            FreightDiscount(line);
            continue;
        }
        const double rate = GeneralDiscountRate(k, copy);
        copy.KalemDetay.GenIskOran[k] = rate == 0 ? OwnRate::None : rate;
        const long double from = flat ? before : line.price, off = from - Discounted(from, rate);
        generalBase[k] += from * line.quantity;
        general[k] += off * line.quantity;
        *amounts[k - 1] = Round(off * line.quantity);
        line.price -= off;
        line.generalDiscount += off;
        ReduceCartonPrice(copy, rate);
    }
    // The header's discounts are rounded. Each line takes its part of the difference that the first run found.
    if (firstRun && firstRun->YuvGenkIskTop != 0) {
        const long double part = line.generalDiscount * firstRun->YuvGenIsk / firstRun->YuvGenkIskTop;
        line.price -= part;
        line.generalDiscount += part;
    }
    copy.ToplamIsk = double(copy.ToplamIsk + line.generalDiscount);
}

void TotalsPass::FreightDiscount(Line& line)
{
    if (prm.BFISK_ILK != 'H' || ust.Gen_Isk[3].Tutar == 0 || region == 0)
        return;
    const long double off = ust.Gen_Isk[3].Tutar / region * line.copy.BolgFarr * line.copy.ST_BRAGIR;
    line.copy.KalemDetay.GenIsk3 = Round(off * line.quantity);
    line.price -= off;
    ReduceCartonPrice(line.copy, GeneralDiscountRate(3, line.copy));
}

void TotalsPass::ReduceCartonPrice(TGnlKalem& line, double rate) const
{
    if (settings.discountedCarton)
        line.KartonBF = double(line.KartonBF * (1 - rate / 100.0L));
}

void TotalsPass::RoundGeneralDiscounts()
{
    for (int k = 1; k <= 3; k++) {
        const double rounded = Round(general[k]);
        if (!(k == 3 && freightDiscount)) {
            result.YuvGenkIskTop += double(general[k]);
            result.YuvGenIsk += double(rounded - general[k]);
        }
        ust.Gen_Isk[k].Tutar = rounded;
    }
}

// The header shows what the amounts come to. Rates are stored with the lines only where they differ: then one that was
// typed is that of a source, and not of this document.
void TotalsPass::GeneralRatesFromAmounts()
{
    if (std::ranges::none_of(lineRatesUsed.items, std::identity()))
        for (const TGnlKalemPtr& line : lines.YedKlmList())
            line->KalemDetay.GenIskOran = {};
    const auto share = [&](long double amount, long double base) {
        const long double left = discountsFromPrice ? base : base - amount;
        return left == 0 ? 0 : RoundToDecimals(amount / left * 100, 8);
    };
    for (int k = 1; k <= 3; k++) {
        TGenIsk& discount = ust.Gen_Isk[k];
        if (k == 3 && freightDiscount)
            discount.Oran = share(general[3], net + general[3]);
        else if (lineRatesUsed[k]) {
            discount.GirilenOran = headerRates[k];
            discount.OrtalamaOran = discount.Oran = share(general[k], generalBase[k]);
            ForgetTypedDiscount(ust, k);
        } else if (ShowsAverage(discount))  // of lines that are gone
            discount.OrtalamaOran = discount.Oran = headerRates[k];
    }
}
