/*
 * Sorts the planned stocks into levels, so that each stock comes after all products that can use
 * it. PartsOf collects what goes into each stock, Visit walks down from the plan lines and cuts
 * loops, and the constructor then gives each stock the length of the longest way to it. Stocks
 * that no plan line reaches get no level.
 */
#include "module/mrp/rules/run/stock_order.h"
#include <algorithm>

namespace mrp {

enum TVisit : int { vNew = -2, vOpen = -1 };  // until a stock has its level

static std::vector<std::vector<int>> PartsOf(const TGirdi& input)
{
    std::vector<std::vector<int>> parts(input.Stoklar.size());
    for (const TRecete& recipe : input.Receteler) {
        // Variants that are planned together share the list of their common record, so a part may
        // stand in it twice.
        std::vector<int>& of = parts[size_t(PlanStogu(input, recipe.Mamul))];
        for (const THamMadde& line : recipe.Hammaddeler) {
            if (line.Stok >= 0)
                of.push_back(PlanStogu(input, line.Stok));
            for (const TAlternatifMadde& other : line.Alternatifler)
                of.push_back(PlanStogu(input, other.Stok));
        }
    }
    return parts;
}

TStokSirasi::TStokSirasi(const TGirdi& Girdi) : parts(PartsOf(Girdi)), levelOf(Girdi.Stoklar.size(), vNew)
{
    for (const TPlanSatiri& line : Girdi.Plan)
        if (line.Stok >= 0 && levelOf[size_t(PlanStogu(Girdi, line.Stok))] == vNew)
            Visit(PlanStogu(Girdi, line.Stok));

    // Seen from the last one that was finished, all products of a stock come before it.
    for (auto stock = finished.rbegin(); stock != finished.rend(); ++stock) {
        // Final by now. If A needs B and C, and B needs C, the order is A, B, C: C first gets 1
        // from A, then 2 from B.
        const int level = levelOf[size_t(*stock)];
        for (int part : parts[size_t(*stock)])
            levelOf[size_t(part)] = std::max(levelOf[size_t(part)], level + 1);
        if (levels.size() <= size_t(level))
            levels.resize(size_t(level) + 1);
        levels[size_t(level)].push_back(*stock);
    }
}

// Recipes can be deep: without recursion.
void TStokSirasi::Visit(int first)
{
    struct TStep {
        int product;
        size_t nextPart = 0;
    };
    std::vector<TStep> branch{{first}};
    levelOf[size_t(first)] = vOpen;
    while (!branch.empty()) {
        const int product = branch.back().product;
        std::vector<int>& of = parts[size_t(product)];
        size_t& next = branch.back().nextPart;
        if (next == of.size()) {
            levelOf[size_t(product)] = 0;
            finished.push_back(product);
            branch.pop_back();
        } else if (const int part = of[next]; levelOf[size_t(part)] == vOpen) {
            // The part is still open, so it lies on the branch above this product, or is the
            // product itself: the line closes a loop. It is noted once, however many lines ask for
            // it.
            if (std::ranges::none_of(
                    loops, [&](const TDongu& loop) { return loop.Mamul == product && loop.Ham == part; }))
                loops.push_back({product, part});
            // The levels are calculated from these lists, so they must be free of loops. The next
            // part moves into this place, hence no step forward.
            of.erase(of.begin() + ptrdiff_t(next));
        } else {
            // Before push_back, which may move the branch and leave this reference dangling.
            next++;
            if (levelOf[size_t(part)] == vNew) {
                levelOf[size_t(part)] = vOpen;
                branch.push_back({part});
            }
        }
    }
}

}  // namespace mrp
