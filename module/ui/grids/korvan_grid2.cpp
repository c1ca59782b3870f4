#include "module/ui/grids/korvan_grid2.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/turkish.h"
#include "platform/database/errors.h"
#include "platform/system/error_log.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/questions.h"
#include <QJsonDocument>
#include <QJsonObject>

TKorvanGrid2::TKorvanGrid2(TComponent* owner, const char* name) : TStrGrid2(owner, name) { query.InSteps = true; }
TKorvanGrid2::~TKorvanGrid2() { SetSourceQuery(nullptr); }

void TKorvanGrid2::Loaded()
{
    TStrGrid2::Loaded();
    if (!StrColumns.empty() && !ColCount())  // a form that adds them later gets its titles with the rows
        InitGrid2();
    if (SaveLayoutEnable)
        DataLoadEnable = QJsonDocument::fromJson(TUserValues::Read(InfoKey(), InfoKey()).toUtf8())
                             .object()["DataLoadEnable"]
                             .toBool(DataLoadEnable);
}

// --- the user's own columns

void TKorvanGrid2::AddOwnColumns()
{
    std::erase_if(StrColumns, [](const TStrColumn2& column) { return column.Extended; });
    std::ranges::copy_if(StrColumns, std::back_inserter(detailColumns), &TStrColumn2::Level);
    std::erase_if(StrColumns, [](const TStrColumn2& column) { return column.Level; });
    const TBasisClass* session = CurrentSession();
    if (!CustomColumnsEnabled || !session || session->Login().database.empty())
        return;
    ownColumns.emplace(*this);
    ownColumns->FillGridExtColumns();
    for (const TGridColumnExt& own : ownColumns->GridColumnExtList)
        StrColumns.push_back({.Title = own.Caption,
            .DataField = own.DataFieldName(),
            .Width = own.ColWidth,
            .NDSType = own.NdsType,
            .Extended = true});
}

// One of them does not run: the list shows its own columns, and no layout is saved without the others.
void TKorvanGrid2::DropOwnColumns()
{
    if (ownColumns)
        ownColumns->GridColumnExtList.clear();
    for (TStrColumn2& column : StrColumns)
        if (column.Extended && column.Col) {
            column.Col->Visible = column.Col->Listed = false;
            column.Col->Filter.clear();
            column.Col->OneOf.clear();
            column.Col->SortPlace = column.Col->GroupPlace = -1;
            SaveLayoutEnable = false;
        }
}

void TKorvanGrid2::OwnColumnsClick(TComponent*) { TGridColumnExtManager::ShowWizard(SQL.Text(), *this); }

QString TKorvanGrid2::Statement() const
{
    QString sql = SQL.Text();
    if (RemoveWildCharFromQuery && !OnWriteData && !StrColumns.empty()) {
        QStringList fields = KeyFieldsOf(source) + MD_MasterKeyFieldNames.split(';', Qt::SkipEmptyParts);
        for (const TStrColumn2& column : StrColumns)
            if (!column.Extended)
                fields += column.DataField;
        sql = WithFields(sql, fields);
    }
    return ownColumns ? ownColumns->UpdateSQLText(sql) : sql;
}

// --- reading

void TKorvanGrid2::SetActive(bool on)
{
    if (on == active)
        return;
    active = on && SQL.Count();
    if (!active)
        return;
    auto* form = dynamic_cast<TBasisKorForm*>(Form());
    if (!AsyncBinding || !form || form->KorFormIsReady())
        return Fetch(this);
    form->CallWhenReady(Method(this, &TKorvanGrid2::Fetch));
}

void TKorvanGrid2::FitOnce()
{
    if (View().Rows().Count() && !std::exchange(fitted, true) && !LoadLayoutGrid())
        BestFit();
}

void TKorvanGrid2::Refresh()
{
    active = false;
    SetActive(true);
}

void TKorvanGrid2::Fetch(TComponent*)
{
    if (!active || !DataLoadEnable)
        return;
    if (!StrColumns.empty() && !ColCount())
        InitGrid2();
    const int focused = FocusedRecord();
    query.Close();
    OpenWithOwnColumns(
        query, *this, SQL.Text(), ownColumns && !ownColumns->GridColumnExtList.empty(), [&] { return Statement(); },
        [&] { DropOwnColumns(); });
    View().BeginUpdate();
    const bool first = !ColCount();
    AddFieldColumns(View(), query);
    for (TStrColumn2& column : StrColumns)
        if (const int field = column.Col ? FieldIndex(query, column.DataField) : -1; field >= 0)
            column.FieldDataType = query.Fields(field).DataType();
    rows.Bind(View());
    View().SetRows(&rows);
    seen.clear();
    ClearSelection();
    View().EndUpdate();
    if (first && SaveLayoutEnable)
        LoadLayoutGrid();
    if (focused >= query.RowCount() || AfterPostFocusLastRecord)
        View().ReadAll();
    const int row = AfterPostFocusLastRecord ? View().RowCount() - 1 : View().RowOf(focused);
    FocusRow(std::max(row, 0));
    if (!MD_DetailSQL.isEmpty()) {
        MakeDetailGrid();
        RowChosen();
    }
    OnAfterScroll(this);
    if (query.HoldsReading())
        PostMessage(Handle(), ToGrid::ReadOn);
}

// The first rows are on the screen; the others come between the user's keys and clicks.
void TKorvanGrid2::ReadOn()
{
    if (!query.HoldsReading())
        return;
    try {
        query.ReadOn();
    } catch (const EKorDataBaseError& error) {
        View().Refresh();
        if (!ownColumns || ownColumns->GridColumnExtList.empty())
            throw;
        // one of them fails in a later row
        LogError("List " + TGridColumnExtManager::CreateGridUniqName(*this), QString::fromUtf8(error.what()));
        DropOwnColumns();
        return Fetch(this);
    }
    View().Refresh();
    if (query.HoldsReading())
        PostMessage(Handle(), ToGrid::ReadOn);
}

void TKorvanGrid2::WndProc(TMessage& message)
{
    if (message.Msg == ToGrid::ReadOn)
        return Event([this] { ReadOn(); });
    TStrGrid2::WndProc(message);
}

bool TKorvanGrid2::QuickSearch(const TGridCol& col, const QString& typed)
{
    const QString text = typed.trimmed();
    const auto number = col.Kind == gcFloat || col.Kind == gcInteger ? ValueTexts.ParseNumber(text) : std::nullopt;
    const auto date = col.Kind == gcDate ? ValueTexts.ParseDate(text) : std::nullopt;
    if (text.isEmpty() || (col.Kind != gcText && !number && !date))
        return false;
    View().ReadAll();
    const QString part = SearchText(text);
    for (int row = 0; row < View().RowCount(); row++) {
        const int rec = View().Record(row);
        const QVariant value = rec < 0 ? QVariant() : View().Value(rec, col);
        if (value.isValid()
            && (number     ? value.toDouble() >= *number
                    : date ? value.toDateTime() >= *date
                           : SearchText(value.toString()).contains(part))) {
            ClearSelection();
            FocusRow(row);
            if (source && !SelectIntoSource())  // deleted since the list was read
                ShowMessageDialog(Msg(255, 1429, "No such record."), mkError);
            return true;
        }
    }
    return false;
}

bool TKorvanGrid2::KeyAction(uint16_t key, unsigned shift)
{
    if (key != VK_F3 || shift)
        return TStrGrid2::KeyAction(key, shift);
    ShowKorEdit();
    return true;
}

void TKorvanGrid2::ShowKorEdit()
{
    const TGridCol* col = FocusedCol();
    if (!col)
        return;
    if (!searchEdit) {
        searchEdit = new TEdit(this, "KorEdit");
        searchEdit->SetParent(this);
        searchEdit->OnExit = Method(this, &TKorvanGrid2::SearchExit);
    }
    const TBounds title = TitleOf(*col);
    searchEdit->Tag = View().IndexOf(col);
    searchEdit->SetText({});
    searchEdit->SetBounds(title.x, title.y, title.w, title.h);
    searchEdit->SetVisible(true);
    searchEdit->SetFocus();
    Form()->CellKey = Method(this, &TKorvanGrid2::SearchKey);  // before the form takes Enter and Esc
}

void TKorvanGrid2::SearchKey(uint16_t& key, unsigned)
{
    if (key != VK_RETURN && key != VK_ESCAPE)
        return;
    if (std::exchange(key, 0) == VK_ESCAPE)
        searchEdit->SetText({});
    SetFocus();
}

void TKorvanGrid2::SearchExit(TComponent*)
{
    Form()->CellKey = {};
    searchEdit->SetVisible(false);
    if (searchEdit->Tag < ColCount())
        QuickSearch(View().Cols(int(searchEdit->Tag)), searchEdit->Text());
}

// --- detail rows

void TKorvanGrid2::MakeDetailGrid()
{
    if (details)
        return;
    details = new TKorvanGrid2(this, "Details");
    details->AsyncBinding = details->CustomColumnsEnabled = details->SaveLayoutEnable = false;
    details->RemoveWildCharFromQuery = false;
    details->StrColumns = detailColumns;
    for (TStrColumn2& column : details->StrColumns)
        column.Level = 0;
    const int share = Height() / 3;
    details->SetParent(Parent());
    details->SetBounds(Left(), Top() + Height() - share, Width(), share);
    if (Align() == alClient)
        details->SetAlign(alBottom);
    else
        SetHeight(Height() - share);
}

void TKorvanGrid2::RowChosen()
{
    if (!details || MD_DetailSQL.isEmpty())
        return;
    const QStringList own = MD_MasterKeyFieldNames.split(';'), theirs = MD_DetailKeyFieldNames.split(';');
    const int rec = FocusedRecord();
    QStringList conditions;
    for (int i = 0; i < std::min(own.size(), theirs.size()); i++) {
        const int field = rec < 0 ? -1 : FieldIndex(query, own[i].trimmed());
        const QVariant value = field < 0 ? QVariant() : query.RowValue(rows.Row(rec), field);
        const bool isDate = value.typeId() == QMetaType::QDateTime;
        const QString text = isDate ? value.toDateTime().toString(Qt::ISODateWithMs) : value.toString();
        conditions += theirs[i].section('.', -1) + " = " + (value.isValid() ? QuotedSQLStr(text) : "NULL");
    }
    details->SQL.SetText("SELECT * FROM (" + MD_DetailSQL + ") DETAILS WHERE " + conditions.join(" AND "));
    details->Refresh();
}

// --- calculated cells

void TKorvanGrid2::WriteData(int rec)
{
    if (rec < 0 || seen.contains(rec))
        return;
    seen.insert(rec);
    OnWriteData(rec);
}

void TKorvanGrid2::RowsShown()
{
    if (!OnWriteData || !active || writing)
        return;
    writing = true;
    const std::unique_ptr<bool, void (*)(bool*)> done(&writing, [](bool* flag) { *flag = false; });
    const TScrollRange range = Vertical();
    for (int row = range.first; row <= range.first + range.page && row < range.count; row++)
        WriteData(View().Record(row));
}

void TKorvanGrid2::BeforeExport()
{
    for (int rec = 0; OnWriteData && rec < RowCount(); rec++)
        WriteData(rec);
}

// --- menu

void TKorvanGrid2::PopupPrepared(TPopupMenu& menu)
{
    const auto add = [&](int text, const TNotifyEvent& click) -> TMenuItem* {
        const QString caption = GetModuleMessageText(text);
        if (menu.Find(caption))
            return nullptr;
        menu.Add("-");
        return menu.Add(caption, click);
    };
    add(-20190, Method(this, &TKorvanGrid2::SearchClick));
    if (ShowDataLoadMenu)
        if (TMenuItem* item = add(-7251, Method(this, &TKorvanGrid2::DataLoadClick)))
            item->Checked = DataLoadEnable;
    if (CustomColumnsEnabled && SQL.Count())
        if (TMenuItem* item = add(-7132, Method(this, &TKorvanGrid2::OwnColumnsClick)))
            item->Enabled = TGridColumnExtManager::MayDefine();
}

void TKorvanGrid2::DataLoadClick(TComponent* item)
{
    DataLoadEnable = !DataLoadEnable;
    static_cast<TMenuItem*>(item)->Checked = DataLoadEnable;
    if (SaveLayoutEnable)
        TUserValues::Write(InfoKey(), InfoKey(),
            QJsonDocument(QJsonObject{{"DataLoadEnable", DataLoadEnable}}).toJson(QJsonDocument::Compact));
    if (DataLoadEnable)
        Fetch(this);
}

void TKorvanGrid2::LayoutDeleted() { TUserValues::Delete(InfoKey(), InfoKey()); }

// --- the form's query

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

int TKorvanGrid2::FindRecord(const QString& keys)
{
    View().ReadAll();
    const int row = FindRowByKey(query, KeyFieldsOf(source), keys.split('\n'));
    return rows.Record(row);
}

bool TKorvanGrid2::SelectIntoSource()
{
    const int rec = FocusedRecord();
    const QStringList keys = rec < 0 ? QStringList() : KeyOfRow(query, rows.Row(rec), KeyFieldsOf(source));
    if (keys.isEmpty())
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

void TKorvanGrid2::SourceActivated() { Refresh(); }

void TKorvanGrid2::SourceChanged(const QString& keys, const QString&, int kind)
{
    if (!active || selecting || !DataLoadEnable || (!IntegratedWithQuery && !source->FFound))
        return;
    const int rec = kind == qtInsert ? -1 : FindRecord(keys);
    if (kind == qtDelete) {
        if (rec >= 0)
            View().Delete(rec);
        return ClearSelection();
    }
    if (rec < 0) {  // new here, or its key was changed
        Refresh();
        if (kind == qtInsert && ShowLastRecord)
            FocusGridRow(FindRecord(keys));
        return;
    }
    View().BeginUpdate();
    for (int i = 0; i < ColCount(); i++) {
        TGridCol& col = View().Cols(i);
        if (const TField* field = source->FindField(col.Field.section('.', -1));
            field && FieldIndex(query, col.Field) >= 0)
            View().SetValue(rec, col, col.Kind == gcCheck ? QVariant(field->AsBoolean()) : field->Value());
    }
    seen.remove(rec);
    View().EndUpdate();
    if (kind == qtSelect)
        FocusGridRow(rec);
    OnAfterScroll(this);
}

// The navigator moves through the rows as they are sorted and filtered here.
void TKorvanGrid2::SourceMoved(TFetchOperation where)
{
    if (!active || selecting || where == foCurrent || where == foColDesc)
        return;
    if (where == foLast)
        View().ReadAll();
    const int row = FocusedRow(), last = View().RowCount() - 1;
    const int to = where == foNext ? row + 1 : where == foPrior ? row - 1 : where == foFirst ? 0 : last;
    if (FocusRow(to < 0 || to > last ? std::max(last, 0) : to))  // before the first one comes the last one
        SelectIntoSource();
}
