/*
 * Checks the quantity limits, the cuts and the dimension texts on plain values, so no database is
 * touched. Two of the tests run tables of cases through one function, and a new case is one more
 * row. The result of main is failures.
 */
#include "module/dispatch/rules/measures.h"
#include "module/dispatch/rules/quantities.h"
#include "platform/base/check.h"

static void AllowedQuantities()
{
    // The pairs 40 and 41, 45 and 46 stand on both sides of a limit. In the row with 29 the total
    // of 89 fits into 100, but 30 are already loaded.
    const struct {
        TSevkTip tip;
        double quantity;
        TLineFacts facts;
        TKontrolHataTipi expected;
    } cases[] = {
        {stSevk, 40, {.source = 100, .others = 60}, khtBasarili},
        {stSevk, 41, {.source = 100, .others = 60}, khtSiparisMiktariAsildi},
        {stSevk, 45, {.source = 100, .others = 60, .rate = 5}, khtBasarili},
        {stSevk, 46, {.source = 100, .others = 60, .rate = 5}, khtFazlaTeslimatOraniAsildi},
        {stSevk, 0.2, {.source = 0.3, .others = 0.1}, khtBasarili},
        {stSevk, 29, {.source = 100, .others = 60, .loaded = 30}, khtYuklemeMiktariFazla},
        {stSevk, 30, {.source = 100, .loaded = 30, .invoiced = true}, khtFaturasiKesildi},
        {stYukleme, 7, {.source = 10, .others = 4}, khtSevkMiktariAsildi},
    };
    for (const auto& each : cases)
        CHECK(SevkYukMiktarKontrol(each.tip, each.quantity, each.facts) == each.expected);
}

static void CutsToTheStock()
{
    // A ratio of 1 shows the cut to the balance alone; 1/12 adds the step to whole dozens. 30.5 is
    // not whole to begin with and stays as it is.
    const struct {
        TQuantity wanted;
        double balance, ratio;
        TQuantity expected;
    } cases[] = {
        {{10, 2}, 10, 1, {10, 2}},  // the free goods are part of the ten
        {{10, 2}, 7, 1, {7, 0}},
        {{10, 2}, 9, 1, {8, 0}},
        {{10, 0}, -3, 1, {0, 0}},
        {{5, 5}, 3, 1, {3, 3}},
        {{30, 8}, 99, 1.0 / 12, {24, 2}},
        {{30, 2}, 99, 1.0 / 12, {24, 0}},
        {{36, 0}, 99, 1.0 / 12, {36, 0}},
        {{30.5, 0}, 99, 1.0 / 12, {30.5, 0}},
    };
    for (const auto& each : cases)
        CHECK(CutToWholeUnits(each.wanted, each.balance, each.ratio) == each.expected);
}

static void Dimensions()
{
    for (const auto& [text, quantity] :
        {std::pair{"2X3X4", 24.0}, {"0X3X4", 12}, {"2X3/5", 6}, {"2X3X", 6}, {"2,5X2", 5}})
        CHECK(QuantityOfDimensions(text) == quantity);
    CHECK(!QuantityOfDimensions("24"));
    // A tolerance is needed because 1.2 and 0.8 have no exact binary form.
    CHECK(std::abs(*AreaOfDimensions("120X80", 100) - 0.96) < 1e-12);
}

int main()
{
    AllowedQuantities();
    CutsToTheStock();
    Dimensions();
    return failures;
}
