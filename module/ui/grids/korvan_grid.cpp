#include "module/ui/grids/korvan_grid.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/turkish.h"
#include "platform/ui/grid_rows.h"
#include "platform/ui/questions.h"

TKorvanGrid::TKorvanGrid(TComponent* owner, const char* name) : TStrGrid(owner, name)
{
    SetColWidths(0, 22);
    SQL.OnChange = [this] { SetActive(false); };
    OnKorEditExit = Method(this, &TKorvanGrid::TitleSearch);
}

TKorvanGrid::~TKorvanGrid() { SetSourceQuery(nullptr); }

// --- rows

void TKorvanGrid::SetActive(bool on)
{
    if (on == active)
        return;
    if (!on) {
        active = false;
        marked = 0;
        query.Close();
        return ClearAllLines();
    }
    if (!SQL.Count())
        return;
    query.SQL.SetText(SQL.Text());
    if (source) {                                       // what it needs to read in pages
        query.TableName = source->TableName;
        query.MasterFields = source->MasterFields;
    }
    query.Open();
    active = true;
    whole = false;
    filled = 0;
    fields.clear();
    for (int i = 0; i < StrColumnCount(); i++) {
        const QString name = StrColumns(i).DataField.section('.', -1);
        int field = name.isEmpty() ? -1 : query.FieldCount() - 1;
        while (field >= 0 && query.Fields(field).FieldName().compare(name, Qt::CaseInsensitive) != 0)
            field--;
        fields.push_back(field);
    }
    ClearAllLines();
    ReadUpTo(ShowLastRecord ? std::numeric_limits<int>::max() : VisibleRowCount() + 1);
    MoveTo(Col(), ShowLastRecord ? RowCount() - 1 : FixedRows());
    MarkSourceRow();
    OnAfterScroll(this);
}

void TKorvanGrid::Refresh()
{
    const int row = Row();
    SetActive(false);
    SetActive(true);
    ReadUpTo(row);
    MoveTo(Col(), std::min(row, RowCount() - 1));
}

// Rows below the window are read before the user gets there.
void TKorvanGrid::ReadUpTo(int row)
{
    if (!active || whole)
        return;
    while (query.RowCount() < row && (whole = !query.ReadOn()) == false)
        ;
    SetDataRowCount(std::max(query.RowCount(), 1));
    while (filled < query.RowCount())
        WriteRow(filled++ + FixedRows());
}

void TKorvanGrid::WriteRow(int row)
{
    for (int i = 0; i < StrColumnCount(); i++) {
        if (fields[size_t(i)] < 0)
            continue;
        const TStrColumn& column = StrColumns(i);
        const QVariant value = query.RowValue(row - FixedRows(), fields[size_t(i)]);
        QString text = value.toString();
        if (value.typeId() == QMetaType::Double || (column.NDSType && value.isValid()))
            text = FormatNDSValue(value.toDouble(), column.NDSType ? column.Decimals : -1, column.NDSOndalikTipi);
        else if (value.typeId() == QMetaType::QDateTime || value.typeId() == QMetaType::QDate)
            text = ValueTexts.Date(value.toDateTime());
        SetCells(i + FixedCols(), row, text);
    }
    OnWriteData(row);
}

void TKorvanGrid::TopLeftChanged()
{
    ReadUpTo(TopRow() + 2 * VisibleRowCount());
    TStrGrid::TopLeftChanged();
    OnAfterScroll(this);
}

bool TKorvanGrid::SelectCell(int col, int row)
{
    ReadUpTo(row + VisibleRowCount());
    return TStrGrid::SelectCell(col, row);
}

// --- the form's query

void TKorvanGrid::SetSourceQuery(TXQuery* newSource)
{
    if (source)
        source->OnRetrieveData = {};
    source = newSource;
    if (source)
        source->OnRetrieveData = Method(this, &TKorvanGrid::SourceMoved);
}

QStringList TKorvanGrid::KeyFields() const
{
    QStringList keys;
    for (int i = 0; source && i < source->MasterFields.Count(); i++)
        if (const QString name = source->MasterFields[i]; !name.startsWith('*'))
            keys += name.section(' ', 0, 0).section('.', -1);
    return keys;
}

static QStringList KeyOf(TDataSet& set, int row, const QStringList& names)
{
    QStringList key;
    for (const QString& name : names)
        for (int i = 0; i < set.FieldCount(); i++)
            if (set.Fields(i).FieldName().compare(name, Qt::CaseInsensitive) == 0) {
                const QString text = set.RowText(row, i);
                key += text.isEmpty() ? "#Null#" : text;
                break;
            }
    return key;
}

bool TKorvanGrid::SelectIntoSource()
{
    const QStringList names = KeyFields(), key = active && query.RowCount() ? KeyOf(query, Row() - FixedRows(), names) : QStringList();
    if (names.isEmpty() || key.size() != names.size())
        return false;
    selecting = true;
    const std::unique_ptr<bool, void (*)(bool*)> done(&selecting, [](bool* flag) { *flag = false; });
    const bool found = source->FindKey(key);
    MarkSourceRow();
    return found;
}

void TKorvanGrid::DblClick()
{
    SelectIntoSource();
    TStrGrid::DblClick();
}

void TKorvanGrid::MarkSourceRow()
{
    if (marked && marked < RowCount())
        SetCells(0, marked, QString());
    marked = 0;
    const QStringList names = KeyFields();
    if (!active || names.isEmpty() || !source->Active() || source->RowIndex() < 0)
        return;
    const QStringList key = KeyOf(*source, source->RowIndex(), names);
    for (int i = 0; i < query.RowCount(); i++)
        if (KeyOf(query, i, names) == key) {
            marked = i + FixedRows();
            return SetCells(0, marked, "»");
        }
}

void TKorvanGrid::SourceMoved(TFetchOperation, bool)
{
    if (selecting)
        return;
    if (IntegratedWithQuery && source->Active() != active)
        SetActive(source->Active());
    MarkSourceRow();
    if (marked)
        MoveTo(Col(), marked);
}

// --- search in a column

void TKorvanGrid::UserClick(int col, int row)
{
    if (row >= FixedRows() || col < FixedCols() || !active)
        return TStrGrid::UserClick(col, row);
    const TBounds title = CellRect(col, 0);
    ShowKorEdit(title.x + 1);
}

void TKorvanGrid::TitleSearch(TComponent*)
{
    const QString text = SearchText(KorEdit->Text().trimmed());
    const int col = int(KorEdit->Tag);
    KorEdit->SetVisible(false);
    if (text.isEmpty())
        return;
    ReadUpTo(std::numeric_limits<int>::max());
    for (int row = FixedRows(); row < RowCount(); row++)
        if (SearchText(Cells(col, row)).contains(text)) {
            MoveTo(col, row);
            SelectIntoSource();
            return;
        }
    ShowMessageDialog(GetModuleMessageText(-1429), mkNotice);
}
