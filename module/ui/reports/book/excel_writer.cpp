/*
 * Builds a workbook in memory, one cell or range at a time, and writes it to a file at the end.
 * Values, dates and formulas pass through one routine, which keeps the format a cell already has;
 * changes of format pass through another, which restyles a range. Both work on the sheet chosen
 * last, so the choice of a sheet comes before the writing. An exception while saving becomes a
 * false result with its text.
 */
#include "module/ui/reports/book/excel_writer.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/text_files.h"
#include "module/ui/reports/book/book_files.h"
#include "platform/base/errors.h"
#include <QRegularExpression>

TExcelWriter::TExcelWriter()
{
    Book.ShowZeroValues = true;
    Book.Sheets.clear();
    while (SheetsCount() < 3)
        AddNewSheet();
}

TExcelWriter::TExcelWriter(const QString& file) : TExcelWriter() { LoadBook(Book, file); }

bool TExcelWriter::SaveAs(const QString& file)
{
    try {
        // The path written must also be the one offered for download, as it may differ from the
        // file asked for.
        const QString target = TStringsControler::ChangeFileFolderToWeb(file);
        (SaveFormat == 51 ? WriteXlsx : WriteXls)(Book, target);
        TStringsControler::DownloadFile(target);
        return true;
    } catch (const std::exception& error) {
        Error = QString::fromUtf8(error.what());
        return false;
    }
}

void TExcelWriter::ChangeActiveSheet(int number)
{
    SheetAt(number);  // raises for one that is not there
    sheet = number;
}

void TExcelWriter::AddNewSheet(const QString& name)
{
    Book.AppendSheet(name.isEmpty() ? "Sheet" + QString::number(SheetsCount() + 1) : name);
}

TCellRange TExcelWriter::Range(const QString& from, const QString& to)
{
    // A column alone has no row: "B" becomes "B:B", which parses with row 0 and is widened to rows
    // 1 to MostRows of column 2.
    const TCellRange range = ParseCellRange(from + ':' + (to.isEmpty() ? from : to));
    return range.row1 ? range : TCellRange{1, range.col1, TWorkbook::MostRows, range.col2};
}

// --- values

// The formula as it reads so many rows and columns further on. What "$" holds and what stands in quotes stays.
static QString ShiftedFormula(const QString& formula, int rows, int columns)
{
    // A quoted text matches the first branch, which has no group 2, so the loop leaves it alone.
    // The lookarounds keep out pieces of longer names, functions such as "AB1(" and sheet names
    // before "!".
    static const QRegularExpression reference(R"re("[^"]*"|(?<![\w$])(\$?)([A-Z]{1,2})(\$?)(\d+)(?![\w(!]))re");
    QString shifted;
    qsizetype done = 0;
    for (const QRegularExpressionMatch& match : reference.globalMatch(formula)) {
        if (!match.hasCaptured(2))
            continue;
        const TCellRange cell = ParseCellRange(match.captured());
        shifted += formula.mid(done, match.capturedStart() - done);
        // For 2 rows and 1 column "=A1+$B$2" becomes "=B3+$B$2", as a captured "$" sets the shift
        // to 0.
        shifted += match.captured(1) + ColumnLetters(cell.col1 + (match.capturedLength(1) ? 0 : columns));
        shifted += match.captured(3) + QString::number(cell.row1 + (match.capturedLength(3) ? 0 : rows));
        done = match.capturedEnd();
    }
    return shifted + formula.mid(done);
}

void TExcelWriter::Put(int row, int col, TBookCell value)
{
    if (row < 1 || col < 1)
        return;
    // The handler runs before the cell is looked up, so it may itself add cells without leaving
    // the reference below dangling.
    if (OnWritingToCell)
        OnWritingToCell(row, col);
    TBookCell& cell = Sheet().Fill(row, col);
    value.format = cell.format;
    cell = std::move(value);
}

void TExcelWriter::WriteToCell(int row, int col, const QString& text)
{
    Put(row, col, {.text = text, .kind = TBookCell::Text});
}

void TExcelWriter::WriteToCellAsNumber(int row, int col, const QString& number)
{
    Put(row, col, {.number = TextToFloat(number), .kind = TBookCell::Number});
}

void TExcelWriter::WriteToCellAsDate(int row, int col, const QString& date)
{
    const std::optional<QDateTime> day = ParseDate(date);
    if (!day)
        RaiseWarning(Msg(27006, "This is no date:") + ' ' + date);
    Put(row, col, {.number = DaySerial(day->date()), .kind = TBookCell::Number});
    // A date is stored as a day number and would show as one without a number format. A format
    // that is already there stays. Put skips positions below 1, so they must be skipped here too.
    if (row >= 1 && col >= 1 && Book.FormatAt(Sheet(), row, col).NumberFormat.isEmpty())
        Change({row, col, row, col}, [](TCellFormat& format) { format.NumberFormat = "dd.mm.yyyy"; });
}

// The formula has A1 references and reads as it should in the top left cell; the others get it
// shifted. "=A2*B2" for C2 to C4 puts "=A4*B4" into C4. Only the text is stored, nothing is
// calculated.
void TExcelWriter::SetFormulaR1C1(const QString& from, const QString& to, const QString& formula)
{
    const TCellRange range = ParseCellRange(from + ':' + to);
    for (int row = range.row1; row <= range.row2; row++)
        for (int col = range.col1; col <= range.col2; col++)
            Put(row, col,
                {.text = ShiftedFormula(formula, row - range.row1, col - range.col1), .kind = TBookCell::Formula});
}

void TExcelWriter::CopyRowsFromTo(int fromSheet, int first, int last, int toSheet, int to)
{
    std::vector<TBookRow> copies;  // source and target may overlap
    for (int row = first; row <= last; row++)
        copies.push_back(SheetAt(fromSheet).Row(row));
    TBookSheet& target = SheetAt(toSheet);
    for (int row = to; TBookRow & copy : copies) {
        // All rows move by the same distance, so one shift serves every formula: row 5 copied to
        // row 8 turns "=A5" into "=A8".
        for (TBookCell& cell : copy.cells)
            if (cell.kind == TBookCell::Formula)
                cell.text = ShiftedFormula(cell.text, to - first, 0);
        target.Row(row++) = std::move(copy);
    }
    target.Measure();
}

// --- formats

void TExcelWriter::Change(TCellRange range, const std::function<void(TCellFormat&)>& change)
{
    Book.Restyle(Sheet(), range, TWorkbook::TMissing::Make, change);
}

void TExcelWriter::SetRowsHeight(double points)
{
    // Reaches only to the sheet's present last row, so rows written later do not get this height.
    for (int row = 1; row <= Sheet().lastRow; row++)
        SetRowHeight(row, points);
}

void TExcelWriter::SetColumnAlignment(const QString& column, THAlign across, TVAlign down)
{
    Change(Range(column, {}), [=](TCellFormat& format) {
        format.AlignHorizontal = across;
        format.AlignVertical = down;
    });
}

void TExcelWriter::SetCellAlignment(const QString& from, const QString& to, THAlign across, TVAlign down)
{
    Change(Range(from, to), [=](TCellFormat& format) {
        format.AlignHorizontal = across;
        format.AlignVertical = down;
        format.WordWrap = true;
    });
}

void TExcelWriter::SetCellDataType(const QString& from, const QString& to, const QString& numberFormat)
{
    Change(Range(from, to), [&](TCellFormat& format) { format.NumberFormat = numberFormat; });
}

void TExcelWriter::DrawBorder(const QString& from, const QString& to)
{
    Change(Range(from, to), [](TCellFormat& format) { format.Border.fill(1); });
    if (OnDrawingBorder)
        OnDrawingBorder(from, to.isEmpty() ? from : to);
}

void TExcelWriter::AutoFit(const QString& from, const QString& to)
{
    for (int col = Range(from, to).col1; col <= Range(from, to).col2; col++)
        Book.FitColumn(Sheet(), col, 1, TWorkbook::MostRows);
}

void TExcelWriter::SetColumnAutoFit(int col)
{
    Book.FitColumn(Sheet(), col, 1, TWorkbook::MostRows);
    Change({1, col, TWorkbook::MostRows, col}, [](TCellFormat& format) { format.WordWrap = true; });
}

void TExcelWriter::Group(const QString& from, const QString& to, bool basedRows)
{
    const TCellRange range = ParseCellRange(from + ':' + to);
    // Each call goes one level deeper: after rows 2 to 9 and then 4 to 6, rows 4 to 6 stand at
    // level 2 and the rest at 1.
    for (int at = basedRows ? range.row1 : range.col1; at <= (basedRows ? range.row2 : range.col2); at++)
        (basedRows ? Sheet().Row(at).level : Sheet().Column(at).level)++;
}

void TExcelWriter::SetShowLevel(int level)
{
    // With those groups, level 2 hides rows 4 to 6 and shows the rest, while level 1 hides 2 to 9.
    // Rows outside a group keep their state.
    for (TBookRow& row : Sheet().rows)
        if (row.level)
            row.hidden = row.level >= level;
}
