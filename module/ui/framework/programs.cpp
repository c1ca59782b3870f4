/*
 * Collects the program rows and menu groups that static objects hand in at start-up, and gives
 * them out as two tables in the order of their places. The registering objects keep nothing
 * themselves.
 */
#include "module/ui/framework/programs.h"

namespace {
// Rows in the order of their places, in whatever order the folders register them.
template <class Row> struct TPlacedRows {
    static TPlacedRows& All()
    {
        // Made at the first call, so static objects of other source files can register before
        // those of this one exist.
        static TPlacedRows all;
        return all;
    }
    void Add(int place, std::initializer_list<Row> more)
    {
        // Equal places keep the order of arrival: with 100, 200, 200, 900 another 200 goes in at
        // index 3. Both vectors grow by the same count at the same index, so they stay parallel.
        const auto at = std::ranges::upper_bound(places, place) - places.begin();
        places.insert(places.begin() + at, more.size(), place);
        rows.insert(rows.begin() + at, more);
    }
    std::vector<int> places;
    std::vector<Row> rows;
};
}

TPrograms::TPrograms(int place, std::initializer_list<TProgramRow> rows)
{
    TPlacedRows<TProgramRow>::All().Add(place, rows);
}
const std::vector<TProgramRow>& ProgramTable() { return TPlacedRows<TProgramRow>::All().rows; }

bool HasProgram(int module, int program)
{
    return std::ranges::any_of(
        ProgramTable(), [&](const TProgramRow& row) { return row.module == module && row.program == program; });
}

TMenuGroups::TMenuGroups(int place, std::initializer_list<TMenuGroup> groups)
{
    TPlacedRows<TMenuGroup>::All().Add(place, groups);
}
const std::vector<TMenuGroup>& MenuGroups() { return TPlacedRows<TMenuGroup>::All().rows; }

static const TMenuGroups recordMenu(100, {{"Kayit_Mi", -225}});
static const TMenuGroups operationMenu(200, {{"Islemler_Mi", -279}});
static const TMenuGroups reportMenu(900, {{"StandartRaporlar_Mi", -367}});
