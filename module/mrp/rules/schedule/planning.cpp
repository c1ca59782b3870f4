#include "module/mrp/rules/schedule/planning.h"
#include "module/mrp/rules/dates/lots.h"
#include <algorithm>

namespace mps {

template <class E> static E ChoiceOf(int stored, E last)
{
    return stored > 0 && stored <= int(last) ? E(stored) : E(0);
}

TMPSParams MPSParamsOf(const TMrpPar& par, TKumuleTipType KumuleTip, std::optional<TOrderSmoothingPolicyType> policy)
{
    TMPSParams params;
    params.KumuleTip = KumuleTip;
    params.PeriodType = par.AUPDegeriPeriyotTipi;
    params.ForecastPeriodType = par.TahminDegeriPeriyotTipi;
    params.DemandPolicy = ChoiceOf(par.IhtiyacBelirlemeYontemi, dpSumCustomerOrderOrForecast);
    params.FreezePeriods = par.DondurulacakPeriyotSayisi;
    params.SmoothingPeriods = par.DuzlemePeriyotSayisi;
    if (policy) {
        params.OrderSmoothingPolicy = *policy;
        params.DemandFragment = ChoiceOf(par.SiparisParcalama, TDemandFragmentType::All);
        params.SmoothingForBackward = ChoiceOf(
            par.BackwardDuzlemeIcinSiparisDuzlemeYontemi, TSmoothingForBackwardType::FIFO);
    }
    return params;
}

// Sums of doubles are equal when they differ by no more than this.
constexpr double Tolerance = 1e-10;
static bool IsPositive(double quantity) { return quantity > Tolerance; }
static bool IsLess(double quantity, double other) { return IsPositive(other - quantity); }

// ---- What is needed

static void SumCustomerOrders(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods)
        period.CustomerOrder = 0;
    for (const TOrderItem& order : stock.CustomerOrders)
        stock.Periods.at(size_t(order.PeriodRef)).CustomerOrder += order.Amount;
    for (TOrderItem& order : stock.CustomerOrders) {
        const double total = stock.Periods[size_t(order.PeriodRef)].CustomerOrder;
        order.Percent = std::abs(total) > Tolerance ? order.Amount * 100 / total : 0;
    }
}

static void ResetAdjustedCustomerOrders(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods) {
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

static void CalcAdjustedRequirements(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods)
        period.AdjustedRequirement = Requirement(
            stock.Params.DemandPolicy, period.AdjustedCustomerOrder, period.Forecast.Amount);
}

void DeductDeliveredFromForecast(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods)
        for (const double delivered : period.MusSipTeslimMikItems)
            if (period.Forecast.Amount - delivered >= 0)
                period.Forecast.Amount -= delivered;
}

// ---- What is made

static double ScheduleQuantity(const TMPSParams& params, double balance)
{
    double quantity = params.MinOrderQuantity != 0
        ? std::abs(balance) + params.MinOrderQuantity
        : std::abs(balance - params.MinStock);
    quantity = std::max(quantity, params.MaxStock);
    return params.UseLotSize && params.LotSize > 0 ? StartedLots(quantity / params.LotSize) * params.LotSize : quantity;
}

// The stocks of a group share its quantity as they share what it was planned for.
static void DistributeScheduleOverGroup(TStockItem& stock, size_t index)
{
    TPeriodItem& period = stock.Periods[index];
    const TDemandPolicyType policy = stock.Params.DemandPolicy;
    if (stock.Params.KumuleTip == ktStokKodu || stock.GroupItemsDistributed || !IsPositive(period.MPS)
        || policy == dpSumCustomerOrderOrForecast)
        return;
    const auto share = [&](TStockKey member, double amount, double total) {
        period.DistributedStokDict[member] += std::abs(total) > Tolerance ? period.MPS * amount / total : 0;
    };
    const double forecast = period.Forecast.Amount, orders = period.CustomerOrder;
    if (policy == dpCustomerOrder || (policy == dpMaxCustomerOrderOrForecast && IsLess(forecast, orders))
        || (policy == dpMinCustomerOrderOrForecast && !IsLess(forecast, orders))) {
        for (const TOrderItem& order : stock.CustomerOrders)
            if (size_t(order.PeriodRef) == index)
                share(order.Stock, order.Amount, orders);
    } else
        for (const TDetailItem& detail : period.Forecast.Details)
            share(detail.Stock, detail.Amount, forecast);
}

static void CalcPeriodSchedule(TStockItem& stock, size_t index, double opening)
{
    TPeriodItem& period = stock.Periods[index];
    if (stock.MPSExist && (period.Freeze || period.UserEdit || !period.SuitableForMPS)) {
        if (period.Freeze)
            DistributeScheduleOverGroup(stock, index);
        return;
    }
    const double balance = opening - period.AdjustedRequirement;
    if (!IsLess(balance, stock.Params.MinStock))
        return;
    period.MPS = ScheduleQuantity(stock.Params, balance);
    DistributeScheduleOverGroup(stock, index);
}

static double ClosingBalance(const TPeriodItem& period, double opening)
{
    return opening + period.MPS - period.AdjustedRequirement;
}

void ProcessMPS(TStockItem& stock)
{
    SumCustomerOrders(stock);
    ResetAdjustedCustomerOrders(stock);
    CalcAdjustedRequirements(stock);
    double balance = stock.OnHand;
    for (size_t i = 0; i < stock.Periods.size(); i++) {
        TPeriodItem& period = stock.Periods[i];
        if (!period.Freeze && !period.UserEdit)
            period.MPS = 0;
        CalcPeriodSchedule(stock, i, balance);
        balance = ClosingBalance(period, balance);
    }
    stock.GroupItemsDistributed = true;
    SmoothCustomerOrders(stock);
}

// ---- What can be promised

// A planned quantity serves the orders until the next one.
static void CalcATP(TStockItem& stock)
{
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
        period.AdjustedCustomerOrders.push_back({quantity, index});
        rest -= quantity;
    };
    int seen = 0;
    const auto mayLookFurther = [&] { return ++seen <= params.SmoothingPeriods || params.SmoothingPeriods == -1; };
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
        const double free = stock.Periods[size_t(from)].ATP;
        if (whole ? IsLess(rest, free) : IsPositive(free))
            take(from, std::min(rest, free));
        return IsPositive(rest);
    };

    if (params.OrderSmoothingPolicy != Forward && ownPeriodIsNotEnough()) {
        const bool latestFirst = params.SmoothingForBackward == TSmoothingForBackwardType::LIFO;
        for (int i = 0; i < due; i++)
            if (!takeFromOther(latestFirst ? due - 1 - i : i) || !mayLookFurther())
                break;
    }
    if (params.OrderSmoothingPolicy != Backward && IsPositive(rest) && ownPeriodIsNotEnough()) {
        const int end = params.ForwardSmoothingUntilDueDate ? due + 1 : int(stock.Periods.size());
        for (int i = 0; i < end; i++)
            if (!takeFromOther(i) || (!whole && !mayLookFurther()))
                break;
    }
    if (IsPositive(rest))
        take(due, rest);
}

void SmoothCustomerOrders(TStockItem& stock)
{
    for (TPeriodItem& period : stock.Periods) {
        period.AdjustedCustomerOrder = 0;
        period.AdjustedCustomerOrders.clear();
    }
    CalcATP(stock);
    for (size_t i = 0; i < stock.CustomerOrders.size(); i++)
        if (IsPositive(stock.CustomerOrders[i].Amount))
            SmoothOrder(stock, int(i));

    CalcAdjustedRequirements(stock);
    CalcATP(stock);
    double balance = stock.OnHand, promisable = 0;
    for (TPeriodItem& period : stock.Periods) {
        period.ProjectAvailable = balance = ClosingBalance(period, balance);
        period.CumulatedATP = promisable += period.ATP;
    }
}

void UpdateATP(TStockItem& stock)
{
    SumCustomerOrders(stock);
    ResetAdjustedCustomerOrders(stock);
    CalcAdjustedRequirements(stock);
    if (stock.MPSExist)
        SmoothCustomerOrders(stock);
}

}  // namespace mps
