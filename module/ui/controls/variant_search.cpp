/*
 * Tries each spelling of the typed text first against the code and then against the joined values,
 * and gives the first that fits exactly one row.
 */
#include "module/ui/controls/variant_search.h"
#include "module/core/text/code_spellings.h"

QString VariantCodeOf(const QString& typed, const TTableCondition& codes)
{
    for (const char* column : {"YAPKOD = $1", "REPLACE(YAPACIK, ', ', '-') = $1"})
        for (const QString& spelling : CodeSpellings(typed)) {
            TTableCondition condition = codes;
            condition.And(column, {spelling});
            // Two rows are enough to tell one match from several.
            if (TTableSearch found("ESNYAPMAS", {"YAPKOD"}, condition); found.Find({}, 2).size() == 1)
                return found.Text(0, 0);
        }
    return {};
}
