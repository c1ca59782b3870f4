#include "platform/ui/grid/grid_export.h"
#include "platform/system/workbook.h"
#include "platform/ui/grid/grid_view.h"
#include "platform/ui/grid/string_grid.h"

static void Write(const QString& file, const TSheet& sheet, const std::function<QString(int, int)>& text)
{
    if (file.endsWith(".xlsx", Qt::CaseInsensitive))
        WriteWorkbook(file, sheet);
    else
        WriteTextTable(file, sheet, text);
}

void ExportGrid(const TGridView& view, const QString& file, const QString& title)
{
    std::vector<const TGridCol*> cols;
    TSheet sheet{
        .name = title.isEmpty() ? "Liste" : title, .columns = {}, .rows = int(view.Records().size()), .value = {}};
    for (int i = 0; i < view.ColCount(); i++)
        if (const TGridCol& col = view.Cols(i); (col.Visible || col.GroupPlace >= 0) && col.Kind != gcButton) {
            cols.push_back(&col);
            sheet.columns.push_back({col.Caption, col.Width, col.Kind == gcFloat || col.Numeric() ? col.Decimals : -1});
        }
    auto text = [&](int row, int column) { return view.Text(view.Records()[size_t(row)], *cols[size_t(column)]); };
    sheet.value = [&](int row, int column) {
        const TGridCol& col = *cols[size_t(column)];
        const QVariant value = view.Value(view.Records()[size_t(row)], col);
        if (value.typeId() != QMetaType::QString || !col.Numeric())
            return value;
        const auto number = ValueTexts.ParseNumber(value.toString());
        return number ? QVariant(*number) : value;
    };
    Write(file, sheet, text);
}

void ExportGrid(const TStringGrid& grid, const QString& file, const QString& title)
{
    std::vector<int> cols;
    TSheet sheet{.name = title.isEmpty() ? "Liste" : title, .columns = {}, .rows = grid.RowCount() - 1, .value = {}};
    for (int place = grid.FixedCols(); place < grid.ColCount(); place++)
        if (const int col = grid.ColAt(place); grid.ColWidths(col) > 0) {
            cols.push_back(col);
            sheet.columns.push_back({grid.Cells(col, 0), grid.ColWidths(col), -1});
        }
    auto text = [&](int row, int column) { return grid.Cells(cols[size_t(column)], row + 1); };
    sheet.value = [&](int row, int column) {
        const QString cell = text(row, column);
        if (const QDate day = DayInText(cell); day.isValid())
            return QVariant(day);
        const bool code = cell.size() > 1 && cell[0] == '0' && cell[1].isDigit();  // 00012 is a code, not a number
        const auto number = code || grid.Look(cols[size_t(column)], row + 1).alignment != taRightJustify
            ? std::nullopt
            : ValueTexts.ParseNumber(cell);
        return number ? QVariant(*number) : cell.isEmpty() ? QVariant() : QVariant(cell);
    };
    Write(file, sheet, text);
}
