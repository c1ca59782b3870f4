/*
 * Lets the cells of a grid be edited in controls of the form, which are laid over the cell and
 * hidden again afterwards. Activate opens a control and lets the form fill it; when the focus
 * leaves, ControlExit calls Deactivate, which lets the form store the value and writes the cell.
 * One control at most is open, kept in active with its cell in lastCol and lastRow. A control may
 * keep the focus, so code that tries to close it must look at active again before going on. Pasted
 * texts go through the same controls and so meet the same checks.
 */
#include "module/ui/grids/hosting_grid.h"
#include "module/core/format/numbers.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/given_up_field.h"
#include "module/ui/framework/status_notice.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/left_out.h"

void TKorCompGrid::SetColumnControl(int i, TWinControl* control)
{
    if (control == this)
        throw std::invalid_argument("Cannot set circular reference object");
    if (size_t(i) >= controls.size())
        controls.resize(size_t(i) + 1);
    // Counted without the fixed columns: with one fixed column, the control of grid column 3
    // stands at place 2.
    controls[size_t(i)] = control;
    if (control)
        control->SetVisible(false);
}

TWinControl* TKorCompGrid::ColumnControls(int i) const
{
    return i >= 0 && size_t(i) < controls.size() ? controls[size_t(i)].get() : nullptr;
}

TWinControl* TKorCompGrid::FindColumnControl(int col)
{
    TWinControl* control = nullptr;
    // The form may name a control for this column at the moment; the list is used only when it
    // names none.
    OnFindControl(this, col, control);
    return control ? control : ColumnControls(col - FixedCols());
}

void TKorCompGrid::TopLeftChanged()
{
    // The control lies at the old position of its cell, so it is closed before the cells move.
    ClearActiveControl();
    TStrGrid::TopLeftChanged();
}

// --- a control over a cell

// The field in which the texts of a cell are typed: of a panel the first one in it.
static TWinControl* FieldOf(TWinControl* control)
{
    if (control && !control->TabStop)
        for (TWinControl* part : control->TabList())
            if (part->TabStop && part->CanFocus())
                return part;
    return control;
}

static TKorEdit* NumberFieldOf(TWinControl* control)
{
    auto* edit = dynamic_cast<TKorEdit*>(FieldOf(control));
    // Null for every field that is not a TKorEdit or that takes text, which lets callers use this
    // as a test for number columns.
    return edit && edit->TypeOfField != taString && edit->TypeOfField != taChar ? edit : nullptr;
}

// False: it is no number, or none of the choices.
static bool Take(TWinControl& field, const QString& text)
{
    // A list without free typing accepts only one of its own items; anything else is refused
    // before the field is touched.
    if (const auto* list = dynamic_cast<TComboBox*>(&field); list && !list->Editable() && list->Items.IndexOf(text) < 0)
        return false;
    TKorEdit* number = NumberFieldOf(&field);
    if (!number) {
        field.SetTextFromOutside(text);
        return true;
    }
    // The field decides by itself what it lets in. Modified is cleared first, so if it is still
    // false after the insertion, nothing was accepted. Selecting everything makes the new text
    // replace the old one.
    number->Modified = false;
    number->SelectAll();
    number->InsertText(text, TInsert::Pasted);
    return number->Modified;
}

bool TKorCompGrid::CellOpen(int col, int row)
{
    bool allowed = row >= FixedRows() && FindColumnControl(col);  // a list without rows stands on its titles
    if (allowed)
        OnCheckDataValue(this, col, row, allowed);
    return allowed;
}

void TKorCompGrid::Activate(TWinControl* control, int col, int row)
{
    if (!control || !Form() || CellRect(col, row).w <= 0 || !CellOpen(col, row))
        return;
    ClearActiveControl();
    if (active)
        return;  // what stands in it was refused: the user is still there
    // Showing, filling and focusing can run code that selects a cell or scrolls.
    // ClearActiveControl does nothing while the flag is set, so the control is not closed during
    // its own opening. The guard clears the flag even when a handler raises.
    activating = true;
    const std::unique_ptr<bool, void (*)(bool*)> done(&activating, [](bool* flag) { *flag = false; });
    active = control;
    lastCol = col;
    lastRow = row;
    const TBounds cell = CellRect(col, row);
    // The position is counted from the parent of the grid, so the control must have the same
    // parent. For a grid at 10 and a cell at 60 it is 70.
    control->SetBounds(Left() + cell.x, Top() + cell.y, cell.w, cell.h);
    control->SetVisible(true);
    control->BringToFront();
    // The form's own handler is kept aside and put back by Deactivate; ControlExit calls it first.
    itsExit = control->OnExit;
    control->OnExit = Method(this, &TKorCompGrid::ControlExit);
    Form()->CellKey = Method(this, &TKorCompGrid::CellKey);
    // The form fills the control from the cell before a waiting text replaces the content, so the
    // text given by SetValue wins.
    OnGetDataValue(this, col, row, Cells(col, row));
    TWinControl* target = FieldOf(control);
    target->SetFocus();
    if (!value.isEmpty())
        refused = !Take(*target, std::exchange(value, {}));
}

// The focus leaves the control. Its own handler comes first and may keep the focus. What was typed counts, wherever the
// user goes.
void TKorCompGrid::ControlExit(TComponent* sender)
{
    itsExit(sender);
    // Moving between the fields of one panel is not leaving it: the control stays as long as the
    // focus is anywhere inside.
    if (active && !active->Contains(Form()->ActiveControl()))
        Deactivate(false);
}

void TKorCompGrid::Deactivate(bool cancel)
{
    TWinControl* control = active;
    if (!control)
        return;
    const int col = lastCol, row = lastRow;
    // The state is cleared and the exit handler restored before the control is hidden, since
    // hiding can move the focus. A second call then finds nothing active and returns.
    active = {};
    lastCol = lastRow = -1;
    control->OnExit = itsExit;
    if (Form())
        Form()->CellKey = {};
    QString text = Cells(col, row);
    control->SetVisible(false);
    if (cancel)
        return;
    // The handler receives the present text of the cell and may change it. It may also remove
    // rows, so the row is checked again before the cell is written.
    OnSetDataValue(this, col, row, text);
    if (row < RowCount())
        SetCells(col, row, text);
}

// By key: the focus goes back to the grid, which runs the exit of the control. Esc gives up what was typed, so nothing
// checks it.
void TKorCompGrid::Leave(bool cancel)
{
    // Copied first, because closing the control resets lastCol and lastRow.
    const int col = lastCol, row = lastRow;
    if (cancel) {
        const TRef<TWinControl> control = active;
        Deactivate(true);
        const TGivenUpField left(control.get());
        SetFocus();
    } else if (SetFocus() && !active)
        NextEditableCell(col, row);
}

bool TKorCompGrid::LeaveByArrow(uint16_t key)
{
    TWinControl* field = FieldOf(active);
    // Only edits of one line give up the arrows; a memo needs them to move between its lines.
    if ((key != VK_UP && key != VK_DOWN) || !dynamic_cast<TCustomEdit*>(field) || dynamic_cast<TMemo*>(field))
        return false;
    const int col = lastCol, row = lastRow + (key == VK_DOWN ? 1 : -1);
    // On the first or last row the entry is still stored, but the selection does not move. The key
    // counts as used in any case.
    if (SetFocus() && !active && row >= FixedRows() && row < RowCount())
        MoveTo(col, row);
    return true;
}

void TKorCompGrid::ClearActiveControl()
{
    if (!active || activating)
        return;
    // With the focus inside, closing goes through the exit handler, which may refuse. Without it
    // no exit would come, so the value is stored directly.
    if (Form() && active->Contains(Form()->ActiveControl()))
        SetFocus();  // its exit stores, or keeps it
    else
        Deactivate(false);
}

void TKorCompGrid::CellKey(uint16_t& key, unsigned shift)
{
    // A key of 0 is the request to close the control, not a key that was pressed.
    if (!key)
        return ClearActiveControl();
    // Several copied cells do not fit into one field, so the open entry is given up.
    if (active && key == 'V' && shift == ssCtrl && TClipboard::HoldsCells())
        return Leave(true);  // the key goes on to the grid, which has a place for all of them
    if (!active || !active->Contains(Form()->ActiveControl()) || shift & (ssCtrl | ssAlt))
        return;
    if (!shift && LeaveByArrow(key)) {
        key = 0;
        return;
    }
    if (key != VK_RETURN && key != VK_TAB && key != VK_ESCAPE)
        return;
    const bool cancel = key == VK_ESCAPE;
    key = 0;
    Leave(cancel);
}

void TKorCompGrid::NextEditableCell(int col, int row)
{
    if (OnCellDone)
        return OnCellDone(col, row);
    // The number of steps is limited, so the search ends when no cell is open. It runs to the
    // right, then to the next row, and from the last row back to the first.
    for (int left = ColCount() * std::max(DataRowCount(), 1); left > 0; left--) {
        if (++col >= ColCount()) {
            col = FixedCols();
            if (++row >= RowCount())
                row = FixedRows();
        }
        const TStrColumn* column = ColumnAt(col);
        if (ColWidths(col) > 0 && (!column || (column->ColVisible() && column->ColEnabled)) && CellOpen(col, row)) {
            MoveTo(col, row);
            return;
        }
    }
}

// --- what the user does in the grid

void TKorCompGrid::SetValue(const QString& text)
{
    value = text;
    refused = false;
    // Activate takes the waiting text once the control is filled. If it returns early, the text is
    // cleared below, so it cannot turn up in the next cell.
    Activate(FindColumnControl(Col()), Col(), Row());
    value.clear();
}

void TKorCompGrid::SetTextFromOutside(const QString& text)
{
    if (!FindColumnControl(Col()))
        return TStrGrid::SetTextFromOutside(text);
    Deactivate(true);
    SetValue(text);
    // A refused text is given up and an accepted one stored. If active is still set after that,
    // the control has kept the focus.
    if (active)
        Leave(refused);
}

static bool Reads(TKorEdit& field, const QString& text)
{
    const QString number = TClipboard::NumberIn(text);
    return field.TypeOfField == taDouble ? IsFloatText(number) : IsIntegerText(number);
}

// Empty fields leave their cell as it is. A text that is no number stops everything before it begins; what the form
// refuses later, by its own rules, is named after what went in.
void TKorCompGrid::PasteRows()
{
    const auto pasted = TClipboard::Rows();
    std::vector<int> to;
    // Hidden columns take no field: starting at column 2 with column 3 hidden, the fields go to 2,
    // 4, 5 and so on.
    for (int col = Col(); col < ColCount(); col++)
        if (ColWidths(col) > 0)
            to.push_back(col);
    TLeftOut leftOut;
    for (size_t row = 0; row < pasted.size(); row++)
        for (size_t i = 0; i < size_t(pasted[row].size()); i++) {
            const QString& text = pasted[row][qsizetype(i)];
            TKorEdit* number = i < to.size() ? NumberFieldOf(FindColumnControl(to[i])) : nullptr;
            // Also notes texts beyond the last column. Since these stop the paste here, PasteRow
            // can use the target of every text that is not empty.
            if (!text.isEmpty() && (i >= to.size() || (number && !Reads(*number, text))))
                leftOut.Cell(row, i < to.size() ? Cells(to[i], 0) : QString(), text);
        }
    if (!leftOut.Empty())
        RaiseWarning(leftOut.Text(false));
    const int first = Row();
    size_t row = 0;
    try {
        while (row < pasted.size() && PasteRow(pasted[row], to, first + int(row), row, leftOut))
            row++;
    } catch (const EKorvanWarning& why) {
        // Names the lines from the interrupted one on, together with the reason, so the user knows
        // where to continue.
        leftOut.RowsFrom(row, false);
        RaiseWarning(QString(why.what()) + '\n' + leftOut.Text(true));
    } catch (const EAbort&) {
        leftOut.RowsFrom(row, false);
    }
    if (!leftOut.Empty())
        RaiseWarning(leftOut.Text(true));
    if (!leftOut.Columns().isEmpty())
        TellInStatusLine(*this, leftOut.ColumnsText());
}

// False: it ends here, since the list does, or a field keeps its text for the user to correct.
bool TKorCompGrid::PasteRow(
    const QStringList& texts, const std::vector<int>& to, int row, size_t place, TLeftOut& leftOut)
{
    if (row >= RowCount())
        OnAddLine(this);
    // The form may have declined to add a line, so the count is asked again.
    if (row >= RowCount()) {
        leftOut.RowsFrom(place, true);
        return false;
    }
    for (size_t i = 0; i < size_t(texts.size()); i++) {
        const QString& text = texts[qsizetype(i)];
        // The empty text must be tested first, since such a field may have no target column. Cells
        // that already hold the text are skipped, and the form is not asked about them.
        if (text.isEmpty() || Cells(to[i], row) == text)
            continue;
        bool allowed = true;
        if (!FindColumnControl(to[i])) {
            leftOut.Column(Cells(to[i], 0));
            continue;
        }
        OnCheckDataValue(this, to[i], row, allowed);
        // The cell has to be the current one, because SetTextFromOutside works on Col() and Row().
        if (!allowed || !MoveTo(to[i], row)) {
            leftOut.Cell(place, Cells(to[i], 0), text);
            continue;
        }
        SetTextFromOutside(text);
        if (refused)
            leftOut.Cell(place, Cells(to[i], 0), text);
        // The field has kept the focus for a correction, so going on would write over it.
        if (active) {
            leftOut.RowsFrom(place, false);
            return false;
        }
    }
    return true;
}

bool TKorCompGrid::SelectCell(int col, int row)
{
    ClearActiveControl();
    // While a control stays open, no other cell can be selected.
    return !active && TStrGrid::SelectCell(col, row);
}

void TKorCompGrid::DblClick()
{
    TStrGrid::DblClick();
    Activate(FindColumnControl(Col()), Col(), Row());
}

bool TKorCompGrid::KeyAction(uint16_t key, unsigned shift)
{
    if ((key == VK_F2 || key == VK_SPACE || key == VK_RETURN) && !shift && FindColumnControl(Col())) {
        const bool passes = NumbersFollow && NumberFieldOf(FindColumnControl(Col()));
        // F2 and the space bar try to open the cell. Enter opens it only if it may be edited and
        // is not a number with NumbersFollow set; otherwise it moves on.
        if (key != VK_RETURN || (CellOpen(Col(), Row()) && !passes))
            Activate(FindColumnControl(Col()), Col(), Row());
        else
            NextEditableCell(Col(), Row());
        return true;
    }
    if (key == 'V' && shift == ssCtrl) {
        // Columns without a control go through PasteRows even for a single text, which then
        // reports the column as left out. A single text for a control stays open in it.
        if (TClipboard::HoldsCells() || !FindColumnControl(Col()))
            PasteRows();
        else
            SetValue(TClipboard::AsText().trimmed());
        return true;
    }
    return TStrGrid::KeyAction(key, shift);
}

void TKorCompGrid::CharAction(char16_t key)
{
    if (key <= ' ' || !FindColumnControl(Col()))
        return TStrGrid::CharAction(key);
    Activate(FindColumnControl(Col()), Col(), Row());
    // The character that opened the control is passed on to it, so the first key is not lost.
    if (active)
        Form()->Char(key);
}
