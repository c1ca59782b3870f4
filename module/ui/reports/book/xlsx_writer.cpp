/*
 * Turns a workbook into an .xlsx file with libxlsxwriter. The file is built as a temporary draft,
 * and its bytes go to the target only after the draft has been closed without error, so a failure
 * before that leaves the target as it was. One writer serves all the sheets in turn: it keeps the
 * current page and a store of formats shared by the whole file. Within a sheet, merged ranges come
 * before the cells and rows go from top to bottom. The book's ranges and breaks count from 1, the
 * library from 0.
 */
#include "module/core/messages/catalogue.h"
#include "module/ui/reports/book/book_files.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/workbook.h"
#include <QFile>
#include <QScopeGuard>
#include <xlsxwriter.h>

namespace {
class TXlsxWriter {
public:
    // Both lists start as nulls, one slot for each format the book has now, so the book must not
    // gain formats while it is written.
    TXlsxWriter(const TWorkbook& book, lxw_workbook& out)
        : book(book), out(out), formats(size_t(book.FormatCount())), dateFormats(formats)
    {}
    void Write(const TBookSheet& sheet, int number)
    {
        const QString numbered = '#' + QString::number(number);
        QByteArray name = SheetName(sheet.name, numbered);
        // A nonzero answer means the library refuses the name. The second sheet would then be
        // called #2.
        if (workbook_validate_sheet_name(&out, name))  // another one has it
            name = numbered.toLatin1();
        page = workbook_add_worksheet(&out, name);
        if (!page)
            RaiseWarning(Msg(27004, "The workbook could not be written.") + ' ' + sheet.name);
        WriteColumns(sheet);
        // Merging writes an empty text into the range, so it must come before WriteRow, which then
        // puts the real value into the first cell. The other way round would blank it.
        for (const TCellRange& range : sheet.merged)
            worksheet_merge_range(page, lxw_row_t(range.row1 - 1), lxw_col_t(range.col1 - 1), lxw_row_t(range.row2 - 1),
                lxw_col_t(range.col2 - 1), "", nullptr);
        for (size_t row = 0; row < sheet.rows.size(); row++)
            WriteRow(sheet.rows[row], lxw_row_t(row));
        // The library wants the first cell that scrolls, counted from 0, which equals the number
        // of frozen rows and columns.
        if (sheet.frozenRows || sheet.frozenCols)
            worksheet_freeze_panes(page, lxw_row_t(sheet.frozenRows), lxw_col_t(sheet.frozenCols));
        if (!book.ShowZeroValues)
            worksheet_hide_zero(page);
        WritePageSetup(number == 1 || book.BaslikBas);
        WriteBreaks(sheet);
    }
private:
    // TColor keeps red in the lowest byte, the library in the highest of three: 0x0000FF becomes
    // 0xFF0000. Bits above the three colour bytes are dropped.
    static lxw_color_t Rgb(TColor color) { return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF); }

    lxw_format* FormatOf(TFormatId id, bool date = false)
    {
        // The reference points into the list, so the assignment below also fills the slot, and
        // later cells with this id get the same object. Dates have a list of their own because one
        // id may serve dates and other values.
        lxw_format*& made = (date ? dateFormats : formats)[id];
        if (made)
            return made;
        const TCellFormat& format = book.Format(id);
        made = workbook_add_format(&out);
        format_set_font_name(made, format.FontName.toUtf8());
        format_set_font_size(made, format.FontSize);
        if (format.FontColor)
            format_set_font_color(made, Rgb(format.FontColor));
        if (format.Fill() != clNone)
            format_set_bg_color(made, Rgb(format.Fill()));
        if (date)
            format_set_num_format(made, "dd.mm.yyyy");
        else if (!format.NumberFormat.isEmpty())
            format_set_num_format(made, QString(format.NumberFormat).replace("#,###,0", "#,##0").toUtf8());
        made->bold = format.FontBold;
        made->italic = format.FontItalic;
        made->underline = format.FontUnderline;
        made->font_strikeout = format.FontStrikeout;
        made->text_wrap = format.WordWrap;
        // The book's alignment codes index these tables, and 0 sets nothing. The remainder keeps a
        // larger code inside the table: 8 falls back to 0 across. The library stores the two
        // directions apart, so the second call does not undo the first.
        constexpr uint8_t across[] = {0, 0, LXW_ALIGN_LEFT, LXW_ALIGN_CENTER, LXW_ALIGN_RIGHT, LXW_ALIGN_FILL,
            LXW_ALIGN_JUSTIFY, LXW_ALIGN_DISTRIBUTED};
        constexpr uint8_t down[] = {0, LXW_ALIGN_VERTICAL_TOP, LXW_ALIGN_VERTICAL_CENTER, 0, LXW_ALIGN_VERTICAL_JUSTIFY,
            LXW_ALIGN_VERTICAL_DISTRIBUTED};
        format_set_align(made, across[format.AlignHorizontal % std::size(across)]);
        format_set_align(made, down[format.AlignVertical % std::size(down)]);
        format_set_left(made, format.Border[bbLeft]);
        format_set_right(made, format.Border[bbRight]);
        format_set_top(made, format.Border[bbTop]);
        format_set_bottom(made, format.Border[bbBottom]);
        return made;
    }

    void WriteColumns(const TBookSheet& sheet)
    {
        for (size_t col = 0; col < sheet.columns.size(); col++) {
            const TBookColumn& column = sheet.columns[col];
            lxw_row_col_options options{.hidden = column.hidden, .level = column.level};
            // Widths are in 1/256 of a character: 2628 becomes about 10.27.
            worksheet_set_column_opt(
                page, lxw_col_t(col), lxw_col_t(col), column.width / 256.0, FormatOf(column.format), &options);
        }
    }

    // Reports pad some codes with a blank; a formula would not find them by it.
    static QString Unpadded(QString text)
    {
        while (text.endsWith(' '))
            text.chop(1);
        return text;
    }

    void WriteRow(const TBookRow& row, lxw_row_t at)
    {
        // Rows with nothing special are left to the library's defaults. Heights are in twentieths
        // of a point, so 260 gives 13; a hidden or grouped row without a height gets the default
        // one.
        if (lxw_row_col_options options{.hidden = row.hidden, .level = row.level};
            row.height || row.hidden || row.level)
            worksheet_set_row_opt(page, at, row.height ? row.height / 20.0 : LXW_DEF_ROW_HEIGHT, nullptr, &options);
        for (lxw_col_t col = 0; col < row.cells.size(); col++) {
            const TBookCell& cell = row.cells[col];
            lxw_format* format = FormatOf(cell.format);
            if (cell.kind == TBookCell::Number)
                worksheet_write_number(page, at, col, cell.number, format);
            else if (cell.kind == TBookCell::Formula && std::isnan(cell.number))
                worksheet_write_formula_str(page, at, col, cell.text.toUtf8(), format, book.ValueText(&cell).toUtf8());
            else if (cell.kind == TBookCell::Formula)
                worksheet_write_formula_num(page, at, col, cell.text.toUtf8(), format, cell.number);
            else if (const QDate date = cell.kind ? DayInText(cell.text) : QDate(); date.isValid())
                worksheet_write_number(page, at, col, DaySerial(date), FormatOf(cell.format, true));
            else if (cell.kind)
                worksheet_write_string(page, at, col, Unpadded(cell.text).left(32767).toUtf8(), format);
        }
    }

    void WritePageSetup(bool hasTitles)  // a sheet that continues the one before it begins with data
    {
        constexpr uint8_t a4 = 9;
        worksheet_set_paper(page, a4);
        // The library counts margins in inches; top and bottom get 0.3 more than the book says.
        worksheet_set_margins(
            page, book.PrintLeftMargin, book.PrintRightMargin, book.PrintTopMargin + 0.3, book.PrintBottomMargin + 0.3);
        // The library refuses headers and footers over its limit of 255 characters, hence the cut.
        worksheet_set_header(page, book.CodedHeader().left(250).toUtf8());
        worksheet_set_footer(page, book.PrintFooter.left(250).toUtf8());
        if (book.PrintLandscape)
            worksheet_set_landscape(page);
        if (book.PrintGridLines)
            worksheet_gridlines(page, LXW_SHOW_ALL_GRIDLINES);
        if (book.PrintScaleFitToPage)
            worksheet_fit_to_pages(page, uint16_t(book.PrintScaleFitHPages), uint16_t(book.PrintScaleFitVPages));
        else
            worksheet_set_print_scale(page, uint16_t(book.PrintScale));
        // Two title rows repeat rows 0 to 1. Without the test for zero, rows - 1 would wrap round
        // to a huge unsigned row.
        if (const int rows = hasTitles ? book.TitleRows() : 0)
            worksheet_repeat_rows(page, 0, lxw_row_t(rows - 1));
    }

    void WriteBreaks(const TBookSheet& sheet)
    {
        // A break before row 4 is a break after row 3 for the library, so 4 becomes 3. Its lists
        // end at the first 0; place 1 would become such a 0 and is left out. A list longer than
        // one therefore has a real break.
        const auto listOf = []<class T>(const std::set<int>& breaks, T end) {
            std::vector<T> list;
            for (const int place : breaks)
                if (place > 1)
                    list.push_back(T(place - 1));
            list.push_back(end);
            return list;
        };
        if (auto rows = listOf(sheet.rowBreaks, lxw_row_t(0)); rows.size() > 1)
            worksheet_set_h_pagebreaks(page, rows.data());
        if (auto columns = listOf(sheet.colBreaks, lxw_col_t(0)); columns.size() > 1)
            worksheet_set_v_pagebreaks(page, columns.data());
    }

    const TWorkbook& book;
    lxw_workbook& out;
    lxw_worksheet* page = nullptr;
    std::vector<lxw_format*> formats, dateFormats;  // by the id of the book's
};
}

void WriteXlsx(const TWorkbook& book, const QString& file)
{
    const QString draft = NewTempFile("kitap.xlsx");
    const auto removed = qScopeGuard([&] { QFile::remove(draft); });
    // Rows go to the file as they come, unless merged cells reach back into rows that are gone.
    const bool inOrder = std::ranges::all_of(book.Sheets, [](const TBookSheet& sheet) { return sheet.merged.empty(); });
    lxw_workbook_options options{.constant_memory = inOrder};
    lxw_workbook* out = workbook_new_opt(QFile::encodeName(draft), &options);
    if (!out)
        throw std::bad_alloc();
    // Declared after the guard that removes the draft, so on an exception the workbook is closed
    // first and the file removed afterwards.
    auto given = qScopeGuard([out] { workbook_close(out); });
    TXlsxWriter writer(book, *out);
    for (size_t i = 0; i < book.Sheets.size(); i++)
        writer.Write(book.Sheets[i], int(i + 1));
    // Closing frees the workbook even when it fails, so the guard must be dismissed first or it
    // would close it a second time.
    given.dismiss();
    if (workbook_close(out))
        RaiseWarning(Msg(27004, "The workbook could not be written.") + ' ' + WhyNotWritten(qt_error_string()));
    WriteWholeFile(file, ReadWholeFile(draft));
}
