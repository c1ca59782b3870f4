#include "platform/ui/grid_control.h"
#include "platform/base/errors.h"
#include "platform/base/property_table.h"
#include "platform/base/turkish.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"
#include "platform/ui/layout.h"
#include "platform/ui/list.h"

PUBLISH(TGridControl, TCustomGrid, PAIR(TGridControl, FilterRow), PAIR(TGridControl, GroupBox), FIELD(TGridControl, MultiSelect),
        READ_PROP(TGridControl, "RowCount", c.View().Rows().Count()), READ_PROP(TGridControl, "FocusedRecord", c.FocusedRecord()))

TGridControl::TGridControl(TComponent* owner, const char* name, TGridRows* rows) : TCustomGrid(owner, name), view(rows ? rows : &memory)
{
    view.OnChange = [this] { ViewChanged(); };
}

void TGridControl::ViewChanged()
{
    moved = true;
    Changed(TChange::Cells);
    RowsShown();
}

// --- the current row and the chosen ones

int TGridControl::FocusedRow() const
{
    if (moved) {
        moved = false;
        if (focusedRec >= 0 && view.RowOf(focusedRec) >= 0)
            focusedRow = view.RowOf(focusedRec);
        focusedRow = std::min(focusedRow, view.RowCount() - 1);
    }
    return focusedRow;
}

bool TGridControl::FocusRow(int row)
{
    if (row < 0 || row >= view.RowCount())
        return false;
    if (row != FocusedRow()) {
        if (Editing())
            EndEdit(true);
        if (const auto places = Places(); !FocusedCol() && !places.empty())
            focusedCol = places.front().col;            // some cell of the row is seen to be the current one
        focusedRow = row;
        focusedRec = view.Record(row);
        ShowFocus();
        OnFocusedChanged(this);
    }
    return true;
}

void TGridControl::FocusCol(TGridCol* col)
{
    focusedCol = col;
    ShowFocus();
}

bool TGridControl::FocusGridRow(int rec)
{
    if (rec < 0 || rec >= view.Rows().Count())
        return false;
    if (view.RowOf(rec) < 0 && std::find(view.Records().begin(), view.Records().end(), rec) == view.Records().end())
        view.ClearFilter();
    if (view.RowOf(rec) < 0)
        view.OpenAll(true);
    return FocusRow(view.RowOf(rec));
}

void TGridControl::ShowFocus()
{
    const int row = FocusedRow();
    if (row >= 0 && row < topRow)
        ScrollVertically(row);
    else if (row >= topRow + Page())
        ScrollVertically(row - Page() + 1);
    for (const TPlace& place : Places())
        if (place.col == focusedCol && !place.col->Fixed) {
            int fixed = 0;
            for (const TPlace& other : Places())
                fixed += other.col->Fixed ? other.w : 0;
            if (place.x < fixed)
                ScrollHorizontally(left + place.x - fixed);
            else if (place.x + place.w > RoomWidth())
                ScrollHorizontally(left + std::min(place.x - fixed, place.x + place.w - RoomWidth()));
        }
    Changed(TChange::Caret);
}

void TGridControl::Select(int rec, bool on)
{
    if (selected.contains(rec) == on)
        return;
    if (!MultiSelect)
        selected.clear();
    if (on)
        selected.insert(rec);
    else
        selected.remove(rec);
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

void TGridControl::SelectAll()
{
    if (!MultiSelect)
        return;
    view.ReadAll();
    selected = QSet<int>(view.Records().begin(), view.Records().end());
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

void TGridControl::ClearSelection()
{
    if (selected.isEmpty())
        return;
    selected.clear();
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

std::vector<int> TGridControl::SelectedRecords() const
{
    std::vector<int> records;
    for (int rec : view.Records())
        if (selected.contains(rec))
            records.push_back(rec);
    return records;
}

int TGridControl::SelectedIndex() const
{
    const auto records = SelectedRecords();
    return records.empty() ? -1 : records[0];
}

// A plain move chooses the row alone; Ctrl turns one, Shift takes all rows from where it began.
void TGridControl::MoveFocus(int row, unsigned shift)
{
    row = std::max(std::min(row, view.RowCount() - 1), 0);
    if (!FocusRow(row))
        return;
    const int rec = view.Record(row);
    QSet<int> now;
    if (MultiSelect && shift & ssShift && anchor >= 0) {
        for (int r = std::min(anchor, row); r <= std::max(anchor, row); r++)
            if (view.Record(r) >= 0)
                now.insert(view.Record(r));
    } else {
        anchor = row;
        if (MultiSelect && shift & ssCtrl) {
            now = selected;
            if (!now.remove(rec) && rec >= 0)
                now.insert(rec);
        } else if (rec >= 0)
            now.insert(rec);
    }
    if (now == selected)
        return;
    selected = now;
    Changed(TChange::Cells);
    OnSelectionChanged(this);
}

// --- places

std::vector<TGridControl::TPlace> TGridControl::Places() const
{
    std::vector<TPlace> places;
    int x = 0;
    for (bool fixed : {true, false}) {
        if (!fixed)
            x -= left;
        for (int i = 0; i < view.ColCount(); i++)
            if (TGridCol& col = view.Cols(i); col.Visible && col.GroupPlace < 0 && col.Fixed == fixed) {
                places.push_back({&col, x, col.Width});
                x += col.Width;
            }
    }
    return places;
}

TScrollRange TGridControl::Vertical() const { return {topRow, Page(), view.RowCount()}; }

TScrollRange TGridControl::Horizontal() const
{
    int fixed = 0, all = 0;
    for (const TPlace& place : Places()) {
        fixed += place.col->Fixed ? place.w : 0;
        all += place.w;
    }
    return {left, std::max(RoomWidth() - fixed, 1), all - fixed};
}

void TGridControl::ScrollVertically(int first)
{
    first = std::max(std::min(first, view.RowCount() - Page()), 0);
    if (first == topRow)
        return;
    if (Editing())
        EndEdit(true);
    topRow = first;
    Changed(TChange::Caret);
    RowsShown();
    OnTopRowChanged(this);
}

void TGridControl::ScrollHorizontally(int first)
{
    const TScrollRange range = Horizontal();
    first = std::max(std::min(first, range.count - range.page), 0);
    if (first == left)
        return;
    if (editor)
        EndEdit(true);
    left = first;
    Changed(TChange::Caret);
}

void TGridControl::Resized()
{
    TCustomGrid::Resized();
    ScrollVertically(topRow);
    ScrollHorizontally(left);
    RowsShown();
}

void TGridControl::SetFilterRow(bool on)
{
    filterRow = on;
    Changed(TChange::Cells);
}

void TGridControl::SetGroupBox(bool on)
{
    groupBox = on;
    Changed(TChange::Cells);
}

void TGridControl::SetRowHeight(int pixels)
{
    rowHeight = std::max(pixels, 10);
    Changed(TChange::Cells);
}

bool TGridControl::SetLayout(const QString& text)
{
    if (!view.SetLayout(text))
        return false;
    for (int i = 0; i < view.ColCount(); i++)
        if (!view.Cols(i).Filter.isEmpty())
            filterRow = true;
    return true;
}

TGridControl::THit TGridControl::HitTest(int x, int y) const
{
    THit hit;
    if (x < 0 || y < 0 || x >= Width() || y >= Height())
        return hit;
    const int titles = groupBox ? 32 : 0;
    if (y < titles) {
        hit.part = gpGroupBox;
        int at = 8;
        for (TGridCol* col : view.GroupCols()) {
            const int w = TextWidth(col->Caption) + 28;
            if (x >= at && x < at + w)
                hit.col = col;
            at += w + 6;
        }
        return hit;
    }
    const auto places = Places();
    for (auto place = places.rbegin(); place != places.rend(); ++place) {      // fixed columns lie above the others
        if (y < titles + 24 && std::abs(place->x + place->w - x) <= 4)
            return {gpEdge, -1, place->col};
        if (x >= place->x && x < place->x + place->w)
            hit.col = place->col;
    }
    if (y < titles + 24) {
        hit.part = gpTitle;
        if (hit.col && HasValues(*hit.col))
            if (const TBounds title = TitleOf(*hit.col); x >= title.x + title.w - 20)
                hit.part = gpValues;
    }
    else if (y < RowsTop())
        hit.part = gpFilter;
    else if (y >= RowsEnd())
        hit.part = gpTotal;
    else if (const int row = topRow + (y - RowsTop()) / rowHeight; row < view.RowCount()) {
        hit.part = gpRow;
        hit.row = row;
    }
    return hit;
}

TCursor TGridControl::CursorAt(int x, int y) const
{
    const THit hit = HitTest(x, y);
    return hit.part == gpEdge ? crSizeWE : hit.part == gpRow && hit.col && hit.col->Kind == gcLink && view.Record(hit.row) >= 0 ? crHandPoint : crDefault;
}

// --- drawing

void TGridControl::Draw(const TDrawCell& cell) const
{
    const auto places = Places();
    int y = 0;
    if (groupBox) {
        TCellLook box;
        box.role = TCellRole::Group;
        const auto by = view.GroupCols();
        if (by.empty()) {
            box.text = CommonText(9218);
            box.grey = true;
        }
        cell({0, 0, Width(), 32}, box);
        int x = 8;
        for (const TGridCol* col : by) {
            TCellLook title{.text = col->Caption, .role = TCellRole::Title};
            title.sorted = col->Descending ? -1 : 1;
            const int w = TextWidth(col->Caption) + 28;
            cell({x, 4, w, 24}, title);
            x += w + 6;
        }
        y = 32;
    }
    // Fixed columns are drawn last, so that they cover what was scrolled below them.
    auto line = [&](int top, int height, auto look) {
        for (bool fixed : {false, true})
            for (const TPlace& place : places)
                if (place.col->Fixed == fixed && place.x < Width() && place.x + place.w > 0)
                    cell({place.x, top, place.w, height}, look(*place.col));
    };
    line(y, 24, [&](const TGridCol& col) {
        TCellLook look{.text = col.Caption, .role = TCellRole::Title};
        look.alignment = col.Numeric() ? taRightJustify : taLeftJustify;
        look.sorted = col.SortPlace < 0 ? 0 : col.Descending ? -1 : 1;
        look.bold = !col.OneOf.isEmpty() || !col.Filter.isEmpty();
        look.values = !HasValues(col) ? tkNone : col.OneOf.isEmpty() ? tkOff : tkOn;
        return look;
    });
    y += 24;
    if (filterRow) {
        line(y, 24, [&](const TGridCol& col) {
            TCellLook look{.text = col.Filter, .role = TCellRole::Filter};
            if (col.Kind == gcCheck && !col.Filter.isEmpty())
                look.tick = col.Filter == "1" ? tkOn : tkOff;
            return look;
        });
        y += 24;
    }
    const int current = FocusedRow();
    for (int row = topRow; row < view.RowCount() && y < RowsEnd(); row++, y += rowHeight) {
        if (const TGridGroup* group = view.Group(row)) {
            TCellLook look{.text = QString("%1: %2 (%3)").arg(group->col->Caption, group->text).arg(group->count), .role = TCellRole::Group};
            look.icon = group->open ? "go-down" : "go-next";
            look.current = row == current;
            const int indent = group->level * 18;
            cell({indent, y, Width() - indent, rowHeight}, look);
            for (const TPlace& place : places)
                if (place.col->Total != gtNone && place.x > 200 && place.x < Width())
                    cell({place.x, y, place.w, rowHeight}, {.text = view.Total(*place.col, group), .role = TCellRole::Group, .alignment = taRightJustify});
            continue;
        }
        const int rec = view.Record(row);
        line(y, rowHeight, [&](const TGridCol& col) {
            TCellLook look;
            look.alignment = col.Numeric() ? taRightJustify : taLeftJustify;
            look.odd = row % 2;
            look.selected = selected.contains(rec) || (row == current && !MultiSelect);
            look.current = row == current && &col == focusedCol;
            if (col.Kind == gcCheck) {
                const QVariant value = view.Value(rec, col);
                look.tick = value.toBool() ? tkOn : tkOff;
            } else if (col.Kind == gcButton)
                look.text = col.Caption;
            else
                look.text = view.Text(rec, col);
            look.underline = col.Kind == gcLink;
            LookOf(rec, col, look);
            return look;
        });
        for (const TPlace& place : places)              // the button at the end of a cell
            if (place.col->Kind == gcButtonEdit && place.x < Width() && place.x + place.w > ButtonWidth)
                cell({place.x + place.w - ButtonWidth, y, ButtonWidth, rowHeight}, {.text = "…", .alignment = taCenter, .odd = bool(row % 2)});
    }
    if (view.HasTotals())
        line(RowsEnd(), 24, [&](const TGridCol& col) {
            return TCellLook{.text = view.Total(col), .role = TCellRole::Total, .alignment = taRightJustify};
        });
}

void TGridControl::BestFit(TGridCol* only)
{
    const int from = std::max(topRow - 100, 0), end = std::min(topRow + 400, view.RowCount());
    for (int i = 0; i < view.ColCount(); i++) {
        TGridCol& col = view.Cols(i);
        if ((only && only != &col) || !col.Visible)
            continue;
        int width = TextWidth(col.Caption) + (col.SortPlace < 0 ? 14 : 28);
        if (col.Kind != gcCheck)
            for (int row = from; row < end; row++)
                if (const int rec = view.Record(row); rec >= 0)
                    width = std::max(width, TextWidth(view.Text(rec, col)) + 14);
        if (col.Total != gtNone)
            width = std::max(width, TextWidth(view.Total(col), true) + 14);
        col.Width = std::min(width, std::max(Width() * 85 / 100, 100));
    }
    Changed(TChange::Cells);
}

void TGridControl::ShareWidth()
{
    const auto places = Places();
    int all = 0, done = 0, given = 0;
    for (const TPlace& place : places)
        all += place.w;
    if (!all || RoomWidth() <= 0)
        return;
    for (const TPlace& place : places) {                // whole pixels, without a gap at the end
        done += place.w;
        const int edge = int(int64_t(done) * RoomWidth() / all);
        place.col->Width = edge - given;
        given = edge;
    }
    Changed(TChange::Cells);
}

// --- the mouse

void TGridControl::Press(int x, int y, unsigned shift)
{
    held = HitTest(x, y);
    heldX = x;
    heldShift = shift;
    dragging = false;
    if (held.part == gpFilter && held.col && held.col->CanFilter) {
        if (held.col->Kind == gcCheck) {                // all, ticked, not ticked
            const QString next = held.col->Filter.isEmpty() ? "1" : held.col->Filter == "1" ? "0" : "";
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
    if (const TGridGroup* group = view.Group(held.row)) {
        FocusRow(held.row);
        return view.Open(held.row, !group->open);
    }
    TGridCol* col = held.col;
    if (col)
        focusedCol = col;
    MoveFocus(held.row, shift);
    const int rec = view.Record(held.row);
    if (rec < 0)
        return;
    if (col && col->Kind == gcCheck && CanEdit(rec, *col))
        Toggle(rec, *col);
    else if (col && (col->Kind == gcButton || col->Kind == gcLink || (col->Kind == gcButtonEdit && x >= CellEnd(*col) - ButtonWidth)))
        OnCellButton(this, rec, col);
    OnCellClick(this, rec, col);
    Click();
}

void TGridControl::Drag(int x, int y)
{
    if (held.part == gpEdge) {
        held.col->Width = std::max(held.col->Width + x - heldX, 10);
        heldX = x;
        Changed(TChange::Cells);
    } else if (std::abs(x - heldX) > 6 || HitTest(x, y).part != held.part)
        dragging = true;
}

void TGridControl::Lift(int x, int y)
{
    const THit to = HitTest(x, y), from = held;
    const bool drag = dragging;
    held = {};
    dragging = false;
    if (from.part == gpValues && !drag)
        ShowValues(*from.col);
    else if ((from.part == gpTitle || from.part == gpValues) && from.col) {
        if (!drag) {
            if (from.col->CanSort)
                view.SortBy(*from.col, from.col->SortPlace >= 0 && !from.col->Descending, heldShift & ssShift);
        } else if (to.part == gpGroupBox)
            view.GroupBy(*from.col);
        else if ((to.part == gpTitle || to.part == gpValues) && to.col && from.col->CanMove && to.col->CanMove)
            view.MoveCol(view.IndexOf(from.col), view.IndexOf(to.col));
    } else if (from.part == gpGroupBox && from.col && drag && to.part != gpGroupBox)
        view.Ungroup(*from.col);
    else if (from.part == gpRow && drag && RowMoving && to.part == gpRow && to.row != from.row && view.Record(from.row) >= 0 && view.Record(to.row) >= 0)
        OnRowMoved(this, view.Record(from.row), view.Record(to.row));
}

void TGridControl::DoublePress(int x, int y)
{
    const THit hit = HitTest(x, y);
    if (hit.part == gpEdge)
        return BestFit(hit.col);
    const int rec = hit.part == gpRow ? view.Record(hit.row) : -1;
    if (rec < 0)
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
    switch (key) {
    case VK_UP: MoveFocus(row - 1, shift & ssShift); return true;
    case VK_DOWN: MoveFocus(row + 1, shift & ssShift); return true;
    case VK_PRIOR: MoveFocus(row - Page(), shift & ssShift); return true;
    case VK_NEXT: MoveFocus(row + Page(), shift & ssShift); return true;
    case VK_HOME:
    case VK_END: {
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
    view.ReadAll();
    const QString wanted = SearchText(typed);
    const int count = view.RowCount(), from = std::max(FocusedRow(), 0) + (typed.size() == 1);
    for (int i = 0; i < count; i++) {
        const int row = (from + i) % count;
        if (const int rec = view.Record(row); rec >= 0 && SearchText(view.Text(rec, *col)).startsWith(wanted))
            return MoveFocus(row, 0);
    }
}
