/*
 * Shows the rows that a definition describes in a grid, beside a pane with search fields for its
 * columns. A search or a new sort order leads to RefreshGridData, which remembers what was typed
 * and has Read build the statement and fill the grid; scrolling towards the end leads to ReadUpTo,
 * which repeats the same search with a higher limit. A chosen row goes back through OnChosen where
 * the frame returns rows, and otherwise to an action through OnAction. Definitions, search fields
 * and grid columns share one index, and a grid column number is that index plus the fixed columns.
 * The sorts also share the flag keepOtherSorts, which must be set before a sort is changed if the
 * others are to stay.
 */
#include "module/ui/pickers/item_frame.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/dialect.h"
#include "module/data/dataset/user_texts.h"
#include "module/ui/grids/grid_menu.h"
#include "platform/database/roles.h"
#include "platform/ui/grid/grid_export.h"
#include "platform/ui/grid/grid_rows.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/people_calendar.h"

// AllRows is a count without a limit: Read never expects further rows after it.
static constexpr int FirstRows = 250, AllRows = 0;
static constexpr auto FixedChar = TFieldType(23);  // definitions may say so: codes of one length, which are centred

// Without a session this is false, and the list is read as soon as it is first shown.
static bool ReadsOnlyOnEnter()
{
    const TBasisClass* session = CurrentSession();
    return session && session->State().LookUpType == 1;
}

TfrmRehItem::TfrmRehItem(TComponent* owner, const char* name, std::shared_ptr<TRehberType> Rehber, bool forRow)
    : TFrame(owner, name), rehber(std::move(Rehber)), returnsRow(forRow)
{
    pnlSol->SetWidth(252);
    pnlKenar->SetWidth(12);
    pnlAra->SetHeight(58);
    AraEdit_L->SetHeight(26);
    AraEdit_L->SetLayout(tlCenter);
    AraEdit_L->SetCaption(GetModuleMessageText(-9110));  // the form may have its texts already
    sbSol->Rare().OnResize = Method(this, &TfrmRehItem::sbSolResize);
    AraEdit_L->FocusControl = AraEdit.get();
    AraEdit->SetHeight(24);
    AraEdit->OnSearchKey = Method(this, &TfrmRehItem::ListKey);
    // One fixed column if there are actions, otherwise none. It has to be set before AddColumns,
    // which gives that column its width, and later code adds FixedCols() to each field index.
    xgSag->SetFixedCols(HasActions());
    xgSag->OnSelectCell = Method(this, &TfrmRehItem::xgSagSelectCell);
    xgSag->OnTopLeftChanged = Method(this, &TfrmRehItem::xgSagTopLeftChanged);
    xgSag->OnKeyDown = Method(this, &TfrmRehItem::xgSagKeyDown);
    xgSag->OnKeyPress = Method(this, &TfrmRehItem::xgSagKeyPress);
    xgSag->OnCellLook = Method(this, &TfrmRehItem::xgSagCellLook);
    xgSag->OnFixedCellClick = Method(this, &TfrmRehItem::xgSagFixedCellClick);
    xgSag->Rare().OnResize = Method(this, &TfrmRehItem::xgSagResize);
    xgSag->Rare().OnMouseDown = Method(this, &TfrmRehItem::xgSagMouseDown);
    xgSag->Rare().OnMouseUp = Method(this, &TfrmRehItem::xgSagMouseUp);
    AddColumns();

    if (HasActions()) {
        // The tag carries the ID by which MenuClick finds the action again; with equal IDs the
        // first action in the definition would run.
        for (const TAksiyonType& action : rehber->Aksiyonlar)
            ActionMenu->Add(action.Caption, Method(this, &TfrmRehItem::MenuClick))->Tag = action.ID;
        xgSag->SetPopupMenu(ActionMenu);
    }
    // The list in a spreadsheet has all rows, not only those that were read so far.
    AddGridMenu(*xgSag, {.toExcel = [this] {
        SendToExcel([this](const QString& file) {
            ReadUpTo(std::numeric_limits<int>::max());
            ExportGrid(*xgSag, file, rehber->Baslik);
        });
    }});
    // A definition that does not use the active database names its own, and the query is switched
    // to that one before anything is read.
    if (!rehber->VeriTabani.AktifVT) {
        const TVeriTabaniType& base = rehber->VeriTabani;
        const auto text = [](const QString& value) { return value.toStdString(); };
        const db::Login named{.program = base.KorvanPrg,
            .kind = base.VTTip,
            .host = text(base.VTSunucuAdi),
            .database = text(base.VTAdi),
            .user = text(base.VTKullanici)};
        query.SwitchMultiLogin(db::AskedFor(named, NeededSession().Login()));
    }
    query.DDLStatement = true;  // "$1" in a search is a text
}

static const TSpecialParam hiddenPickerColumns{
    "REHBER", "GRIDKOLONKAPAT", 44514, "Columns whose names begin with this are hidden in lists.", TSpecialParam::Text};

// Sets what depends on the definition but not on the place, so SwapColumns can call it again for a
// column that already exists. Module and program numbers below 0 are looked up as 0. The alignment
// also matters to Stretch, which widens left-aligned columns only.
void TfrmRehItem::Describe(TStrColumn& column, const TKolonType& kolon) const
{
    column.DataField = kolon.FieldName();
    column.NDSType = kolon.NDSTipi;
    column.Decimals = GetNDSVal({std::max(rehber->NDSModulNo, 0), std::max(rehber->NDSProgNo, 0)})[kolon.NDSTipi];
    column.Alignment = IsNumericFieldType(kolon.SahaTipi) ? taRightJustify
        : kolon.SahaTipi == FixedChar
        ? taCenter
        : taLeftJustify;
}

// Makes a search field and a grid column for each definition, in the same order. Columns that are
// not searched or are hidden get both as well, because the rest of the code goes from one to the
// other by index alone.
void TfrmRehItem::AddColumns()
{
    const QString hidden = hiddenPickerColumns.Value();
    for (TKolonType& kolon : rehber->Kolonlar.Kolon) {
        const int place = int(fields.size());
        auto* field = new TfrmField(
            this, (Name() + '_' + QString::number(place)).toLatin1().constData(), kolon, *rehber, returnsRow);
        field->Tag = place;
        field->SetParent(sbSol);
        field->SetVisible(kolon.Arama);
        // The sort is set before SortTypeChange is connected, so this first setting does not clear
        // the sort of a field made earlier.
        if (field->CheckDefaultOrder())
            field->SetSortType(returnsRow ? fsrtAsc : rehber->Kolonlar.IlkSiralamaType);
        field->SortTypeChange = Method(this, &TfrmRehItem::SortTypeChange);
        field->tbSort->Rare().OnMouseDown = Method(this, &TfrmRehItem::SortMouseDown);
        field->DataChange = Method(this, &TfrmRehItem::DataChange);
        field->OnListKey = Method(this, &TfrmRehItem::ListKey);
        fields.push_back(field);

        // Room for the title and 34 more, but at least 64: a title 50 wide gives 84, one 20 wide
        // gives 64.
        TStrColumn& column = xgSag->AddColumn(kolon.Baslik, std::max(TextWidth(kolon.Baslik, true) + 34, 64));
        Describe(column, kolon);
        // Every name begins with an empty text, so without the first test an empty setting would
        // hide all columns.
        if (!hidden.isEmpty() && kolon.Adi.startsWith(hidden, Qt::CaseInsensitive))
            column.SetColVisible(false);
    }
    // The grid keeps one data row even when there is nothing to show. Whether rows were found must
    // therefore be asked of the query, not of the grid.
    xgSag->SetDataRowCount(1);
    if (xgSag->FixedCols())
        xgSag->SetColWidths(0, 28);
    if (!returnsRow)  // a picker keeps them with its state
        xgSag->KeepLayout(Name());
}

// --- rows

void TfrmRehItem::ShowFirstTime()
{
    if (!read && (!ReadsOnlyOnEnter() || rehber->GridYukle))
        RefreshGridData();
}

// Starts a new search from the first row. If no field is sorted, the one with the default order is
// taken, else the first visible one, so that the larger reads that follow can repeat the same
// order.
void TfrmRehItem::RefreshGridData()
{
    const auto sorted = [](const TfrmField* field) { return field->SortType() != fsrtNone; };
    if (std::none_of(fields.begin(), fields.end(), sorted)) {
        auto first = std::find_if(
            fields.begin(), fields.end(), [](const TfrmField* field) { return field->CheckDefaultOrder(); });
        if (first == fields.end())
            first = std::find_if(fields.begin(), fields.end(), [](const TfrmField* field) { return field->Visible(); });
        if (first != fields.end())
            (*first)->SetSortType(fsrtAsc);
    }
    // Only the first sorted field is remembered, even if several make up the order.
    if (const auto by = std::ranges::find_if(fields, sorted); by != fields.end() && !returnsRow) {  // for the next time
        rehber->Kolonlar.IlkSiralama = (*by)->Kolon().FieldName();
        rehber->Kolonlar.IlkSiralamaType = (*by)->SortType();
    }
    // Later reads use this copy and not the edit fields, so scrolling continues the old search
    // while a new text is half typed. ListKey compares with it to tell whether Enter should search
    // or choose.
    searched = Typed();
    Read(FirstRows);
    xgSag->MoveTo(xgSag->Col(), xgSag->FixedRows());
    xgSag->SetTopRow(xgSag->FixedRows());  // the first row may be the current one and yet be out of sight
}

// Reads more once the given row comes within one screenful of the last one. With 250 rows read and
// 20 visible, row 230 leads to a read of 1000 and later one of 4000; a row beyond the current
// limit, such as the largest int, reads everything at once. The flag reading keeps a scroll event
// that comes up while the grid is being filled from starting a second read.
void TfrmRehItem::ReadUpTo(int row)
{
    if (more && !reading && row >= xgSag->DataRowCount() - xgSag->VisibleRowCount())
        Read(row > most ? AllRows
                        : most * 4);  // from the start again: the rows stay in one order, whatever others write
}

// Takes one entry for every field, visible or not, so that the entries keep the index of the
// columns.
TfrmRehItem::TSearch TfrmRehItem::Typed() const
{
    TSearch search{.columns = {}, .words = AraEdit->Text()};
    for (const TfrmField* field : fields)
        search.columns.push_back(field->Arama());
    return search;
}

// Replaces all rows of the grid with the result for the remembered search, at most count of them.
// It leaves the current row alone, so that reading on while scrolling does not jump to the top;
// RefreshGridData moves there itself.
void TfrmRehItem::Read(int count)
{
    reading = true;
    // Clears the flag on every way out, also when opening the query throws; if it stayed set,
    // ReadUpTo would never read again.
    const std::unique_ptr<bool, void (*)(bool*)> done(&reading, [](bool* flag) { *flag = false; });
    query.Close();
    ReadAsUsers(query, rehber->FromText && rehber->VeriTabani.AktifVT);
    // The statement is written for the kind of database the query runs on: the session's, or the
    // one the definition names.
    query.SQL.SetText(PickerStatement(*rehber, searched.columns, searched.words, count,
        rehber->VeriTabani.AktifVT ? SessionDatabase() : rehber->VeriTabani.VTTip));
    query.Open();
    most = count;
    // A full result is taken to mean that more may follow. If exactly 250 rows exist, the next
    // read asks for 1000, gets 250 and ends it.
    more = count != AllRows && query.RowCount() == count;
    std::vector<int> queryColumns;  // by field
    for (const TfrmField* field : fields) {
        // The query names its fields without a table, so only the part after the last dot counts:
        // "K.ISIM" looks for ISIM. The search runs backwards, so the last of several equal names
        // is taken, and -1 remains if there is none, which leaves the cells empty.
        const QString name = field->Kolon().FieldName().section('.', -1);
        int column = query.FieldCount() - 1;
        while (column >= 0 && query.Fields(column).FieldName().compare(name, Qt::CaseInsensitive) != 0)
            column--;
        queryColumns.push_back(column);
    }

    const int fixed = xgSag->FixedCols(), rows = query.RowCount();
    const bool first = !read;
    xgSag->SetDataRowCount(std::max(rows, 1));
    // With no result the one remaining row would otherwise still show the first row of the search
    // before.
    xgSag->ClearRow(xgSag->FixedRows());
    for (int row = 0; row < rows; row++) {
        QStringList texts;
        if (fixed)
            texts += "…";
        for (size_t i = 0; i < fields.size(); i++) {
            const TStrColumn& column = xgSag->StrColumns(int(i));
            const QVariant value = queryColumns[i] < 0 ? QVariant() : query.RowValue(row, queryColumns[i]);
            // A column with an NDSType shows its decimals even if the database returns a whole
            // number; a double without one is formatted with -1 in place of a number of decimals.
            if (value.typeId() == QMetaType::Double || (column.NDSType && value.isValid()))
                texts += FormatNDSValue(value.toDouble(), column.NDSType ? column.Decimals : -1, column.NDSOndalikTipi);
            else if (value.typeId() == QMetaType::QDateTime || value.typeId() == QMetaType::QDate)
                texts += ValueTexts.Date(value.toDateTime());
            else
                texts += value.toString();
        }
        xgSag->SetRows(row + xgSag->FixedRows(), texts);
    }
    // Only the first read sets widths, so those the user changed later survive new searches. Up to
    // 50 rows are measured: a text 100 wide asks for 114, one 400 wide is held at 320, and no
    // column becomes narrower than it was. Hidden columns, whose width is not above 0, are not
    // measured.
    for (int col = fixed; first && col < xgSag->ColCount(); col++) {  // as wide as the first rows need
        int width = xgSag->ColWidths(col);
        for (int row = 1; width > 0 && row <= std::min(rows, 50); row++)
            width = std::max(width, std::min(TextWidth(xgSag->Cells(col, row)) + 14, 320));
        xgSag->FitWidth(col, width);
    }
    if (first)
        Stretch();
    read = true;
    // The receiver can already ask for RowsText here, but reading is still set, so a call of
    // ReadUpTo from it would do nothing.
    OnRefreshed(this);
}

// The text for the number of rows differs while more may follow. For an empty list it matters
// whether anything restricted it: a picker that was read without search texts says that nothing is
// defined, while any other empty list gets the message for a search without result.
QString TfrmRehItem::RowsText() const
{
    const int rows = query.Active() ? query.RowCount() : 0;
    if (rows)
        return GetModuleMessageText(more ? -9102 : -9103).replace("%d", QString::number(rows));
    const bool restricted = !returnsRow || !searched.words.isEmpty()
        || std::ranges::any_of(searched.columns, [](const TRehberArama& search) { return !search.text.isEmpty(); });
    return restricted ? GetModuleMessageText(-9101) : Msg(-20041, "Nothing is defined yet.");
}

// Gives the space left beside the columns to the widest left-aligned one, and to the last of them
// if several are equally wide. Columns of 100, 200 and 150 in a space of 520 leave 70, so the
// middle one grows to 270. Room for the scroll bar is always kept free, and columns that already
// fill the grid stay as they are.
void TfrmRehItem::Stretch()
{
    int left = xgSag->Width() - TCustomGrid::BarSize, widest = -1;
    for (int col = 0; col < xgSag->ColCount(); col++) {
        const int width = std::max(xgSag->ColWidths(col), 0);
        const TStrColumn* column = xgSag->ColumnAt(col);
        left -= width;
        if (column && width && column->Alignment == taLeftJustify && (widest < 0 || width >= xgSag->ColWidths(widest)))
            widest = col;
    }
    if (widest >= 0 && left > 0)
        xgSag->FitWidth(widest, xgSag->ColWidths(widest) + left);
}

void TfrmRehItem::xgSagTopLeftChanged(TComponent*) { ReadUpTo(xgSag->TopRow() + xgSag->VisibleRowCount() - 1); }

// Gives the text of the current row as it is displayed. The name must match exactly, including
// upper and lower case; an unknown one gives an empty text.
QString TfrmRehItem::CellOf(const QString& field) const
{
    for (int i = 0; i < xgSag->StrColumnCount(); i++)
        if (xgSag->StrColumns(i).DataField == field)
            return xgSag->Cells(i + xgSag->FixedCols(), xgSag->Row());
    return {};
}

// --- searches and order

void TfrmRehItem::sbSolResize(TComponent*)  // one below the other, beside the scroll bar where there is one
{
    const int count = int(
                  std::count_if(fields.begin(), fields.end(), [](const TfrmField* field) { return field->Visible(); })),
              height = 54;
    // Ten visible fields need 540; in a pane 500 high they are made narrower so that the scroll
    // bar does not cover them.
    const int width = sbSol->Width() - (count * height > sbSol->Height() ? TCustomGrid::BarSize + 3 : 0);
    int y = 0;
    for (TfrmField* field : fields)
        if (field->Visible()) {
            field->SetBounds(0, y, width, height);
            y += height;
        }
}

// Keeps the order to one field by clearing the sort of all others, unless keepOtherSorts is set.
// The repaint comes first because the titles show the sort in either case.
void TfrmRehItem::SortTypeChange(TComponent* sender)
{
    xgSag->Changed(TChange::Cells);
    if (keepOtherSorts)
        return;
    keepOtherSorts = true;  // clearing them comes here again
    for (TfrmField* field : fields)
        if (field != sender && field->SortType() != fsrtNone)
            field->SetSortType(fsrtNone);
    keepOtherSorts = false;
}

void TfrmRehItem::DataChange(TComponent*)
{
    keepOtherSorts = false;  // Shift held on a button was for this change
    RefreshGridData();
}

void TfrmRehItem::AraEditChange(TComponent*)
{
    if (SearchesWhileTyping())
        RefreshGridData();
}

// Keys that a search field leaves to the list.
void TfrmRehItem::ListKey(TComponent*, uint16_t& key, unsigned shift)
{
    // With Shift or another such key held, the key stays with the search field, for instance to
    // select text.
    if (shift)
        return;
    // After typing, the first Enter searches and only a second one with unchanged texts chooses
    // the row. The arrow and page keys move in the list while the focus stays in the field.
    switch (key) {
    // first what was typed since the last search
    case VK_RETURN: query.Active() && searched == Typed() ? Choose() : RefreshGridData(); break;
    case VK_UP:
    case VK_DOWN:
    case VK_PRIOR:
    case VK_NEXT: xgSag->KeyAction(key, 0); break;
    default: return;
    }
    // Zero marks the key as used; keys that fell to the default are left for the search field.
    key = 0;
}

void TfrmRehItem::IlkSahayaGec() { AraEdit->SetFocus(); }

// Ctrl+End first reads all rows, as the end would otherwise be that of the rows read so far. The
// key is not cleared, so the grid can still act on it.
void TfrmRehItem::xgSagKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    if (key == VK_RETURN && !shift) {
        key = 0;
        Choose();
    } else if (key == VK_END && shift == ssCtrl)
        ReadUpTo(std::numeric_limits<int>::max());
}

void TfrmRehItem::xgSagKeyPress(TComponent*, char16_t& key)
{
    // Typing in the list starts a new search in the field of the current column. Space and control
    // characters stay with the grid, and so does any key if the field cannot take the focus.
    const int column = xgSag->Col() - xgSag->FixedCols();
    if (key <= ' ' || column < 0 || !fields[size_t(column)]->neSaha->SetFocus())
        return;
    TSahaEdit& edit = *fields[size_t(column)]->neSaha;
    edit.Clear();
    edit.CharAction(std::exchange(key, 0));
}

// A click on a title sorts; in the document views a title dragged to another one changes places with it.
void TfrmRehItem::xgSagMouseDown(TComponent*, TMouseButton button, unsigned, int x, int y)
{
    int col = -1, row = -1;
    // What is kept is the field index: with one fixed column, the title in grid column 3 gives 2,
    // and that of the fixed column gives -1, the same as no title held. A press where the grid
    // shows another cursor does not count.
    heldTitle = button == mbLeft && xgSag->CursorAt(x, y) == crDefault && xgSag->MouseToCell(x, y, col, row) && row == 0
        ? col - xgSag->FixedCols()
        : -1;
}

void TfrmRehItem::xgSagMouseUp(TComponent*, TMouseButton, unsigned shift, int x, int y)
{
    int col = -1, row = -1;
    // The held title is forgotten first, so that no return below leaves it for a later click.
    const int from = std::exchange(heldTitle, -1);
    if (from < 0 || !xgSag->MouseToCell(x, y, col, row) || col < xgSag->FixedCols())
        return;
    const int to = col - xgSag->FixedCols();
    if (to != from) {
        if (HasActions())
            SwapColumns(from, to);
        return;
    }
    keepOtherSorts = shift & ssShift;  // further columns join the order
    // An unsorted or descending column becomes ascending, an ascending one descending. The flag
    // has to be set by now, because SortTypeChange looks at it during this call.
    fields[size_t(to)]->SetSortType(fields[size_t(to)]->SortType() == fsrtAsc ? fsrtDesc : fsrtAsc);
    keepOtherSorts = false;
    RefreshGridData();
}

// Fields and columns stay in place and show the other definition; ShowKolon forgets the sort and the kind of search.
void TfrmRehItem::SwapColumns(int from, int to)
{
    // The definition itself is changed, so whoever else shares rehber sees the new order too.
    std::swap(rehber->Kolonlar.Kolon[size_t(from)], rehber->Kolonlar.Kolon[size_t(to)]);
    // Sorts and kinds of search are read crosswise before ShowKolon loses them: entry 0 is meant
    // for from and holds what to had, entry 1 the reverse.
    const TFieldSortType sorts[] = {fields[size_t(to)]->SortType(), fields[size_t(from)]->SortType()};
    const TFieldSearchType searches[] = {fields[size_t(to)]->SearchType(), fields[size_t(from)]->SearchType()};
    std::vector<int> widths;
    for (int i = 0; i < xgSag->StrColumnCount(); i++)
        widths.push_back(xgSag->ColWidths(i + xgSag->FixedCols()));
    std::swap(widths[size_t(from)], widths[size_t(to)]);
    // Without this, giving one field its sort would clear that of the other fields.
    keepOtherSorts = true;
    for (const int i : {from, to}) {
        TfrmField& field = *fields[size_t(i)];
        field.ShowKolon();
        field.SetSortType(sorts[i == to]);
        field.SetSearchType(searches[i == to]);
        const TKolonType& kolon = field.Kolon();
        TStrColumn& column = xgSag->StrColumns(i);
        column.SetTitle(kolon.Baslik);
        column.SetWidth(widths[size_t(i)]);
        Describe(column, kolon);
    }
    keepOtherSorts = false;
    // The cells still hold the values in the old order of columns, so the rows are read again.
    RefreshGridData();
}

void TfrmRehItem::xgSagCellLook(int col, int row, TCellLook& look)
{
    const int column = col - xgSag->FixedCols();
    // This is the fixed column with the sign that opens the menu; it has no field to ask for a
    // sort.
    if (column < 0 || column >= int(fields.size())) {
        look.alignment = taCenter;
        return;
    }
    const TFieldSortType sort = fields[size_t(column)]->SortType();
    if (row == 0)
        look.sorted = sort == fsrtAsc ? 1 : sort == fsrtDesc ? -1 : 0;
    // stands out although the focus is in a search field
    else if (row == xgSag->Row() && query.Active() && query.RowCount())
        look.background = 0xFBE3CF;
}

// --- what happens with a row

void TfrmRehItem::Choose()
{
    // The grid has a blank row even when nothing was found, so the query decides whether there is
    // a row to choose.
    if (!query.Active() || !query.RowCount())
        return;
    if (!returnsRow) {
        // Where no row is returned, the first action marked AktifSatir runs; without such an
        // action nothing happens.
        const auto usual = std::find_if(rehber->Aksiyonlar.begin(), rehber->Aksiyonlar.end(),
            [](const TAksiyonType& action) { return action.AktifSatir; });
        return HasActions() && usual != rehber->Aksiyonlar.end() ? Run(&*usual) : void();
    }
    OnChosen(ChosenRow());
}

// With columns A and B and B as the return column, the values are b, a, b; with no return column
// they are a, b and MultipleValue is set. A return column that matches no field puts an empty text
// first. Hidden columns are included.
TRehberAnswer TfrmRehItem::ChosenRow() const  // the return column first, then all columns
{
    QStringList values;
    QString returned;
    const QString back = TKolonType{.Adi = rehber->Kolonlar.GeriyeDonus}.FieldName();
    for (size_t i = 0; i < fields.size(); i++) {
        const TKolonType& kolon = fields[i]->Kolon();
        QString value = xgSag->Cells(int(i) + xgSag->FixedCols(), xgSag->Row());
        // The values come from the displayed texts, so what was added for reading is taken out
        // again: with a point for thousands, "1.234,50" becomes "1234,50".
        if (IsNumericFieldType(kolon.SahaTipi))
            value.remove(NumberSigns().thousands);
        else if (IsDateFieldType(kolon.SahaTipi))
            value = DateInOurs(value);
        values += value;
        if (kolon.FieldName().compare(back, Qt::CaseInsensitive) == 0)
            returned = value;
    }
    const bool noReturnColumn = rehber->Kolonlar.GeriyeDonus.isEmpty();
    if (!noReturnColumn)
        values.prepend(returned);
    return {.MultipleValue = noReturnColumn, .GeriyeDonus = values};
}

void TfrmRehItem::Run(const TAksiyonType* action)
{
    if (!query.Active() || !query.RowCount() || action->params.empty())
        return;
    QStringList values;
    // The values follow the order of the parameters. A default value takes precedence over the
    // cell, and an action without parameters is never run.
    for (const TParamType& param : action->params)
        values += param.DefaultValue.isEmpty() ? CellOf(param.DataField) : param.DefaultValue;
    OnAction(*action, values);
}

void TfrmRehItem::MenuClick(TComponent* sender)
{
    for (const TAksiyonType& action : rehber->Aksiyonlar)
        if (action.ID == sender->Tag)
            return Run(&action);
}

void TfrmRehItem::xgSagFixedCellClick(TComponent*, int col, int row)
{
    if (row < xgSag->FixedRows() || col || !HasActions())
        return;
    // The clicked row must become the current one before the menu opens, because the action takes
    // its values from the current row.
    xgSag->SetRow(row);
    const TBounds cell = xgSag->CellRect(0, row);
    int x = cell.x, y = cell.y + cell.h;
    // Adds the offsets of the grid and everything that contains it to the lower left corner of the
    // cell, so the menu opens just below it.
    for (const TControl* control = xgSag; control; control = control->Parent())
        x += control->Left(), y += control->Top();
    ActionMenu->Popup(x, y);
}

// --- how the user left it

TKorvanRehberSonBilgiType TfrmRehItem::State() const
{
    // A definition without Numara gives only the width of the pane and the hash, and no entries
    // for its fields.
    TKorvanRehberSonBilgiType state{.SolAlanGenislik = pnlSol->Width(), .XMLHash = DefinitionHash(*rehber)};
    for (size_t i = 0; !rehber->Numara.isEmpty() && i < fields.size(); i++)
        state.Sahalar.push_back(
            {fields[i]->SortType(), fields[i]->SearchType(), xgSag->ColWidths(int(i) + xgSag->FixedCols())});
    return state;
}

// Entries are matched by position and XMLHash is not compared here. If the numbers of fields
// differ, only those present on both sides are set, and the width of the pane is held between 5
// and 600.
void TfrmRehItem::SetState(const TKorvanRehberSonBilgiType& state)
{
    pnlSol->SetWidth(std::clamp(state.SolAlanGenislik, 5, 600));
    // The saved order may consist of several columns; without the flag, each sort that is set
    // would clear the ones before it.
    keepOtherSorts = true;
    for (size_t i = 0; i < std::min(fields.size(), state.Sahalar.size()); i++) {
        fields[i]->SetSortType(state.Sahalar[i].SortType);
        fields[i]->SetSearchType(state.Sahalar[i].SearchType);
        xgSag->SetColWidths(int(i) + xgSag->FixedCols(), state.Sahalar[i].ColWidth);
    }
    keepOtherSorts = false;
}
