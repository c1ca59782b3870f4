// The rows of the grid view, and the way of the editor over them.
#include "module/invoice/form/grid/line_grid.h"
#include "module/core/sql/literals.h"
#include "module/invoice/dialogs/lines/supplier_dialog.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/grid/past_summary.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/ui/controls/given_up_field.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/loss_question.h"
#include <QScopedValueRollback>

constexpr int FirstLineRow = TLineCells::FirstLineRow;

static QString ViewChoiceKey(const TGnlFatFrm& form)
{
    const TProgramNo program = KindProgram(form.AltFat);
    return QString("%1.0\\%2").arg(program.module).arg(program.program);
}

bool TLineGrid::IsChosen(const TGnlFatFrm& form)
{
    const QString choice = TUserValues::Read(ViewChoiceKey(form), "GridSecim");
    return !choice.isEmpty() && choice != "H";
}

void TLineGrid::SaveLineViewChoice(const TGnlFatFrm& form, bool grid)
{
    TUserValues::Write(ViewChoiceKey(form), "GridSecim", grid ? "E" : "H");
}

TLineGrid::TLineGrid(TGnlFatFrm& entry) : TFormPart(entry), Summary(new TPastSummary(entry, tsGrid))
{
    for (TControl* part : std::vector(form.tsClassic->Controls()))
        if (part != form.KalemGosterGrp)
            part->SetParent(tsGrid);
    form._KalemGrp->SetTabOrder(0);  // so whoever leaves a field for the grid leaves it forward, and it is checked
    form._KalemGrp->BringToFront();
    form.tsClassic->SetTabVisible(false);
    tsGrid->SetTabVisible(false);
    form.pgKalem->SetActivePage(tsGrid);

    form.KalemTS->LeavesByItself = true;  // each command finishes the row in its own way
    TLineCells& grid = *ncKalemGrid;
    BuildLineGridColumns();
    grid.TextAt = [this](int col, int row) { return CellText(col, row); };
    grid.OnCellLook = Method(this, &TLineGrid::ncKalemGridLook);
    grid.OnSelectCell = Method(this, &TLineGrid::ncKalemGridSelectCell);
    grid.OnKeyPress = Method(this, &TLineGrid::ncKalemGridKeyPress);
    grid.OnTopLeftChanged = grid.Rare().OnResize = Method(this, &TLineGrid::ncKalemGridMoved);
    grid.OnFindControl = Method(this, &TLineGrid::ncKalemGridFindControl);
    grid.OnGetDataValue = Method(this, &TLineGrid::ncKalemGridGetDataValue);
    grid.OnSetDataValue = Method(this, &TLineGrid::ncKalemGridSetDataValue);
    grid.SetPopupMenu(form.Menus->Menu(TMenuOf::Grid));
    ShowRows();
    PlaceEditor();
}

// ---- Rows

const TLineGrid::TRow* TLineGrid::RowAt(int row) const
{
    return row >= FirstLineRow && row < EmptyRow() ? &rows[size_t(row - FirstLineRow)] : nullptr;
}

const TGnlKalem* TLineGrid::LineOf(const TRow& row) const
{
    return row.line < 0 ? row.selected.get() : GnlFat->FGnlKalemler.GetKalem(row.line);
}

TGnlKalem* TLineGrid::Line() const
{
    const TRow* row = RowAt(ncKalemGrid->Row());
    return row && row->line >= 0 ? GnlFat->FGnlKalemler.GetKalem(row->line) : nullptr;
}

QString TLineGrid::Stock() const
{
    const TRow* row = RowAt(ncKalemGrid->Row());
    const TGnlKalem* line = row ? LineOf(*row) : nullptr;
    return line ? QString(line->STra_KOD) : row ? row->stock : QString();
}

int TLineGrid::EditedRow() const
{
    if (!form.FAktifKalem)
        return turn.open ? turn.row : EmptyRow();
    const int line = form.FAktifKalemNo;
    if (const TRow* usual = RowAt(FirstLineRow + line); usual && usual->line == line)
        return FirstLineRow + line;
    return FirstLineRow + int(std::ranges::find(rows, line, &TRow::line) - rows.begin());
}

// Lines that the document has gained stand at that place; rows beyond its last line go.
void TLineGrid::TakeNewLines(size_t place)
{
    const int count = form.KalemSayisi();
    if (count == knownLines)
        return;
    if (count < knownLines) {
        std::erase_if(rows, [&](const TRow& row) { return row.line >= count; });
        turn = {};
    }
    std::vector<TRow> gained;
    for (int line = knownLines; line < count; line++)
        gained.push_back({line});
    rows.insert(rows.begin() + ptrdiff_t(std::min(place, rows.size())), gained.begin(), gained.end());
    knownLines = count;
    ShowRows();
}

void TLineGrid::ShowRows()
{
    ncKalemGrid->SetRowCount(EmptyRow() + 2);
    ncKalemGrid->Changed(TChange::Cells);
}

void TLineGrid::RebuildGrid()
{
    TakeNewLines(rows.size());
    ShowColumns();
    netAmounts.clear();
    PriceRowsInSight();
    AddUpRows();
    ReadAccountNames();
    ShowRows();
    for (TControl* tool : pnlGridTools->Controls())
        tool->SetEnabled(!form.Kod->ReadOnly());
    const int next = turn.open ? -1 : std::exchange(turn, {}).row;
    if (next >= 0 && form.Kod->Focused() && TextOf(form.Kod).isEmpty())
        EditCell(ColumnOf(form.Miktar), next);
    FollowEditor();
}

void TLineGrid::ClearLineGrid()
{
    rows.clear();
    totals.clear();
    netAmounts.clear();
    knownLines = 0;
    turn = {};
    ncKalemGrid->ClearRow(TLineCells::DefaultsRow);
    ShowRows();
}

// The line takes the row of the stock that waited for it. Whoever goes down such a list finds the next one open.
void TLineGrid::LineStored()
{
    storedLines++;
    if (!turn.open)
        return;
    const int row = std::exchange(turn, {}).row;
    if (form.Feed->IsFeeding())
        return;
    rows.erase(rows.begin() + (row - FirstLineRow));
    const int before = knownLines;
    TakeNewLines(size_t(row - FirstLineRow));
    const int next = row + knownLines - before;
    if (RowAt(next) && RowAt(next)->line < 0)
        turn = {.row = next};
    ShowRows();
}

// ---- The editor over its row

void TLineGrid::FollowEditor()
{
    TWinControl* field = form.ActiveControl();
    if (form.Feed->IsFeeding())
        return;
    TakeNewLines(rows.size());
    if (field && form._KalemGrp->Contains(field)) {
        lastField = field;
        if (turn.open && field == form.Kod && TextOf(form.Kod).isEmpty() && !steering)
            turn = {};
        const int col = ColumnOf(field);
        ApplyGridDefault(col);
        ncKalemGrid->MoveTo(col < 0 ? ncKalemGrid->Col() : col, EditedRow());
        if (field == form.Kod)
            ncKalemGrid->SetLeftCol(0);
    }
    PlaceEditor();
}

// Hidden fields could not take the focus: what is not to be seen has no size.
void TLineGrid::PlaceEditor()
{
    const TLineCells& grid = *ncKalemGrid;
    PriceRowsInSight();
    const bool editing = form._KalemGrp->Contains(form.ActiveControl()) || !form.FGnlKalem.STra_KOD.isEmpty();
    const int row = EditedRow();
    TBounds strip;
    for (int col = 0; editing && col < int(columns.size()); col++)
        if (const TBounds cell = grid.CellRect(col, row); columns[size_t(col)].field && cell.w > 0) {
            strip = strip.w ? strip : cell;
            strip.w = std::min(cell.x + cell.w, grid.Width()) - strip.x;
        }
    const int focused = ColumnOf(form.ActiveControl());
    const auto* open = focused < 0 ? nullptr : dynamic_cast<TScrollBox*>(columns[size_t(focused)].field.get());
    if (open && strip.w)  // the descriptions unfold over the rows below
        strip.h = std::max(strip.h, open->Height());
    form._KalemGrp->SetBounds(grid.Left() + strip.x, grid.Top() + strip.y, strip.w, strip.h);
    for (int col = 0; col < int(columns.size()); col++) {
        const TColumn& column = columns[size_t(col)];
        if (!column.field)
            continue;
        const TBounds cell = strip.w ? grid.CellRect(col, row) : TBounds();
        const int button = column.picker && column.field->Focused() && cell.w ? cell.h : 0, left = cell.x - strip.x;
        column.field->SetBounds(left, 0, cell.w - button, column.field == open ? open->Height() : cell.h);
        if (column.picker)
            column.picker->SetBounds(left + cell.w - button, 0, button, cell.h);
    }
}

// Its line, its stock as if typed, or a new line.
bool TLineGrid::OpenRow(int row)
{
    const TRow* shown = RowAt(row);
    if (shown && shown->line >= 0)
        return form.KalemGetir(shown->line, false);
    if (!shown)
        return row == EmptyRow();
    const QScopedValueRollback busy(steering, true);
    const std::shared_ptr<const TGnlKalem> selected = shown->selected;
    turn = {.row = row, .open = true};
    if (!form.Feed->TypeStock(shown->stock))
        return false;
    if (selected)
        form.Line->SetGoods(selected->STra_GCMIK + selected->Stra_Exportmik);
    return true;
}

bool TLineGrid::EditCell(int col, int row)
{
    if (row == EmptyRow())  // a line begins with its stock
        col = ColumnOf(form.Kod);
    TWinControl* field = col >= 0 && col < int(columns.size()) ? columns[size_t(col)].field.get() : nullptr;
    if (!field || form.Kod->ReadOnly() || !LeaveEditor() || !OpenRow(row))
        return false;
    for (TWinControl* part : field->TabList())  // of a frame the first field in it
        if (part->TabStop && part->CanFocus() && part->Parent() == field)
            field = part;
    FocusAndSelect(field->CanFocus() ? field : form.Kod.get(), true);
    return field->Focused();
}

// Through the fields that are left, as Enter goes: they bring prices and conditions. False: one kept the focus.
bool TLineGrid::WalkToEnd()
{
    const int before = storedLines;
    TWinControl* field = lastField ? lastField.get() : form.Kod.get();
    while (storedLines == before) {
        field = form.FindNext(field, true);
        if (!field || !form._KalemGrp->Contains(field))
            field = form.KalemEkleDuzeltEdit;
        if (!field->SetFocus() || field == form.KalemEkleDuzeltEdit)
            break;
    }
    return storedLines != before;
}

// A row that is left goes into the document; without a quantity its stock waits. False: it was refused.
bool TLineGrid::FinishRow()
{
    const TGnlKalem& typed = form.FGnlKalem;
    if (form.KalemQ->State() != dsInsert)
        return form.LeaveLine();
    if (typed.STra_KOD.isEmpty() || TextOf(form.Kod).isEmpty())
        return true;
    const TEditedRow row{*form.KalemQ};
    if (form.Line->Goods() != 0 || row.Number("STHAR_GCMIK2") != 0)
        return WalkToEnd();
    const TRow waiting{.stock = typed.STra_KOD, .name = typed.MALADI};
    if (turn.open)
        rows[size_t(turn.row - FirstLineRow)] = waiting;
    else
        rows.push_back(waiting);
    ShowRows();
    return true;
}

// What stands in the editor is given up unchecked.
void TLineGrid::DropEditor()
{
    const QScopedValueRollback busy(steering, true);
    {
        const TGivenUpField left(form._KalemGrp->Contains(form.ActiveControl()) ? form.ActiveControl() : nullptr);
        turn = {};
        form.StartNewLine();
        ncKalemGrid->SetFocus();
    }
    form.KalemOkumalari(false);
    PlaceEditor();
}

void TLineGrid::ncKalemGridEnter(TComponent*)
{
    if (steering || !form.KalemQ->Active())
        return;
    const int col = ncKalemGrid->Col(), row = ncKalemGrid->Row();
    if (!FinishRow())
        return;
    DropEditor();
    ncKalemGrid->MoveTo(col, row);
}

bool TLineGrid::LeaveEditor()
{
    const bool inCode = form.Kod->Focused();
    ncKalemGrid->ClearActiveControl();
    if (!ncKalemGrid->SetFocus() && inCode && !form.Kod->Focused())  // a stock that is found leads on to its quantity
        ncKalemGrid->SetFocus();
    return ncKalemGrid->Focused();
}

// ---- Keys and the mouse

// A line is more than its cells: rows of a spreadsheet come in by the import, which asks for what they lack.
void TLineGrid::Paste()
{
    if (TClipboard::HoldsCells())
        RaiseWarning(Msg(22720, "Rows of a spreadsheet come in by the import"));
    if (EditCell(ncKalemGrid->Col(), ncKalemGrid->Row()))
        if (auto* text = dynamic_cast<TTextControl*>(form.ActiveControl()))
            text->PasteFromClipboard();
}

bool TLineGrid::Key(uint16_t key, unsigned shift)
{
    TLineCells& grid = *ncKalemGrid;
    const TWinControl* field = form.ActiveControl();
    if (field == &grid && key == 'V' && shift == ssCtrl && grid.Row() >= FirstLineRow) {
        Paste();
        return true;
    }
    if (shift || !field)
        return false;
    if (field == &grid) {
        if (key == VK_INSERT)
            AddEmptyRow();
        else if (key == VK_DELETE)
            AskDeleteGridRow();
        else if (key == VK_RETURN || key == VK_F2)
            grid.DblClick();
        return key == VK_INSERT || key == VK_DELETE || key == VK_RETURN || key == VK_F2;
    }
    if (key == VK_ESCAPE && form._KalemGrp->Contains(field)) {
        DropEditor();
        return true;
    }
    const TWinControl* box = field->Parent();
    if (box != form._KalemGrp && box != form.dbyapkod && box != form.IsemriNo)
        return false;
    const bool asksForStocks = key == VK_DOWN && field == form.Kod && EditedRow() == EmptyRow();
    if ((key != VK_UP && key != VK_DOWN) || asksForStocks || dynamic_cast<const TComboBox*>(field))
        return false;
    if (LeaveEditor())
        grid.KeyAction(key, 0);
    return true;
}

// The character goes on to the field that has the focus by then.
void TLineGrid::ncKalemGridKeyPress(TComponent*, char16_t& key)
{
    if (ncKalemGrid->Row() >= FirstLineRow && (key <= ' ' || !EditCell(ncKalemGrid->Col(), ncKalemGrid->Row())))
        key = 0;
}

bool TLineGrid::Command(TNavAction action)
{
    if (action == naPost)
        return !LeavePage();
    if (action == naInsert)
        AddEmptyRow();
    else if (action == naDelete)
        AskDeleteGridRow();
    else
        return ncKalemGrid->Focused() && MoveCursor(action);
    return true;
}

// From row to row, without opening one.
bool TLineGrid::MoveCursor(TNavAction action)
{
    const int row = ncKalemGrid->Row(), last = std::max(EmptyRow() - 1, FirstLineRow);
    const std::pair<TNavAction, int> targets[] = {
        {naFirst, FirstLineRow}, {naPrior, row - 1}, {naNext, row + 1}, {naLast, last}};
    for (const auto& [each, target] : targets)
        if (each == action) {
            ncKalemGrid->MoveTo(ncKalemGrid->Col(), std::clamp(target, FirstLineRow, EmptyRow()));
            return true;
        }
    return false;
}

void TLineGrid::ncKalemGridSelectCell(TComponent*, int, int row, bool& allowed) { allowed = row <= EmptyRow(); }

void TLineGrid::ncKalemGridDblClick(TComponent*)
{
    const int col = ncKalemGrid->Col(), row = ncKalemGrid->Row();
    const TRow* shown = RowAt(row);
    const TShows shows = columns[size_t(col)].shows;
    if (shows == TShows::Field && row >= FirstLineRow) {
        if (auto* box = dynamic_cast<TCheckBox*>(columns[size_t(col)].field.get()); EditCell(col, row) && box)
            box->Click();
    } else if (shown && shows == TShows::History)
        Summary->ShowPastDocumentsPanel(Stock());
    else if (shown && shows == TShows::Delete)
        AskDeleteGridRow();
    else if (shown && shows == TShows::Select && shown->line < 0)
        ToggleSelection(row);
    else if (shown && shows == TShows::Save && shown->line < 0)
        SaveRows({row});
}

// ---- Stocks that wait

void TLineGrid::AddStockRows(const QString& condition)
{
    if (!LeaveEditor())
        return;
    const int first = EmptyRow();
    TXQuery stocks;
    stocks.RecSQL("Select STOK_KODU,STOK_ADI From STSABIT Where " + condition + " Order By STOK_KODU");
    for (; !stocks.Eof(); stocks.Next())
        rows.push_back({.stock = stocks.Fields(0).AsString(), .name = stocks.Fields(1).AsString()});
    ShowRows();
    if (EmptyRow() == first)
        ShowMessageDialog(Msg(22600, "No stock was found."), mkNotice);
    else
        ncKalemGrid->MoveTo(ColumnOf(form.Miktar), first);
}

void TLineGrid::tbSearchClick(TComponent*)
{
    const QString supplier = LeaveEditor() ? TfrmGridKisit::Ask(&form, GnlFat->Ust.Cari.Kod) : QString();
    if (!supplier.isEmpty())
        AddStockRows(Sql("SATICI_KODU = %1", supplier));
}

// A ticked stock shows the price that the editor finds for it, and the defaults.
void TLineGrid::ToggleSelection(int row)
{
    const size_t place = size_t(row - FirstLineRow);
    if (rows[place].selected)
        rows[place].selected.reset();
    else if (!form.Kod->ReadOnly() && OpenRow(row)) {
        const int left = ncKalemGrid->LeftCol();
        rows[place].selected = std::make_shared<TGnlKalem>(form.Line->Record());
        DropEditor();
        ncKalemGrid->SetLeftCol(left);
        ncKalemGrid->MoveTo(SelectColumn, row);
    }
    RebuildGrid();
}

bool TLineGrid::SaveSelectedRows()
{
    if (!LeaveEditor())
        return false;
    std::vector<int> ticked;
    for (int row = FirstLineRow; row < EmptyRow(); row++)
        if (RowAt(row)->selected)
            ticked.push_back(row);
    return SaveRows(ticked);
}

bool TLineGrid::LeavePage()
{
    return std::ranges::none_of(rows, [](const TRow& row) { return bool(row.selected); }) || SaveSelectedRows();
}

// Price and discounts of a ticked stock, where the editor finds none.
static void FillEmptyTerms(const TEditedRow& edited, const TGnlKalem& line)
{
    const std::pair<const char*, double> terms[] = {{"STHAR_BF", line.STra_BF}, {"STHAR_SATISK", line.STra_SatIsk},
        {"STHAR_SATISK2", line.STra_SatIsk2}, {"STRA_SATISK3", line.STra_SatIsk3}, {"STRA_SATISK4", line.STra_SatIsk4},
        {"STRA_SATISK5", line.STra_SatIsk5}, {"STRA_SATISK6", line.STra_SatIsk6}};
    for (const auto& [column, value] : terms)
        if (value != 0 && edited.Number(column) == 0)  // a default that was typed
            edited.Type(column, value);
}

bool TLineGrid::SaveRows(const std::vector<int>& chosen)
{
    std::vector<TFedLine> lines;
    for (const int row : chosen) {
        const std::shared_ptr<const TGnlKalem> line = RowAt(row)->selected;
        if (!line || line->STra_GCMIK + line->Stra_Exportmik == 0) {
            EditCell(ColumnOf(form.Miktar), row);
            form.RefuseField(form.Miktar, 22601);
            return false;
        }
        lines.push_back({.stock = line->STra_KOD,
            .quantity = line->STra_GCMIK + line->Stra_Exportmik,
            .overwrite = [line](const TEditedRow& edited) { FillEmptyTerms(edited, *line); }});
    }
    if (lines.empty())
        return true;
    const bool added = form.Feed->Add(lines);
    DropEditor();
    if (!added) {
        ncKalemGrid->MoveTo(ColumnOf(form.Kod), chosen[size_t(std::max(form.Feed->Refused(), 0))]);
        return false;
    }
    for (auto row = chosen.rbegin(); row != chosen.rend(); ++row)
        rows.erase(rows.begin() + (*row - FirstLineRow));
    TakeNewLines(size_t(chosen.front() - FirstLineRow));
    form.Perform(ToEntryForm::RefreshStatus);
    return true;
}

// ---- Adding, copying and deleting a row

void TLineGrid::AddEmptyRow()
{
    if (LeaveEditor())  // it may add a row
        EditCell(ColumnOf(form.Kod), EmptyRow());
}

void TLineGrid::CopyRow()
{
    const TRow* row = LeaveEditor() ? RowAt(ncKalemGrid->Row()) : nullptr;
    if (row && row->line >= 0)
        form.Menus->Run("KalemKopyala");
    else if (row) {
        rows.push_back(TRow(*row));
        RebuildGrid();
    }
}

// The other rows keep their places.
void TLineGrid::DropLineRows(int first, int gone)
{
    std::erase_if(rows, [&](const TRow& row) { return row.line >= first && row.line < first + gone; });
    for (TRow& row : rows)
        row.line -= row.line > first ? gone : 0;
    knownLines = int(std::ranges::count_if(rows, [](const TRow& row) { return row.line >= 0; }));
}

void TLineGrid::AskDeleteGridRow()
{
    if (form.Kod->ReadOnly())
        return;
    const int row = ncKalemGrid->Row(), col = ncKalemGrid->Col();
    DropEditor();
    if (!RowAt(row))
        return;
    const int line = RowAt(row)->line;
    if (line < 0) {
        if (ShowMessageDialog("Üzerinde bulunduğunuz satır silinecektir.\r\nEmin misiniz?", mkYesNoLoss) == mrYes)
            rows.erase(rows.begin() + (row - FirstLineRow));
        return RebuildGrid();
    }
    std::vector<TRow> before = rows;  // the focus moves while lines go, and the rows follow it blindly
    const int count = form.KalemSayisi();
    const TRef<TComponent> alive(this);  // the last line takes a saved document with it
    if (form.KalemGetir(line, false))
        form.AskDeleteLine(line);
    if (!alive || form.FSystemClose)
        return;
    DropEditor();
    rows = std::move(before);
    DropLineRows(line, count - form.KalemSayisi());
    RebuildGrid();
    ncKalemGrid->MoveTo(col, std::min(row, EmptyRow()));
}
