/*
 * Finds columns by name, checks that the chosen rows form a complete expression, and resets the
 * user's choices while the report's own columns stay.
 */
#include "module/ui/reports/prequery/prequery_model.h"

int TPreQuery::ColumnOf(const QString& name) const
{
    const auto find = [&](const auto& fits) {
        const auto found = std::ranges::find_if(columns, fits);
        return found == columns.end() ? -1 : int(found - columns.begin());
    };
    const auto same = [](const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; };
    const int exact = find([&](const TPreQueryColumn& column) { return same(column.name, name); });
    if (exact >= 0)
        return exact;
    // Only when no full name fits does "OTHER.CODE" find the query column "VIEW.CODE" by its last
    // part; this second search skips user-defined fields.
    return find([&](const TPreQueryColumn& column) {
        return column.source == fstStQuery && same(column.Field(), name.section('.', -1));
    });
}

bool TPreQuery::WellFormed() const
{
    int depth = 0;
    bool afterOpen = false;
    for (const TRestrictionRow& row : rows) {
        if (row.kind == rkCondition && (row.op == roNone || row.column < 0 || row.column >= int(columns.size())))
            return false;
        // "( )" fails through afterOpen, and a ")" with nothing open takes depth to -1.
        if (row.kind == rkClose && (afterOpen || --depth < 0))
            return false;
        afterOpen = row.Opens();
        depth += afterOpen;
    }
    return depth == 0;
}

void TPreQuery::ClearChoices()
{
    *this = {.StQueryViewName = StQueryViewName, .columns = columns, .mappedTables = mappedTables};
}
