// The grid view as a part of the form: what the form tells it, and what the user does in it.
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/grid/past_summary.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/loss_question.h"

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

void TLineGrid::TakeEditorFromClassicPage()
{
    for (TControl* part : std::vector(form.tsClassic->Controls()))
        if (part != form.KalemGosterGrp)
            part->SetParent(tsGrid);
    form._KalemGrp->SetTabOrder(0);  // so whoever leaves a field for the grid leaves it forward, and it is checked
    form._KalemGrp->BringToFront();
    form.tsClassic->SetTabVisible(false);
    tsGrid->SetTabVisible(false);
    form.pgKalem->SetActivePage(tsGrid);
}

TLineGrid::TLineGrid(TGnlFatFrm& entry) : TFormPart(entry), Summary(new TPastSummary(entry, tsGrid))
{
    TakeEditorFromClassicPage();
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

void TLineGrid::ShowRows()
{
    ncKalemGrid->SetRowCount(rows.TotalsRow() + 1);
    ncKalemGrid->Changed(TChange::Cells);
}

// ---- What the form tells

void TLineGrid::FollowEditor()
{
    if (form.Feed->IsFeeding())
        return;
    if (rows.TakeLines())
        ShowRows();
    if (TWinControl* field = form.ActiveControl(); field && form._KalemGrp->Contains(field))
        MoveToField(field);
    PlaceEditor();
}

// The cursor of the grid stands over the field that is typed into.
void TLineGrid::MoveToField(TWinControl* field)
{
    editor.lastField = field;
    if (field == form.Kod && TextOf(form.Kod).isEmpty() && !editor.isSteered)  // it was emptied: its stock waits on
        editor.stock = nullptr;
    const int col = ColumnOf(field);
    ApplyGridDefault(col);
    ncKalemGrid->MoveTo(col < 0 ? ncKalemGrid->Col() : col, EditedRow());
    if (field == form.Kod)
        ncKalemGrid->SetLeftCol(0);
}

// Whoever goes down a list of waiting stocks finds the next one open.
void TLineGrid::LineStored()
{
    editor.hasStored = true;
    const TWaitingPtr stock = std::exchange(editor.stock, {});
    if (!stock || form.Feed->IsFeeding())
        return;
    rows.TakeLines(stock);
    const int row = rows.RowOf(stock);
    rows.Remove(stock);
    editor.next = rows.Stock(row);
    ShowRows();
}

void TLineGrid::RebuildGrid()
{
    rows.TakeLines();
    ShowColumns();
    netAmounts.clear();
    PriceRowsInSight();
    AddUpRows();
    ReadAccountNames();
    ShowRows();
    for (TControl* tool : pnlGridTools->Controls())
        tool->SetEnabled(!form.Kod->ReadOnly());
    const TWaitingPtr next = std::exchange(editor.next, {});
    if (next && form.Kod->Focused() && TextOf(form.Kod).isEmpty())
        EditCell(ColumnOf(form.Miktar), rows.RowOf(next));
    FollowEditor();
}

void TLineGrid::LineDeleted(const TGnlKalem& line)
{
    rows.Remove(line);
    ShowRows();
}

void TLineGrid::LinesSorted()
{
    rows.TakeOrder();
    ShowRows();
}

void TLineGrid::ClearLineGrid()
{
    rows.Clear();
    totals.clear();
    netAmounts.clear();
    editor.stock = editor.next = nullptr;
    ncKalemGrid->ClearRow(TEntryRows::DefaultsRow);
    ShowRows();
}

// ---- The current row

TGnlKalem* TLineGrid::Line() const { return rows.Line(ncKalemGrid->Row()); }

QString TLineGrid::Stock() const
{
    const int row = ncKalemGrid->Row();
    const TGnlKalem* line = rows.LineOrTicked(row);
    const TWaitingPtr stock = rows.Stock(row);
    return line ? QString(line->STra_KOD) : stock ? stock->code : QString();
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
    const TWinControl* field = form.ActiveControl();
    if (field == ncKalemGrid)
        return KeyInGrid(key, shift);
    return field && !shift && KeyInEditor(key, field);
}

bool TLineGrid::KeyInGrid(uint16_t key, unsigned shift)
{
    if (key == 'V' && shift == ssCtrl && ncKalemGrid->Row() >= TEntryRows::FirstRow)
        Paste();
    else if (shift)
        return false;
    else if (key == VK_INSERT)
        AddEmptyRow();
    else if (key == VK_DELETE)
        AskDeleteGridRow();
    else if (key == VK_RETURN || key == VK_F2)
        ncKalemGrid->DblClick();
    else
        return false;
    return true;
}

bool TLineGrid::KeyInEditor(uint16_t key, const TWinControl* field)
{
    if (key == VK_ESCAPE && form._KalemGrp->Contains(field))
        DropEditor();
    else if (!LeavesRow(key, field))
        return false;
    else if (LeaveEditor())
        ncKalemGrid->KeyAction(key, 0);
    return true;
}

// The arrows up and down, but where a list, or the descriptions that have unfolded, use them. In the code of a new line
// "down" asks for stocks.
bool TLineGrid::LeavesRow(uint16_t key, const TWinControl* field) const
{
    const TWinControl* box = field->Parent();
    const bool isInRow = box == form._KalemGrp || box == form.dbyapkod || box == form.IsemriNo,
               asksForStocks = key == VK_DOWN && field == form.Kod && EditedRow() == rows.EmptyRow();
    return (key == VK_UP || key == VK_DOWN) && isInRow && !asksForStocks && !dynamic_cast<const TComboBox*>(field);
}

// The character goes on to the field that has the focus by then.
void TLineGrid::ncKalemGridKeyPress(TComponent*, char16_t& key)
{
    if (ncKalemGrid->Row() >= TEntryRows::FirstRow && (key <= ' ' || !EditCell(ncKalemGrid->Col(), ncKalemGrid->Row())))
        key = 0;
}

bool TLineGrid::Command(TNavAction action)
{
    if (action == naPost)
        return !LeavePage();  // refused: the form does not go on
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
    const int row = ncKalemGrid->Row(), last = std::max(rows.EmptyRow() - 1, TEntryRows::FirstRow);
    const std::pair<TNavAction, int> targets[] = {
        {naFirst, TEntryRows::FirstRow}, {naPrior, row - 1}, {naNext, row + 1}, {naLast, last}};
    for (const auto& [each, target] : targets)
        if (each == action) {
            ncKalemGrid->MoveTo(ncKalemGrid->Col(), std::clamp(target, TEntryRows::FirstRow, rows.EmptyRow()));
            return true;
        }
    return false;
}

void TLineGrid::ncKalemGridSelectCell(TComponent*, int, int row, bool& allowed) { allowed = row <= rows.EmptyRow(); }

void TLineGrid::ncKalemGridDblClick(TComponent*)
{
    const int col = ncKalemGrid->Col(), row = ncKalemGrid->Row();
    const TWaitingPtr stock = rows.Stock(row);
    const TShows shows = columns[size_t(col)].shows;
    if (shows == TShows::Field && row >= TEntryRows::FirstRow) {
        if (auto* box = dynamic_cast<TCheckBox*>(columns[size_t(col)].field.get()); EditCell(col, row) && box)
            box->Click();
    } else if (shows == TShows::History && (stock || Line()))
        Summary->ShowPastDocumentsPanel(Stock());
    else if (shows == TShows::Delete)
        AskDeleteGridRow();
    else if (shows == TShows::Select && stock)
        Tick(stock);
    else if (shows == TShows::Save && stock)
        SaveStocks({stock});
}

// ---- Adding, copying and deleting a row

void TLineGrid::AddEmptyRow()
{
    if (LeaveEditor())  // it may add a row
        EditCell(ColumnOf(form.Kod), rows.EmptyRow());
}

void TLineGrid::CopyRow()
{
    if (!LeaveEditor())
        return;
    if (const TWaitingPtr stock = rows.Stock(ncKalemGrid->Row())) {
        rows.Add(*stock);
        RebuildGrid();
    } else if (Line())
        form.Menus->Run("KalemKopyala");
}

void TLineGrid::AskDeleteGridRow()
{
    if (form.Kod->ReadOnly())
        return;
    const int row = ncKalemGrid->Row(), col = ncKalemGrid->Col();
    DropEditor();
    if (const TWaitingPtr stock = rows.Stock(row)) {
        if (ShowMessageDialog("Üzerinde bulunduğunuz satır silinecektir.\r\nEmin misiniz?", mkYesNoLoss) == mrYes)
            rows.Remove(stock);
        return RebuildGrid();
    }
    const int line = rows.LineIndex(row);
    if (line < 0)
        return;
    const TRef<TComponent> alive(this);  // the last line takes a saved document with it
    if (form.KalemGetir(line, false))
        form.AskDeleteLine(line);
    if (!alive || form.FSystemClose)
        return;
    DropEditor();
    RebuildGrid();
    ncKalemGrid->MoveTo(col, std::min(row, rows.EmptyRow()));
}
