/*
 * Works out for one line of the schedule what each period needs, what is made in it and what can
 * still be promised. ProcessMPS does it all: it sums the orders, derives requirements, plans
 * quantities from one closing balance to the next, shares them over a group and spreads the orders
 * over them. That last step replaces the adjusted orders and requirements, so the final balances
 * can differ from those used for planning. UpdateATP and EditMPS leave out the planning. The
 * results stay in the TStockItem, whose periods must be in date order.
 */
#include "module/mrp/rules/schedule/planning.h"
#include "module/core/settings/declared_params.h"
#include "module/mrp/rules/dates/lots.h"
#include <algorithm>

namespace mps {

// A stored number that is no choice counts as choice 0: with 3 as the last one, 3 stays 3, while 4
// and -1 give 0.
template <class E> static E ChoiceOf(int stored, E last)
{
    return stored > 0 && stored <= int(last) ? E(stored) : E(0);
}

static const TSpecialParam smoothingAfterPlan{
    "MRP", "AUP_SONRASI_TAHMINLEME_DUZLEMEYAP", 44116, "Forecasts are smoothed after the master plan, not before it."};

TMPSParams MPSParamsOf(const TMrpPar& par, TKumuleTipType KumuleTip, std::optional<TOrderSmoothingPolicyType> policy)
{
    TMPSParams params;
    params.KumuleTip = KumuleTip;
    params.PeriodType = par.AUPDegeriPeriyotTipi;
    params.ForecastPeriodType = par.TahminDegeriPeriyotTipi;
    params.DemandPolicy = ChoiceOf(par.IhtiyacBelirlemeYontemi, dpSumCustomerOrderOrForecast);
    params.FreezePeriods = par.DondurulacakPeriyotSayisi;
    params.SmoothingPeriods = par.DuzlemePeriyotSayisi;
    params.SmoothingAfterMPS = smoothingAfterPlan.IsOn();
    // Without a policy the three smoothing choices keep the defaults of TMPSParams.
    if (policy) {
        params.OrderSmoothingPolicy = *policy;
        params.DemandFragment = ChoiceOf(par.SiparisParcalama, TDemandFragmentType::All);
        params.SmoothingForBackward = ChoiceOf(
            par.BackwardDuzlemeIcinSiparisDuzlemeYontemi, TSmoothingForBackwardType::FIFO);
    }
    return params;
}

// ---- What is needed

static void SumCustomerOrders(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods)
        period.CustomerOrder = period.Late = 0;
    for (const TOrderItem& order : stock.CustomerOrders) {
        // A PeriodRef outside the periods throws here. Later steps index without a check and rely
        // on this one having run first.
        TPeriodItem& period = stock.Periods.at(size_t(order.PeriodRef));
        period.CustomerOrder += order.Amount;
        // A late order counts in CustomerOrder as well; Late only tells how much of that should
        // have been loaded before the plan begins.
        if (order.LoadDate.isValid() && order.LoadDate < stock.Periods.front().PeriodMinDate)
            period.Late += order.Amount;
    }
    for (TOrderItem& order : stock.CustomerOrders) {
        const double total = stock.Periods[size_t(order.PeriodRef)].CustomerOrder;
        // Returns can make a total negative or zero. Percentages are taken of a negative one too,
        // but not of one near zero, which would blow them up.
        order.Percent = std::abs(total) > Tolerance ? order.Amount * 100 / total : 0;
    }
}

static void ResetAdjustedCustomerOrders(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods) {
        // When smoothing follows the plan, orders don't count in the first requirement;
        // SmoothCustomerOrders brings them in afterwards.
        period.AdjustedCustomerOrder = stock.Params.SmoothingAfterMPS ? 0 : period.CustomerOrder;
        period.AdjustedCustomerOrders.clear();
    }
}

static double Requirement(TDemandPolicyType policy, double orders, double forecast)
{
    switch (policy) {
    case dpCustomerOrder: return orders;
    case dpForecast: return forecast;
    case dpMinCustomerOrderOrForecast: return std::min(orders, forecast);
    case dpSumCustomerOrderOrForecast: return orders + forecast;
    default: return std::max(orders, forecast);
    }
}

// What is still expected.
static double OpenForecast(const TPeriodItem& period) { return std::max(period.Forecast.Amount - period.Taken, 0.0); }

// The larger of orders and forecast: what is expected beyond the orders of the period comes to those that it serves,
// for other periods, too.
static void CalcAdjustedRequirements(TStockItem& stock, bool ordersJoin)
{
    const TDemandPolicyType policy = stock.Params.DemandPolicy;
    for (TPeriodItem& period : stock.Periods) {
        const double served = period.AdjustedCustomerOrder, expected = OpenForecast(period);
        // Late orders don't use up the forecast of the period. With 90 served, 100 expected and
        // orders of 70, of which 20 are late, 100 - 50 = 50 is still to come, and the requirement
        // is 140.
        period.AdjustedRequirement = policy == dpMaxCustomerOrderOrForecast && ordersJoin
            ? served + std::max(expected - (period.CustomerOrder - period.Late), 0.0)
            : Requirement(policy, served, expected);
    }
}

// Changes the forecast itself, so a second call would deduct the same deliveries again. The amount
// stops at 0: 50 with deliveries of 30 and 30 goes to 20, then to 0.
void DeductDeliveredFromForecast(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods)
        for (const double delivered : period.MusSipTeslimMikItems)
            period.Forecast.Amount = std::max(period.Forecast.Amount - delivered, 0.0);
}

// ---- What is made

static double ScheduleQuantity(const TMPSParams& params, double balance)
{
    double quantity = params.MinOrderQuantity != 0
        ? std::abs(balance) + params.MinOrderQuantity
        : std::abs(balance - params.MinStock);
    // Without a MinOrderQuantity, a balance of -20 and a MinStock of 10 give 30; a MaxStock of 40
    // raises that to 40.
    quantity = std::max(quantity, params.MaxStock);
    // A lot size of 0 is passed over, as it would be a divisor.
    return params.UseLotSize && params.LotSize > 0 ? StartedLots(quantity / params.LotSize) * params.LotSize : quantity;
}

// Tells which side a period is planned for: S its orders, F its forecast, T both. When they are
// equal, the smaller of the two counts as S and the larger as F.
char KayitTipiOfMPS(TDemandPolicyType policy, const TPeriodItem& period)
{
    const double orders = period.CustomerOrder, forecast = OpenForecast(period);
    switch (policy) {
    case dpCustomerOrder: return 'S';
    case dpForecast: return 'F';
    case dpMinCustomerOrderOrForecast: return IsLess(forecast, orders) ? 'F' : 'S';
    case dpSumCustomerOrderOrForecast: return 'T';
    default: return IsLess(forecast, orders) ? 'S' : 'F';
    }
}

using TShares = std::map<TStockKey, double>;

static double Total(const TShares& shares)
{
    double total = 0;
    for (const auto& [member, share] : shares)
        total += share;
    return total;
}

// The stocks of a group share a quantity by what each of them lacks of what it is planned for, with what lies there of
// it and what earlier periods have made. Where nobody needs anything they keep the shares that they had, or have those
// of the whole schedule. A group is saved as these shares, so that they follow each change of its quantities.
static void DistributeScheduleOverGroup(TStockItem& stock)
{
    // A single stock has nobody to share with.
    if (stock.Params.KumuleTip == ktStokKodu)
        return;
    std::vector<TShares> needed(stock.Periods.size());
    TShares all;
    // "all" gathers orders and forecasts alike, as the last resort for shares. "needed" takes only
    // the side that the period is planned for, so that a forecast that is not followed draws no
    // goods to its stock.
    const auto add = [&](size_t index, char kind, TStockKey member, double amount) {
        all[member] += amount;
        const char followed = KayitTipiOfMPS(stock.Params.DemandPolicy, stock.Periods[index]);
        if (followed == kind || followed == 'T')
            needed[index][member] += amount;
    };
    for (const TOrderItem& order : stock.CustomerOrders)
        add(size_t(order.PeriodRef), 'S', order.Stock, order.Amount);
    for (size_t i = 0; i < stock.Periods.size(); i++) {
        TShares expected;
        for (const TDetailItem& detail : stock.Periods[i].Forecast.Details)
            expected[detail.Stock] += detail.Amount;
        for (const auto& [member, gone] : stock.Periods[i].Gone)
            expected[member] -= gone;
        // The floor is set per stock, after the details are summed: a stock that has sold more
        // than expected must not lower the need of the others.
        for (const auto& [member, amount] : expected)
            add(i, 'F', member, std::max(amount, 0.0));
    }

    TShares there;
    for (const TOnHandItem& depot : stock.OnHands)
        there[depot.Stock] += depot.SerbestMik;
    for (size_t i = 0; i < stock.Periods.size(); i++) {
        TShares lacking;
        // Balances run on from period to period, and a negative one is what the stock lacks. If A
        // has 10 and needs 30, and B has none and needs 60, they lack 20 and 60; an MPS of 100 is
        // then shared as 25 and 75.
        for (const auto& [member, amount] : all) {
            there[member] -= needed[i][member];
            lacking[member] = std::max(-there[member], 0.0);
        }
        // This refers to the shares of the period itself, so those it had before are still there
        // for the third choice.
        TShares& shares = stock.Periods[i].DistributedStokDict;
        if (IsPositive(Total(lacking)))
            shares = std::move(lacking);
        else if (IsPositive(Total(needed[i])))
            shares = std::move(needed[i]);
        else if (!IsPositive(Total(shares)))
            shares = all;
        const double total = Total(shares);
        for (auto& [member, share] : shares) {
            // The shares turn from weights into quantities that add up to the MPS, or into zeros
            // when there is no weight to divide by.
            share = IsPositive(total) ? stock.Periods[i].MPS * share / total : 0;
            there[member] += share;
        }
    }
}

static void CalcPeriodSchedule(const TStockItem& stock, TPeriodItem& period, double opening)
{
    // An edited quantity always stays. Frozen and unsuitable periods are passed over only once a
    // schedule exists; the first one may fill them, too.
    if (period.UserEdit || (stock.MPSExist && (period.Freeze || !period.SuitableForMPS)))
        return;
    const double balance = opening - period.AdjustedRequirement;
    // A balance of exactly MinStock needs nothing.
    if (IsLess(balance, stock.Params.MinStock))
        period.MPS = ScheduleQuantity(stock.Params, balance);
}

static double ClosingBalance(const TPeriodItem& period, double opening)
{
    // A shortage is carried on as a negative balance, so the next period that may be planned makes
    // up for it.
    return opening + period.MPS - period.AdjustedRequirement;
}

// ---- What can be promised

// A planned quantity serves the orders until the next one.
static void CalcATP(TStockItem& stock)
{
    // Runs backwards to gather the orders up to the next planned quantity. With 10 on hand,
    // quantities of 100, 0 and 80 and orders of 30, 40 and 50, the last period keeps 30, the
    // middle one 0 and the first 10 + 100 - 70 = 40.
    double orders = 0;
    for (size_t i = stock.Periods.size(); i-- > 0;) {
        TPeriodItem& period = stock.Periods[i];
        const bool planned = IsPositive(period.MPS);
        orders += period.AdjustedCustomerOrder;
        if (i == 0)
            period.ATP = stock.OnHand + period.MPS - orders;
        else
            period.ATP = planned ? period.MPS - orders : 0;
        if (planned)
            orders = 0;
    }
}

// Takes an order from what is still free, first in its own period. What no period can give burdens its own.
static void SmoothOrder(TStockItem& stock, int index)
{
    using enum TOrderSmoothingPolicyType;
    const TMPSParams& params = stock.Params;
    const bool whole = params.DemandFragment == TDemandFragmentType::All;
    const int due = stock.CustomerOrders[size_t(index)].PeriodRef;
    double rest = stock.CustomerOrders[size_t(index)].Amount;

    const auto take = [&](int from, double quantity) {
        TPeriodItem& period = stock.Periods[size_t(from)];
        period.ATP -= quantity;
        period.AdjustedCustomerOrder += quantity;
        // The part refers to its order by index, so the orders must keep their places while these
        // parts are in use.
        period.AdjustedCustomerOrders.push_back({quantity, index});
        rest -= quantity;
    };
    int seen = 0;
    // With SmoothingPeriods 2 this says yes twice and then no; -1 sets no limit.
    const auto mayLookFurther = [&] { return ++seen <= params.SmoothingPeriods || params.SmoothingPeriods == -1; };
    // The own period gives the whole rest if it can, or what it has if the order may be split.
    // Then the count starts anew, and the answer tells whether to search other periods.
    const auto ownPeriodIsNotEnough = [&] {
        const double free = stock.Periods[size_t(due)].ATP;
        if (!IsLess(free, rest))
            take(due, rest);
        else if (!whole && IsPositive(free))
            take(due, free);
        seen = 0;
        return IsPositive(rest) && mayLookFurther();
    };
    const auto takeFromOther = [&](int from) {  // an order that stays whole leaves something in another period
        // A whole order of 40 needs more than 40 free in another period, while exactly 40 is
        // enough in its own.
        const double free = stock.Periods[size_t(from)].ATP;
        if (whole ? IsLess(rest, free) : IsPositive(free))
            take(from, std::min(rest, free));
        return IsPositive(rest);
    };

    if (params.OrderSmoothingPolicy != Forward && ownPeriodIsNotEnough()) {
        const bool latestFirst = params.SmoothingForBackward == TSmoothingForBackwardType::LIFO;
        // For an order due in period 3, LIFO tries 2, 1, 0 and FIFO tries 0, 1, 2.
        for (int i = 0; i < due; i++)
            if (!takeFromOther(latestFirst ? due - 1 - i : i) || !mayLookFurther())
                break;
    }
    // A policy that is neither Forward nor Backward gets here with what the earlier periods could
    // not give.
    if (params.OrderSmoothingPolicy != Backward && IsPositive(rest) && ownPeriodIsNotEnough()) {
        const int end = params.ForwardSmoothingUntilDueDate ? due + 1 : int(stock.Periods.size());
        for (int i = 0; i < end; i++)
            if (!takeFromOther(i) || (!whole && !mayLookFurther()))
                break;
    }
    // This may push the ATP of the period below zero, which shows the shortage where the order is
    // due.
    if (IsPositive(rest))
        take(due, rest);
}

// Spreads the orders over the planned quantities as they stand, and tells what is left to promise.
static void SmoothCustomerOrders(TStockItem& stock)
{
    // Orders are cleared first so that CalcATP shows the planned quantities and the stock on hand
    // as entirely free.
    for (TPeriodItem& period : stock.Periods) {
        period.AdjustedCustomerOrder = 0;
        period.AdjustedCustomerOrders.clear();
    }
    CalcATP(stock);
    // Orders are served in the sequence of the list, so earlier ones choose first. Returns and
    // empty orders take nothing.
    for (size_t i = 0; i < stock.CustomerOrders.size(); i++)
        if (IsPositive(stock.CustomerOrders[i].Amount))
            SmoothOrder(stock, int(i));

    CalcAdjustedRequirements(stock, true);
    // SmoothOrder has used ATP as a running balance; now it is worked out anew from the orders as
    // they were spread.
    CalcATP(stock);
    double balance = stock.OnHand, promisable = 0;
    for (TPeriodItem& period : stock.Periods) {
        period.ProjectAvailable = balance = ClosingBalance(period, balance);
        period.CumulatedATP = promisable += period.ATP;
    }
}

// ---- The whole line

void ProcessMPS(TStockItem& stock)
{
    // The sums come first because the adjusted orders are copied from them, and the requirements
    // are made from those.
    SumCustomerOrders(stock);
    ResetAdjustedCustomerOrders(stock);
    CalcAdjustedRequirements(stock, !stock.Params.SmoothingAfterMPS);
    double balance = stock.OnHand;
    for (TPeriodItem& period : stock.Periods) {
        // Old quantities are cleared even in unsuitable periods, while frozen ones keep theirs and
        // count in the balance.
        if (!period.Freeze && !period.UserEdit)
            period.MPS = 0;
        CalcPeriodSchedule(stock, period, balance);
        balance = ClosingBalance(period, balance);
    }
    // Shares are parts of the MPS and so have to wait until every period has its quantity.
    DistributeScheduleOverGroup(stock);
    SmoothCustomerOrders(stock);
}

// For changed orders or forecasts under a schedule that stays: no MPS is touched. Without an
// existing schedule, the orders are not spread and ATP keeps its values.
void UpdateATP(TStockItem& stock)
{
    SumCustomerOrders(stock);
    ResetAdjustedCustomerOrders(stock);
    CalcAdjustedRequirements(stock, !stock.Params.SmoothingAfterMPS);
    DistributeScheduleOverGroup(stock);
    if (stock.MPSExist)
        SmoothCustomerOrders(stock);
}

void EditMPS(TStockItem& stock, int index, double quantity)
{
    // A wrong index throws before anything has changed.
    TPeriodItem& period = stock.Periods.at(size_t(index));
    period.MPS = quantity;
    // This mark keeps a later ProcessMPS from replacing the quantity, even with 0.
    period.UserEdit = true;
    SumCustomerOrders(stock);
    DistributeScheduleOverGroup(stock);
    // No reset of the adjusted orders is needed before this, as it clears them itself.
    SmoothCustomerOrders(stock);
}

}  // namespace mps
