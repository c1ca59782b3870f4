// What somebody typed for a variant's code, in any letters, or by its values: "BYZ-M" is the white one in size M of
// each stock, though one alone can have that as its code.
#pragma once
#include "module/ui/controls/table_search.h"

QString VariantCodeOf(
    const QString& typed, const TTableCondition& codes);  // empty: there is none, or there are several
