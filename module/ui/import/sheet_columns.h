// The columns of a sheet by the names that the user sees, and which of them carries which field.
#pragma once
#include "module/ui/import/row_class.h"
#include "platform/system/workbook_reader.h"

// A list may have a title of its own above its headings, as "Prices 2027": those rows are left out.
void BeginAtHeadings(TReadSheet& sheet, const TImportColumns& fields);

// Each name once. A column without a heading is "Kolon 3".
QStringList ColumnNames(const TReadSheet& sheet, bool headingRow);

// For each field the column that bears its title, or its matching name; empty: none. A required field without one
// takes the column at its own place, unless that bears the title of another field.
QStringList MatchColumns(const TImportColumns& fields, const QStringList& names);
