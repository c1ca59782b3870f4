/*
 * Stores a sheet as vectors of rows and cells that grow on demand, and keeps the formats once in
 * the book, with cells, columns and sheets holding ids. Reading through Find and ColumnAt makes
 * nothing, while Touch, Fill, Row and Column lengthen the vectors, so references into them can go
 * stale. Fill widens the used range and Measure recounts it after rows or columns move. Text leads
 * to size: ShownText feeds NeededWidth, which FitColumn and RowHeight build on.
 */
#include "module/ui/reports/book/cells.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"
#include <QDateTime>

// Leaves out fields such as FontName and Border. Formats that differ only there share a hash, and
// operator== still tells them apart.
size_t qHash(const TCellFormat& f, size_t seed)
{
    const int style = f.FontBold | f.FontItalic << 1 | f.FontUnderline << 2 | f.AlignHorizontal << 3;
    return qHashMulti(seed, f.NumberFormat, f.FontSize, f.FontColor, f.PatternBG, style);
}

// There is no digit for zero, hence col - 1 at each step: 28 gives 'B' (27 % 26 = 1), then 27 / 26
// = 1 gives 'A', so "AB".
QString ColumnLetters(int col)
{
    QString letters;
    for (; col > 0; col = (col - 1) / 26)
        letters.prepend(QChar('A' + (col - 1) % 26));
    return letters;
}

TCellRange ParseCellRange(const QString& name)
{
    // Other signs, such as "$", are passed over. The cap at each step keeps a long run of digits
    // or letters from overflowing the int.
    const auto corner = [](const QString& text, int& row, int& col) {
        row = col = 0;
        for (const QChar sign : text.toUpper())
            if (sign.isDigit())
                row = std::min(row * 10 + sign.digitValue(), TWorkbook::MostRows);
            else if (sign >= 'A' && sign <= 'Z')
                col = std::min(col * 26 + sign.unicode() - 'A' + 1, TWorkbook::MostColumns);
    };
    TCellRange range;
    // Without a colon both sections are the whole name, so "C7" becomes the one cell in row 7,
    // column 3.
    corner(name.section(':', 0, 0), range.row1, range.col1);
    corner(name.section(':', -1), range.row2, range.col2);
    return range;
}

QString FormatByPattern(double value, const QString& pattern)
{
    if (std::isnan(value))  // of a formula that cannot be calculated
        return "#NUM!";
    if (pattern.contains('y') || pattern.contains('d')) {  // days since the end of 1899, as spreadsheets count
        // Qt reads mm as minutes and MM as months; after a colon the minutes are put back:
        // "dd.mm.yyyy hh:mm" becomes "dd.MM.yyyy hh:mm".
        const QString form = QString(pattern).replace('m', 'M').replace(":MM", ":mm");
        // Whole seconds are added in UTC, so no change of summer time shifts them: 1.5 is 129600
        // seconds, noon on 31 December 1899.
        return QDate(1899, 12, 30).startOfDay(Qt::UTC).addSecs(std::llround(value * 86400)).toString(form);
    }
    if (!pattern.contains('0') && !pattern.contains('#'))
        return FormatAmount(value, {.thousands = false});
    if (pattern.endsWith('%'))
        return FormatByPattern(value * 100, pattern.chopped(1)) + '%';
    const qsizetype point = pattern.indexOf('.');
    const QStringView fraction = point < 0 ? QStringView() : QStringView(pattern).mid(point + 1);
    const int fixed = int(fraction.count('0')), optional = int(fraction.count('#'));
    return FormatAmount(value, {.decimals = fixed + optional, .fixed = !optional, .thousands = pattern.contains(',')});
}

double DaySerial(QDate day) { return double(QDate(1899, 12, 30).daysTo(day)); }

// --- a sheet

const TBookCell* TBookSheet::Find(int row, int col) const
{
    if (row < 1 || col < 1 || row > int(rows.size()))
        return nullptr;
    const std::vector<TBookCell>& cells = rows[size_t(row - 1)].cells;
    // Padding that resize put before a touched cell has the kind Missing and answers null like a
    // place beyond the vector.
    return col <= int(cells.size()) && cells[size_t(col - 1)].kind ? &cells[size_t(col - 1)] : nullptr;
}

static void CheckPlace(int number, int most)
{
    if (number < 1 || number > most)
        RaiseWarning(Msg(27001, "The cell lies outside the sheet."));
}

TBookRow& TBookSheet::Row(int row)
{
    CheckPlace(row, TWorkbook::MostRows);
    if (row > int(rows.size()))
        rows.resize(size_t(row));
    return rows[size_t(row - 1)];
}

TBookColumn& TBookSheet::Column(int col)
{
    CheckPlace(col, TWorkbook::MostColumns);
    if (col > int(columns.size()))
        columns.resize(size_t(col), {.format = format});
    return columns[size_t(col - 1)];
}

TBookColumn TBookSheet::ColumnAt(int col) const
{
    return col >= 1 && col <= int(columns.size()) ? columns[size_t(col - 1)] : TBookColumn{.format = format};
}

// The used range stays as it is, so a cell can be made for its format alone. The reference holds
// until this row gets longer.
TBookCell& TBookSheet::Touch(int row, int col)
{
    const TFormatId columnFormat = Column(col).format;
    std::vector<TBookCell>& cells = Row(row).cells;
    if (col > int(cells.size())) {
        cells.reserve(size_t(lastCol));  // rows of a report are all as long
        cells.resize(size_t(col));
    }
    TBookCell& cell = cells[size_t(col - 1)];
    // A place that was missing starts as the column would show it; a cell that is there keeps its
    // own format.
    if (!cell.kind) {
        cell.kind = TBookCell::Blank;
        cell.format = columnFormat;
    }
    return cell;
}

TBookCell& TBookSheet::Fill(int row, int col)
{
    TBookCell& cell = Touch(row, col);
    lastRow = std::max(lastRow, row);
    lastCol = std::max(lastCol, col);
    return cell;
}

void TBookSheet::Measure()
{
    // Cells that carry only a format do not count, so the range may end before the vectors do.
    lastRow = lastCol = 0;
    for (size_t row = 0; row < rows.size(); row++)
        for (size_t col = 0; col < rows[row].cells.size(); col++)
            if (rows[row].cells[col].HasValue()) {
                lastRow = int(row + 1);
                lastCol = std::max(lastCol, int(col + 1));
            }
}

template <class T> static void InsertOrErase(std::vector<T>& list, int at, int count)
{
    if (at > int(list.size()))
        return;
    const auto first = list.begin() + (at - 1);
    // Deleting stops at the end of the list: 5 entries from the 8th of 10 erase 3.
    if (count > 0)
        list.insert(first, size_t(count), T());
    else
        list.erase(first, first + std::min<ptrdiff_t>(-count, list.end() - first));
}

static void ShiftBreaks(std::set<int>& breaks, int at, int count)
{
    std::set<int> shifted;
    // Breaks within a deleted block fall together on `at`: with at 5 and count -3, 6 becomes 5 and
    // 9 becomes 6.
    for (const int place : breaks)
        shifted.insert(place < at ? place : std::max(at, place + count));
    breaks = std::move(shifted);
}

void TBookSheet::InsertRows(int at, int count)
{
    CheckPlace(std::max(1, lastRow + count), TWorkbook::MostRows);
    InsertOrErase(rows, at, count);
    ShiftBreaks(rowBreaks, at, count);
    Measure();
}

void TBookSheet::InsertColumns(int at, int count)
{
    CheckPlace(std::max(1, lastCol + count), TWorkbook::MostColumns);
    for (TBookRow& row : rows) {
        InsertOrErase(row.cells, at, count);
        // The check above covers values; blank cells beyond the used range may be pushed over the
        // limit and are dropped.
        row.cells.resize(std::min<size_t>(row.cells.size(), TWorkbook::MostColumns));
    }
    InsertOrErase(columns, at, count);
    columns.resize(std::min<size_t>(columns.size(), TWorkbook::MostColumns));
    ShiftBreaks(colBreaks, at, count);
    Measure();
}

void TBookSheet::MirrorColumns()
{
    if (lastCol < 2)
        return;
    // Column k goes to lastCol + 1 - k, of 5 the 2nd to the 4th. Rows are first brought to one
    // length, or short ones would be mirrored about their own middle.
    for (TBookRow& row : rows) {
        row.cells.resize(size_t(lastCol));
        std::ranges::reverse(row.cells);
    }
    std::reverse(columns.begin(), columns.begin() + lastCol);
}

// --- the book

static constexpr int AllRows = 16384;  // as print titles name them

int TPrintSettings::TitleRows() const
{
    const int last = ParseCellRange(PrintTitles).row2;
    return last >= AllRows ? 1 : last;
}

int TPrintSettings::TitleColumns() const { return ParseCellRange(PrintTitles).row2 >= AllRows; }

TWorkbook::TWorkbook()
{
    // The default format must come first: it gets id 0, with which new cells, columns and sheets
    // start.
    IdOf({});
    AppendSheet();
}

TBookSheet& TWorkbook::AppendSheet(const QString& name)
{
    return Sheets.emplace_back(
        TBookSheet{.name = name.isEmpty() ? Msg(27002, "Sheet") + QString::number(Sheets.size() + 1) : name});
}

TFormatId TWorkbook::IdOf(const TCellFormat& format)
{
    if (const auto known = ids.constFind(format); known != ids.cend())
        return *known;
    if (formats.size() > std::numeric_limits<TFormatId>::max())
        RaiseWarning(Msg(27003, "The book has too many different formats."));
    formats.push_back(format);
    return *ids.insert(formats.back(), TFormatId(formats.size() - 1));
}

const TCellFormat& TWorkbook::FormatAt(const TBookSheet& sheet, int row, int col) const
{
    const TBookCell* cell = sheet.Find(row, col);
    return Format(cell ? cell->format : sheet.ColumnAt(col).format);
}

void TWorkbook::Restyle(
    TBookSheet& sheet, TCellRange range, TMissing missing, const std::function<void(TCellFormat&)>& change)
{
    // Each format that occurs is changed once.
    QVarLengthArray<std::pair<TFormatId, TFormatId>, 8> known;
    const auto restyle = [&](TFormatId& id) {
        const auto found = std::ranges::find(known, id, &std::pair<TFormatId, TFormatId>::first);
        if (found != known.end()) {
            id = found->second;
            return;
        }
        // A copy, since IdOf may move the vector that Format answers from.
        TCellFormat format = Format(id);
        change(format);
        known.append({id, IdOf(format)});
        id = known.last().second;
    };
    const bool wholeColumns = range.row1 <= 1 && range.row2 >= MostRows;
    const bool wholeRows = range.col1 <= 1 && range.col2 >= MostColumns;
    // Over whole columns nothing is made, or a million rows would be filled: cells that exist are
    // changed here, and later ones take the format of their column below.
    const bool make = missing == TMissing::Make && !wholeColumns;
    const int lastRow = make ? range.row2 : std::min(range.row2, int(sheet.rows.size()));
    // Columns that do not exist yet are covered by the sheet's own format.
    const int lastCol = wholeRows ? int(sheet.columns.size()) : std::min(range.col2, MostColumns);
    for (int row = range.row1; row <= lastRow; row++)
        for (int col = range.col1; col <= lastCol; col++)
            if (make || sheet.Find(row, col))
                restyle(sheet.Touch(row, col).format);
    if (!wholeColumns)
        return;
    for (int col = range.col1; col <= lastCol; col++)
        restyle(sheet.Column(col).format);
    if (wholeRows)
        restyle(sheet.format);
}

QString TWorkbook::ValueText(const TBookCell* cell) const
{
    return !cell ? QString() : cell->IsNumber() ? FormatByPattern(cell->number, {}) : cell->text;
}

QString TWorkbook::ShownText(const TBookCell* cell) const
{
    if (!cell || !cell->IsNumber())
        return ValueText(cell);
    // NaN counts as true, so "#NUM!" shows even where zeros are hidden.
    return cell->number || ShowZeroValues
        ? FormatByPattern(cell->number, Format(cell->format).NumberFormat)
        : QString();
}

THAlign TWorkbook::ShownAlignment(const TBookCell& cell) const
{
    const THAlign given = Format(cell.format).AlignHorizontal;
    // Relies on the order of THAlign: the first two values go by the kind of the cell, those after
    // haRight fall back to left.
    if (given <= haGeneral)
        return cell.IsNumber() ? haRight : haLeft;
    return given <= haRight ? given : haLeft;
}

int TWorkbook::NeededWidth(const TBookCell& cell) const
{
    const QString text = ShownText(&cell);
    if (text.isEmpty())
        return 0;
    const TCellFormat& format = Format(cell.format);
    // Digits are set equally wide, which makes the narrow 1 wider; the measure leaves "&" out.
    const qsizetype more = 3 * text.count('1') + 9 * text.count('&') + text.size() / 3;
    constexpr int margins = 15, unitsAPixel = 32;
    // With a TextWidth of 40 for "111.00" in ten points, more is 9 + 2 = 11, and (51 + 15) * 32 =
    // 2112.
    return ((TextWidth(text, format.FontBold) + int(more)) * format.FontSize / 10 + margins) * unitsAPixel;
}

bool TWorkbook::FitColumn(TBookSheet& sheet, int col, int row1, int row2)
{
    // A number with fixed decimals that lies between two measured ones is no wider than they are.
    struct TMeasured {
        double least = HUGE_VAL, most = -HUGE_VAL;
    };
    std::vector<TMeasured> measured(formats.size());
    const TBookCell* above = nullptr;  // texts repeat within a group
    int width = 0;
    for (int row = row1; row <= std::min(row2, sheet.lastRow); row++) {
        const TBookCell* cell = sheet.Find(row, col);
        if (!cell)
            continue;
        if (cell->kind == TBookCell::Text) {
            const TBookCell* before = std::exchange(above, cell);
            if (before && before->format == cell->format && before->text == cell->text)
                continue;
        } else if (cell->IsNumber() && width && Format(cell->format).NumberFormat.endsWith('0')) {
            // After 5 and 900 by "0.00", 37 is skipped. NaN fails the comparison and leaves the
            // span as it was, so it is measured each time.
            TMeasured& span = measured[cell->format];
            if (cell->number >= span.least && cell->number <= span.most)
                continue;
            span = {std::min(span.least, cell->number), std::max(span.most, cell->number)};
        }
        width = std::max(width, NeededWidth(*cell));
    }
    if (width)
        sheet.Column(col).width = width;
    return width;
}

int TWorkbook::RowHeight(const TBookSheet& sheet, int row) const
{
    if (row > int(sheet.rows.size()))
        return TBookRow::DefaultHeight;
    const TBookRow& line = sheet.rows[size_t(row - 1)];
    if (line.hidden || line.height)
        return line.hidden ? 0 : line.height;
    int height = TBookRow::DefaultHeight;
    for (size_t i = 0; i < line.cells.size(); i++) {
        const TBookCell& cell = line.cells[i];
        const TCellFormat& format = Format(cell.format);
        const int room = std::max(1, sheet.ColumnAt(int(i + 1)).width);
        // A text that needs 6000 in a room of 2560 gets a tenth added first: 6600 / 2560 + 1 = 3
        // lines, at ten points 3 * 255 = 765 twips.
        const int lines = format.WordWrap && cell.kind == TBookCell::Text ? NeededWidth(cell) * 11 / 10 / room + 1 : 1;
        height = std::max(height, lines * format.FontSize * TBookRow::DefaultHeight / 10);
    }
    return height;
}
