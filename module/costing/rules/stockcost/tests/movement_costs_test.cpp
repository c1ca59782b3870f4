// The arithmetic of stock costs where receipts, returns and issues meet in an unusual order.
#include "module/costing/rules/stockcost/movement_costs.h"
#include "platform/base/check.h"

using enum TMovementKind;

// The price goes into net and the cost into a field of its own, because a return can be priced at
// 99 and still have a cost of 20. With quantity 0 and the kind Amount or BilledAmount, net carries
// a whole amount instead.
static TCostMovement In(int month, double quantity, double price, TMovementKind kind = Goods, double cost = 0)
{
    return {
        .day = QDate(2026, month, 1), .receipt = true, .kind = kind, .quantity = quantity, .net = price, .cost = cost};
}
static TCostMovement Counted(int month, double quantity, double price)
{
    TCostMovement surplus = In(month, quantity, price);
    surplus.origin = TOrigin::Found;
    return surplus;
}
static TCostMovement Made(int month, double quantity, double price)
{
    TCostMovement product = In(month, quantity, price);
    product.origin = TOrigin::Made;
    return product;
}
// A purchase, and what its supplier takes off afterwards.
static TCostMovement Keyed(TCostMovement purchase) { return purchase.key = 7, purchase; }
// The caller gives the reduction as a positive total, not per piece: 200 off a hundred pieces is 2
// each. It becomes a receipt of no pieces with a net of -200.
static TCostMovement Off(int month, double amount)
{
    TCostMovement off = In(month, 0, -amount, BilledAmount);
    // This has to be the key that Keyed sets, or the amount is not tied to its purchase.
    off.corrects = 7;
    return off;
}
// A negative quantity stands for pieces that come back. The values follow the order of the
// members, so a member put between them would shift the rest.
static TCostMovement Out(int month, double quantity) { return {QDate(2026, month, 1), false, Goods, quantity, 0, 0}; }
static TCostMovement Back(int month, double quantity, double price, int purchase)
{
    TCostMovement back{QDate(2026, month, 1), false, Return, quantity, price, 0};
    back.corrects = purchase;
    return back;
}

// Of 10 at 10 and 10 at 20, 15 were sold, 5 of them came back, and 10 were sold again.
static void IssuesKnowTheirCost()
{
    std::vector<TCostMovement> movements{In(1, 10, 10), In(2, 10, 20), Out(3, 15), Out(4, -5), Out(5, 10)};
    // The costs are looked up by key, so each movement gets its position: 2 is the sale of 15, 4
    // the sale of 10.
    for (size_t i = 0; i < movements.size(); i++)
        movements[i].key = int(i);
    // Oldest first, the 15 cost 10 * 10 + 5 * 20 = 200; newest first, 10 * 20 + 5 * 10 = 250. The
    // 5 that come back are the last ones taken, so the next 10 cost 20 or 10 each.
    for (const auto& [newestLeave, first, second] : {std::tuple{false, 200.0 / 15, 20.0}, {true, 250.0 / 15, 10.0}}) {
        std::map<int, TUnitCost> costs = IssueCosts(movements, newestLeave);
        CHECK(std::abs(costs[2].price - first) < 1e-9 && std::abs(costs[4].price - second) < 1e-9);
    }
}

// Ten pieces come last, and wait for their invoice.
static void WaitingGoods()
{
    const auto of = [](int variant, TCostMovement m, bool waits = false) {
        m.variant = variant;
        m.awaitsPrice = waits;
        return m;
    };
    const struct {
        const char* what;
        std::vector<TCostMovement> movements;
        double cost;
    } cases[] = {
        {"its own size", {of(1, In(1, 10, 120)), of(2, In(1, 10, 60)), of(1, In(2, 10, 0), true)}, 120},
        {"not what was counted since", {In(1, 10, 90), Counted(2, 1, 50), of(0, In(3, 10, 0), true)}, 90},
        {"what was made last, not found",
            {Made(1, 10, 60), Made(2, 9, 150), Counted(2, 1, 50), of(0, In(3, 10, 0), true)}, 150},
        {"another size, where nobody bought its own", {of(2, In(1, 10, 60)), of(1, In(2, 10, 0), true)}, 60},
    };
    // The binding copies each case, because the cases are const and PriceWaiting writes the price
    // into the movements.
    for (auto [what, movements, expected] : cases) {
        PriceWaiting(movements);
        if (std::abs(movements.back().net - expected) > 1e-9)
            std::printf("%s: %.10g instead of %.10g\n", what, movements.back().net, expected), failures++;
    }
    // They came before the first ones were bought here: others may have paid something by then.
    std::vector<TCostMovement> first{of(0, In(1, 10, 0), true), In(2, 10, 130)};
    // False and a price together: the 130 of the later receipt is filled in, but only as a
    // stopgap.
    CHECK(!PriceWaiting(first) && first[0].net == 130);
    // The second call replaces the 130 that the first one left, so a filled net does not end the
    // waiting. The price's source, 7, lands in pricedBy.
    first[0].elsewhere = {.net = 90, .by = 7};
    CHECK(PriceWaiting(first) && first[0].net == 90 && first[0].pricedBy == 7);
}

// Of 100 at 100 and 100 at 50, 150 were sold last year, and some go back: without a price, or at the 100 that they
// cost.
static void GoesBackAtTheAverage()
{
    for (const auto& [pieces, price] : {std::pair(40, 0), {40, 100}, {35, 100}}) {
        TCostMovement back = Out(1, pieces);
        back.kind = Return;
        back.awaitsPrice = price == 0;
        back.net = price;
        // The average is 15000 / 200 = 75, so the 50 left are worth 3750. Sending 40 back at 100
        // would take 4000, more than is there; 35 would leave 250 on 15 pieces. In all three
        // rounds the price has to stay 75.
        std::vector<TCostMovement> years{In(11, 100, 100), In(11, 100, 50), Out(12, 150)};
        for (TCostMovement& m : years)
            m.day = m.day.addYears(-1);
        years.push_back(back);
        CHECK(WeightedCost(years, QDate(2026, 1, 1)).price == 75 && MonthlyCost(years, QDate(2026, 1, 31)).price == 75);
    }
    TCostMovement back = Out(3, 10);  // the dear ones of this year
    back.kind = Return;
    back.net = 20;
    // Here the return's own price counts: 100 + 200 - 200 leaves 100 on ten pieces.
    CHECK(WeightedCost(std::vector{In(1, 10, 10), In(2, 10, 20), back}, QDate(2026, 1, 1)).price == 10);
    // 200 - 200 leaves ten pieces worth nothing, so zero is a proper result here.
    CHECK(
        WeightedCost(std::vector{In(1, 10, 20), In(1, 10, 0), back}, QDate(2026, 1, 1)).price == 0);  // the gift stays
    // Taking off 200 would leave 11 pieces at zero though only one was free. The plain average,
    // 200 / 21 or about 9.52, passes.
    CHECK(WeightedCost(std::vector{In(1, 20, 10), In(1, 1, 0), back}, QDate(2026, 1, 1)).price > 9);
    CHECK(WeightedCost(std::vector{back, In(4, 10, 30)}, QDate(2026, 1, 1)).price == 30);
    // All ten go back at 20 though they came at 25. The 50 left over must not pass to the next
    // receipt, which would then cost 35.
    CHECK(WeightedCost(std::vector{In(2, 10, 25), back, In(4, 10, 30)}, QDate(2026, 1, 1)).price == 30);
}

// A hundred at 10 are sold in the morning, and others come at 20 in the afternoon; those sold next were not there yet.
static void WhatComesLaterThatDay()
{
    // Four movements share one date, so only their order in the list tells morning from afternoon.
    std::vector<TCostMovement> day{In(1, 100, 10), Out(2, 100), In(2, 100, 20), Out(2, 50), Out(2, 60)};
    for (size_t i = 0; i < day.size(); i++)
        day[i].key = int(i);
    const auto left = WhenTheyLeft(day);
    CHECK(left.at(1).moving.price == 10 && left.at(1).receipt == 0);
    CHECK(left.at(3).moving.price == 20 && left.at(3).receipt == 2 && left.at(3).there == 1);
    // Only 50 of the 60 pieces are still there when this sale leaves, and the share says so.
    CHECK(left.at(4).moving.price == 20 && left.at(4).there == 50.0 / 60);
}

int main()
{
    // The day lies after the last month used in the cases, so each movement has happened by then.
    const QDate day(2026, 6, 15);
    const struct {
        const char* what;
        std::vector<TCostMovement> movements;
        double moving, monthly, fifo, lifo;
    } cases[] = {
        {"nothing", {}, 0, 0, 0, 0},
        {"sold out: a fresh start", {In(1, 10, 10), Out(2, 10), In(3, 5, 30)}, 30, 30, 30, 30},
        {"sold before it came", {Out(1, 5), In(2, 10, 10), In(3, 5, 25)}, 17.5, 17.5, 17.5, 17.5},
        {"an amount raises what is there", {In(1, 10, 10), In(1, 0, 50, Amount)}, 15, 15, 10, 10},
        {"2 off each, most are sold", {Keyed(In(1, 100, 12)), Out(2, 95), Off(3, 200)}, 10, 10, 12, 12},
        {"2 off each, all are sold", {Keyed(In(1, 100, 12)), Out(2, 100), In(3, 10, 10), Off(4, 200)}, 10, 10, 10, 10},
        {"2 off each that was kept", {Keyed(In(1, 100, 12)), Back(2, 50, 12, 7), Off(3, 100)}, 10, 10, 12, 12},
        {"2 off each, others went back", {Keyed(In(1, 100, 12)), In(1, 100, 10), Back(2, 100, 10, 8), Off(3, 200)}, 10,
            10, 10, 12},
        {"5 off each, among others", {In(1, 1000, 10), Keyed(In(1, 100, 15)), Out(1, 1000), Off(2, 500)}, 10, 10, 15,
            10},
        {"a return at no cost", {In(1, 4, 99, Return), Out(2, 2), In(3, 10, 10)}, 10, 100.0 / 12, 10, 10},
        {"a return at its cost", {In(1, 10, 10), In(1, 10, 99, Return, 20)}, 15, 15, 15, 15},
        {"from another branch", {In(1, 10, 10), In(2, 10, 20, BranchTransfer), Out(3, 10)}, 15, 15, 20, 10},
        {"from another branch without a price", {In(1, 10, 10), In(2, 10, 0, BranchTransfer)}, 10, 10, 10, 10},
        {"months", {In(1, 10, 10), Out(1, 5), In(2, 5, 20), Out(2, 5), In(3, 5, 40)}, 27.5, 27.5, 30, 25},
        {"fractions are sold out", {In(1, 0.14, 6000), Out(2, 0.12), Out(2, 0.02)}, 6000, 6000, 0, 0},
        {"more left than came", {In(1, 10, 10), Out(2, 12)}, 10, 10, 0, 0},
        {"all at two prices are sold", {In(1, 10, 10), In(2, 10, 20), Out(3, 20)}, 15, 15, 0, 0},
    };
    // Take "months": 5 at 10 and 5 at 20 average 15, 5 leave, and 5 at 40 make (75 + 200) / 10 =
    // 27.5. Oldest first leaves 5 at 20 and 5 at 40, so 30; newest first leaves 5 at 10 and 5 at
    // 40, so 25.
    for (const auto& c : cases) {
        // The order is that of the expected values below, and its index is the number printed on a
        // mismatch: 0 moving, 1 monthly, 2 oldest first, 3 newest first.
        const double found[] = {MovingCost(c.movements).price, MonthlyCost(c.movements, day).price,
            LayerCost(ReceiptsLeft(c.movements, false)).price, LayerCost(ReceiptsLeft(c.movements, true)).price};
        const double expected[] = {c.moving, c.monthly, c.fifo, c.lifo};
        for (int i = 0; i < 4; i++)
            if (std::abs(found[i] - expected[i]) > 1e-9)
                std::printf("%s, %d: %.10g instead of %.10g\n", c.what, i, found[i], expected[i]), failures++;
    }
    // Of 10 at 10 and 10 at 20, 12 leave next.
    const std::vector<TCostMovement> two{In(1, 10, 10), In(2, 10, 20)};
    // Ten at 10 and two at 20 make 140; newest first, ten at 20 and two at 10 make 220.
    CHECK(std::abs(LayerCost(ReceiptsLeft(two, false), 12).price - 140.0 / 12) < 1e-9);
    CHECK(std::abs(LayerCost(ReceiptsLeft(two, true), 12).price - 220.0 / 12) < 1e-9);
    const std::vector<TCostMovement> back{In(1, 1, 99, Return, 10), In(2, 10, 20), In(3, 1, 99, Return, 10)};
    // A purchase is preferred to a later return; a return is taken when nothing else came.
    CHECK(LastReceipt(back)->net == 20 && LastReceipt(std::span(back).first(1))->cost == 10);
    IssuesKnowTheirCost();
    WaitingGoods();
    GoesBackAtTheAverage();
    WhatComesLaterThatDay();
    // Last year 50 came at 40 and were sold, then 100 at 90: a hundred go on at their average, and 1 more comes at 90.
    const auto lastYear = [](TCostMovement m) { return m.day = m.day.addYears(-1), m; };
    std::vector<TCostMovement> years{
        lastYear(In(3, 50, 40)), lastYear(Out(5, 50)), lastYear(In(12, 100, 90)), In(1, 1, 90)};
    const QDate newYear(2026, 1, 1);
    // The yearly average counts the 50 already sold, too: 11000 / 150 is about 73.33, and that is
    // what the hundred carry into the new year.
    CHECK(std::abs(WeightedCost(years, newYear).price - (100 * (50 * 40 + 100 * 90) / 150.0 + 90) / 101) < 1e-9);
    // The moving cost forgets the 50 at 40 once they are sold out, so only pieces at 90 remain.
    CHECK(MovingCost(years).price == 90);
    years.push_back(In(1, 100, 70));  // the old books had these, too
    CHECK(std::abs(MovingCost(years).price - (101 * 90 + 100 * 70) / 201.0) < 1e-9);
    // The count is the exit code, so a mismatch printed above makes the program end with a
    // failure.
    return failures;
}
