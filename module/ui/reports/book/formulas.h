// The formulas that a book calculates itself: numbers, cells, + - * / ^, comparisons, and SUM, AVERAGE, MIN, MAX,
// COUNT, IF and ROUND, written as spreadsheet files write them. Texts count as 0, and so does a result that is no
// number.
#pragma once
#include "module/ui/reports/book/cells.h"

double FormulaValue(const TBookSheet& sheet, const QString& formula);  // raises "Invalid Formulas"
void RecalculateFormulas(TBookSheet& sheet);
// After rows or columns were inserted; a negative count: deleted. A formula that names a deleted cell becomes its
// value.
void MoveReferences(TBookSheet& sheet, bool rows, int at, int count);
