#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"

void TKorCompGrid::SetColumnControl(int i, TWinControl* control)
{
    if (control == this)
        throw std::invalid_argument("Cannot set circular reference object");
    if (size_t(i) >= controls.size())
        controls.resize(size_t(i) + 1);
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
    OnFindControl(this, col, control);
    return control ? control : ColumnControls(col - FixedCols());
}

void TKorCompGrid::TopLeftChanged()
{
    ClearActiveControl();
    TStrGrid::TopLeftChanged();
}

// --- a control over a cell

void TKorCompGrid::Activate(TWinControl* control, int col, int row)
{
    if (!control || !Form() || CellRect(col, row).w <= 0)
        return;
    bool allowed = true;
    OnCheckDataValue(this, col, row, allowed);
    if (!allowed)
        return;
    ClearActiveControl();
    activating = true;
    const std::unique_ptr<bool, void (*)(bool*)> done(&activating, [](bool* flag) { *flag = false; });
    active = control;
    lastCol = col;
    lastRow = row;
    const TBounds cell = CellRect(col, row);
    control->SetBounds(Left() + cell.x, Top() + cell.y, cell.w, cell.h);
    control->SetVisible(true);
    control->BringToFront();
    itsExit = control->OnExit;
    control->OnExit = Method(this, &TKorCompGrid::ControlExit);
    Form()->CellKey = Method(this, &TKorCompGrid::CellKey);
    OnGetDataValue(this, col, row, Cells(col, row));
    TWinControl* target = control;  // of a panel the first field in it
    for (TWinControl* part : control->TabList())
        if (!target->TabStop && part->TabStop && part->CanFocus())
            target = part;
    target->SetFocus();
    if (!value.isEmpty())
        target->SetTextFromOutside(std::exchange(value, {}));
}

// The focus leaves the control. Its own handler comes first and may keep the focus. Moving to the grid stores, moving
// anywhere else does not.
void TKorCompGrid::ControlExit(TComponent* sender)
{
    itsExit(sender);
    if (active && !active->Contains(Form()->ActiveControl()))
        Deactivate(Form()->ActiveControl() != this);
}

void TKorCompGrid::Deactivate(bool cancel)
{
    TWinControl* control = active;
    if (!control)
        return;
    const int col = lastCol, row = lastRow;
    active = {};
    lastCol = lastRow = -1;
    control->OnExit = itsExit;
    if (Form())
        Form()->CellKey = {};
    QString text = Cells(col, row);
    control->SetVisible(false);
    if (cancel)
        return;
    OnSetDataValue(this, col, row, text);
    if (row < RowCount())
        SetCells(col, row, text);
}

// By key: the focus goes back to the grid, which runs the exit of the control. Esc gives up what was typed, so nothing
// checks it.
void TKorCompGrid::Leave(bool cancel)
{
    const int col = lastCol, row = lastRow;
    if (cancel) {
        const TRef<TWinControl> control = active;
        Deactivate(true);
        const TNotifyEvent kept = std::exchange(control->OnExit, {});
        SetFocus();
        if (control)
            control->OnExit = kept;
    } else if (SetFocus() && !active)
        NextEditableCell(col, row);
}

void TKorCompGrid::ClearActiveControl()
{
    if (!active || activating)
        return;
    if (Form() && active->Contains(Form()->ActiveControl()))
        SetFocus();  // its exit stores, or keeps it
    else
        Deactivate(false);
}

void TKorCompGrid::CellKey(uint16_t& key, unsigned shift)
{
    if (!active || !active->Contains(Form()->ActiveControl()) || (key != VK_RETURN && key != VK_TAB && key != VK_ESCAPE)
        || shift & (ssCtrl | ssAlt))
        return;
    const bool cancel = key == VK_ESCAPE;
    key = 0;
    Leave(cancel);
}

void TKorCompGrid::NextEditableCell(int col, int row)
{
    if (OnCellDone)
        return OnCellDone(col, row);
    for (int left = ColCount() * std::max(DataRowCount(), 1); left > 0; left--) {
        if (++col >= ColCount()) {
            col = FixedCols();
            if (++row >= RowCount())
                row = FixedRows();
        }
        const TStrColumn* column = ColumnAt(col);
        if (ColWidths(col) > 0 && (!column || (column->ColVisible() && column->ColEnabled)) && FindColumnControl(col)) {
            MoveTo(col, row);
            return;
        }
    }
}

// --- what the user does in the grid

void TKorCompGrid::SetValue(const QString& text)
{
    value = text;
    Activate(FindColumnControl(Col()), Col(), Row());
    value.clear();
}

void TKorCompGrid::SetTextFromOutside(const QString& text)
{
    if (!FindColumnControl(Col()))
        return TStrGrid::SetTextFromOutside(text);
    Deactivate(true);
    SetValue(text);
    if (active)
        Leave(false);
}

// Empty fields leave their cell as it is. A field that its control refuses stays there for the user, and ends it.
void TKorCompGrid::PasteRows()
{
    const int first = Col();
    int row = Row();
    for (const QStringList& fields : TClipboard::Rows()) {
        if (row >= RowCount())
            OnAddLine(this);
        if (row >= RowCount())
            break;
        int col = first;
        for (const QString& field : fields) {
            while (col < ColCount() && ColWidths(col) <= 0)
                col++;
            if (col < ColCount() && !field.isEmpty() && FindColumnControl(col) && MoveTo(col, row)) {
                SetTextFromOutside(field);
                if (active)
                    return;
            }
            col++;
        }
        row++;
    }
}

bool TKorCompGrid::SelectCell(int col, int row)
{
    ClearActiveControl();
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
        Activate(FindColumnControl(Col()), Col(), Row());
        return true;
    }
    if (key == 'V' && shift == ssCtrl) {
        if (const auto rows = TClipboard::Rows(); rows.size() > 1 || (rows.size() == 1 && rows[0].size() > 1)) {
            PasteRows();
            return true;
        }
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
    if (active)
        Form()->Char(key);
}
