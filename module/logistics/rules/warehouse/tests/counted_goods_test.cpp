/*
 * Checks GoodsAsCounted against a table of lines: counted in full, short by less or more than the
 * free part, exactly at it, and free altogether.
 */
#include "module/logistics/rules/warehouse/counted_goods.h"
#include "platform/base/check.h"

int main()
{
    const struct {
        TGoods line;
        double counted;
        TGoods result;
    } cases[] = {{{10, 0}, 10, {10, 0}}, {{10, 0}, 3, {3, 0}}, {{10, 2}, 10, {10, 2}}, {{10, 2}, 9, {9, 1}},
        {{10, 2}, 8, {8, 0}}, {{10, 2}, 1, {1, 0}}, {{4, 4}, 3, {3, 3}}, {{10, 8}, 9, {9, 7}}, {{10, 8}, 8, {8, 0}}};
    for (const auto& [line, counted, result] : cases)
        CHECK(GoodsAsCounted(line, counted) == result);
    return failures;
}
