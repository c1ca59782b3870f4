/*
 * Serves open order lines by due date, order date and place, giving each what it has open until
 * the quantity is used up.
 */
#include "module/invoice/lines/fifo_split.h"
#include "module/core/format/numbers.h"
#include <numeric>

TFifoSplit SplitFifo(const std::vector<TFifoLine>& lines, double quantity, const std::optional<QDateTime>& dueBy)
{
    std::vector<size_t> turns(lines.size());
    std::iota(turns.begin(), turns.end(), size_t(0));
    std::ranges::stable_sort(
        turns, {}, [&](size_t i) { return std::tuple(lines[i].due.date(), lines[i].ordered.date(), lines[i].place); });
    TFifoSplit split{.rest = quantity};
    for (const size_t i : turns) {
        if (split.rest <= 0 || (dueBy && !split.pieces.empty() && lines[i].due.date() > dueBy->date()))
            break;
        // A quantity of 10 takes 4 and 6 from lines with 4 and 8 open.
        const double taken = std::min(split.rest, lines[i].open);
        split.pieces.push_back({i, taken});
        // Rounded, so that the rest can reach exactly 0 and end the loop.
        split.rest = RoundToDecimals((long double)split.rest - taken, 8);
    }
    return split;
}
