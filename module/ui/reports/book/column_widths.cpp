/*
 * Sets column widths in units of 1/256 of a character, for the screen and for a text draft.
 * SetTypicalColWidth and SetWidestColWidth judge a column by text lengths in the first 255 rows at
 * most, and can leave the fitting to KorSetColWidth, which caps it. LayOutDraft counts characters
 * over all sheets first and only then changes fonts and widths; it moves the current sheet and
 * ends on sheet 1.
 */
#include "module/ui/reports/book/column_widths.h"
#include <numeric>

static constexpr int WidestColumn = 17500, SampleRows = 255;

void KorSetColWidth(IRaporBook& book, int row1, int col1, int row2, int col2)
{
    book.SetColWidthAuto(row1, col1, row2, col2);
    // The fit comes first, as the cap works on the width it leaves: 20000 goes back to 17500.
    for (int col = col1; col <= col2; col++)
        if (book.Current().ColumnAt(col).width > WidestColumn)
            book.SetColWidth(col, col, WidestColumn);
}

// The length that most texts have, the earlier one among equals; empty cells count only where there is nothing else.
static int TypicalLength(const IRaporBook& book, int col)
{
    std::vector<int> lengths;
    for (int row = 1; row <= std::min(book.LastRow(), SampleRows); row++)
        if (const int length = int(book.GetTextRC(row, col).size()))
            lengths.push_back(length);
    // max_element keeps the first of equals: 3, 5, 5, 3 gives 3. Counting anew for each length is
    // bounded by the sample.
    const auto most = std::ranges::max_element(
        lengths, {}, [&](int length) { return std::ranges::count(lengths, length); });
    return most == lengths.end() ? 0 : *most;
}

void SetTypicalColWidth(IRaporBook& book, int col)
{
    constexpr int characterWidth = 292;
    if (const int length = book.IsClassic() ? TypicalLength(book, col) : 0)
        book.SetColWidth(col, col, (length + 1) * characterWidth);
    else
        KorSetColWidth(book, -1, col, 0, col);
}

void SetWidestColWidth(IRaporBook& book, int col, const std::vector<int>& titleRows, int tolerance)
{
    constexpr int emptyColumn = 584, lengthOfNothing = 15;
    const auto lengthAt = [&](int row) { return int(book.GetTextRC(row, col).size()); };
    int picked = 1, length = 0;
    for (int row = 1; row <= std::min(book.LastRow(), SampleRows); row++)
        if (std::ranges::find(titleRows, row) == titleRows.end() && lengthAt(row) >= length) {
            picked = row;
            length = lengthAt(row);
        }
    for (const int row : titleRows) {
        const bool empty = book.GetTextRC(picked, col).trimmed().isEmpty();
        length = empty ? lengthOfNothing : length;
        // With a picked length of 8 and a tolerance of 4, a title of 11 is taken; the next is then
        // measured against 11 and may have 15.
        if (lengthAt(row) > (empty ? 0 : length) && lengthAt(row) <= length + tolerance) {
            picked = row;
            length = lengthAt(row);
        }
    }
    if (length)
        KorSetColWidth(book, picked, col, picked, col);
    else
        book.SetColWidth(col, col, emptyColumn);
}

static int DraftWidth(const IRaporBook& book, int col, int row1, int row2, bool typical)
{
    if (const int length = typical ? TypicalLength(book, col) : 0)
        return length + 2;
    qsizetype longest = 0;
    for (int row = std::max(row1, 1); row <= row2; row++)
        longest = std::max(longest, book.GetFormatedTextRC(row, col).size());
    // One character wider than the longest text, and no more than 17500 / 256 = 68.
    return std::min(int(longest) + 1, WidestColumn / 256);
}

TDraftLayout LayOutDraft(IRaporBook& book, TCellRange range, const std::set<int>& typicalColumns)
{
    constexpr int narrowPage = 80, condensedPage = 140;
    TDraftLayout layout;
    book.PrintScaleFitToPage = false;
    book.PrintHCenter = true;
    for (int sheet = 1; sheet <= book.NumSheets(); sheet++) {
        book.SetSheet(sheet);
        // The range's first row counts on the first sheet and its last row on the last sheet;
        // sheets between are taken whole.
        const int first = sheet == 1 ? range.row1 : 1;
        const int last = sheet == book.NumSheets() && range.row2 > 0 ? range.row2 : book.LastRow();
        layout.ColWidthArr.resize(std::max(layout.ColWidthArr.size(), size_t(book.LastCol())));
        for (int col = 1; col <= book.LastCol(); col++) {
            int& width = layout.ColWidthArr[size_t(col - 1)];
            const bool fitted = col >= range.col1 && col <= range.col2;
            width = std::max(width,
                fitted ? DraftWidth(book, col, first, last, typicalColumns.contains(col))
                       : book.Current().ColumnAt(col).width / 256);
        }
    }
    layout.CharCount = std::reduce(layout.ColWidthArr.begin(), layout.ColWidthArr.end());
    // Landscape is settled before the type, as it moves the limit: 150 characters turn the page
    // and are condensed, 100 are condensed only where the book is not landscape already.
    book.PrintLandscape |= layout.CharCount > condensedPage;
    const bool condensed = layout.CharCount > (book.PrintLandscape ? condensedPage : narrowPage);
    for (int sheet = book.NumSheets(); sheet >= 1; sheet--) {
        book.SetSheet(sheet);
        book.ChangeFormat({1, 1, book.MaxRow, book.MaxCol}, [&](TCellFormat& format) {
            format.FontName = "Courier New";
            format.FontSize = condensed ? 7 : 10;
        });
        KorSetColWidth(book, -1, 1, 0, book.LastCol());  // for the screen
    }
    return layout;
}
