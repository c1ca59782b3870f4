// Rules for the widths of a finished report's columns. They work on the book's current sheet.
#pragma once
#include "module/ui/reports/book/draft_print.h"
#include "module/ui/reports/book/report_book.h"

// Best fit, within the width that one column may take. row1 below 1: all rows.
void KorSetColWidth(IRaporBook& book, int row1, int col1, int row2, int col2);
// By the most frequent length of its texts; the classic book only.
void SetTypicalColWidth(IRaporBook& book, int col);
// By its longest text outside `titleRows`; one of those counts when it is at most `tolerance` characters longer.
void SetWidestColWidth(IRaporBook& book, int col, const std::vector<int>& titleRows, int tolerance);

// Gives all sheets the type of a text draft, condensed where lines are long, and answers the widths in characters.
TDraftLayout LayOutDraft(IRaporBook& book, TCellRange range, const std::set<int>& typicalColumns);
