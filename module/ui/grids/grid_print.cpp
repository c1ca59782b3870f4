/*
 * Turns a grid into a table for paper and shows it in the preview. Each of the two variants first
 * collects the columns to print and then fills every row in that same order, so cells and titles
 * stay aligned. Both end in Preview, which fits the table to the sheet and adds title, owner and
 * foot. A grid without printable columns opens nothing.
 */
#include "module/ui/grids/grid_print.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/framework/print_preview.h"
#include "platform/printing/printed_table.h"
#include "platform/ui/grid/grid_view.h"
#include "platform/ui/grid/string_grid.h"
#include "platform/ui/screen.h"

// A column 100 pixels wide takes 20 millimetres before the table is fitted to the sheet.
constexpr double kOfPixel = 0.2;  // millimetres on paper

static void Preview(TPrintedTable& table, const QString& title)
{
    const TBasisClass& session = NeededSession();
    FitToSheet(table);
    table.Title = title;
    table.Owner = {session.State().SirketAdi};
    table.Words = {GetModuleMessageText(-9781), GetModuleMessageText(-9780), GetModuleMessageText(-9712)};
    table.Foot = GetModuleMessageText(1226, 13).arg(
        DateTimeText(QDateTime::currentDateTime()), session.State().KorvanUserName);
    // The preview opens even without the right to print; the right is only passed on to it.
    ShowPrintPreview({.Caption = title,
        .Pages = PrintedPages(table),
        .FileName = ReplaceFileNameChars(title),
        .MayPrint = CanPrintByUserRight({session.Module(), session.Program()})});
}

void PrintGrid(const TGridView& view, const QString& title, const QStringList& notes)
{
    const TBusyCursor busy;
    view.ReadAll();
    std::vector<const TGridCol*> columns;
    TPrintedTable table{.Notes = notes};
    // A column used for grouping is printed even when it is hidden, since its values would
    // otherwise be missing on paper. Columns of buttons are left out.
    for (int i = 0; i < view.ColCount(); i++)
        if (const TGridCol& col = view.Cols(i); (col.Visible || col.GroupPlace >= 0) && col.Kind != gcButton) {
            columns.push_back(&col);
            table.Columns.push_back({.Title = col.Caption, .Width = col.Width * kOfPixel, .Right = col.Numeric()});
            if (col.Total == gtSum)
                table.Columns.back().Sum = [&col](double sum) {
                    // Refers to the column of the view itself, so the table must not be used after
                    // the view is gone.
                    return ValueTexts.Number(sum, col.Decimals, col.Zeros);
                };
        }
    if (columns.empty())
        return;
    for (const int record : view.Records()) {
        std::vector<TPrintedCell>& row = table.Rows.emplace_back();
        for (const TGridCol* col : columns) {
            const QVariant value = view.Value(record, *col);
            // The number travels beside the text, so a sum does not depend on the rounded text of
            // the cells. Columns without a sum carry 0.
            row.push_back({col->Kind == gcCheck ? QString(value.toBool() ? "X" : "") : view.Text(record, *col),
                col->Total == gtSum ? value.toDouble() : 0});
        }
    }
    Preview(table, title);
}

void PrintGrid(const TStringGrid& grid, const QString& title)
{
    const TBusyCursor busy;
    std::vector<int> columns;
    TPrintedTable table;
    // Goes by the shown place and asks for the column that stands there, so moved columns print
    // where the user sees them. Fixed columns and those of width 0 are left out.
    for (int place = grid.FixedCols(); place < grid.ColCount(); place++)
        if (const int col = grid.ColAt(place); grid.ColWidths(col) > 0) {
            columns.push_back(col);
            // The alignment is taken from row 1, the first below the titles; a grid without rows
            // prints its titles to the left.
            table.Columns.push_back({.Title = grid.Cells(col, 0),
                .Width = grid.ColWidths(col) * kOfPixel,
                .Right = grid.RowCount() > 1 && grid.Look(col, 1).alignment == taRightJustify});
        }
    if (columns.empty())
        return;
    for (int row = 1; row < grid.RowCount(); row++) {
        std::vector<TPrintedCell>& cells = table.Rows.emplace_back();
        for (const int col : columns)
            cells.push_back({grid.Cells(col, row)});
    }
    Preview(table, title);
}
