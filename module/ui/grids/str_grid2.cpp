#include "module/ui/grids/str_grid2.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"

void TStrGrid2::InitGrid2()
{
    View().BeginUpdate();
    Memory().Clear();
    View().ClearCols();
    View().AddCol({.Width = 2, .Visible = false, .CanSort = false, .CanMove = false, .Listed = false});
    for (TStrColumn2& column : StrColumns) {
        column.Title = ResolveCaptionCodes(column.Title, true);
        TGridCol col{.Field = column.DataField, .Caption = column.Title, .Width = std::max(column.Width, 10), .Visible = column.ColVisible};
        col.Kind = column.CustomColType == ctCheckBox ? gcCheck : column.CustomColType == ctButton ? gcButton : gcText;
        col.Editable = column.CustomColType == ctCheckBox;
        const TFieldType type = column.FieldDataType;
        if (type == ftDate || type == ftDateTime)
            col.SortAs = saDate;
        else if (column.NDSType || type == ftSmallint || type == ftInteger || type == ftFloat || type == ftAutoInc || type == ftLargeint || type == ftFMTBcd)
            col.SortAs = saNumber;
        column.Col = &View().AddCol(std::move(col));
        SetNumberKind(*column.Col, column.NDSType);
    }
    View().EndUpdate();
    if (SaveLayoutEnable)
        LoadLayoutGrid();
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
    for (TStrColumn2& column : StrColumns)
        if (column.Col && View().IndexOf(column.Col) == col)
            return &column;
    return nullptr;
}

QString TStrGrid2::GetCells(int col, int row) const
{
    return col < 0 || col >= ColCount() || row < 0 || row >= RowCount() ? QString() : View().Text(row, View().Cols(col));
}

QString TStrGrid2::GetFilteredCells(int col, int row) const { return GetCells(col, View().Record(row)); }

void TStrGrid2::SetCells(int col, int row, const QString& text)
{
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
    message.Result = 1;
    if (TStrColumn2* column = ColumnAt(rights.column)) {
        column->ColVisible = column->Col->Visible = rights.visible;
        column->Col->Listed = rights.visible;
        column->ColEnabled = rights.enabled;
        View().Refresh();
    }
}

// --- over a statement

TKorvanGrid2::~TKorvanGrid2() { SetSourceQuery(nullptr); }

void TKorvanGrid2::Loaded()
{
    TStrGrid2::Loaded();
    if (StrColumns.size() && !ColCount())
        InitGrid2();
}

void TKorvanGrid2::SetActive(bool on)
{
    if (on == active)
        return;
    active = on && SQL.Count();
    if (!active)
        return query.Close();
    auto* form = dynamic_cast<TBasisKorForm*>(Form());
    if (AsyncBinding && form && !form->KorFormIsReady())
        form->OnKorFormIsReady = Method(this, &TKorvanGrid2::Fetch);
    else
        Fetch(this);
}

void TKorvanGrid2::Refresh()
{
    SetActive(false);
    SetActive(true);
}

void TKorvanGrid2::Fetch(TComponent*)
{
    if (!active || !DataLoadEnable)
        return;
    query.SQL.SetText(SQL.Text());
    query.Open();
    const int focused = FocusedRecord();
    if (ColCount())
        for (TStrColumn2& column : StrColumns)
            if (const TField* field = column.Col && !column.DataField.isEmpty() ? query.FindField(column.DataField.section('.', -1)) : nullptr) {
                column.FieldDataType = field->DataType();
                column.Col->Field = field->FieldName();
            }
    const bool layout = std::exchange(SaveLayoutEnable, SaveLayoutEnable && !ColCount());
    BindToQuery(query);
    SaveLayoutEnable = layout;
    for (int rec = 0; OnWriteData && rec < RowCount(); rec++)
        OnWriteData(rec);
    FocusGridRow(AfterPostFocusLastRecord ? RowCount() - 1 : std::max(focused, 0));
    OnAfterScroll(this);
}

void TKorvanGrid2::SetSourceQuery(TXQuery* newSource)
{
    if (source) {
        source->OnActivated = {};
        source->OnDataChanged = {};
        source->OnNavigateData2 = {};
    }
    source = newSource;
    if (!source)
        return;
    source->OnActivated = Method(this, &TKorvanGrid2::SourceActivated);
    source->OnDataChanged = Method(this, &TKorvanGrid2::SourceChanged);
    source->OnNavigateData2 = Method(this, &TKorvanGrid2::SourceMoved);
}

QStringList TKorvanGrid2::KeyFields() const
{
    QStringList keys;
    for (int i = 0; source && i < source->MasterFields.Count(); i++)
        if (const QString name = source->MasterFields[i]; !name.startsWith('*'))
            keys += name.section(' ', 0, 0).section('.', -1);
    return keys;
}

int TKorvanGrid2::FindRecord(const QStringList& keys) const
{
    const QStringList fields = KeyFields();
    for (int rec = 0; !fields.isEmpty() && keys.size() >= fields.size() && rec < RowCount(); rec++) {
        int same = 0;
        while (same < fields.size()) {
            const TGridCol* col = View().FindCol(fields[same]);
            if (!col || View().Text(rec, *col).trimmed() != keys[same].trimmed())
                break;
            same++;
        }
        if (same == fields.size())
            return rec;
    }
    return -1;
}

bool TKorvanGrid2::SelectIntoSource()
{
    const int rec = FocusedRecord();
    QStringList keys;
    for (const QString& name : KeyFields())
        if (const TGridCol* col = View().FindCol(name)) {
            const QString text = View().Text(rec, *col);
            keys += text.isEmpty() ? "#Null#" : text;
        }
    if (rec < 0 || keys.isEmpty())
        return false;
    selecting = true;
    const std::unique_ptr<bool, void (*)(bool*)> done(&selecting, [](bool* flag) { *flag = false; });
    const bool found = source->FindKey(keys);
    AfterNavigate(this);
    return found;
}

void TKorvanGrid2::DblClick()
{
    TStrGrid2::DblClick();
    SelectIntoSource();
}

void TKorvanGrid2::SourceActivated()
{
    SetActive(false);
    SetActive(true);
}

void TKorvanGrid2::SourceChanged(const QString& keys, const QString& values, int kind)
{
    if (!active || selecting)
        return;
    const int rec = FindRecord(keys.split('\n'));
    if (kind == qtInsert || (kind == qtDelete && rec < 0))
        Refresh();
    else if (kind == qtDelete && rec >= 0)
        View().Delete(rec);
    else if (rec >= 0) {
        for (const QString& line : values.split('\n', Qt::SkipEmptyParts))
            if (const TGridCol* col = View().FindCol(line.section(':', 0, 0)))
                View().SetValue(rec, *col, col->Numeric() ? QVariant(ValueTexts.ParseNumber(line.section(':', 1)).value_or(0)) : QVariant(line.section(':', 1)));
        if (kind == qtSelect)
            FocusGridRow(rec);
    }
}

// The navigator moves through the rows as they are sorted and filtered here.
void TKorvanGrid2::SourceMoved(TFetchOperation where)
{
    if (!active || selecting || where == foCurrent || where == foColDesc)
        return;
    const int row = FocusedRow(), last = View().RowCount() - 1;
    const int to = where == foNext ? row + 1 : where == foPrior ? row - 1 : where == foFirst ? 0 : last;
    if (FocusRow(std::clamp(to, 0, std::max(last, 0))))
        SelectIntoSource();
}
