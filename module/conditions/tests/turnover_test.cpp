// The share of a line in a turnover budget, and what an order's balance covers. Worked out by hand.
#include "module/conditions/conditions.h"
#include "module/conditions/order_references.h"
#include "platform/base/check.h"

int main()
{
    using enum TCiroSekli;
    const struct {
        TCiroDurumu of;  // mode, budget left, percent, quantity, price
        double share;
    } lines[] = {
        {{GoodsByQuantity, 15, 10, 100, 80}, 10},
        {{GoodsByQuantity, 5, 10, 100, 80}, 5},
        {{GoodsByQuantity, 0, 10, 100, 80}, 0},
        {{GoodsByQuantity, -3, 10, 100, 80}, 0},
        {{GoodsByValue, 1000, 10, 100, 80}, 10},  // 800 lira
        {{GoodsByValue, 200, 10, 100, 80}, 2.5},
        {{GoodsByValue, 100, 10, 100, 30}, 3.333},
        {{Discount, 1000, 10, 100, 80}, 8},
        {{Discount, 100, 10, 30, 80}, 3.33},
        {{Discount, 100, 10, 0, 80}, 0},
    };
    for (const auto& line : lines)
        CHECK(CiroPayi(line.of) == line.share);

    // An advance of 300 leaves 200 of 500 to be posted; a return takes no more than is owed.
    CHECK(CoveredAmount(-300, 500, false) == 200 && CoveredAmount(-700, 500, false) == 0
        && CoveredAmount(300, 500, false) == 500);
    CHECK(CoveredAmount(300, 500, true) == 300 && CoveredAmount(700, 500, true) == 500
        && CoveredAmount(-300, 500, true) == 0);
    return failures;
}
