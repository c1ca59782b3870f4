#include "module/ui/grids/korvan_grid.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/base/turkish.h"
#include "platform/database/errors.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/questions.h"

TKorvanGrid::TKorvanGrid(TComponent* owner, const char* name) : TStrGrid(owner, name)
{
    SetColWidths(0, 22);
    SQL.OnChange = [this] { SetActive(false); };
    OnKorEditExit = Method(this, &TKorvanGrid::TitleSearch);
    query.InSteps = true;
}

TKorvanGrid::~TKorvanGrid() { SetSourceQuery(nullptr); }

// Once, after the columns of the form.
void TKorvanGrid::AddOwnColumns()
{
    const TBasisClass* session = CurrentSession();
    if (std::exchange(askedForOwn, true) || !CustomColumnsEnabled || !StrColumnCount() || !session
        || session->Login().database.empty())
        return;
    ownColumns.emplace(*this);
    ownColumns->FillGridExtColumns();
    for (const TGridColumnExt& own : ownColumns->GridColumnExtList) {
        TStrColumn& column = AddColumn(own.Caption, own.ColWidth);
        column.DataField = own.DataFieldName();
        column.NDSType = own.NdsType;
    }
    RefreshColumnsNDSValues();
}

void TKorvanGrid::DropOwnColumns()
{
    for (int i = 0; i < StrColumnCount(); i++)
        if (StrColumns(i).DataField.startsWith("NCF_"))
            StrColumns(i).SetColVisible(false);
    ownColumns.reset();
}

// --- rows

void TKorvanGrid::SetActive(bool on)
{
    if (on == active)
        return;
    if (on) {
        if (SQL.Count())
            Open();
        return;
    }
    active = false;
    marked = 0;
    query.Close();
    written.clear();
    ClearAllLines();
}

void TKorvanGrid::Open()
{
    AddOwnColumns();
    QStringList shown = KeyFieldsOf(source);
    for (int i = 0; i < StrColumnCount(); i++)
        if (!StrColumns(i).DataField.startsWith("NCF_"))
            shown += StrColumns(i).DataField;
    if (source) {  // what it needs to read in pages
        query.TableName = source->TableName;
        query.MasterFields = source->MasterFields;
    }
    query.Close();
    const QString sql =
        RemoveWildCharFromQuery && !OnWriteData && StrColumnCount() ? WithFields(SQL.Text(), shown) : SQL.Text();
    OpenWithOwnColumns(
        query, *this, SQL.Text(), ownColumns && !ownColumns->GridColumnExtList.empty(),
        [&] { return ownColumns ? ownColumns->UpdateSQLText(sql) : sql; }, [&] { DropOwnColumns(); });
    active = true;
    fields.clear();
    for (int i = 0; i < StrColumnCount(); i++)
        fields.push_back(FieldIndex(query, StrColumns(i).DataField));
    if (ShowLastRecord)
        query.Last();
    ShowRows(ShowLastRecord ? query.RowCount() - 1 : 0);
    Follow();
    OnAfterScroll(this);
    if (query.HoldsReading())
        PostMessage(Handle(), ToGrid::ReadOn);
}

void TKorvanGrid::Refresh()
{
    if (!active)
        return SetActive(true);
    const int row = Row() - FixedRows();
    Open();
    if (!marked) {
        ReadUpTo(row + FixedRows());
        MoveTo(Col(), std::min(row + FixedRows(), RowCount() - 1));
    }
}

void TKorvanGrid::ShowRows(int current)
{
    marked = 0;
    written.assign(size_t(query.RowCount()), false);
    ClearAllLines();
    SetDataRowCount(std::max(query.RowCount(), 1));
    MoveTo(Col(), std::max(current, 0) + FixedRows());
    Fill();
}

// Rows below the window are read before the user gets there.
void TKorvanGrid::ReadUpTo(int row)
{
    const size_t known = written.size();
    try {
        while (active && query.RowCount() < row && query.ReadOn())
            ;
    } catch (const EKorDataBaseError&) {
        if (!ownColumns || ownColumns->GridColumnExtList.empty()) {
            SetActive(false);  // a part of the rows must not pass for all of them
            throw;
        }
        DropOwnColumns();  // one of them fails in a later row
        return Open();
    }
    written.resize(size_t(query.RowCount()), false);
    if (written.size() != known)
        SetDataRowCount(std::max(query.RowCount(), 1));
}

void TKorvanGrid::ReadOn()
{
    if (!query.HoldsReading())
        return;
    ReadUpTo(query.RowCount() + 1);
    if (query.HoldsReading())
        PostMessage(Handle(), ToGrid::ReadOn);
}

// In the middle of a table the rows above come when the user nears them.
void TKorvanGrid::ReadBefore()
{
    const int before = query.RowCount(), current = Row() - FixedRows(), top = TopRow();
    if (!query.ReadOn(true))
        return;
    const int added = query.RowCount() - before;
    ShowRows(current + added);
    SetTopRow(top + added);
    marked = SourceRow();
    if (marked)
        SetCells(0, marked, "»");
}

void TKorvanGrid::Fill()
{
    if (!active || filling)
        return;
    for (int row = TopRow(); row <= TopRow() + VisibleRowCount() && row < RowCount(); row++)
        WriteRow(row);
}

QString TKorvanGrid::Cells(int col, int row) const
{
    const size_t place = size_t(row - FixedRows());
    if (active && !filling && place < written.size() && !written[place])
        const_cast<TKorvanGrid*>(this)->WriteRow(row);
    return TStrGrid::Cells(col, row);
}

void TKorvanGrid::WriteRow(int row)
{
    const size_t place = size_t(row - FixedRows());
    if (place >= written.size() || written[place])
        return;
    written[place] = filling = true;
    const std::unique_ptr<bool, void (*)(bool*)> done(&filling, [](bool* flag) { *flag = false; });
    for (int i = 0; i < StrColumnCount(); i++) {
        if (fields[size_t(i)] < 0)
            continue;
        const TStrColumn& column = StrColumns(i);
        const QVariant value = query.RowValue(int(place), fields[size_t(i)]);
        QString text = value.toString();
        if (value.typeId() == QMetaType::Double || (column.NDSType && value.isValid()))
            text = FormatNDSValue(value.toDouble(), column.NDSType ? column.Decimals : -1, column.NDSOndalikTipi);
        else if (value.typeId() == QMetaType::QDateTime || value.typeId() == QMetaType::QDate)
            text = ValueTexts.Date(value.toDateTime());
        else if (ValueTexts.Text)
            text = ValueTexts.Text(text);
        SetCells(i + FixedCols(), row, text);
    }
    OnWriteData(row);
}

void TKorvanGrid::TopLeftChanged()
{
    if (active && !filling) {
        ReadUpTo(TopRow() + 2 * VisibleRowCount());
        Fill();
        if (TopRow() == FixedRows())
            ReadBefore();
    }
    TStrGrid::TopLeftChanged();
    OnAfterScroll(this);
}

void TKorvanGrid::Resized()
{
    TStrGrid::Resized();
    ReadUpTo(TopRow() + 2 * VisibleRowCount());
    Fill();
}

bool TKorvanGrid::SelectCell(int col, int row)
{
    ReadUpTo(row + VisibleRowCount());
    return TStrGrid::SelectCell(col, row);
}

// The first and the last row of the table, not of what was read so far.
bool TKorvanGrid::KeyAction(uint16_t key, unsigned shift)
{
    if (!active || shift != ssCtrl || (key != VK_HOME && key != VK_END))
        return TStrGrid::KeyAction(key, shift);
    key == VK_HOME ? query.First() : query.Last();
    ShowRows(key == VK_HOME ? 0 : query.RowCount() - 1);
    marked = SourceRow();
    if (marked)
        SetCells(0, marked, "»");
    return true;
}

void TKorvanGrid::WndProc(TMessage& message)
{
    if (message.Msg == ToGrid::ReadOn)
        return Event([this] { ReadOn(); });
    TStrGrid::WndProc(message);
}

void TKorvanGrid::BeforeExport()
{
    if (!active)
        return;
    query.First();
    ReadUpTo(std::numeric_limits<int>::max());
    ShowRows(0);
    Follow();
}

// --- the user's own columns

void TKorvanGrid::PopupPrepared(TPopupMenu& menu)
{
    const QString caption = GetModuleMessageText(-7132);
    if (!CustomColumnsEnabled || !SQL.Count() || menu.Find(caption))
        return;
    menu.Add("-");
    menu.Add(caption, Method(this, &TKorvanGrid::OwnColumnsClick))->Enabled = TGridColumnExtManager::MayDefine();
}

void TKorvanGrid::OwnColumnsClick(TComponent*) { TGridColumnExtManager::ShowWizard(SQL.Text(), *this); }

// --- the form's query

void TKorvanGrid::SetSourceQuery(TXQuery* newSource)
{
    if (source) {
        source->OnRetrieveData = {};
        source->OnDataChanged = {};
    }
    source = newSource;
    if (!source)
        return;
    source->OnRetrieveData = Method(this, &TKorvanGrid::SourceMoved);
    source->OnDataChanged = Method(this, &TKorvanGrid::SourceChanged);
}

bool TKorvanGrid::SelectIntoSource()
{
    const QStringList key = active ? KeyOfRow(query, Row() - FixedRows(), KeyFieldsOf(source)) : QStringList();
    if (key.isEmpty())
        return false;
    selecting = true;
    const std::unique_ptr<bool, void (*)(bool*)> done(&selecting, [](bool* flag) { *flag = false; });
    const bool found = source->FindKey(key);
    Follow();
    return found;
}

void TKorvanGrid::DblClick()
{
    SelectIntoSource();
    TStrGrid::DblClick();
}

int TKorvanGrid::SourceRow()
{
    const QStringList names = KeyFieldsOf(source);
    const QStringList key =
        active && !names.isEmpty() && source->Active() ? KeyOfRow(*source, source->RowIndex(), names) : QStringList();
    return key.isEmpty() ? 0 : FindRowByKey(query, names, key, marked - FixedRows()) + FixedRows();
}

// Marks the form's record. Where its row lies outside of what was read, the window goes there.
void TKorvanGrid::Follow()
{
    int row = SourceRow();
    if (row < FixedRows() && active && source && source->Active() && source->RowIndex() >= 0 && !selecting)
        if (const QStringList key = KeyOfRow(*source, source->RowIndex(), KeyFieldsOf(source));
            !key.isEmpty() && query.FindKey(key)) {
            ShowRows(query.RowIndex());
            ReadUpTo(VisibleRowCount());
            ReadBefore();
            row = SourceRow();
        }
    if (marked && marked < RowCount())
        SetCells(0, marked, QString());
    marked = std::max(row, 0);
    if (marked)
        SetCells(0, marked, "»");
}

void TKorvanGrid::SourceMoved(TFetchOperation, bool)
{
    if (selecting)
        return;
    if (IntegratedWithQuery && source->Active() != active)
        SetActive(source->Active());
    Follow();
    if (marked)
        MoveTo(Col(), marked);
}

void TKorvanGrid::SourceChanged(const QString&, const QString&, int)
{
    if (active)
        Refresh();
}

// --- search in a column

void TKorvanGrid::UserClick(int col, int row)
{
    if (row >= FixedRows() || col < FixedCols() || !active)
        return TStrGrid::UserClick(col, row);
    const TStrColumn* column = ColumnAt(col);
    if (column && fields[size_t(col - FixedCols())] >= 0)
        ShowKorEdit(CellRect(col, 0).x + 1);
}

// The first row that holds the text; of numbers and dates the first that is not below it.
void TKorvanGrid::TitleSearch(TComponent*)
{
    const QString text = KorEdit->Text().trimmed();
    const int col = int(KorEdit->Tag), field = fields.at(size_t(col - FixedCols()));
    KorEdit->SetVisible(false);
    if (text.isEmpty() || !active)
        return;
    const TGridColKind kind = GridKindOf(query.Fields(field));
    const auto number = kind == gcFloat || kind == gcInteger ? ValueTexts.ParseNumber(text) : std::nullopt;
    const auto date = kind == gcDate ? ValueTexts.ParseDate(text) : std::nullopt;
    if (kind != gcText && !number && !date)
        return;
    const QString part = SearchText(text);
    const auto fits = [&](int row) {
        const QVariant value = query.RowValue(row, field);
        return number ? value.isValid() && value.toDouble() >= *number
            : date    ? value.isValid() && value.toDateTime() >= *date
                      : SearchText(value.toString()).contains(part);
    };
    const QStringList names = KeyFieldsOf(source), current = KeyOfRow(query, Row() - FixedRows(), names);
    int row = Row() - FixedRows(), found = 0;
    query.First();  // the whole table is searched, wherever the list stands
    while ((found < query.RowCount() || query.ReadOn()) && !fits(found))
        found++;
    const bool any = found < query.RowCount();
    if (any)
        row = found;
    else if (!current.isEmpty())
        row = FindRowByKey(query, names, current, row);
    ShowRows(row);
    MoveTo(col, Row());
    if (any && (!source || SelectIntoSource()))
        return;
    Follow();
    ShowMessageDialog(GetModuleMessageText(-1429), mkNotice);
}
