// An array of a record has a column for each element: "KOD1", "KOD2". The text of a document holds it whole.
#pragma once
#include "module/data/dataset/column_name.h"
#include "platform/base/value_types.h"

template <class Map, class Array>
void NumberedColumns(const Map& map, const char* before, const char* behind, Array& fields, const char* name)
{
    if constexpr (requires { map.Whole(name, fields); })
        map.Whole(name, fields);
    else
        for (int i = 1; i <= int(fields.items.size()); i++)
            map(before + QString::number(i) + behind, fields[i], name);
}
