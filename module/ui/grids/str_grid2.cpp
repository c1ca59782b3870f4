/*
 * Builds the view of a grid from a list of column definitions and gives access to its cells as
 * texts. InitGrid2 comes first: it empties the records, so rows are written after it, and it
 * leaves in each definition a pointer to its view column. Lookups between definitions and view
 * columns compare that pointer, so they still hold when columns change places. Cell access counts
 * rows by record; the filtered variants first turn a shown row into its record.
 */
#include "module/ui/grids/str_grid2.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"

void TStrGrid2::InitGrid2()
{
    // Comes before the loop, because a definition added after it would get no view column and its
    // Col would stay null.
    AddOwnColumns();
    View().BeginUpdate();
    Memory().Clear();
    View().ClearCols();
    View().AddCol({.Width = 2, .Visible = false, .CanSort = false, .CanMove = false, .Listed = false});
    for (TStrColumn2& column : StrColumns) {
        column.Title = ResolveCaptionCodes(column.Title, true);
        if (column.NDSType)
            column.Alignment = taRightJustify;
        TGridCol col{.Field = column.DataField,
            .Caption = column.Title,
            .Width = std::max(column.Width, 10),
            .Visible = column.ColVisible};
        // A hidden column with field CARI_KOD is listed when its title is "Kod", but not when the
        // title is "CARI_KOD" too.
        col.Listed = column.ColVisible || column.Title != column.DataField;  // keys have no name that people know
        col.Kind = column.CustomColType == ctCheckBox ? gcCheck : column.CustomColType == ctButton ? gcButton : gcText;
        col.Editable = column.CustomColType == ctCheckBox;
        const TFieldType type = column.FieldDataType;
        // Without a kind the values would sort as texts, with "10" before "9".
        if (type == ftDate || type == ftDateTime)
            col.SortAs = saDate;
        else if (column.NDSType || type == ftSmallint || type == ftInteger || type == ftFloat || type == ftAutoInc
            || type == ftLargeint || type == ftFMTBcd)
            col.SortAs = saNumber;
        column.Col = &View().AddCol(std::move(col));
        SetNumberKind(*column.Col, column.NDSType);
    }
    View().EndUpdate();
    if (SaveLayoutEnable)
        LoadLayoutGrid();
}

int TStrGrid2::StrColIndexByVisibleColIndex(int col) const
{
    for (size_t i = 0; i < StrColumns.size(); i++)
        if (StrColumns[i].Col && View().IndexOf(StrColumns[i].Col) == col)
            return int(i);
    return -1;
}

int TStrGrid2::IndexOf(const QString& dataField) const
{
    for (size_t i = 0; i < StrColumns.size(); i++)
        if (StrColumns[i].DataField.compare(dataField, Qt::CaseInsensitive) == 0)
            return int(i);
    return -1;
}

int TStrGrid2::OrderIndexOf(const QString& dataField) const
{
    const int i = IndexOf(dataField);
    return i < 0 ? -1 : View().IndexOf(StrColumns[size_t(i)].Col);
}

TStrColumn2* TStrGrid2::ColumnAt(int col)
{
    const int i = StrColIndexByVisibleColIndex(col);
    return i < 0 ? nullptr : &StrColumns[size_t(i)];
}

QString TStrGrid2::GetCells(int col, int row) const
{
    return col < 0 || col >= ColCount() || row < 0 || row >= RowCount()
        ? QString()
        : View().Text(row, View().Cols(col));
}

QString TStrGrid2::GetFilteredCells(int col, int row) const { return GetCells(col, View().Record(row)); }

void TStrGrid2::SetCells(int col, int row, const QString& text)
{
    // Missing columns are added up to col, even when a negative row then writes nothing. In an
    // empty view, col 2 creates Col1, which is hidden as the marker, then Col2 and Col3.
    while (col >= ColCount())
        View().AddCol({.Field = {}, .Caption = QString("Col%1").arg(ColCount() + 1), .Visible = ColCount() > 0});
    if (row >= 0)
        View().SetValue(row, View().Cols(col), text);
}

void TStrGrid2::SetFilteredCells(int col, int row, const QString& text) { SetCells(col, View().Record(row), text); }

void TStrGrid2::ClearAllLines()
{
    Memory().Clear();
    ClearSelection();
    View().Refresh();
}

void TStrGrid2::SelectAndFocusCell(int row, int col)
{
    SetFocus();
    if (col >= 0 && col < ColCount())
        FocusCol(&View().Cols(col));
    FocusRow(row);
}

QStringList TStrGrid2::GetCheckedValueList(int checkCol, int valueCol) const
{
    QStringList values;
    for (int rec = 0; rec < RowCount(); rec++)
        if (View().Value(rec, View().Cols(checkCol)).toBool())
            values += View().Text(rec, View().Cols(valueCol));
    return values;
}

void TStrGrid2::WndProc(TMessage& message)
{
    TKorvanCxGrid::WndProc(message);
    if (message.Msg != ToGrid::ColumnRights)
        return;
    const auto& rights = *reinterpret_cast<const TColumnRights*>(message.LParam);
    // Set even when the column has no definition, as with the marker, where nothing else changes.
    message.Result = 1;
    if (TStrColumn2* column = ColumnAt(rights.column)) {
        column->ColVisible = column->Col->Visible = rights.visible;
        column->Col->Listed = rights.visible;
        column->ColEnabled = rights.enabled;
        View().Refresh();
    }
}
