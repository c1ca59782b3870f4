#include "module/core/accounting/cost_shares.h"
#include "platform/base/check.h"
#include <numeric>

int main()
{
    struct TCase {
        double cost;
        std::vector<double> weights;
        int decimals;
        std::vector<double> shares;
    };
    const TCase cases[] = {
        {1000, {10, 20, 70}, 2, {100, 200, 700}},
        {1000, {1, 1, 1}, 2, {333.34, 333.33, 333.33}},
        {200, {1, 1, 1}, 2, {66.66, 66.67, 66.67}},
        {100, {0, 1, 1, 1}, 2, {0, 33.34, 33.33, 33.33}},  // the first one takes no part
        {0.01, {1, 1, 1}, 2, {0.01, 0, 0}},
        {0.02, {1, 1, 1, 1}, 2, {0, 0, 0.01, 0.01}},  // a cent each is twice the cost
        {-100, {1, 1, 1}, 2, {-33.34, -33.33, -33.33}},
        {10.005, {1, 1}, 2, {5.01, 5}},  // 10.01, and 5.0025 each
        {10, {1, 3}, 0, {2, 8}},         // 2.5 and 7.5 both go up
        {100, {0, 0}, 2, {}},
        {100, {}, 2, {}},
    };
    for (const TCase& each : cases)
        if (const auto shares = DistributeCost(each.cost, each.weights, each.decimals); shares != each.shares) {
            std::printf("%g:", each.cost), failures++;
            for (const double share : shares)
                std::printf(" %.17g", share);
            std::printf("\n");
        }
    return failures;
}
