/*
 * Splits a counted quantity into paid and free goods, testing the wholly free line before the
 * general cases.
 */
#include "module/logistics/rules/warehouse/counted_goods.h"
#include <algorithm>

TGoods GoodsAsCounted(const TGoods& line, double counted)
{
    if (line.free > 0 && line.free == line.quantity)  // nothing of it was to be paid
        return {counted, counted};
    if (counted <= line.free)
        return {counted, 0};
    // Of 10 with 2 free, 8 are to be paid; 9 counted leave 1 free.
    return {counted, std::max(0.0, counted - (line.quantity - line.free))};
}
