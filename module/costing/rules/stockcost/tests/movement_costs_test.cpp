// The arithmetic of stock costs where receipts, returns and issues meet in an unusual order.
#include "module/costing/rules/stockcost/movement_costs.h"
#include "platform/base/check.h"

static TCostMovement In(int month, double quantity, double price, QChar kind = 'J', double cost = 0)
{
    return {
        .day = QDate(2026, month, 1), .receipt = true, .kind = kind, .quantity = quantity, .net = price, .cost = cost};
}
static TCostMovement Out(int month, double quantity) { return {QDate(2026, month, 1), false, 'J', quantity, 0, 0}; }

// Of 10 at 10 and 10 at 20, 15 were sold, 5 of them came back, and 10 were sold again.
static void IssuesKnowTheirCost()
{
    std::vector<TCostMovement> movements{In(1, 10, 10), In(2, 10, 20), Out(3, 15), Out(4, -5), Out(5, 10)};
    for (size_t i = 0; i < movements.size(); i++)
        movements[i].key = int(i);
    for (const auto& [newestLeave, first, second] : {std::tuple{false, 200.0 / 15, 20.0}, {true, 250.0 / 15, 10.0}}) {
        std::map<int, TUnitCost> costs = IssueCosts(movements, newestLeave);
        CHECK(std::abs(costs[2].price - first) < 1e-9 && std::abs(costs[4].price - second) < 1e-9);
    }
}

// Large shirts cost 120, middle ones 60. Ten of each come without a price, prices rise, and the large ones go back.
static void GoesBackAtThePriceOfItsSize()
{
    std::vector<TCostMovement> movements{
        In(1, 10, 120), In(1, 10, 60), In(2, 10, 0), In(2, 10, 0), In(3, 10, 150), Out(4, 10)};
    for (const int i : {2, 3, 5})
        movements[i].waits = true;
    for (const auto& [i, size] : {std::pair(0, 1), {1, 2}, {2, 1}, {3, 2}, {4, 1}, {5, 1}})
        movements[i].variant = size;
    PriceWaiting(movements);
    CHECK(movements[2].net == 120 && movements[3].net == 60 && movements[5].net == 120);
}

int main()
{
    const QDate day(2026, 6, 15);
    const struct {
        const char* what;
        std::vector<TCostMovement> movements;
        double moving, monthly, fifo, lifo;
    } cases[] = {
        {"nothing", {}, 0, 0, 0, 0},
        {"sold out: a fresh start", {In(1, 10, 10), Out(2, 10), In(3, 5, 30)}, 30, 30, 30, 30},
        {"sold before it came", {Out(1, 5), In(2, 10, 10), In(3, 5, 25)}, 17.5, 17.5, 17.5, 17.5},
        {"an amount raises what is there", {In(1, 10, 10), In(1, 0, 50, 'E')}, 15, 15, 10, 10},
        {"a return at no cost", {In(1, 4, 99, 'L'), Out(2, 2), In(3, 10, 10)}, 10, 100.0 / 12, 10, 10},
        {"a return at its cost", {In(1, 10, 10), In(1, 10, 99, 'L', 20)}, 15, 15, 15, 15},
        {"from another branch", {In(1, 10, 10), In(2, 10, 20, 'B'), Out(3, 10)}, 15, 15, 20, 10},
        {"from another branch without a price", {In(1, 10, 10), In(2, 10, 0, 'B')}, 10, 10, 10, 10},
        {"months", {In(1, 10, 10), Out(1, 5), In(2, 5, 20), Out(2, 5), In(3, 5, 40)}, 27.5, 27.5, 30, 25},
        {"fractions are sold out", {In(1, 0.14, 6000), Out(2, 0.12), Out(2, 0.02)}, 6000, 6000, 0, 0},
        {"more left than came", {In(1, 10, 10), Out(2, 12)}, 10, 10, 0, 0},
        {"all at two prices are sold", {In(1, 10, 10), In(2, 10, 20), Out(3, 20)}, 15, 15, 0, 0},
    };
    for (const auto& c : cases) {
        const double found[] = {MovingCost(c.movements).price, MonthlyCost(c.movements, day).price,
            LayerCost(KalanGirisler(c.movements, false)).price, LayerCost(KalanGirisler(c.movements, true)).price};
        const double expected[] = {c.moving, c.monthly, c.fifo, c.lifo};
        for (int i = 0; i < 4; i++)
            if (std::abs(found[i] - expected[i]) > 1e-9)
                std::printf("%s, %d: %.10g instead of %.10g\n", c.what, i, found[i], expected[i]), failures++;
    }
    // Of 10 at 10 and 10 at 20, 12 leave next.
    const std::vector<TCostMovement> two{In(1, 10, 10), In(2, 10, 20)};
    CHECK(std::abs(LayerCost(KalanGirisler(two, false), 12).price - 140.0 / 12) < 1e-9);
    CHECK(std::abs(LayerCost(KalanGirisler(two, true), 12).price - 220.0 / 12) < 1e-9);
    const std::vector<TCostMovement> back{In(1, 1, 99, 'L', 10), In(2, 10, 20), In(3, 1, 99, 'L', 10)};
    CHECK(LastReceipt(back)->net == 20 && LastReceipt(std::span(back).first(1))->cost == 10);
    IssuesKnowTheirCost();
    GoesBackAtThePriceOfItsSize();
    // Last year 50 came at 40 and were sold, then 100 at 90: a hundred go on at their average, and 1 more comes at 90.
    const auto lastYear = [](TCostMovement m) { return m.day = m.day.addYears(-1), m; };
    std::vector<TCostMovement> years{
        lastYear(In(3, 50, 40)), lastYear(Out(5, 50)), lastYear(In(12, 100, 90)), In(1, 1, 90)};
    const QDate newYear(2026, 1, 1);
    CHECK(std::abs(WeightedCost(years, newYear).price - (100 * (50 * 40 + 100 * 90) / 150.0 + 90) / 101) < 1e-9);
    CHECK(MovingCost(SinceOpening(years)).price == 90);
    years.push_back(In(1, 100, 70, 'A'));  // the year has an opening of its own
    CHECK(std::abs(WeightedCost(SinceOpening(years), newYear).price - 7090.0 / 101) < 1e-9);
    return failures;
}
