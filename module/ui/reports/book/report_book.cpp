/*
 * Carries out what reports and users do to a book: each operation changes the cells, rows or
 * columns of the current sheet and then tells the view that its picture is outdated. Single values
 * pass through Fill and Written, styles through ChangeFormat, inserted and deleted rows or columns
 * through MoveCells. Writing a value does not recalculate formulas; Enter, EditPaste and
 * ClearRange do that once, after their last cell. Most row and column numbers count from 1, but a
 * few operations shift theirs by Origin().
 */
#include "module/ui/reports/book/report_book.h"
#include "module/core/format/numbers.h"
#include "module/core/text/text.h"
#include "module/ui/reports/book/book_view.h"
#include "module/ui/reports/book/formulas.h"
#include "platform/ui/clipboard.h"

IRaporBook::IRaporBook(TWinControl& owner) : view(new TBookView(OwnerOfParts(&owner), *this)), viewAlive(view)
{
    view->SetParent(&owner);
    view->SetAlign(alClient);
}

IRaporBook::~IRaporBook()
{
    // The view's owner may have destroyed it before the book goes, so it is freed here only while
    // the reference still holds it.
    if (viewAlive)
        view->Free();
}

TWinControl* IRaporBook::Control() const { return view; }
void IRaporBook::Refresh() { view->Changed(TChange::Cells); }

void IRaporBook::SetViewScale(int percent)
{
    // 5 becomes 20 and 1000 becomes 400.
    viewScale = std::clamp(percent, 20, 400);
    Refresh();
}

// --- values

void IRaporBook::Written(int row, int col, const QString& value)
{
    view->Outdated();
    if (OnSetCellValue)
        OnSetCellValue(std::max(col, 1), std::max(row, 1), value);
}

void IRaporBook::SetTextRC(int row, int col, const QString& text)
{
    // Numbers below 1 mean the first row or column, as in Cell(), so a value written to row 0 is
    // also read back from row 0.
    TBookCell& cell = Current().Fill(std::max(row, 1), std::max(col, 1));
    cell.kind = TBookCell::Text;
    // A classic book keeps the first 254 characters: of a text with 300, the last 46 are dropped.
    cell.text = IsClassic() && text.size() > 254 ? text.left(254) : text;
    Written(row, col, text);
}

void IRaporBook::SetNumberRC(int row, int col, double number)
{
    TBookCell& cell = Current().Fill(std::max(row, 1), std::max(col, 1));
    // The whole cell is replaced, so an earlier text or formula is gone; only its format is
    // carried over.
    cell = {.number = number, .format = cell.format, .kind = TBookCell::Number};
    // The text of the value is made only if somebody listens, which spares the work when a report
    // writes many numbers.
    Written(row, col, OnSetCellValue ? ValueText(&cell) : QString());
}

double IRaporBook::GetNumberRC(int row, int col) const
{
    const TBookCell* cell = Cell(row, col);
    // A missing cell counts as 0, and a cell that holds no number has its text read as an amount.
    return !cell ? 0 : cell->IsNumber() ? cell->number : ParseAmount(cell->text);
}

QString IRaporBook::GetFormulaRC(int row, int col) const
{
    // Turns the caller's numbering into the sheet's, which starts at 1: with an Origin() of 0, row
    // 0 becomes 0 + 1 - 0 = 1; with 1, the number stays.
    const TBookCell* cell = Cell(row + 1 - Origin(), col + 1 - Origin());
    return cell && cell->kind == TBookCell::Formula ? cell->text : QString();
}

void IRaporBook::SetFormulaRC(int row, int col, const QString& formula)
{
    // An empty formula leaves the cell as it is and does not clear it.
    if (formula.isEmpty())
        return;
    // Worked out before the cell is touched: a formula that raises leaves the old content in
    // place.
    const double value = FormulaValue(Current(), formula);
    TBookCell& cell = Current().Fill(row + 1 - Origin(), col + 1 - Origin());
    // The text is kept with a leading "=", added if the caller left it out, and the result is
    // stored beside it as the number.
    cell = {formula.startsWith('=') ? formula : '=' + formula, value, cell.format, TBookCell::Formula};
    view->Outdated();
}

int IRaporBook::GetLastColOfRow(int row) const
{
    // Walks back from the sheet's last column to the nearest cell with a value. On an empty sheet
    // LastCol() is 0, the loop does not run, and the result is still 1.
    int col = LastCol();
    while (col > 1 && !(Cell(row, col) && Cell(row, col)->HasValue()))
        col--;
    return std::max(col, 1);
}

// --- sheets

void IRaporBook::SetSheet(int number)
{
    // SetSheet(5) on a book of two sheets appends three. Numbers below 1 select the first sheet.
    while (NumSheets() < number)
        AppendSheet();
    sheet = std::max(number, 1);
    view->Outdated();
}

void IRaporBook::SetSheetName(int number, const QString& name)
{
    // Counts from 1 in both kinds of book, and a number without a sheet is ignored.
    if (number >= 1 && number <= NumSheets())
        Sheets[size_t(number - 1)].name = name;
    view->Outdated();
}

void IRaporBook::SetSheetSelected(int number, bool selected)
{
    // Deselecting does nothing, as there is always one current sheet. The limit keeps SetSheet
    // from appending sheets for a number that is too high.
    if (selected)
        SetSheet(std::min(number + 1 - Origin(), NumSheets()));
}

// --- the selection and its format

void IRaporBook::SetSelection(int row1, int col1, int row2, int col2)
{
    const auto row = [this](int number) { return std::clamp(number, 1, MaxRow); };
    const auto col = [](int number) { return std::clamp(number, 1, MostColumns); };
    TBookSheet& current = Current();
    // The corners may come in any order, but the active cell stays the first one given: (5, 3, 2,
    // 1) selects rows 2 to 5 and columns 1 to 3 with row 5, column 3 active.
    current.selection = {
        row(std::min(row1, row2)), col(std::min(col1, col2)), row(std::max(row1, row2)), col(std::max(col1, col2))};
    current.activeRow = row(row1);
    current.activeCol = col(col1);
    view->Outdated();
}

void IRaporBook::ChangeFormat(TCellRange range, const std::function<void(TCellFormat&)>& change)
{
    // A range down to MaxRow stands for whole columns. From row 1 it is widened to MostRows; from
    // further down it ends at the last used row. With 40 rows used, 3 to MaxRow becomes 3 to 40,
    // and 50 to MaxRow becomes row 50 alone.
    if (range.row2 >= MaxRow)
        range.row2 = range.row1 <= 1 ? MostRows : std::max(range.row1, LastRow());
    // The kind of book decides through MissingCells() how cells that do not exist yet are treated.
    Restyle(Current(), range, MissingCells(), change);
    view->Outdated();
}

TCellFormat IRaporBook::GetCellFormat() const { return FormatAt(Current(), Row(), Col()); }

void IRaporBook::SetCellFormat(const TCellFormat& given)
{
    ChangeFormat([&](TCellFormat& format) {
        // The given format replaces everything, then the four properties below are put back from
        // the old one, so each cell keeps its own.
        const TCellFormat before = std::exchange(format, given);
        format.NumberFormat = before.NumberFormat;
        format.Border = before.Border;
        format.FontCharSet = before.FontCharSet;
        format.ValidationText = before.ValidationText;
    });
}

void IRaporBook::ResetAllCellFormat()
{
    if (!LastCol())
        return;
    // SetCellFormat works on the selection, so the used area is selected first and stays selected
    // afterwards. Borders and number formats survive, as they do there.
    SetSelection(1, 1, LastRow(), LastCol());
    SetCellFormat({});
}

static void TakeFont(TCellFormat& format, const TBolumFormat& font)
{
    // Without a name the cells keep the font they have; size, colour and all four styles are
    // overwritten in any case.
    if (!font.FontName.isEmpty())
        format.FontName = font.FontName;
    format.FontSize = font.FontSize;
    format.FontColor = font.FontColor;
    format.FontBold = font.FontStyle.contains(fsBold);
    format.FontItalic = font.FontStyle.contains(fsItalic);
    format.FontUnderline = font.FontStyle.contains(fsUnderline);
    format.FontStrikeout = font.FontStyle.contains(fsStrikeOut);
}

void IRaporBook::SetFont(const QString& name, int size, TSetOf<TFontStyle> style, TColor color)
{
    // The braces follow the field order of TBolumFormat, where the colour comes before the style,
    // unlike in the parameters.
    ChangeFormat([&](TCellFormat& format) { TakeFont(format, {name, size, color, style}); });
}
// clang-format off
void IRaporBook::SetFontBold(bool on) { ChangeFormat([=](TCellFormat& f) { f.FontBold = on; }); }
void IRaporBook::SetFontItalic(bool on) { ChangeFormat([=](TCellFormat& f) { f.FontItalic = on; }); }
void IRaporBook::SetFontUnderline(bool on) { ChangeFormat([=](TCellFormat& f) { f.FontUnderline = on; }); }
void IRaporBook::SetFontStrikeout(bool on) { ChangeFormat([=](TCellFormat& f) { f.FontStrikeout = on; }); }
void IRaporBook::SetFontColor(TColor color) { ChangeFormat([=](TCellFormat& f) { f.FontColor = color; }); }
void IRaporBook::SetFontSize(int points) { ChangeFormat([=](TCellFormat& f) { f.FontSize = points; }); }
void IRaporBook::SetFontName(const QString& name) { ChangeFormat([&](TCellFormat& f) { f.FontName = name; }); }
// clang-format on

void IRaporBook::SetAlignment(THAlign across, bool wordWrap, TVAlign down)
{
    // A direction that is not set keeps its old value, but word wrap is always written: whoever
    // wants to leave it alone must pass the current one.
    ChangeFormat([=](TCellFormat& format) {
        format.AlignHorizontal = across ? across : format.AlignHorizontal;
        format.AlignVertical = down ? down : format.AlignVertical;
        format.WordWrap = wordWrap;
    });
}

void IRaporBook::SetBorder(int outline, int left, int right, int top, int bottom)
{
    const auto draw = [this](TCellRange range, TBookBorder side, int style) {
        // A negative style leaves the side alone, and styles above 2 are drawn as 2.
        if (style >= 0)
            ChangeFormat(range, [=](TCellFormat& format) { format.Border[side] = uint8_t(std::min(style, 2)); });
    };
    const TCellRange all = Selection();
    // The sides of all cells come first and the outline last, so that it wins at the edge. With
    // outline 2 and left 1 on columns 2 to 4, column 2 ends with a left line of 2, while 3 and 4
    // keep 1.
    draw(all, bbLeft, left);
    draw(all, bbRight, right);
    draw(all, bbTop, top);
    draw(all, bbBottom, bottom);
    draw({all.row1, all.col1, all.row2, all.col1}, bbLeft, outline);
    draw({all.row1, all.col2, all.row2, all.col2}, bbRight, outline);
    draw({all.row1, all.col1, all.row1, all.col2}, bbTop, outline);
    draw({all.row2, all.col1, all.row2, all.col2}, bbBottom, outline);
}

// Reads the active cell only, while SetNumberFormat changes the whole selection.
QString IRaporBook::NumberFormat() const { return FormatAt(Current(), Row(), Col()).NumberFormat; }

void IRaporBook::SetNumberFormat(const QString& pattern)
{
    ChangeFormat([&](TCellFormat& format) { format.NumberFormat = pattern; });
}

// --- rows and columns

void IRaporBook::SetColWidth(int col1, int col2, int width)
{
    // Limited by MostColumns and not by the last used column, so a report can set widths before it
    // writes anything.
    for (int col = std::max(col1, 1); col <= std::min(col2, MostColumns); col++)
        Current().Column(col).width = std::max(width, 0);
    view->Outdated();
}

void IRaporBook::SetColWidthAuto(int row1, int col1, int row2, int col2)
{
    // Given to a column that FitColumn cannot fit: 384 / 256 is one and a half digits.
    constexpr int emptyColumn = 384;
    // All rows are measured only if both row numbers are below 1; with 0 and 20 it is rows 1 to
    // 20.
    for (int col = std::max(col1, 1); col <= std::min(col2, LastCol()); col++)
        if (!FitColumn(Current(), col, std::max(row1, 1), row1 < 1 && row2 < 1 ? MostRows : row2))
            Current().Column(col).width = emptyColumn;
    view->Outdated();
}

void IRaporBook::SetRowHeight(int row1, int row2, int height)
{
    // Stops at the last used row, so that a selection of whole columns does not touch thousands of
    // empty rows. The first row is set even below that: with 40 rows used, 50 to 60 changes row 50
    // only.
    for (int row = std::max(row1, 1); row <= std::min(row2, std::max(row1, LastRow())); row++)
        Current().Row(row).height = std::max(height, 0);
    view->Outdated();
}

void IRaporBook::SetRowHidden(int row1, int row2, bool hidden)
{
    // 0 when the book counts from 1, and 1 when it counts from 0. Rows past the last used one are
    // left out.
    const int shift = 1 - Origin();
    for (int row = std::max(row1 + shift, 1); row <= std::min(row2 + shift, LastRow()); row++)
        Current().Row(row).hidden = hidden;
    view->Outdated();
}

void IRaporBook::SetColHidden(int col1, int col2, bool hidden)
{
    const int shift = 1 - Origin();
    for (int col = std::max(col1 + shift, 1); col <= std::min(col2 + shift, LastCol()); col++)
        Current().Column(col).hidden = hidden;
    view->Outdated();
}

// Inserts for a positive count and deletes for a negative one. The cells move first, then the
// references in formulas, and the handler is told last, so it already finds the sheet in its new
// layout.
void IRaporBook::MoveCells(TBookAxis axis, int at, int count)
{
    if (axis == baRows)
        Current().InsertRows(at, count);
    else
        Current().InsertColumns(at, count);
    MoveReferences(Current(), axis == baRows, at, count);
    if (OnCellsMoved)
        OnCellsMoved(axis, at, count);
    view->Outdated();
}

// With rows 5 to 7 selected, three rows are inserted at row 5; DeleteRows passes -3 for the same
// selection.
void IRaporBook::InsertRow() { MoveCells(baRows, Selection().row1, Selection().RowCount()); }
void IRaporBook::DeleteRows() { MoveCells(baRows, Selection().row1, -Selection().RowCount()); }
void IRaporBook::InsertColumn() { MoveCells(baColumns, Selection().col1, Selection().ColCount()); }
void IRaporBook::DeleteColumns() { MoveCells(baColumns, Selection().col1, -Selection().ColCount()); }

void IRaporBook::FreezePanel(bool freeze)
{
    TBookSheet& current = Current();
    // With row 3, column 2 active, two rows and one column are frozen. In the first row or column
    // there is nothing before the cell, so that direction stays free.
    current.frozenRows = freeze ? Row() - 1 : 0;
    current.frozenCols = freeze ? Col() - 1 : 0;
    current.topRow = current.leftCol = 1;
    Refresh();
}

int IRaporBook::NextRowPageBreak(int row)
{
    // A break at the given row itself counts: with breaks at 10 and 20, row 10 gives 10, row 11
    // gives 20 and row 21 gives 0.
    const auto next = Current().rowBreaks.lower_bound(row);
    return next == Current().rowBreaks.end() ? 0 : *next;
}

// --- editing

void IRaporBook::EditCopy()
{
    if (!AllowCopy)
        return;
    const TCellRange range = Selection();
    QString text;
    for (int row = range.row1; row <= std::min(range.row2, LastRow()); row++) {
        QStringList line;
        // Tabs part the cells and line breaks the rows, so those inside a value become spaces;
        // otherwise a paste would spread one cell over several.
        for (int col = range.col1; col <= std::min(range.col2, LastCol()); col++)
            line += GetTextRC(row, col).replace('\t', ' ').replace('\n', ' ');
        text += line.join('\t') + '\n';
    }
    // Drops the line break after the last row.
    text.chop(1);
    TClipboard::SetAsText(text.remove(QChar(0xFEFF)));
}

void IRaporBook::EditCut()
{
    // Without the right to delete, nothing is copied either. The copy has to come before the
    // clearing.
    if (!AllowCopy || !AllowDelete)
        return;
    EditCopy();
    EditClear(ctValues);
}

static void WriteTyped(IRaporBook& book, int row, int col, const QString& typed)
{
    // "007" stays text, while "0" and "0.5" are no codes and go on to the number test.
    const bool isCode = typed.size() > 1 && typed[0] == '0' && typed[1].isDigit();  // its zeros must stay
    if (!typed.trimmed().isEmpty() && !isCode && IsFloatText(typed))
        book.SetNumberRC(row, col, TextToFloat(typed));
    else
        book.SetTextRC(row, col, typed);
}

void IRaporBook::EditPaste()
{
    QString text = TClipboard::AsText().remove('\r');
    if (!AllowInCellEditing || text.isEmpty())
        return;
    // Other programs end the last line with a break too. Left in, it would split off one more
    // empty line and overwrite the cell below.
    if (text.endsWith('\n'))
        text.chop(1);
    // The text alone decides how far the paste reaches; only the top left corner of the selection
    // counts.
    int row = Selection().row1;
    for (const QString& line : text.split('\n')) {
        int col = Selection().col1;
        for (const QString& value : line.split('\t'))
            WriteTyped(*this, row, col++, value);
        row++;
    }
    // Once for the whole paste, as the single writes leave formulas alone.
    RecalculateFormulas(Current());
}

void IRaporBook::Enter(int row, int col, const QString& typed)
{
    WriteTyped(*this, row, col, typed);
    RecalculateFormulas(Current());
}

void IRaporBook::ClearRange(TCellRange range, TClearType what)
{
    TBookSheet& current = Current();
    // Bounded by the rows and columns the sheet really holds, and cells that do not exist are
    // skipped, so clearing a whole column creates nothing.
    for (int row = range.row1; row <= std::min(range.row2, int(current.rows.size())); row++)
        for (int col = range.col1; col <= std::min(range.col2, int(current.columns.size())); col++) {
            if (!current.Find(row, col))
                continue;
            TBookCell& cell = current.Touch(row, col);
            // The two tests exclude the opposite: ctValues empties the cell and keeps its format,
            // ctFormats does the reverse, and ctAll passes both.
            if (what != ctFormats)
                cell = {.format = cell.format, .kind = TBookCell::Blank};
            if (what != ctValues)
                cell.format = 0;
        }
    current.Measure();
    RecalculateFormulas(current);
    view->Outdated();
}

bool IRaporBook::FindNext(const QString& text)
{
    // Both sides are put in upper case, so case does not matter. The search goes through the text
    // as shown, whereas ReplaceAll works on the stored text.
    const QString wanted = UpperCaseForDB(text);
    for (int turn = 0; turn <= NumSheets() && !wanted.isEmpty(); turn++) {  // the last turn is the current sheet again
        // On sheet 2 of 3 the turns visit 2, 3, 1 and 2 again.
        const int number = (sheet - 1 + turn) % NumSheets() + 1;
        const TBookSheet& searched = Sheets[size_t(number - 1)];
        // The first turn starts right after the active cell. The last one covers its sheet from
        // the top, so it also reaches the cells before it and the active cell itself.
        for (int row = turn ? 1 : Row(); row <= searched.lastRow; row++)
            for (int col = !turn && row == Row() ? Col() + 1 : 1; col <= searched.lastCol; col++)
                if (UpperCaseForDB(ShownText(searched.Find(row, col))).contains(wanted)) {
                    // The sheet has to change first, because the active cell is set on the current
                    // sheet.
                    SetSheet(number);
                    SetActiveCell(row, col);
                    view->ShowActiveCell();
                    return true;
                }
    }
    return false;
}

int IRaporBook::ReplaceAll(const QString& text, const QString& instead)
{
    const QString wanted = UpperCaseForDB(text);
    int changed = 0;
    for (TBookSheet& each : Sheets)
        for (TBookRow& row : each.rows)
            for (TBookCell& cell : row.cells) {
                // Formulas and numbers are left alone, and an empty search text changes nothing.
                if (cell.kind != TBookCell::Text || wanted.isEmpty())
                    continue;
                const QString upper = UpperCaseForDB(cell.text);
                qsizetype grown = 0;
                // Positions are found in the upper-case copy, which must be as long as the text,
                // and shifted by what earlier replacements added. Replacing "ab" by "abc" in "ab
                // ab" hits 0, then 3, which is 4 in the changed text. The copy never changes, so
                // inserted text is not searched again.
                for (qsizetype at = upper.indexOf(wanted); at >= 0; at = upper.indexOf(wanted, at + wanted.size())) {
                    cell.text.replace(at + grown, wanted.size(), instead);
                    grown += instead.size() - wanted.size();
                    // Counts places, not cells: two hits in one cell add 2.
                    changed++;
                }
            }
    Refresh();
    return changed;
}

// --- the fonts of a report

TRaporYapisi::TRaporYapisi()
{
    constexpr TColor colors[] = {clNavy, clRed, clPurple, clGreen};
    // The ordinary lines are not touched and keep the defaults of TBolumFormat: black, plain, size
    // 10.
    for (int section = 0; section < 4; section++)
        for (const TReportLine line : {rlTitle, rlTotal})
            Bolum[section][line] = {.FontColor = colors[section], .FontStyle = {fsBold}};
}

void SetRangeCellFormat(
    IRaporBook& book, int row1, int row2, int col1, int col2, int section, int item, const TRaporYapisi& structure)
{
    if (row1 < 1 || col1 < 1 || col2 < col1 || row2 < row1)
        return;
    // The caller must keep section within 0 to 3 and item within the three values of TReportLine.
    const TBolumFormat& font = structure.Bolum[section][item];
    book.ChangeFormat({row1, col1, row2, col2}, [&](TCellFormat& format) { TakeFont(format, font); });
    // The former selection is lost: the active cell moves to the end of the used area, or to the
    // first cell of an empty sheet.
    book.SetActiveCell(book.LastRow(), book.LastCol());
}
