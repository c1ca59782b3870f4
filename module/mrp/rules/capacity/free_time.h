// The time that machines still have in each period; finds the last period with enough of it without looking at all.
#pragma once
#include "module/mrp/rules/capacity/model.h"

class TFreeTime {
public:
    explicit TFreeTime(const TCapacityModel& model);  // once the machines have their working time
    double Seconds(int center, int period) const { return tree[Leaf(center, period)]; }
    int LastWithMoreThan(double seconds, int center, int period) const;  // up to the period; -1: there is none
    void Refresh(const TCapacityContainer& container, int center, int period);

private:
    size_t Leaf(int center, int period) const { return (size_t(center) * 2 + 1) * leaves + size_t(period); }
    size_t leaves = 1;         // of each machine: a power of two
    std::vector<double> tree;  // of each machine: above two neighbours the larger one, the largest at 1
};
