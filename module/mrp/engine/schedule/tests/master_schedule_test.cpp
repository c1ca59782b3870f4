// The master schedule: its periods, what is planned in them, and what they promise to orders.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/mrp/rules/schedule/order_terms.h"
#include "module/mrp/rules/schedule/plan_lines.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <numeric>
#include <random>

using namespace mps;
using TQuantities = std::vector<double>;  // of the periods

// Takes a count from 1 to 12. The range ends on a 28th, a day that each month has, and the tests
// rely on getting exactly count periods when they index them. The empty list of working days
// leaves the months open for planning.
static TStockItem MonthsOf2026(size_t count, TMPSParams params = {})
{
    TStockItem stock;
    stock.Params = params;
    stock.Periods = BuildLinePeriods(params, QDate(2026, 1, 1), QDate(2026, int(count), 28), {});
    return stock;
}

// The period is an index into Periods. The member names the ordered stock of a group; tests of a
// single stock leave it out, as they set no key on the line either.
static void Order(TStockItem& stock, int period, double amount, TStockKey member = {})
{
    TOrderItem order;
    order.PeriodRef = period;
    order.Amount = amount;
    order.Stock = member;
    stock.CustomerOrders.push_back(order);
}

static TQuantities Of(const TStockItem& stock, double TPeriodItem::*field)
{
    TQuantities quantities;
    for (const TPeriodItem& period : stock.Periods)
        quantities.push_back(period.*field);
    return quantities;
}

// Compares within 1e-9, because tenths are not exact in binary; a different number of periods is a
// mismatch too. A mismatch prints what was found and raises failures, and the run goes on.
static void Expect(const char* name, const TStockItem& stock, double TPeriodItem::*field, const TQuantities& expected)
{
    const TQuantities found = Of(stock, field);
    if (std::ranges::equal(found, expected, [](double one, double other) { return std::abs(one - other) < 1e-9; }))
        return;
    std::printf("%s:", name);
    for (double quantity : found)
        std::printf(" %g", quantity);
    std::printf("\n");
    failures++;
}

static void Periods()
{
    // 15 January to 14 April counts as three months or one quarter, though it touches four
    // calendar months, and half a year gives no year at all. Weeks go by the calendar: 3 to 12
    // June 2026 touches weeks 23 and 24, so there are two. A day's number is its place in the
    // year, so 2 January is 2.
    const struct {
        TPeriodType kind;
        QDate start, end;
        size_t count;
        TPeriodNo last;
    } cases[] = {
        {ptMonth, {2026, 1, 15}, {2026, 4, 14}, 3, {2026, 3}},
        {ptMonth, {2026, 1, 31}, {2026, 4, 30}, 3, {2026, 3}},  // no February has a 31st
        {ptQuarter, {2026, 1, 15}, {2026, 4, 14}, 1, {2026, 1}},
        {ptYear, {2026, 1, 1}, {2026, 6, 30}, 0, {}},
        {ptWeek, {2026, 6, 3}, {2026, 6, 12}, 2, {2026, 24}},
        {ptWeek, {2027, 1, 1}, {2027, 1, 3}, 1, {2026, 53}},  // the week of its Thursday
        {ptDay, {2026, 12, 31}, {2027, 1, 2}, 3, {2027, 2}},
    };
    for (const auto& each : cases) {
        const auto periods = BuildLinePeriods({.PeriodType = each.kind}, each.start, each.end, {});
        // An empty result has no back(), so the last number is compared just where periods are
        // expected.
        if (periods.size() != each.count || (each.count && periods.back().No != each.last))
            std::printf("%d periods from %s\n", int(periods.size()), qPrintable(each.start.toString())), failures++;
    }
    CHECK_RAISES(EKorvanWarning, BuildLinePeriods({}, QDate(2026, 2, 1), QDate(2026, 1, 31), {}));

    // The two working days lie in January 2024 and January 2025, periods 0 and 12, so those alone
    // are suitable. The first two periods are frozen, suitable or not.
    const QDate working[] = {{2024, 1, 2}, {2025, 1, 31}};
    const auto months = BuildLinePeriods(
        {.FreezePeriods = 2}, QDate(2024, 1, 1), QDate(2025, 2, 28), working);  // fourteen
    for (size_t i = 0; i < months.size(); i++)
        CHECK(months[i].SuitableForMPS == (i == 0 || i == 12) && months[i].Freeze == (i < 2));

    CHECK(GetPeriodIndexByDate(months, QDate(2024, 2, 29)) == 1);
    CHECK(GetPeriodIndexByDate(months, QDate(2023, 12, 31)) == -1);
    CHECK(GetPeriodIndexByDate(months, QDate(2025, 3, 1)) == -1);
    // A range finds the first period that lies in it whole. January begins before 2 January, so
    // February is found, with index 1; a range that ends on 28 February misses the leap day, and
    // nothing fits.
    CHECK(GetPeriodIndexByDates(months, QDate(2024, 1, 2), QDate(2024, 3, 31)) == 1);
    CHECK(GetPeriodIndexByDates(months, QDate(2024, 1, 2), QDate(2024, 2, 28)) == -1);
    CHECK(GetPeriodIndexByYearPeriod(months, {2025, 1}) == 12);
    CHECK(GetPeriodIndexByYearPeriod(months, {2026, 1}) == -1);

    // The days are entered out of order and must come back sorted. Those with zero or no shifts
    // drop out, and 5 June lies past the range.
    Database().run("delete from tblgenel_takvim");
    Database().run("insert into tblgenel_takvim (tarih, vardiyasayi) values"
                   " ('2026-06-03', 1), ('2026-06-01', 2), ('2026-06-02', 0), ('2026-06-04', null), ('2026-06-05', 1)");
    CHECK((WorkingDays({}, QDate(2026, 6, 1), QDate(2026, 6, 4)) == std::vector{QDate(2026, 6, 1), QDate(2026, 6, 3)}));
}

static void PlannedQuantities()
{
    // In the first case 100 less 30 and 30 leaves 40, and 60 more would leave -20; to end with 20,
    // 40 is made. Lots of 25 turn this into 50. A least order of 100 comes on top of the 20 that
    // are missing, which gives 120, or 150 in lots of 50. A most of 500 makes the quantity 500, or
    // 600 in lots of 300.
    const struct {
        const char* name;
        double onHand;
        TQuantities needed;
        double least, lot, leastOrder, most;
        TQuantities planned;
    } cases[] = {
        {"up to the least stock", 100, {30, 30, 60, 50}, 20, 0, 0, 0, {0, 0, 40, 50}},
        {"lots", 100, {30, 30, 60, 50}, 20, 25, 0, 0, {0, 0, 50, 50}},
        {"the least order joins the shortfall", 100, {30, 30, 60, 50}, 20, 0, 100, 0, {0, 0, 120, 0}},
        {"the least order in lots", 100, {30, 30, 60, 50}, 20, 50, 100, 0, {0, 0, 150, 0}},
        {"up to the most", 100, {30, 30, 60, 50}, 20, 0, 0, 500, {0, 0, 500, 0}},
        {"the most in lots", 100, {30, 30, 60, 50}, 20, 300, 0, 500, {0, 0, 600, 0}},
        {"exactly the least stock is left", 100, {80, 0.1}, 20, 0, 0, 0, {0, 0.1}},
        {"seven lots", 0, {2.1}, 0, 0.3, 0, 0, {2.1}},
        {"seven lots with the least order", 0, {1.1}, 0, 0.3, 1, 0, {2.1}},
    };
    // 2.1 / 0.3 can come out just above 7 in binary, and plain rounding up would then make eight
    // lots, 2.4. In the last case 1.1 and the least order of 1 come to the same seven lots.
    for (const auto& each : cases) {
        TStockItem stock = MonthsOf2026(each.needed.size(),
            {.DemandPolicy = dpForecast,
                .UseLotSize = each.lot > 0,
                .LotSize = each.lot,
                .MinOrderQuantity = each.leastOrder,
                .MaxStock = each.most,
                .MinStock = each.least});
        stock.OnHand = each.onHand;
        for (size_t i = 0; i < each.needed.size(); i++)
            stock.Periods[i].Forecast.Amount = each.needed[i];
        ProcessMPS(stock);
        Expect(each.name, stock, &TPeriodItem::MPS, each.planned);
        // Planning again must not build on its own result.
        ProcessMPS(stock);
        Expect(each.name, stock, &TPeriodItem::MPS, each.planned);
    }

    // With a forecast of 10 and orders of 15, the larger one and the orders give 15, the forecast
    // and the smaller one 10, and the sum 25. The enumerator is the index, so its numbering must
    // match this array.
    const double byPolicy[] = {15, 15, 10, 10, 25};
    for (int policy = dpMaxCustomerOrderOrForecast; policy <= dpSumCustomerOrderOrForecast; policy++) {
        TStockItem stock = MonthsOf2026(1, {.DemandPolicy = TDemandPolicyType(policy)});
        stock.Periods[0].Forecast.Amount = 10;
        Order(stock, 0, 15);
        ProcessMPS(stock);
        Expect("demand", stock, &TPeriodItem::MPS, {byPolicy[policy]});
    }

    // With a saved schedule the frozen 3 and the typed 7 stay, the 9 in the unsuitable month is
    // cleared, and the last month makes 30 to come back from -20 less 10. Without one just the
    // typed 7 is kept, and the unsuitable month makes 13: its own 10 and the 3 still missing.
    for (const bool saved : {true, false}) {
        TStockItem stock = MonthsOf2026(4, {.DemandPolicy = dpForecast});
        for (TPeriodItem& period : stock.Periods)
            period.Forecast.Amount = 10;
        stock.MPSExist = saved;
        stock.Periods[0].Freeze = stock.Periods[1].UserEdit = true;
        stock.Periods[2].SuitableForMPS = false;
        stock.Periods[0].MPS = 3;
        stock.Periods[1].MPS = 7;
        stock.Periods[2].MPS = 9;
        ProcessMPS(stock);
        Expect("kept", stock, &TPeriodItem::MPS, saved ? TQuantities{3, 7, 0, 30} : TQuantities{10, 7, 13, 10});
        Expect("balance", stock, &TPeriodItem::ProjectAvailable,
            saved ? TQuantities{-7, -10, -20, 0} : TQuantities{0, -3, 0, 0});
    }

    // The orders do not raise the plan here: 10 is made for the forecast, and the 15 ordered leave
    // -5 to promise.
    TStockItem later = MonthsOf2026(1, {.SmoothingAfterMPS = true});
    later.Periods[0].Forecast.Amount = 10;
    Order(later, 0, 15);
    ProcessMPS(later);
    Expect("orders join later", later, &TPeriodItem::MPS, {10});
    Expect("orders join later", later, &TPeriodItem::ATP, {-5});

    later.Periods[0].MusSipTeslimMikItems = {4, 7};  // 7 is more than the 6 that are left
    DeductDeliveredFromForecast(later);
    CHECK(later.Periods[0].Forecast.Amount == 0);
}

static void Promises()
{
    using enum TOrderSmoothingPolicyType;
    using enum TDemandFragmentType;
    using enum TSmoothingForBackwardType;
    // The quantities in given are what orders take in each month, those in promisable what is left
    // of its plan. Orders served in a month without a plan weigh on the last planned month before
    // it: in the first case 100 less 30 for February and 30 for March leaves 40. Stock on hand
    // counts for the first month. A further of 0 keeps orders in their own month, and -1 sets no
    // limit.
    const struct {
        const char* name;
        TOrderSmoothingPolicyType policy;
        TDemandFragmentType fragment;
        TSmoothingForBackwardType first;
        int further;
        bool untilDue;
        double onHand;
        TQuantities planned;
        std::vector<std::pair<int, double>> orders;
        TQuantities given, promisable;
    } cases[] = {
        {"own periods", Backward, Partial, LIFO, 0, false, 0, {0, 100, 0, 50}, {{1, 30}, {2, 30}, {3, 40}},
            {0, 30, 30, 40}, {0, 40, 0, 10}},
        {"the one before", Backward, Partial, LIFO, -1, false, 0, {0, 100, 0, 50}, {{1, 30}, {2, 30}, {3, 40}},
            {0, 60, 0, 40}, {0, 40, 0, 10}},
        {"stock at the start", Backward, Partial, LIFO, -1, false, 30, {0, 0}, {{1, 20}}, {20, 0}, {10, 0}},
        {"split", Backward, Partial, LIFO, -1, false, 0, {0, 0, 40, 50}, {{3, 80}}, {0, 0, 30, 50}, {0, 0, 10, 0}},
        {"nobody has it whole", Backward, All, LIFO, -1, false, 0, {0, 0, 40, 50}, {{3, 80}}, {0, 0, 0, 80},
            {0, 0, 40, -30}},
        {"whole from before", Backward, All, LIFO, -1, false, 0, {90, 80, 0, 50}, {{3, 79}}, {0, 79, 0, 0},
            {90, 1, 0, 50}},
        {"whole, and something is left", Backward, All, LIFO, -1, false, 0, {90, 80, 0, 50}, {{3, 80}}, {80, 0, 0, 0},
            {10, 80, 0, 50}},
        {"the latest first", Backward, Partial, LIFO, -1, false, 0, {40, 40, 0, 50}, {{3, 80}}, {0, 30, 0, 50},
            {40, 10, 0, 0}},
        {"the first first", Backward, Partial, FIFO, -1, false, 0, {40, 40, 0, 50}, {{3, 80}}, {30, 0, 0, 50},
            {10, 40, 0, 0}},
        {"one further", Backward, Partial, LIFO, 1, false, 0, {40, 40, 0, 50}, {{3, 80}}, {0, 0, 0, 80},
            {40, 40, 0, -30}},
        {"two further", Backward, Partial, LIFO, 2, false, 0, {40, 40, 0, 50}, {{3, 80}}, {0, 30, 0, 50},
            {40, 10, 0, 0}},
        {"late", Forward, Partial, LIFO, -1, false, 0, {0, 50, 0, 40}, {{1, 80}}, {0, 50, 0, 30}, {0, 0, 0, 10}},
        {"never late", Forward, Partial, LIFO, -1, true, 0, {0, 50, 0, 40}, {{1, 80}}, {0, 80, 0, 0}, {0, -30, 0, 40}},
        {"late and whole", Forward, All, LIFO, -1, false, 0, {0, 40, 0, 50}, {{1, 45}}, {0, 0, 0, 45}, {0, 40, 0, 5}},
        {"before and after", BackwardForward, Partial, LIFO, -1, false, 0, {20, 50, 0, 40}, {{1, 100}}, {20, 50, 0, 30},
            {0, 0, 0, 10}},
        {"the first order is served first", Backward, Partial, LIFO, -1, false, 0, {0, 0, 50, 0}, {{2, 30}, {3, 30}},
            {0, 0, 50, 10}, {0, 0, -10, 0}},
    };
    // An order of 80 in April, where 50 is planned, takes the other 30 from the latest earlier
    // month under LIFO and from the first under FIFO. With further at 1 it reaches just the empty
    // March, so all 80 stay in April and leave -30. An order that must stay whole needs a month
    // with more than its amount: 79 fits into the 80 of February, but 80 goes to the 90 of
    // January.
    for (const auto& each : cases) {
        TStockItem stock = MonthsOf2026(each.planned.size(),
            {.DemandPolicy = dpCustomerOrder,
                .OrderSmoothingPolicy = each.policy,
                .DemandFragment = each.fragment,
                .SmoothingForBackward = each.first,
                .ForwardSmoothingUntilDueDate = each.untilDue,
                .SmoothingPeriods = each.further});
        stock.OnHand = each.onHand;
        // Makes UpdateATP keep the quantities set below. Without it they would be planned anew, as
        // the case after this loop shows.
        stock.MPSExist = true;
        for (size_t i = 0; i < each.planned.size(); i++)
            stock.Periods[i].MPS = each.planned[i];
        for (const auto& [period, amount] : each.orders)
            Order(stock, period, amount);
        UpdateATP(stock);
        UpdateATP(stock);  // begins anew
        Expect(each.name, stock, &TPeriodItem::AdjustedCustomerOrder, each.given);
        Expect(each.name, stock, &TPeriodItem::ATP, each.promisable);
        TQuantities sums(each.promisable.size());
        std::partial_sum(each.promisable.begin(), each.promisable.end(), sums.begin());
        Expect(each.name, stock, &TPeriodItem::CumulatedATP, sums);
    }

    // Nothing is saved, so UpdateATP plans again for the order raised from 10 to 15: a plan left
    // at 10 would give -5, not 0. The typed 12 then stands, and 12 less 15 leaves -3.
    TStockItem fresh = MonthsOf2026(1);
    Order(fresh, 0, 10);
    ProcessMPS(fresh);
    fresh.CustomerOrders[0].Amount = 15;
    UpdateATP(fresh);
    Expect("not saved", fresh, &TPeriodItem::AdjustedRequirement, {15});
    Expect("not saved", fresh, &TPeriodItem::ATP, {0});
    EditMPS(fresh, 0, 12);
    Expect("typed", fresh, &TPeriodItem::ATP, {-3});
    Expect("typed", fresh, &TPeriodItem::ProjectAvailable, {-3});
}

// Whatever the policies are: each order is given its quantity once, and the balances follow from each other.
static void Sums()
{
    // The fixed seed gives the same schedules in each run, so a failure can be repeated.
    std::mt19937 random(26);
    const auto any = [&](int count) { return int(random() % unsigned(count)); };
    for (int round = 0; round < 2000; round++) {
        // Smoothing reaches from -1 to 4 periods, and LotSize can be 0 while UseLotSize is set, so
        // that pair is tried too.
        TStockItem stock = MonthsOf2026(12,
            {.DemandPolicy = TDemandPolicyType(any(5)),
                .OrderSmoothingPolicy = TOrderSmoothingPolicyType(any(3)),
                .DemandFragment = TDemandFragmentType(any(2)),
                .SmoothingForBackward = TSmoothingForBackwardType(any(2)),
                .ForwardSmoothingUntilDueDate = any(2) == 0,
                .SmoothingAfterMPS = any(2) == 0,
                .SmoothingPeriods = any(6) - 1,
                .UseLotSize = any(2) == 0,
                .LotSize = any(40) / 10.0,
                .MinStock = any(20) / 10.0});
        stock.OnHand = any(100) / 10.0;
        for (TPeriodItem& period : stock.Periods)
            period.Forecast.Amount = any(100) / 10.0;
        for (int i = any(30); i > 0; i--)
            Order(stock, any(12), any(100) / 10.0);
        ProcessMPS(stock);

        // OrderRef is an index into CustomerOrders. The parts of an order may lie in several
        // periods, so they are added up over the whole plan before they are compared with its
        // amount.
        TQuantities given(stock.CustomerOrders.size());
        double balance = stock.OnHand, ordered = 0, promisable = stock.OnHand;
        for (const TPeriodItem& period : stock.Periods) {
            for (const TSmoothItem& part : period.AdjustedCustomerOrders)
                given[size_t(part.OrderRef)] += part.Amount;
            balance += period.MPS - period.AdjustedRequirement;
            CHECK(std::abs(balance - period.ProjectAvailable) < 1e-9);
            ordered += period.AdjustedCustomerOrder;
            promisable += period.MPS;
        }
        for (size_t i = 0; i < given.size(); i++)
            CHECK(std::abs(given[i] - stock.CustomerOrders[i].Amount) < 1e-9);
        // At the end, what lay there and what was made, less what the orders took, must be left to
        // promise, whichever months served them.
        CHECK(std::abs(stock.Periods.back().CumulatedATP - (promisable - ordered)) < 1e-9);
    }
}

// Material planning, which takes off what lies there, is asked for what the schedule makes.
static void HandedOn()
{
    // Of an order for February January gives 20; what is expected in January is needed all the same.
    TStockItem stock = MonthsOf2026(2, {.SmoothingPeriods = -1});
    stock.OnHand = 40;
    stock.Periods[0].Forecast.Amount = 20;
    Order(stock, 1, 40);
    // Of the 40 in January 20 go to its forecast and 20 to the order, so 40 are needed there and
    // nothing is made. February makes the 20 that the order still lacks.
    ProcessMPS(stock);
    Expect("planned", stock, &TPeriodItem::MPS, {0, 20});
    Expect("served", stock, &TPeriodItem::AdjustedCustomerOrder, {20, 20});
    Expect("needed", stock, &TPeriodItem::AdjustedRequirement, {40, 20});

    std::mt19937 random(34);
    const auto any = [&](int count) { return int(random() % unsigned(count)); };
    const TDemandPolicyType policies[] = {
        dpMaxCustomerOrderOrForecast, dpCustomerOrder, dpForecast, dpSumCustomerOrderOrForecast};
    for (int round = 0; round < 2000; round++) {
        stock = MonthsOf2026(6,
            {.DemandPolicy = policies[any(4)],
                .SmoothingPeriods = any(4) - 1,
                .UseLotSize = any(2) == 0,
                .LotSize = double(any(40)),
                .MinStock = double(any(20))});
        stock.OnHand = any(50);
        stock.OnHands = {{.TopMik = stock.OnHand, .SerbestMik = stock.OnHand}};
        for (TPeriodItem& period : stock.Periods)
            period.Forecast.Amount = any(30);
        for (int i = any(8); i > 0; i--)
            Order(stock, any(6), any(40));
        if (any(2)) {  // what the first period cannot make any more is made later
            stock.MPSExist = stock.Periods[0].Freeze = true;
            stock.Periods[0].MPS = any(20);
        }
        ProcessMPS(stock);
        const double there = stock.OnHand;
        const std::vector<TMRPPlanItem> lines = PlanLinesOf(stock, {});
        double made = 0, needed = 0, asked = 0;
        for (const TPeriodItem& period : stock.Periods) {
            made += period.MPS;
            needed += period.AdjustedRequirement;
            // Begins anew for each period and adds up the lines due by its end, so after the loop
            // it holds the sum up to the last period. It may exceed the need, as lots and the
            // least stock are asked for too; it may fall short just where the balance is negative.
            asked = 0;
            for (const TMRPPlanItem& line : lines)
                asked += line.Tarih <= period.PeriodMaxDate ? line.Miktar : 0;
            CHECK(period.ProjectAvailable < -1e-9 || asked > needed - 1e-9);  // in time
        }
        // With 60 asked and 40 there, 20 must have been made; if the stock covers everything,
        // nothing.
        CHECK(std::abs(std::max(asked - there, 0.0) - made) < 1e-9);
    }
}

static void Groups()
{
    const TStockKey one{1, 0}, other{2, 5};
    const struct {
        TDemandPolicyType policy;
        double first, second;  // what the stocks get of the quantity
    } cases[] = {
        {dpMaxCustomerOrderOrForecast, 10, 30},  // orders of 40
        {dpCustomerOrder, 10, 30},
        {dpForecast, 15, 5},  // forecasts of 20
        {dpMinCustomerOrderOrForecast, 15, 5},
        {dpSumCustomerOrderOrForecast, 25, 35},
    };
    // The orders are 10 and 30, the forecasts 15 and 5. The quantity is split by the demand that
    // the policy follows, so the sum gives 10 + 15 = 25 and 30 + 5 = 35.
    for (const auto& each : cases) {
        TStockItem group = MonthsOf2026(2, {.KumuleTip = ktGrupKodu, .DemandPolicy = each.policy});
        Order(group, 0, 10, one);
        Order(group, 0, 30, other);
        TForecastItem& forecast = group.Periods[0].Forecast;
        forecast.Amount = 20;
        forecast.Details.resize(2);
        forecast.Details[0].Stock = one;
        forecast.Details[0].Amount = 15;
        forecast.Details[1].Stock = other;
        forecast.Details[1].Amount = 5;
        const auto expectShares = [&](size_t period, double first, double second) {
            // A missing share reads as zero, but operator[] also adds it to the period's shares.
            auto& shares = group.Periods[period].DistributedStokDict;
            if (std::abs(shares[one] - first) > 1e-9 || std::abs(shares[other] - second) > 1e-9)
                std::printf("policy %d: %g and %g\n", each.policy, shares[one], shares[other]), failures++;
        };
        for (int again = 0; again < 2; again++) {
            ProcessMPS(group);
            expectShares(0, each.first, each.second);
        }
        EditMPS(group, 0, 2 * (each.first + each.second));
        expectShares(0, 2 * each.first, 2 * each.second);
        // The second month has no demand of its own, so the orders and forecasts of the whole plan
        // set the proportion, whatever the policy: 25 to 35 splits 12 into 5 and 7.
        EditMPS(group, 1, 12);  // where nobody needs anything: 25 and 35 in all
        expectShares(1, 5, 7);

        // The details still hold 15 and 5, and a plan of 8 is split 3 to 1 by them. Once forecast
        // and orders are both gone, 4 is split as the 6 and 2 before it were.
        forecast.Amount = 10;  // the rest was delivered
        group.CustomerOrders.clear();
        group.Params.DemandPolicy = dpForecast;
        group.MPSExist = true;
        group.Periods[0].MPS = 8;
        group.Periods[0].DistributedStokDict.clear();  // as it was loaded
        UpdateATP(group);
        expectShares(0, 6, 2);
        forecast = {};
        group.Periods[0].MPS = 4;
        UpdateATP(group);
        expectShares(0, 3, 1);
    }

    // Of one stock 100 lie there: of the other one as much is made as it lacks, once the group lacks something.
    TStockItem uneven = MonthsOf2026(2, {.KumuleTip = ktGrupKodu});
    uneven.OnHand = 100;
    uneven.OnHands = {{.Stock = one, .SerbestMik = 100}};
    Order(uneven, 0, 10, one);
    Order(uneven, 0, 50, other);
    Order(uneven, 1, 95, one);
    // As a group January needs 60 of the 100, so nothing is made although the other stock has
    // none. February lacks 55: the first stock is short by 10 + 95 - 100 = 5, the other one by its
    // 50.
    ProcessMPS(uneven);
    Expect("uneven", uneven, &TPeriodItem::MPS, {0, 55});
    CHECK(uneven.Periods[1].DistributedStokDict == (std::map<TStockKey, double>{{one, 5}, {other, 50}}));

    // Of 100 that were expected of one stock 95 are sold, and 50 of the other one are ordered.
    const struct {
        TDemandPolicyType policy;
        double first, second;
        char follows;
    } sold[] = {{dpMaxCustomerOrderOrForecast, 0, 50, 'S'}, {dpForecast, 5, 0, 'F'},
        {dpSumCustomerOrderOrForecast, 5, 50, 'T'}};
    for (const auto& each : sold) {
        TStockItem group = MonthsOf2026(1, {.KumuleTip = ktGrupKodu, .DemandPolicy = each.policy});
        Order(group, 0, 50, other);
        TPeriodItem& period = group.Periods[0];
        period.Forecast.Amount = 100;
        period.Forecast.Details.resize(1);
        period.Forecast.Details[0].Stock = one;
        period.Forecast.Details[0].Amount = 100;
        period.Taken = period.Gone[one] = 95;
        // Just 5 are still expected, fewer than the 50 ordered, so the larger demand is the orders
        // (S), although the full 100 would have won. The forecast alone gives those 5 (F), and the
        // sum takes both (T).
        ProcessMPS(group);
        CHECK(std::abs(period.DistributedStokDict[one] - each.first) < 1e-9);
        CHECK(std::abs(period.DistributedStokDict[other] - each.second) < 1e-9);
        CHECK(KayitTipiOfMPS(each.policy, period) == each.follows);
    }
}

static void Engine()
{
    TMrpPar par;
    par.AUPDegeriPeriyotTipi = ptWeek;
    par.IhtiyacBelirlemeYontemi = 9;  // there is no such one
    par.SiparisParcalama = 1;
    // The unknown method 9 falls back to the larger of orders and forecast. SiparisParcalama of 1
    // keeps orders whole under Forward; with the policy of value zero the same setting gives
    // Partial.
    const TMPSParams params = MPSParamsOf(par, ktStokKodu, TOrderSmoothingPolicyType::Forward);
    CHECK(params.DemandPolicy == dpMaxCustomerOrderOrForecast && params.DemandFragment == TDemandFragmentType::All);
    CHECK(MPSParamsOf(par, ktStokKodu, {}).DemandFragment == TDemandFragmentType::Partial);

    TMPSEngine engine(params, QDate(2026, 6, 1), QDate(2026, 6, 14), {});
    const TStockKey key{engine.Ids.Of("MAM-001"), 0};
    engine.AddStock(key).Periods[1].Forecast.Amount = 5;
    // Adding a known key answers the line that is there, and ids ignore case and a leading blank,
    // so both sides are one object. Stock adds no line: an unknown key raises a warning.
    CHECK(&engine.AddStock(key) == &engine.Stock({engine.Ids.Of(" mam-001"), 0}));
    engine.ProcessAllMPS();
    Expect("engine", engine.Stock(key), &TPeriodItem::MPS, {0, 5});
    CHECK_RAISES(EKorvanWarning, engine.Stock({engine.Ids.Of("MAM-002"), 0}));
}

static void TermsOfOrders()
{
    Database().run("delete from tblcaristok");
    Database().run("insert into tblcaristok (stok_kodu, cari_kod, nakliye_suresi, yukleme_periyod_tipi, yukleme_gunu, "
                   "oncelik, bastar)"
                   " values ('MAM-001', null, 2, 'G', 0, 4, null), ('MAM-001', null, 9, 'G', 0, 9, '2026-07-01'),"
                   " (null, '120001', 1, 'H', 2, 7, null), ('MAM-001', '120002', 5, 'G', 0, 5, null),"
                   " ('MAM-003', null, 0, 'A', 0, 0, null)");
    TTextIds ids;
    const TPlanKayitlariEngine plan(ids);
    TOrderTerms terms(ids, plan, QDate(2026, 6, 1));
    // MAM-001 takes 2 days, so it is loaded on the 16th; its row dated 1 July does not count for a
    // plan from 1 June. The customer's row goes before the stock's: a day earlier is Wednesday the
    // 17th, then back to Monday the 15th. The row that names both a stock and a customer is passed
    // over, so the fourth case gets the stock's 16th. Without a row the date stays and the
    // priority is 0.
    const struct {
        const char *stock, *customer;
        QDate loaded;  // for Thursday the 18th
        int priority;
    } cases[] = {
        {"MAM-001", "", {2026, 6, 16}, 4},
        {"MAM-001", "120001", {2026, 6, 15}, 7},  // on Mondays; a day before would be the 17th
        {"MAM-002", "120001", {2026, 6, 15}, 7},
        {"MAM-001", "120002", {2026, 6, 16}, 4},
        {"MAM-002", "120002", {2026, 6, 18}, 0},
    };
    for (const auto& each : cases) {
        const TStockKey stock{ids.Of(each.stock), 0};
        const TTextId customer = ids.Of(each.customer);
        const QDate loaded = terms.GetAdjustedLoadDate(stock, QDate(2026, 6, 18), customer);
        if (loaded != each.loaded || terms.GetOrderPriority(stock, customer) != each.priority)
            std::printf("%s for %s: %s\n", each.stock, each.customer, qPrintable(loaded.toString())), failures++;
    }
    // A loading period of A with day 0 raises a warning instead of giving a date.
    CHECK_RAISES(EKorvanWarning, terms.GetAdjustedLoadDate({ids.Of("MAM-003"), 0}, QDate(2026, 6, 18)));
}

int main()
{
    // The tests work on Database() and need a session in force, so the login and its scope come
    // before them and last until main returns. The exit code is the count of failures, 0 when all
    // has passed.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Periods();
    PlannedQuantities();
    Promises();
    Sums();
    HandedOn();
    Groups();
    Engine();
    TermsOfOrders();
    return failures;
}
