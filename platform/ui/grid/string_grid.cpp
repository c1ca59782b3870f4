/*
 * Keeps texts and object pointers in rows of cells and handles their drawing, scrolling, keys and
 * mouse. Columns have two numberings: the index by which callers name them and the place where
 * they are shown; ColAt leads from place to column, PlaceOf back. The current cell holds a column
 * but top.col a place, so code that uses both must convert. Keys and clicks that choose a cell end
 * in MoveTo, which asks SelectCell before it changes anything. Whatever may leave fewer rows or
 * columns, or more fixed ones, goes through KeepInside, which brings the current cell and the
 * scroll position back into range.
 */
#include "platform/ui/grid/string_grid.h"
#include "platform/base/property_table.h"
#include "platform/ui/form.h"

PUBLISH(TStringGrid, TCustomGrid, PAIR(TStringGrid, ColCount), PAIR(TStringGrid, RowCount),
    PAIR(TStringGrid, FixedCols), PAIR(TStringGrid, FixedRows), PAIR(TStringGrid, Col), PAIR(TStringGrid, Row),
    PAIR(TStringGrid, LeftCol), PAIR(TStringGrid, TopRow), PAIR(TStringGrid, DefaultRowHeight))

TStringGrid::TStringGrid(TComponent* owner, const char* name)
    : TCustomGrid(owner, name), rows(5), widths(5, DefaultColWidth)
{}

// --- size

void TStringGrid::SetColCount(int count)
{
    count = std::max(count, 1);
    widths.resize(size_t(count), DefaultColWidth);
    // Otherwise a place could lead to a column that is gone. What stays has no gaps, so columns
    // added later stand at their own index: 2, 0, 3, 1 cut to two columns becomes 0, 1.
    std::erase_if(order, [count](int col) { return col >= count; });
    for (std::vector<Cell>& row : rows)
        if (row.size() > size_t(count))
            row.resize(size_t(count));
    KeepInside();
}

void TStringGrid::SetRowCount(int count)
{
    rows.resize(size_t(std::max(count, 1)));
    KeepInside();
}

void TStringGrid::SetFixedCols(int count)
{
    fixedCols = std::max(count, 0);
    KeepInside();
}

void TStringGrid::SetFixedRows(int count)
{
    fixedRows = std::max(count, 0);
    KeepInside();
}

void TStringGrid::KeepInside()
{
    // At most the last index and at least the first that is not fixed; if all are fixed, the last.
    // Of 5 with 1 fixed, 7 becomes 4 and 0 becomes 1.
    auto inside = [](int n, int fixed, int count) {
        return std::max(std::min(n, count - 1), std::min(fixed, count - 1));
    };
    current = {inside(current.col, fixedCols, ColCount()), inside(current.row, fixedRows, RowCount())};
    top = {inside(top.col, fixedCols, ColCount()), inside(top.row, fixedRows, RowCount())};
    Changed(TChange::Cells);
}

// --- cells

TStringGrid::Cell& TStringGrid::At(int col, int row)
{
    auto& cells = rows.at(size_t(row));
    if (size_t(col) >= widths.size())
        throw std::out_of_range("Grid index out of range");
    // A row may be shorter than the grid is wide; it is filled up here, when a cell beyond its end
    // is first needed.
    if (cells.size() <= size_t(col))
        cells.resize(widths.size());
    return cells[size_t(col)];
}

QString TStringGrid::Cells(int col, int row) const
{
    // The cast makes a negative index huge, so it fails the same test. Cells beyond the end of a
    // short row read as empty.
    if (size_t(row) >= rows.size() || size_t(col) >= rows[size_t(row)].size())
        return {};
    return rows[size_t(row)][size_t(col)].text;
}

void* TStringGrid::Objects(int col, int row) const
{
    if (size_t(row) >= rows.size() || size_t(col) >= rows[size_t(row)].size())
        return nullptr;
    return rows[size_t(row)][size_t(col)].object;
}

void TStringGrid::SetCells(int col, int row, const QString& text)
{
    Cell& cell = At(col, row);
    if (cell.text == text)
        return;
    cell.text = text;
    CellChanged(col, row);
}

void TStringGrid::SetObjects(int col, int row, void* object) { At(col, row).object = object; }

QStringList TStringGrid::Rows(int row) const
{
    QStringList texts;
    for (int col = 0; col < ColCount(); col++)
        texts += Cells(col, row);
    return texts;
}

void TStringGrid::SetRows(int row, const QStringList& texts)
{
    auto& cells = rows.at(size_t(row));
    // The objects of the row go too. With too few texts the row stays short and the rest reads as
    // empty.
    cells.clear();
    for (const QString& text : texts.first(std::min<qsizetype>(texts.size(), ColCount())))
        cells.push_back({text, nullptr});
    Changed(TChange::Cells);
}

void TStringGrid::InsertRow(int at)
{
    // The current cell keeps its number: current row 3 is the former row 2 after an insertion at
    // 1.
    rows.insert(rows.begin() + std::clamp(at, 0, RowCount()), std::vector<Cell>());
    Changed(TChange::Cells);
}

void TStringGrid::DeleteRow(int row)
{
    // One row has to stay, as in SetRowCount, because KeepInside needs count - 1 to be an index.
    if (row < 0 || row >= RowCount() || RowCount() == 1)
        return;
    rows.erase(rows.begin() + row);
    KeepInside();
}

void TStringGrid::MoveRow(int from, int to)
{
    if (from < 0 || to < 0 || from >= RowCount() || to >= RowCount() || from == to)
        return;
    auto first = rows.begin();
    // The rows between shift by one: A B C D becomes A C D B when 1 moves to 3, and A D B C when 3
    // moves to 1.
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to + 1);
    else
        std::rotate(first + to, first + from, first + from + 1);
    Changed(TChange::Cells);
}

// --- sizes and what is in view

void TStringGrid::SetColWidths(int col, int width)
{
    if (col < 0 || col >= ColCount() || widths[size_t(col)] == width)
        return;
    widths[size_t(col)] = width;
    Changed(TChange::Cells);
}

int TStringGrid::PlaceOf(int col) const
{
    // order may be empty or shorter than the grid; a column that is not in it stands at its own
    // index.
    const auto found = std::ranges::find(order, col);
    return found == order.end() ? col : int(found - order.begin());
}

void TStringGrid::MoveCol(int col, int place)
{
    // Fixed columns neither move nor give up their place, so a column index can be compared with
    // fixedCols directly, as Look does.
    if (std::min(col, place) < fixedCols || std::max(col, place) >= ColCount())
        return;
    while (int(order.size()) < ColCount())
        order.push_back(int(order.size()));
    // place counts after the removal: in 0 1 2 3, moving column 1 to place 3 leaves 0 2 3 and then
    // gives 0 2 3 1.
    std::erase(order, col);
    order.insert(order.begin() + place, col);
    Changed(TChange::Cells);
}

void TStringGrid::SetDefaultRowHeight(int height)
{
    rowHeight = height;
    Changed(TChange::Cells);
}

// How many places fit whole, from one of them on, in what the fixed ones leave of the size.
template <class Size> static int Fitting(int from, int step, int end, int room, Size size)
{
    // end is not counted itself, and step -1 walks back towards it. Room 50 with sizes of 20 gives
    // 2, as a third would leave -10. The result is at least 1, so paging always has a step and
    // LastTop stays a valid row.
    int count = 0;
    for (int i = from; (end - i) * step > 0 && (room -= size(i)) >= 0; i += step)
        count++;
    return std::max(count, 1);
}

template <class Size> static int RoomAfterFixed(int whole, int fixed, int count, Size size)
{
    for (int i = 0; i < fixed && i < count; i++)
        whole -= size(i);
    return whole;
}

template <class Size> static bool Exceeds(int room, int count, Size size)
{
    // Stops once the room is used up, so a long grid is not summed to its end. An exact fit does
    // not exceed.
    int i = 0;
    while (i < count && room >= 0)
        room -= size(i++);
    return room < 0;
}

int TStringGrid::RoomWidth() const
{
    // Rows too high for the grid cost width for the vertical bar. Both room methods measure
    // against the full bounds; asking each other would never end.
    return Bounds().w - (Exceeds(Bounds().h, RowCount(), [this](int) { return rowHeight; }) ? BarSize : 0);
}

int TStringGrid::RoomHeight() const
{
    return Bounds().h - (Exceeds(Bounds().w, ColCount(), [this](int at) { return WidthAt(at); }) ? BarSize : 0);
}

int TStringGrid::VisibleRowCount() const
{
    auto height = [this](int) { return rowHeight; };
    return Fitting(top.row, 1, RowCount(), RoomAfterFixed(RoomHeight(), fixedRows, RowCount(), height), height);
}

int TStringGrid::VisibleColCount() const
{
    auto width = [this](int at) { return WidthAt(at); };
    return Fitting(top.col, 1, ColCount(), RoomAfterFixed(RoomWidth(), fixedCols, ColCount(), width), width);
}

int TStringGrid::LastTop() const
{
    // Counts back from the last row: with 10 rows of 20, 1 fixed and a room of 100, 80 is left, 4
    // rows fit and the result is 6.
    auto height = [this](int) { return rowHeight; };
    return RowCount()
        - Fitting(
            RowCount() - 1, -1, fixedRows - 1, RoomAfterFixed(RoomHeight(), fixedRows, RowCount(), height), height);
}

int TStringGrid::LastLeft() const
{
    auto width = [this](int at) { return WidthAt(at); };
    return ColCount()
        - Fitting(ColCount() - 1, -1, fixedCols - 1, RoomAfterFixed(RoomWidth(), fixedCols, ColCount(), width), width);
}

void TStringGrid::SetTopRow(int row)
{
    row = std::max(std::min(row, LastTop()), std::min(fixedRows, RowCount() - 1));
    if (row == top.row)
        return;
    top.row = row;
    Changed(TChange::Caret);
    TopLeftChanged();
}

void TStringGrid::SetLeftCol(int col)
{
    // The parameter is a column, top.col a place. Whoever has a place must pass it through ColAt
    // first, as ScrollTo does.
    const int place = std::max(std::min(PlaceOf(col), LastLeft()), std::min(fixedCols, ColCount() - 1));
    if (place == top.col)
        return;
    top.col = place;
    Changed(TChange::Caret);
    TopLeftChanged();
}

void TStringGrid::Resized()  // no room stays empty below the last row while others are scrolled away
{
    TCustomGrid::Resized();
    // Not idle: SetTopRow limits the value to LastTop, which depends on the new height.
    SetTopRow(top.row);
    SetLeftCol(LeftCol());
}

void TStringGrid::ScrollTo(Place place)
{
    if (place.row < top.row)
        SetTopRow(place.row);
    else if (place.row >= top.row + VisibleRowCount()) {
        auto height = [this](int) { return rowHeight; };
        const int room = RoomAfterFixed(RoomHeight(), fixedRows, RowCount(), height);
        // Fits backwards from the wanted row, so that it becomes the last whole one: row 9 with
        // room for 4 puts row 6 at the top.
        SetTopRow(place.row + 1 - Fitting(place.row, -1, fixedRows - 1, room, height));
    }
    const int shownAt = PlaceOf(place.col);
    if (shownAt < top.col)
        SetLeftCol(place.col);
    else if (shownAt >= top.col + VisibleColCount()) {
        auto width = [this](int at) { return WidthAt(at); };
        const int room = RoomAfterFixed(RoomWidth(), fixedCols, ColCount(), width);
        SetLeftCol(ColAt(shownAt + 1 - Fitting(shownAt, -1, fixedCols - 1, room, width)));
    }
}

// Where a place begins; beyond the limit nobody asks how far.
template <class Size> static int Offset(int place, int fixed, int first, int limit, Size size)
{
    // With 1 fixed, 4 first in view and sizes of 20, place 6 begins at 20 + 2 * 20 = 60.
    int at = 0;
    for (int i = 0; i < std::min(place, fixed); i++)
        at += size(i);
    for (int i = first; i < place && at <= limit; i++)
        at += size(i);
    return at;
}

TBounds TStringGrid::CellRect(int col, int row) const
{
    const int place = PlaceOf(col);
    // Cells scrolled away behind the fixed ones get an empty rectangle; those past the right or
    // lower edge get one that begins outside.
    const bool away = (place >= fixedCols && place < top.col) || (row >= fixedRows && row < top.row);
    if (col < 0 || row < 0 || col >= ColCount() || row >= RowCount() || away || ColWidths(col) < 0)
        return {};
    auto height = [this](int) { return rowHeight; };
    auto width = [this](int at) { return WidthAt(at); };
    return {Offset(place, fixedCols, top.col, Bounds().w, width), Offset(row, fixedRows, top.row, Bounds().h, height),
        width(place), height(row)};
}

bool TStringGrid::MouseToCell(int x, int y, int& col, int& row) const
{
    auto find = [](int at, int fixed, int first, int count, auto size) {
        // Walks as Draw does: the fixed ones, then on from the first in view. A negative
        // coordinate would hit index 0 at once, hence the tests of x and y at the end.
        for (int i = 0; i < count; i++) {
            if (i == fixed)
                i = std::max(i, first);
            if (i < count && (at -= size(i)) < 0)
                return i;
        }
        return -1;
    };
    col = ColAt(find(x, fixedCols, top.col, ColCount(), [this](int at) { return WidthAt(at); }));
    row = find(y, fixedRows, top.row, RowCount(), [this](int) { return rowHeight; });
    return col >= 0 && row >= 0 && x >= 0 && y >= 0;
}

TCellLook TStringGrid::Look(int col, int row) const
{
    TCellLook look;
    look.text = Cells(col, row);
    look.role = col < fixedCols || row < fixedRows ? TCellRole::Title : TCellRole::Cell;
    if (look.role == TCellRole::Cell) {
        look.odd = (row - fixedRows) % 2;
        look.current = row == current.row && col == current.col;
        look.selected = (RowSelect && row == current.row) || row == moved;
    }
    // Comes last, so that the handler can change what was worked out above.
    OnCellLook(col, row, look);
    return look;
}

void TStringGrid::Draw(const TDrawCell& cell) const
{
    TBounds at;
    for (int row = 0; row < RowCount() && at.y < Bounds().h; row++) {
        // Skips the rows scrolled away. The loops test where a cell begins, so one cut off by the
        // edge is still drawn.
        if (row == fixedRows)
            row = top.row;
        at.h = rowHeight;
        at.x = 0;
        for (int place = 0; place < ColCount() && at.x < Bounds().w; place++) {
            if (place == fixedCols)
                place = top.col;
            at.w = WidthAt(place);
            if (at.w <= 0)
                continue;
            cell(at, Look(ColAt(place), row));
            at.x += at.w;
        }
        at.y += at.h;
    }
}

// Fixed rows do not scroll and are left out: 10 rows, 1 fixed, top row 6 and 4 visible give 5, 4,
// 9.
TScrollRange TStringGrid::Vertical() const { return {top.row - fixedRows, VisibleRowCount(), RowCount() - fixedRows}; }
TScrollRange TStringGrid::Horizontal() const
{
    return {top.col - fixedCols, VisibleColCount(), ColCount() - fixedCols};
}

// --- the current cell

bool TStringGrid::SelectCell(int col, int row)
{
    bool allowed = true;
    OnSelectCell(this, col, row, allowed);
    return allowed;
}

bool TStringGrid::MoveTo(int col, int row)
{
    if (col < fixedCols || row < fixedRows || col >= ColCount() || row >= RowCount())
        return false;
    // Success, but without events; UserClick has to call Click itself in this case.
    if (col == current.col && row == current.row)
        return true;
    if (!SelectCell(col, row))
        return false;
    // Set before the calls below, so that their handlers already see the new cell.
    current = {col, row};
    ScrollTo(current);
    Changed(TChange::Caret);
    Click();
    return true;
}

bool TStringGrid::KeyAction(uint16_t key, unsigned shift)
{
    if (shift & (ssShift | ssAlt))
        return false;
    const bool ctrl = shift & ssCtrl;
    const int lastRow = RowCount() - 1, lastCol = ColCount() - 1;
    // to.col is a place, so that left and right follow what is on the screen.
    Place to{PlaceOf(current.col), current.row};
    int onward = 0;  // along the row: the next cell to try when one is hidden or refuses
    switch (key) {
    case VK_UP: to.row = ctrl ? fixedRows : to.row - 1; break;
    case VK_DOWN: to.row = ctrl ? lastRow : to.row + 1; break;
    case VK_PRIOR: to.row = ctrl ? top.row : to.row - VisibleRowCount(); break;
    case VK_NEXT: to.row = ctrl ? top.row + VisibleRowCount() - 1 : to.row + VisibleRowCount(); break;
    case VK_LEFT:
        to.col = ctrl ? fixedCols : to.col - 1;
        onward = ctrl ? 1 : -1;
        break;
    case VK_RIGHT:
        to.col = ctrl ? lastCol : to.col + 1;
        onward = ctrl ? -1 : 1;
        break;
    case VK_HOME:
        to = {fixedCols, ctrl ? fixedRows : to.row};
        onward = 1;
        break;
    case VK_END:
        to = {lastCol, ctrl ? lastRow : to.row};
        onward = -1;
        break;
    default: return false;
    }
    const int row = std::max(std::min(to.row, lastRow), fixedRows);
    // Right from place 2 tries 3, then 4 if 3 is refused, up to the last. Up and down have onward
    // 0 and try once. From the far end, Ctrl+Left and Ctrl+Right stop at the current cell at the
    // latest, since MoveTo accepts it unasked.
    while (to.col >= fixedCols && to.col <= lastCol && !MoveTo(ColAt(to.col), row) && onward)
        to.col += onward;
    return true;
}

// --- the mouse

int TStringGrid::EdgeAt(int x, int y) const
{
    int col = -1, row = -1;
    // Looking 4 to the left finds the column before the edge even when the mouse is just past it.
    // For a column that ends at 100, x from 96 to 103 counts.
    if (!ColSizing || !MouseToCell(x - 4, y, col, row) || row >= fixedRows)
        return -1;
    const TBounds cell = CellRect(col, row);
    return std::abs(cell.x + cell.w - x) <= 4 ? col : -1;
}

TPopupMenu* TStringGrid::MenuAt(int x, int y)
{
    int col = -1, row = -1;
    // The cell under the mouse becomes current, unless it is fixed or SelectCell refuses.
    if (MouseToCell(x, y, col, row))
        MoveTo(col, row);
    return nullptr;
}

void TStringGrid::Press(int x, int y, unsigned)
{
    int col = -1, row = -1;
    sized = EdgeAt(x, y);
    moved = movedCol = -1;
    if (sized >= 0 || !MouseToCell(x, y, col, row))
        return;
    // Nothing is reported yet; Lift decides by the column under the mouse then.
    if (ColMoving && row < fixedRows && col >= fixedCols) {  // a click or a move: known when the mouse goes up
        movedCol = col;
        return;
    }
    if (RowMoving && col < fixedCols && row >= fixedRows)
        moved = row;
    Repaint();
    UserClick(col, row);
}

void TStringGrid::Drag(int x, int)
{
    // A column that begins at 40 gets width 60 with the mouse at 100, and 8 at 45. Row 0 is in
    // view, as EdgeAt accepts fixed rows only.
    if (sized >= 0)
        SetColWidths(sized, std::max(x - CellRect(sized, 0).x, 8));
}

void TStringGrid::Lift(int x, int y)
{
    int col = -1, row = -1;
    // Copied and cleared first, so that handlers called below find no drag under way and Look no
    // longer marks the row.
    const int from = moved, held = movedCol;
    sized = moved = movedCol = -1;
    // y is given as 0, so only x decides and a title may be let go anywhere below or above its
    // row.
    if (held >= 0 && MouseToCell(x, 0, col, row))
        return col == held ? UserClick(col, row) : MoveCol(held, PlaceOf(col));
    if (from >= 0)
        Repaint();
    if (from >= 0 && MouseToCell(x, y, col, row) && row != from)
        UserMoveRow(from, row);
}

void TStringGrid::DoublePress(int x, int y)
{
    int col = -1, row = -1;
    if (EdgeAt(x, y) < 0 && MouseToCell(x, y, col, row) && col >= fixedCols && row >= fixedRows)
        DblClick();
}

void TStringGrid::UserClick(int col, int row)
{
    if (RowSelect && col < fixedCols && row >= fixedRows)  // beside its cells, but the row is meant
        col = current.col;
    if (col < fixedCols || row < fixedRows)
        return OnFixedCellClick(this, col, row);
    // Must be read before MoveTo, which changes current. MoveTo clicks only when it moves, so
    // Click comes once either way.
    const bool same = col == current.col && row == current.row;
    if (MoveTo(col, row) && same)
        Click();
}

void TStringGrid::UserMoveRow(int from, int to)
{
    if (!RowMoving || from < fixedRows || to < fixedRows)
        return;
    MoveRow(from, to);
    // The current cell goes along with the row, and the event comes last, when the rows are in
    // their new order.
    MoveTo(current.col, to);
    OnRowMoved(this, from, to);
}
