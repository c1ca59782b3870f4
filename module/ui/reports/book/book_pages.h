// A book on sheets of A4, by its print settings.
#pragma once
#include "module/ui/reports/book/cells.h"
#include "platform/printing/page.h"

// The parts of a header or footer. Codes: &L &C &R begin a part; &P page, &N pages, &D date, &T time, &F the book's
// title, &A the sheet; &"name" and &12 font and size; &B &I &U &S styles; && is the sign itself.
struct THeaderPart {
    QString text;
    TPageFont font{.Size = 9};
};
struct THeaderValues {
    int page = 0, pages = 0;
    QString title, sheet;
};
std::array<THeaderPart, 3> HeaderParts(const QString& coded, const THeaderValues& values = {});  // left, centre, right

// Nothing stands below the column's title, in any sheet of a book that has rows: paper has no room for it.
bool OnlyTitled(const TWorkbook& book, int col);

TPages PagesOf(const TWorkbook& book);  // none for an empty book
int PageCountOf(const TWorkbook& book);
