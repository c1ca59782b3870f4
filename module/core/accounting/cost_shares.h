// A cost that belongs to several lines together. Voucher, cash, ledger and costs of stocks all take the same shares.
#pragma once
#include <span>
#include <vector>

// Shares by weight, rounded, that add up to the rounded cost. What rounding leaves goes to the first line that takes
// part; where that is more than its share, the next ones give too, so that no share turns its sign. Empty: the weights
// add up to 0.
std::vector<double> DistributeCost(double cost, std::span<const double> weights, int decimals);
