/*
 * Shows a book's current sheet as a grid and turns mouse and keys into selection, scrolling,
 * column widths and typed text. Drawing and hit tests both go by bands, the rows, columns or tabs
 * in view with their place and size, worked out afresh from the book each time, so they agree.
 * Selection and scroll position live in the book; the view keeps the text being typed, the moving
 * corner of the selection and the column being sized. Typed text belongs to the active cell, so
 * EndTyping must run before another cell becomes active.
 */
#include "module/ui/reports/book/book_view.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout.h"

static constexpr int LettersHeight = 22, TabsHeight = 24;

// Only the first call after a drawing passes the change on; Draw clears the mark, so many changes
// in a row ask for one repaint.
void TBookView::Outdated()
{
    if (!std::exchange(outdated, true))
        Changed(TChange::Cells);
}

// --- where everything is

int TBookView::RowPixels(int row) const
{
    // A row of default height is as high as the line of letters, before scaling.
    return Scaled(book.RowHeight(book.Current(), row) * LettersHeight / TBookRow::DefaultHeight);
}

// Adding 99 widens the column before a further digit is needed: 5 rows give 104 and 48 pixels, 950
// rows give 1049 and 56.
int TBookView::NumbersWidth() const { return 24 + 8 * int(QString::number(book.LastRow() + 99).size()); }
// Measured from the top of the view, so the line of letters is part of it.
int TBookView::RoomHeight() const { return Height() - BarSize - (book.NumSheets() > 1 ? TabsHeight : 0); }

// The frozen ones, then those from the first scrolled one on, until the room is used up.
static auto BandsInView(int frozen, int first, int last, int start, int room, const auto& sizeOf, auto bands)
{
    // The last band may stick out beyond the room. With 2 frozen and 10 as the first scrolled one,
    // the numbers run 1, 2, 10, 11. Hidden ones have size 0 and get no band.
    for (int number = 1; number <= last && start < room; number++) {
        if (number == frozen + 1)
            number = std::max(number, first);
        if (const int size = sizeOf(number); size > 0) {
            bands.push_back({number, start, size});
            start += size;
        }
    }
    return bands;
}

TBookView::TBands TBookView::RowBands() const
{
    const TBookSheet& sheet = book.Current();
    // Goes up to MaxRow and not to the last filled row, so empty rows can be seen and chosen.
    return BandsInView(
        sheet.frozenRows, sheet.topRow, book.MaxRow, LettersHeight, RoomHeight(),
        [this](int row) { return RowPixels(row); }, TBands());
}

TBookView::TBands TBookView::ColumnBands() const
{
    const TBookSheet& sheet = book.Current();
    return BandsInView(
        sheet.frozenCols, sheet.leftCol, book.MaxCol, NumbersWidth(), Width(),
        [&](int col) { return Scaled(sheet.ColumnAt(col).Pixels()); }, TBands());
}

TBookView::TBands TBookView::Tabs() const
{
    if (book.NumSheets() < 2)
        return {};
    // Starts some tabs before the current one to keep it in view: sheet 12 in a width of 800
    // starts at 7. For early sheets this falls below 1, and the bands then start at the first tab.
    const int first = book.Sheet() - std::max(1, Width() / 160);
    return BandsInView(
        0, first, book.NumSheets(), 0, Width(),
        [this](int sheet) { return TextWidth(book.Sheets[size_t(sheet - 1)].name, true) + 28; }, TBands());
}

// Rows, columns and sheets count from 1, which leaves 0 free for "none".
static int BandAt(const auto& bands, int place)
{
    for (const auto& band : bands)
        if (place >= band.start && place < band.start + band.size)
            return band.number;
    return 0;
}

// Row 0 stands for the line of letters and column 0 for the row numbers; both are 0 in the corner.
// Callers that need a real cell must therefore test both as well as the result.
bool TBookView::CellAt(int x, int y, int& row, int& col) const
{
    row = BandAt(RowBands(), y);
    col = BandAt(ColumnBands(), x);
    return y < RoomHeight() && (row || y < LettersHeight) && (col || x < NumbersWidth());
}

// Takes hold within 3 pixels of a column's right edge, and only in the line of letters.
int TBookView::EdgeAt(int x, int y) const
{
    for (const TBand& column : y < LettersHeight ? ColumnBands() : TBands())
        if (std::abs(column.start + column.size - x) <= 3)
            return column.number;
    return 0;
}

// --- drawing

TCellLook TBookView::Look(int row, int col) const
{
    const TBookCell* cell = book.Cell(row, col);
    const TCellFormat& format = book.FormatAt(book.Current(), row, col);
    const THAlign across = cell ? book.ShownAlignment(*cell) : haLeft;
    const TCellRange selection = book.Selection();
    TCellLook look{.text = book.ShownText(cell)};
    // Colour 0 counts as not set and follows the default colour, except in underlined text, which
    // keeps it.
    look.color = format.FontColor || format.FontUnderline ? format.FontColor : TColor(clDefault);
    look.background = format.Fill() == clNone ? TColor(clDefault) : format.Fill();
    look.alignment = across == haRight ? taRightJustify : across == haCenter ? taCenter : taLeftJustify;
    look.bold = format.FontBold;
    look.italic = format.FontItalic;
    look.strikeout = format.FontStrikeout;
    look.underline = format.FontUnderline || (cell && book.OnCellIsLink && book.OnCellIsLink(row, col));
    // Size 10 is 100 percent before scaling.
    look.fontPercent = int16_t(Scaled(format.FontSize * 10));
    look.borders = format.Border;
    look.current = row == book.Row() && col == book.Col();
    look.selected = selection.Contains(row, col) && !look.current;
    // While typing, the active cell shows the unfinished text with a cursor sign; the book does
    // not have it yet.
    if (look.current && typed) {
        look.text = *typed + u'▏';
        look.alignment = taLeftJustify;
    }
    return look;
}

void TBookView::DrawRow(const TBand& row, const TBands& columns, const TDrawCell& draw) const
{
    draw({0, row.start, NumbersWidth(), row.size},
        {.text = QString::number(row.number), .role = TCellRole::Title, .alignment = taCenter});
    for (auto column = columns.begin(); column != columns.end(); ++column) {
        const TCellLook look = Look(row.number, column->number);
        const TBookCell* cell = book.Cell(row.number, column->number);
        TBounds at{column->start, row.start, column->size, row.size};
        // A text runs on over empty cells.
        const bool runsOn = cell && cell->kind == TBookCell::Text && look.alignment == taLeftJustify
            && !book.Format(cell->format).WordWrap;
        // NeededWidth is in column units, so a temporary column turns it into pixels.
        const int needed = runsOn ? Scaled(TBookColumn{.width = book.NeededWidth(*cell)}.Pixels()) : 0;
        // Moving the outer iterator on keeps the covered cells from being drawn over the text. A
        // need of 150 over columns of 60 takes three of them. The active cell stops the run even
        // when empty, so it stays visible.
        while (at.w < needed && column + 1 != columns.end()) {
            const TCellLook next = Look(row.number, column[1].number);
            if (!next.text.isEmpty() || next.current)
                break;
            at.w += (++column)->size;
        }
        draw(at, look);
    }
}

void TBookView::Draw(const TDrawCell& draw) const
{
    // Cleared before drawing, so that a change from here on is announced again.
    outdated = false;
    const TBands columns = ColumnBands();
    draw({0, 0, NumbersWidth(), LettersHeight}, {.role = TCellRole::Title});
    for (const TBand& column : columns)
        draw({column.start, 0, column.size, LettersHeight},
            {.text = ColumnLetters(column.number), .role = TCellRole::Title, .alignment = taCenter});
    for (const TBand& row : RowBands())
        DrawRow(row, columns, draw);
    if (book.NumSheets() > 1)  // it covers what is left of the last row
        draw({0, RoomHeight(), Width(), Height() - RoomHeight()}, {.role = TCellRole::Title});
    for (const TBand& tab : Tabs())
        draw({tab.start, RoomHeight(), tab.size, TabsHeight},
            {.text = book.Sheets[size_t(tab.number - 1)].name,
                .role = tab.number == book.Sheet() ? TCellRole::Cell : TCellRole::Title,
                .alignment = taCenter,
                .bold = tab.number == book.Sheet()});
}

// --- scrolling

static TScrollRange RangeOf(const auto& bands, int frozen, int first, int last, int room)
{
    // Only scrolled bands seen whole count towards a page, so a row cut off at the edge is still
    // there after paging.
    const auto whole = [&](const auto& band) { return band.number > frozen && band.start + band.size <= room; };
    const int page = std::max(1, int(std::ranges::count_if(bands, whole)));
    // Scroll bars count from 0 without the frozen ones: with 2 frozen, row 10 is position 7. The
    // end is at least a page beyond the position, which keeps a view scrolled past the data within
    // its range.
    first = std::max(0, first - frozen - 1);
    return {first, page, std::max(last - frozen, first + page)};
}

TScrollRange TBookView::Vertical() const
{
    const TBookSheet& sheet = book.Current();
    // The extra row lets the bar reach one empty row below the data.
    return RangeOf(RowBands(), sheet.frozenRows, sheet.topRow, sheet.lastRow + 1, RoomHeight());
}

TScrollRange TBookView::Horizontal() const
{
    const TBookSheet& sheet = book.Current();
    return RangeOf(ColumnBands(), sheet.frozenCols, sheet.leftCol, sheet.lastCol, Width() - BarSize);
}

void TBookView::ScrollVertically(int first)
{
    // The reverse of RangeOf: position 7 with 2 frozen rows is row 10 again.
    book.Current().topRow = std::clamp(first + book.Current().frozenRows + 1, 1, book.MaxRow);
    book.Refresh();
}

void TBookView::ScrollHorizontally(int first)
{
    book.Current().leftCol = std::clamp(first + book.Current().frozenCols + 1, 1, book.MaxCol);
    book.Refresh();
}

// The first one in view with which `wanted` is seen whole.
static int FirstToShow(int wanted, int first, int frozen, int room, const auto& sizeOf)
{
    // Frozen ones are in view at any position, so nothing has to scroll.
    if (wanted <= frozen)
        return first;
    for (int number = 1; number <= frozen && room > 0; number++)
        room -= sizeOf(number);
    int earliest = wanted;
    // Goes back from the wanted one as long as the room lasts, but not before the present first.
    // With room for 10 equal rows, row 30 makes 21 the first. A wanted one before the present
    // first becomes the first itself.
    for (room -= sizeOf(wanted); earliest > std::max(first, frozen + 1); earliest--)
        if ((room -= sizeOf(earliest - 1)) < 0)
            break;
    return earliest;
}

void TBookView::ShowActiveCell() { MoveTo(book.Row(), book.Col(), false); }

void TBookView::MoveTo(int row, int col, bool extend)
{
    // Comes first, because the typed text is entered at the active cell, which the new selection
    // changes.
    EndTyping();
    // Callers may pass places outside the sheet, such as row 0 from the up key; they are brought
    // back here.
    endRow = std::clamp(row, 1, book.MaxRow);
    endCol = std::clamp(col, 1, book.MaxCol);
    // When extending, the active cell stays as the fixed corner and only the end moves.
    book.SetSelection(extend ? book.Row() : endRow, extend ? book.Col() : endCol, endRow, endCol);
    TBookSheet& sheet = book.Current();
    // RoomHeight includes the line of letters, which no row can use.
    sheet.topRow = FirstToShow(endRow, sheet.topRow, sheet.frozenRows, RoomHeight() - LettersHeight,
        [this](int number) { return RowPixels(number); });
    sheet.leftCol = FirstToShow(endCol, sheet.leftCol, sheet.frozenCols, Width() - BarSize - NumbersWidth(),
        [&](int number) { return Scaled(sheet.ColumnAt(number).Pixels()); });
    book.Refresh();
}

// --- mouse

QString TBookView::HintAt(int x, int y) const
{
    int row, col;
    const QString hint =
        CellAt(x, y, row, col) && row && col && book.OnCellHint ? book.OnCellHint(row, col) : QString();
    return hint.isEmpty() ? TCustomGrid::HintAt(x, y) : hint;
}

bool TBookView::LinkAt(int x, int y, int& row, int& col) const
{
    return CellAt(x, y, row, col) && row && col && book.OnCellIsLink && book.OnCellIsLink(row, col);
}

TCursor TBookView::CursorAt(int x, int y) const
{
    int row, col;
    return EdgeAt(x, y) ? crSizeWE : LinkAt(x, y, row, col) ? crHandPoint : crDefault;
}

void TBookView::Press(int x, int y, unsigned shift)
{
    EndTyping();
    int row, col;
    // Set at each press: a column number makes the following drag a sizing, 0 makes it a marking.
    if ((sizing = EdgeAt(x, y)))
        return;
    if (const int tab = y >= RoomHeight() ? BandAt(Tabs(), x) : 0)
        book.SetSheet(tab);
    else if (!CellAt(x, y, row, col))
        return;
    else if (row && col)
        MoveTo(row, col, shift & ssShift);
    else {  // a letter takes its column, a number its row
        const int fromRow = shift & ssShift ? book.Row() : row, fromCol = shift & ssShift ? book.Col() : col;
        // The side without a number is taken whole, so the corner marks the entire sheet.
        book.SetSelection(row ? fromRow : 1, col ? fromCol : 1, row ? row : book.MaxRow, col ? col : book.MaxCol);
    }
    book.Refresh();
}

void TBookView::Drag(int x, int y)
{
    // The column's edge follows the mouse, but not below 8 pixels. Dividing by the view's
    // percentage takes the zoom out: 120 pixels at 200 percent count as 60.
    for (const TBand& column : sizing ? ColumnBands() : TBands())
        if (column.number == sizing)
            book.SetColWidth(sizing, sizing, std::max(8, x - column.start) * 32 * 100 / book.ViewScale());
    int row, col;
    if (sizing || !CellAt(x, y, row, col))
        return;
    const TCellRange held = book.Selection();
    // A selection reaching the last row or column was made from the letters or numbers. Place 0
    // leads Press back to that border, so the drag goes on taking whole columns or rows.
    if (held.row2 == book.MaxRow || held.col2 == book.MaxCol)
        Press(held.col2 == book.MaxCol ? 0 : x, held.row2 == book.MaxRow ? 0 : y, ssShift);
    else if (row && col)
        MoveTo(row, col, true);
}

void TBookView::Lift(int x, int y)  // a link opens with one click, unless cells were marked
{
    const TCellRange marked = book.Selection();
    int row, col;
    // The exchange ends the sizing in any case, and letting go of a column edge opens no link.
    if (!std::exchange(sizing, 0) && LinkAt(x, y, row, col) && marked.RowCount() == 1 && marked.ColCount() == 1)
        book.OnRaporBookDblClick(row, col);
}

void TBookView::DoublePress(int x, int y)
{
    int row, col;
    if (const int edge = EdgeAt(x, y))
        book.SetColWidthAuto(-1, edge, 0, edge);
    else if (CellAt(x, y, row, col) && row && col && !LinkAt(x, y, row, col) && book.OnRaporBookDblClick)
        book.OnRaporBookDblClick(row, col);
}

// --- keys

bool TBookView::KeyAction(uint16_t key, unsigned shift)
{
    const bool extend = shift & ssShift, far = shift & ssCtrl;
    // One cell gives 1 + 1, so more than 2 means several are marked. Extending then goes on from
    // the corner that moved last, not from the active cell.
    const bool fromEnd = extend && book.Selection().RowCount() + book.Selection().ColCount() > 2;
    const int row = fromEnd ? endRow : book.Row(), col = fromEnd ? endCol : book.Col();
    const TBookSheet& sheet = book.Current();
    // Steps over hidden rows. The result may be 0 or beyond the sheet, which MoveTo corrects.
    const auto nextRow = [&](int step) {
        int next = row + step;
        while (next > 1 && sheet.RowHidden(next))
            next += step;
        return next;
    };
    const auto nextCol = [&](int step) {
        int next = col + step;
        while (next > 1 && sheet.ColumnAt(next).hidden)
            next += step;
        return next;
    };
    // Must stand before the switch, where the same keys without Ctrl turn a page within the sheet.
    if (far && (key == VK_PRIOR || key == VK_NEXT)) {
        book.SetSheet(std::clamp(book.Sheet() + (key == VK_NEXT ? 1 : -1), 1, book.NumSheets()));
        return true;
    }
    switch (key) {
    case VK_UP: MoveTo(far ? 1 : nextRow(-1), col, extend); break;
    case VK_RETURN:
    case VK_DOWN: MoveTo(far ? sheet.lastRow : nextRow(1), col, extend); break;
    case VK_LEFT: MoveTo(row, far ? 1 : nextCol(-1), extend); break;
    case VK_RIGHT: MoveTo(row, far ? sheet.lastCol : nextCol(1), extend); break;
    case VK_PRIOR: MoveTo(row - Vertical().page, col, extend); break;
    case VK_NEXT: MoveTo(row + Vertical().page, col, extend); break;
    case VK_HOME: MoveTo(far ? 1 : row, 1, extend); break;
    case VK_END: MoveTo(far ? sheet.lastRow : row, sheet.lastCol, extend); break;
    case VK_DELETE:
        if (book.AllowDelete)
            book.EditClear(ctValues);
        break;
    case VK_F2:
        // Editing starts from the cell's present text, whereas a plain character starts from
        // nothing and so replaces it.
        if (book.AllowInCellEditing)
            typed = book.GetTextRC(book.Row(), book.Col());
        book.Refresh();
        break;
    case 'A':
        if (far)
            book.SetSelection(1, 1, book.MaxRow, book.MaxCol);
        // Without Ctrl the key is reported as unused, since it is then an ordinary letter.
        return far;
    default: return false;
    }
    return true;
}

bool TBookView::PopupKey(uint16_t key, unsigned)
{
    if (!typed || (key != VK_ESCAPE && key != VK_BACK))
        return false;
    // Escape drops the text, so EndTyping has nothing to enter. Deleting the last sign leaves an
    // empty text, which still counts as typing and is entered as such.
    if (key == VK_ESCAPE)
        typed.reset();
    else
        typed->chop(1);
    book.Refresh();
    return true;
}

void TBookView::CharAction(char16_t key)
{
    // Control characters are not text.
    if (key < ' ' || !book.AllowInCellEditing)
        return;
    typed = typed.value_or(QString()) + QChar(key);
    book.Refresh();
}

void TBookView::EndTyping()
{
    // The text is taken out before Enter is called, so if that leads back here nothing is entered
    // twice.
    if (const std::optional<QString> text = std::exchange(typed, std::nullopt))
        book.Enter(book.Row(), book.Col(), *text);
}

void TBookView::DoExit()
{
    // Leaving the grid keeps what was typed, as moving to another cell does.
    EndTyping();
    TCustomGrid::DoExit();
}
