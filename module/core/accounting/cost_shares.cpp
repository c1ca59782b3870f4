#include "module/core/accounting/cost_shares.h"
#include "module/core/format/numbers.h"
#include <cmath>
#include <numeric>

std::vector<double> DistributeCost(double cost, std::span<const double> weights, int decimals)
{
    const long double whole = std::accumulate(weights.begin(), weights.end(), 0.0L);
    if (RoundToDecimals(whole, 8) == 0)
        return {};
    std::vector<double> shares;
    long double rest = RoundToDecimals(cost, decimals);
    for (const double weight : weights) {
        shares.push_back(RoundToDecimals(cost * (weight / whole), decimals));
        rest -= shares.back();
    }
    rest = RoundToDecimals(rest, decimals);
    for (size_t line = 0; line < weights.size() && rest != 0; line++) {
        const long double exact = cost * (weights[line] / whole);
        if (exact == 0)
            continue;
        const bool keepsSide = rest * exact > 0 || std::abs(rest) <= std::abs(shares[line]);
        const long double given = keepsSide ? rest : -shares[line];
        shares[line] = RoundToDecimals(shares[line] + given, decimals);
        rest = RoundToDecimals(rest - given, decimals);
    }
    return shares;
}
