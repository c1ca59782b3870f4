/*
 * Tries an order that is not booked yet against the saved schedule, in memory. SavedScheduleOf
 * loads the one stock into an engine from the current period on and has UpdateATP work out what is
 * free. PlaceNewOrder derives a missing quantity or date from that, and Place adds the order and
 * calls UpdateATP again, which spreads it over the periods. The parts that fell to the new order
 * are then read back from the periods.
 */
#include "module/mrp/engine/schedule/order_placement.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/engine/schedule/loading.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/base/errors.h"
#include <algorithm>

namespace mps {

int TMPSSiparisPlani::FirstPeriod() const
{
    const auto first = std::ranges::find_if(BuSiparis, [](double given) { return IsPositive(given); });
    return first == BuSiparis.end() ? -1 : int(first - BuSiparis.begin());
}

// With a quantity alone the order may only move on from the first day that can give something;
// with a date alone it may only draw on periods up to that date. With both, or neither, both
// directions are open.
static TOrderSmoothingPolicyType PolicyFor(bool hasAmount, bool hasDate)
{
    if (hasAmount == hasDate)
        return TOrderSmoothingPolicyType::BackwardForward;
    return hasAmount ? TOrderSmoothingPolicyType::Forward : TOrderSmoothingPolicyType::Backward;
}

static std::optional<TStockItem> SavedScheduleOf(const TMPSSiparisSorgusu& asked, TOrderSmoothingPolicyType policy)
{
    // The stock is looked for in tblmpstra, not among the codes of tblmpsmas, so it is also found
    // when its group was planned. One row is enough, as only the header values are needed.
    const CachedRows header(Database().run(
        "select m.bitis_tarihi, m.mps_periyot_tipi, m.forecastmasid, f.template from tblmpsmas m"
        " join tblmpstra t on t.mpsmasid = m.inckeyno left join tblforecastmas_mps f on f.inckeyno = m.forecastmasid"
        " where t.stok_kodu = $1 and coalesce(t.yapkod, '') = coalesce($2, '') limit 1",
        {TextCell(asked.StokKodu), TextCell(asked.YapKod)}));
    if (!header.Found())
        return {};
    TMPSParams params = MPSParamsOf(InitMrpPar(), ktStokKodu, policy);
    params.PeriodType = PeriodTypeOf(header.Flag("MPS_PERIYOT_TIPI", 'A'));
    TMPSOptions options;
    // The horizon begins with the period of today, not with the saved start: what earlier periods
    // made is no longer to be promised from them. A schedule that ended before this period gives
    // nothing.
    options.StartDate = PeriodStartOfNo(params.PeriodType, GetPeriodNoOfDate(params.PeriodType, Today().date()));
    options.EndDate = header.Date("BITIS_TARIHI").date();
    options.ForecastID = header.Integer("FORECASTMASID");
    options.Taslak = !header.IsNull("TEMPLATE") && header.Integer("TEMPLATE") == 0;
    if (options.EndDate < options.StartDate)
        return {};
    TMPSEngine engine(params, options.StartDate, options.EndDate, {});
    LoadSchedule(engine, {.Schedule = options}, {{asked.StokKodu, asked.YapKod}});
    TStockItem& stock = engine.StockList().begin()->second;
    for (TOrderItem typed : asked.Yazilanlar) {
        // A typed line that is due before the horizon counts in the first period, since it still
        // takes goods away. One that falls in no period is left out.
        const QDate day = std::max(typed.AdjLoadDate, stock.Periods.front().PeriodMinDate);
        if (typed.PeriodRef = GetPeriodIndexByDate(stock.Periods, day); typed.PeriodRef >= 0)
            stock.CustomerOrders.push_back(typed);
    }
    stock.MPSExist = true;  // also when it makes nothing any more: what lies there can be promised
    UpdateATP(stock);
    // The engine ends with this function, so the line is moved out of it.
    return std::move(stock);
}

// Without a wanted date: the last day of the first period that can give it.
static QDate FirstATPDate(const TStockItem& stock, double quantity)
{
    // When demand may not be split, one period has to give the whole quantity. With an ATP of 0,
    // 40 and 100 and a quantity of 60, that is the third period; otherwise the second, the first
    // with anything at all. If none can, the order is tried for today.
    const bool whole = stock.Params.DemandFragment == TDemandFragmentType::All;
    const auto first = std::ranges::find_if(stock.Periods,
        [&](const TPeriodItem& period) { return whole ? !IsLess(period.ATP, quantity) : IsPositive(period.ATP); });
    return first == stock.Periods.end() ? Today().date() : first->PeriodMaxDate;
}

static void Place(TMPSSiparisPlani& plan, QDate day)
{
    TStockItem& stock = plan.Stok;
    const int due = GetPeriodIndexByDate(stock.Periods, day);
    if (due < 0)
        RaiseWarning(Msg(39306, "The schedule has no period for %1").arg(DateText(day.startOfDay())));
    TOrderItem order;
    order.Stock = stock.Key;
    order.PeriodRef = due;
    order.Amount = plan.Miktar;
    order.AdjLoadDate = day;
    stock.CustomerOrders.push_back(order);
    UpdateATP(stock);

    // OrderRef is an index into CustomerOrders, and the new order was appended last, so this index
    // tells its parts from those of other orders.
    const int placed = int(stock.CustomerOrders.size()) - 1;
    for (size_t i = 0; i < stock.Periods.size(); i++) {
        const TPeriodItem& period = stock.Periods[i];
        for (const TSmoothItem& part : period.AdjustedCustomerOrders)
            if (part.OrderRef == placed)
                plan.BuSiparis[i] += part.Amount;
        // Only the part in the wanted period keeps the wanted day; the others get the last day of
        // theirs. If 100 are due on 10 March and monthly periods give 60 in March and 40 in
        // February, the 40 are proposed for the last day of February.
        if (IsPositive(plan.BuSiparis[i]))
            plan.Oneriler.push_back({int(i), int(i) == due ? day : period.PeriodMaxDate, plan.BuSiparis[i]});
    }
}

std::optional<TMPSSiparisPlani> PlaceNewOrder(const TMPSSiparisSorgusu& asked)
{
    const bool hasAmount = IsPositive(asked.Miktar), hasDate = asked.TeslimTarihi.isValid();
    std::optional<TStockItem> stock = SavedScheduleOf(asked, PolicyFor(hasAmount, hasDate));
    if (!stock)
        return {};
    TMPSSiparisPlani plan{.Stok = std::move(*stock), .Miktar = asked.Miktar};
    plan.BuSiparis.resize(plan.Stok.Periods.size());
    // The cumulated ATP is used because a date alone lets the order draw on earlier periods too. A
    // negative one becomes 0, and then nothing is placed.
    if (!hasAmount && hasDate)
        if (const int wanted = GetPeriodIndexByDate(plan.Stok.Periods, asked.TeslimTarihi); wanted >= 0)
            plan.Miktar = std::max(plan.Stok.Periods[size_t(wanted)].CumulatedATP, 0.0);
    if (IsPositive(plan.Miktar))
        Place(plan, hasDate ? asked.TeslimTarihi : FirstATPDate(plan.Stok, plan.Miktar));
    plan.PlanYetersiz = std::ranges::any_of(
        plan.Stok.Periods, [](const TPeriodItem& period) { return IsPositive(-period.CumulatedATP); });
    return plan;
}

}  // namespace mps
