/*
 * Copies what a grid shows into a separate box with a filter row and grouping. Both kinds of grid
 * are first brought into one form, a list of visible columns with their texts, so that SmartGrid
 * need not know which kind it was given. SmartGrid then derives a field type for each column and
 * turns the columns into the rows the box expects.
 */
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/system/suite_libraries.h"
#include "platform/system/workbook.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/grid/string_grid.h"

namespace {
// One text per row; the columns of one grid all have the same number of texts.
struct TShownColumn {
    QString title;
    bool number;
    QStringList texts;
    TFieldType Type() const
    {
        const auto isDay = [](const QString& text) { return text.isEmpty() || DayInText(text).isValid(); };
        // Blanks are allowed between days, but a column of nothing but blanks would pass all_of
        // too, hence the test on the joined text. Days win over numbers.
        const bool days = std::ranges::all_of(texts, isDay) && !texts.join(QString()).isEmpty();
        return days ? ftDate : number ? ftFloat : ftString;
    }
};

std::vector<TShownColumn> ColumnsOf(const TStringGrid& grid)
{
    std::vector<TShownColumn> columns;
    // Fixed columns are left out, and a width of zero or less marks a hidden one.
    for (int col = grid.FixedCols(); col < grid.ColCount(); col++) {
        if (grid.ColWidths(col) <= 0)
            continue;
        // Right alignment in the first data row is only a first guess at a number. The loop below
        // withdraws it at the first text that is neither blank nor a number.
        TShownColumn& column = columns.emplace_back(
            TShownColumn{grid.Cells(col, 0), grid.Look(col, grid.FixedRows()).alignment == taRightJustify, {}});
        for (int row = grid.FixedRows(); row < grid.RowCount(); row++) {
            column.texts += grid.Cells(col, row).trimmed();
            column.number &= column.texts.back().isEmpty() || IsFloatText(column.texts.back());
        }
    }
    return columns;
}

std::vector<TShownColumn> ColumnsOf(const TGridView& view)
{
    std::vector<TShownColumn> columns;
    view.ReadAll();
    for (int i = 0; i < view.ColCount(); i++)
        if (const TGridCol& col = view.Cols(i); col.Visible) {
            columns.push_back({col.Caption, col.Numeric(), {}});
            for (const int record : view.Records())
                columns.back().texts += view.Text(record, col);
        }
    return columns;
}

// Any other component gives an empty list, and the box then opens without columns.
std::vector<TShownColumn> ShownColumns(const TComponent& grid)
{
    if (const auto* texts = dynamic_cast<const TStringGrid*>(&grid))
        return ColumnsOf(*texts);
    const auto* large = dynamic_cast<const TGridControl*>(&grid);
    return large ? ColumnsOf(large->View()) : std::vector<TShownColumn>();
}

QString CaptionOver(const TComponent& grid)
{
    const auto* control = dynamic_cast<const TControl*>(&grid);
    return control && control->Form() ? control->Form()->Caption() : QString();
}

void SmartGrid(TBasisClass&, TComponent& grid)
{
    TKorGridBoxParams box{.Caption = CaptionOver(grid),
        .Width = 1000,
        .Height = 600,
        .ShowButtons = false,
        .DblClkOk = false,
        .FilterRow = true,
        .GroupByBox = true,
        .ColumnAutoWidth = false};
    for (const TShownColumn& shown : ShownColumns(grid)) {
        // Named by the count before adding: C0, C1 and so on. Equal titles therefore cannot clash.
        const QString field = 'C' + QString::number(box.Columns.size());
        AddGridBoxColumn(box.Columns, shown.title, shown.Type(), field);
        // Texts come by column but the box wants them by row: two columns of three texts become
        // three rows of two. Only the first pass changes the size.
        box.ListSource.resize(size_t(shown.texts.size()));
        for (qsizetype row = 0; row < shown.texts.size(); row++)
            box.ListSource[size_t(row)] += shown.texts[row];
    }
    ShowKorGridBox(box);
}

const bool gridToolsKnown = (RegisterExport("GenelServis", "ShowSmartGrid", SmartGrid), true);
}
