// Lots and batches. A quotient of quantities is tested with a tolerance: 2.1 is 7 lots of 0.3, although the division of
// doubles gives a little more.
#pragma once
#include <cmath>
#include <limits>

inline double LotTolerance(double lots) { return 1e-10 + 4 * std::numeric_limits<double>::epsilon() * std::abs(lots); }
inline double WholeLots(double lots) { return std::floor(lots + LotTolerance(lots)); }   // 2.5 has 2 full ones
inline double StartedLots(double lots) { return std::ceil(lots - LotTolerance(lots)); }  // and begins 3
