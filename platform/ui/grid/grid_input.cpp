/*
 * Turns mouse and keyboard input into changes of focus, edits, sorting, grouping and column
 * widths. Press keeps what lies under the mouse in held, Drag finds out whether the movement
 * counts as a drag, and Lift decides by where it began and where it ended, so the three have to
 * come in that order. Keys with a meaning of their own go through KeyAction; letters go through
 * CharAction, which opens an editor or else searches the rows. Row numbers here count shown rows,
 * group headings among them, and view.Record turns them into records.
 */
#include "platform/base/turkish.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"
#include "platform/ui/grid/grid_control.h"

// --- the mouse

void TGridControl::Press(int x, int y, unsigned shift)
{
    held = HitTest(x, y);
    heldX = x;
    heldShift = shift;
    dragging = false;
    if (held.part == gpFilter && held.col && held.col->CanFilter) {
        if (held.col->Kind == gcCheck) {  // all, ticked, not ticked
            const QString next = held.col->Filter.isEmpty() ? "1" : held.col->Filter == "1" ? "0" : "";
            // Back to the first row before the filter narrows the list, as the old scroll position
            // may lie beyond its new end.
            topRow = 0;
            view.SetFilter(*held.col, next);
            return OnFilterChanged(this);
        }
        for (const TPlace& place : Places())
            if (place.col == held.col) {
                if (editor)
                    EndEdit(true);
                filtered = held.col;
                OpenEditor(*held.col, {place.x, RowsTop() - 24, place.w, 24}, held.col->Filter);
            }
        return;
    }
    if (held.part != gpRow)
        return;
    // A press on a heading opens or closes its group and ends here, so no cell event is raised for
    // it.
    if (const TGridGroup* group = view.Group(held.row)) {
        FocusRow(held.row);
        return view.Open(held.row, !group->open);
    }
    TGridCol* col = held.col;
    if (col)
        focusedCol = col;
    const int rec = view.Record(held.row);
    // Chosen rows may be dragged together: the choice narrows only when the mouse goes up without that.
    if (!RowMoving || (shift & (ssShift | ssCtrl)) || rec < 0 || !Selected(rec))
        MoveFocus(held.row, shift);
    if (rec < 0)
        return;
    if (col && col->Kind == gcCheck && CanEdit(rec, *col))
        Toggle(rec, *col);
    else if (col
        && (col->Kind == gcButton || col->Kind == gcLink
            || (col->Kind == gcButtonEdit && x >= CellEnd(*col) - ButtonWidth)))
        OnCellButton(this, rec, col);
    else if (col && col->Kind == gcDropDown && !(shift & (ssShift | ssCtrl)) && BeginEdit())
        editor->SetProp("DroppedDown", true);
    OnCellClick(this, rec, col);
    Click();
}

void TGridControl::Drag(int x, int y)
{
    if (held.part == gpEdge) {
        // The step is measured from the last call, not from the press: pressed at 100 with width
        // 60, moves to 105 and 112 give 65 and then 72. Without moving heldX along, the first 5
        // would count twice.
        held.col->Width = std::max(held.col->Width + x - heldX, 10);
        heldX = x;
        Changed(TChange::Cells);
    } else if (const THit at = HitTest(x, y);
               std::abs(x - heldX) > 6 || at.part != held.part || (RowMoving && at.row != held.row))
        dragging = true;
}

void TGridControl::Lift(int x, int y)
{
    const THit to = HitTest(x, y), from = held;
    const bool drag = dragging;
    // Cleared before the actions below, so a handler that leads back into the grid finds no press
    // pending.
    held = {};
    dragging = false;
    if (from.part == gpValues && !drag)
        ShowValues(*from.col);
    else if ((from.part == gpTitle || from.part == gpValues) && from.col) {
        // A click sorts upwards unless the column is already sorted so, then downwards; with shift
        // it joins the order of the other columns.
        if (!drag) {
            if (from.col->CanSort)
                view.SortBy(*from.col, from.col->SortPlace >= 0 && !from.col->Descending, heldShift & ssShift);
        } else if (to.part == gpGroupBox)
            view.GroupBy(*from.col);
        else if ((to.part == gpTitle || to.part == gpValues) && to.col && from.col->CanMove && to.col->CanMove)
            view.MoveCol(view.IndexOf(from.col), view.IndexOf(to.col));
    } else if (from.part == gpGroupBox && from.col && drag && to.part != gpGroupBox)
        view.Ungroup(*from.col);
    else if (from.part == gpRow && drag && RowMoving && to.part == gpRow && to.row != from.row
        && view.Record(from.row) >= 0 && view.Record(to.row) >= 0)
        OnRowMoved(this, view.Record(from.row), view.Record(to.row));
    else if (from.part == gpRow && RowMoving && !(heldShift & (ssShift | ssCtrl)))
        MoveFocus(from.row, 0);
}

void TGridControl::DoublePress(int x, int y)
{
    const THit hit = HitTest(x, y);
    if (hit.part == gpEdge)
        return BestFit(hit.col);
    const int rec = hit.part == gpRow ? view.Record(hit.row) : -1;
    if (rec < 0)
        return;
    // With no handler for a double click the cell goes into editing, and an editor opened by the
    // first press counts as success.
    if (!OnCellDblClick && !OnDblClick && (editor || BeginEdit()))
        return;
    OnCellDblClick(this, rec, hit.col);
    DblClick();
}

// --- keys

bool TGridControl::KeyAction(uint16_t key, unsigned shift)
{
    const int row = FocusedRow();
    const TGridGroup* group = view.Group(row);
    const bool ctrl = shift & ssCtrl;
    if (shift & ssAlt)
        return false;
    if (row < 0 && (key == VK_SPACE || key == VK_LEFT || key == VK_RIGHT))
        key = VK_DOWN;  // who comes by key finds no row chosen
    switch (key) {
    case VK_UP: MoveFocus(row - 1, shift & ssShift); return true;
    case VK_DOWN: MoveFocus(row + 1, shift & ssShift); return true;
    case VK_PRIOR: MoveFocus(row - Page(), shift & ssShift); return true;
    case VK_NEXT: MoveFocus(row + Page(), shift & ssShift); return true;
    case VK_HOME:
    case VK_END: {
        // RowCount knows just the records fetched so far, so the rest is read before the last row
        // is looked for.
        if (ctrl && key == VK_END)
            view.ReadAll();
        if (ctrl)
            MoveFocus(key == VK_HOME ? 0 : view.RowCount() - 1, shift & ssShift);
        else if (const auto places = Places(); !places.empty())
            FocusCol(key == VK_HOME ? places.front().col : places.back().col);
        return true;
    }
    case VK_LEFT:
    case VK_RIGHT: {
        if (group) {
            view.Open(row, key == VK_RIGHT);
            return true;
        }
        const auto places = Places();
        auto at = std::find_if(places.begin(), places.end(), [&](auto& place) { return place.col == focusedCol; });
        if (at == places.end())
            at = places.begin();
        else if (key == VK_RIGHT && at + 1 != places.end())
            ++at;
        else if (key == VK_LEFT && at != places.begin())
            --at;
        if (at != places.end())
            FocusCol(at->col);
        return true;
    }
    case VK_SPACE:
        if (group)
            view.Open(row, !group->open);
        else if (const int rec = view.Record(row); rec >= 0 && FocusedCol() && focusedCol->Kind == gcCheck) {
            if (CanEdit(rec, *focusedCol))
                Toggle(rec, *focusedCol);
        } else if (rec >= 0 && !BeginEdit()) {
            OnCellDblClick(this, rec, FocusedCol());
            DblClick();
        }
        return true;
    case VK_F2: return BeginEdit();
    case 'A':
        if (ctrl)
            SelectAll();
        return ctrl;
    case 'C':
        if (ctrl)
            TClipboard::SetAsText(CopyText());
        return ctrl;
    case 'V':
        if (ctrl)
            PasteCells();
        return ctrl;
    default: return false;
    }
}

void TGridControl::CharAction(char16_t key)
{
    if (key <= ' ')
        return;
    // The letter that opened the editor is sent on through the form, or the text would lack its
    // first character.
    if (BeginEdit())
        Form()->Char(key);
    else
        SearchTyped(key);
}

// Letters typed in a list that takes no entry go to the next row that begins with them in the current column.
void TGridControl::SearchTyped(char16_t key)
{
    const auto now = std::chrono::steady_clock::now();
    if (now - typedAt > std::chrono::milliseconds(1500))
        typed.clear();
    typedAt = now;
    typed += QChar(key);
    const TGridCol* col = FocusedCol();
    if (!col)
        return;
    // Read first, so records not fetched yet can be found as well.
    view.ReadAll();
    const QString wanted = SearchText(typed);
    // A first letter starts below the focused row, so the same letter after a pause moves on; with
    // the focus on row 4 it looks from 5. Further letters start at the focused row itself, which
    // may still fit the longer text.
    const int count = view.RowCount(), from = std::max(FocusedRow(), 0) + (typed.size() == 1);
    for (int i = 0; i < count; i++) {
        // Wraps from the last row to the first; with no rows the loop does not run, so count is
        // not 0 here.
        const int row = (from + i) % count;
        if (const int rec = view.Record(row); rec >= 0 && SearchText(view.Text(rec, *col)).startsWith(wanted))
            return MoveFocus(row, 0);
    }
}
