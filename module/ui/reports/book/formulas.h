// The formulas that a book calculates itself: numbers, cells, + - * / ^, comparisons, and SUM, AVERAGE, MIN, MAX,
// COUNT, IF and ROUND, written as spreadsheet files write them. What cannot be calculated (a division by 0, a text
// as a number, formulas that name each other) has the value NaN, which shows as "#NUM!" and spreads to what names it.
#pragma once
#include "module/ui/reports/book/cells.h"

double FormulaValue(const TBookSheet& sheet, const QString& formula);  // raises "Invalid Formulas"
void RecalculateFormulas(TBookSheet& sheet);
// After rows or columns were inserted; a negative count: deleted. Ranges shrink; a formula that has lost a cell or a
// whole range cannot be calculated any more.
void MoveReferences(TBookSheet& sheet, bool rows, int at, int count);
