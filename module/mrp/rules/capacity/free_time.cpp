/*
 * Keeps for each machine a tree of maxima over its free seconds, all in one array. The constructor
 * fills it from the containers; after that, Refresh must follow each change of a container's time,
 * or LastWithMoreThan answers from old figures. Both walk one path between leaf and root instead
 * of all periods.
 */
#include "module/mrp/rules/capacity/free_time.h"
#include "module/mrp/rules/capacity/figures.h"
#include <algorithm>
#include <bit>

TFreeTime::TFreeTime(const TCapacityModel& model)
    : leaves(std::bit_ceil(std::max<size_t>(1, model.Periods.size()))), tree(model.Centers.size() * 2 * leaves)
{
    for (int center = 0; center < int(model.Centers.size()); center++)
        for (int period = 0; period < int(model.Periods.size()); period++)
            Refresh(model.Container(center, period), center, period);
}

void TFreeTime::Refresh(const TCapacityContainer& container, int center, int period)
{
    double* const machine = &tree[size_t(center) * 2 * leaves];
    size_t node = leaves + size_t(period);
    // A rest within the tolerance counts as none, so rounding does not leave a full machine
    // looking free.
    machine[node] = IsAboveZero(getRemainingCapacityRatio(container)) ? getRemainingCapacity(container) : 0;
    while (node > 1) {
        node /= 2;
        machine[node] = std::max(machine[node * 2], machine[node * 2 + 1]);
    }
}

int TFreeTime::LastWithMoreThan(double seconds, int center, int period) const
{
    if (period < 0)
        return -1;
    const double* const machine = &tree[size_t(center) * 2 * leaves];
    size_t node = leaves + size_t(period);
    // Climbs until a subtree to the left has enough, then goes down, to the right where possible.
    // With 8 leaves, a failure at period 4 (node 12) climbs to node 3 and steps to node 2, which
    // covers periods 0 to 3.
    while (machine[node] <= seconds) {
        while (node % 2 == 0)  // nothing lies before it below the same node
            node /= 2;
        if (node == 1)
            return -1;
        node--;
    }
    while (node < leaves)
        node = node * 2 + (machine[node * 2 + 1] > seconds);
    return int(node - leaves);
}
