/*
 * Writes a book as bytes for a text printer and hands them to the print spooler. DraftOf makes a
 * TDraftWriter for one run: Write goes through the sheets row by row, and closes a page with
 * Footer and opens the next with Header when it is full or a break is due. The count in `lines`,
 * set back by Header and raised by Line, decides when a page is full, so text lines must go
 * through Line. Column widths come from the layout, in characters.
 */
#include "module/ui/reports/book/draft_print.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/reports/book/book_pages.h"
#include "platform/base/errors.h"
#include <QProcess>

QByteArray ConvertToDosTurkish(const QString& text)
{
    // The two lists run in step: a letter and its code stand at the same index. Each sign becomes
    // one byte, so the size in bytes is the width on paper.
    static const QString letters = "ÇçĞğİıÖöŞşÜüÂâÎîÛû";
    static constexpr char codes[] = "\x80\x87\xA6\xA7\x98\x8D\x99\x94\x9E\x9F\x9A\x81\xB6\x83\xD7\x8C\xEA\x96";
    QByteArray bytes;
    for (const QChar sign : text)
        if (sign.unicode() < 127)
            bytes += sign < ' ' ? ' ' : sign.toLatin1();  // no text commands the printer
        else
            bytes += letters.contains(sign) ? codes[letters.indexOf(sign)] : '?';
    return bytes;
}

namespace {
class TDraftWriter {
public:
    // A length outside 7 to 100 becomes 66. With the reserve and a footer, 66 - 6 - 2 = 58 is the
    // last line. `length` is declared before `lastLine`, which needs it.
    TDraftWriter(const TWorkbook& book, const TDraftLayout& layout, const TDraftPage& page)
        : book(book), layout(layout), stamp(page.timeStamp.left(StampWidth)),
          length(page.length < 7 || page.length > 100 ? 66 : page.length),
          lastLine(length
              - (page.noReserve      ? 0
                      : length >= 60 ? 6
                                     : 2)
              - (book.PrintFooter.isEmpty() ? 0 : 2))
    {}
    TDraftText Write()
    {
        out.bytes += PageLength + QByteArray(1, char(length));
        Header();
        // The title rows of the first sheet are left out here, as Header prints them on every
        // page.
        for (const TBookSheet& sheet : book.Sheets)
            for (int row = &sheet == &book.Sheets[0] ? book.TitleRows() + 1 : 1; row <= sheet.lastRow; row++) {
                // A full page goes on to a break that comes before the paper ends.
                const auto next = sheet.rowBreaks.lower_bound(row);
                // At row 100 with 60 lines of 66 printed, a break at row 104 or before lets the
                // page run on, as 104 < 100 - 60 + 66 - 1.
                const bool breakIsNear = next != sheet.rowBreaks.end() && *next < row - lines + length - 1;
                if (sheet.rowBreaks.contains(row) || (lines > lastLine && !breakIsNear)) {
                    Footer();
                    Header();
                }
                if (!sheet.RowHidden(row))
                    Row(sheet, row, false);
            }
        Footer();
        out.bytes += PageLength + QByteArray(1, char(66));
        return out;
    }
private:
    static constexpr const char *Strong = "\x1BG", *Plain = "\x1BH",
                                *PageLength = "\x1B"
                                              "C";
    static constexpr int StampWidth = 20;
    static QByteArray Blanks(qsizetype count) { return QByteArray(std::max<qsizetype>(count, 0), ' '); }
    static char Pitch(const TCellFormat& format) { return format.FontSize < 10 ? '\x0F' : '\x12'; }  // condensed or not

    void Line(const QByteArray& text = {})
    {
        out.bytes += text + "\r\n";
        lines++;
    }

    void Row(const TBookSheet& sheet, int row, bool isTitle)
    {
        int last = std::min(sheet.lastCol, int(layout.ColWidthArr.size()));
        // The last column with text is not cut when empty ones follow, so a long text may run on
        // over them.
        while (last > 1 && book.ShownText(sheet.Find(row, last)).isEmpty())
            last--;
        for (int col = 1; col <= last; col++) {
            const TBookCell* cell = sheet.Find(row, col);
            const TCellFormat& format = book.FormatAt(sheet, row, col);
            const int width = layout.ColWidthArr[size_t(col - 1)];
            if (sheet.ColumnAt(col).hidden)
                continue;
            QByteArray text = ConvertToDosTurkish(book.ShownText(cell));
            // A width of 8 and "12.50" give two blanks, the number and one blank; a longer number
            // pushes the rest of the row to the right.
            if (cell && cell->IsNumber() && !isTitle)  // it is never cut: it would read as a smaller one
                text = Blanks(width - text.size() - 1) + text + ' ';
            else if (col < last || col == sheet.lastCol)
                text = text.leftJustified(width, ' ', true);
            while (col == last && text.endsWith(' '))
                text.chop(1);
            out.bytes += Pitch(format) + QByteArray(isTitle ? "" : format.FontBold ? Strong : Plain) + text;
        }
        Line();
    }

    void Header()
    {
        lines = 0;
        out.bytes += Pitch(book.FormatAt(book.Sheets[0], 1, 1));
        const auto [left, centre, right] = HeaderParts(book.CodedHeader());
        if (!left.text.isEmpty() || !right.text.isEmpty()) {
            out.bytes += Strong;
            QStringList leftLines = left.text.split('\n');
            const QByteArray lastLeft = ConvertToDosTurkish(leftLines.takeLast());
            for (const QString& line : leftLines)
                Line(ConvertToDosTurkish(line));
            // The right part only decides whether the stamp is printed. With 80 characters and a
            // left text of 10, 50 blanks put the stamp into the last 20.
            Line(lastLeft + Blanks(layout.CharCount - StampWidth - lastLeft.size())
                + ConvertToDosTurkish(right.text.isEmpty() ? QString() : stamp));
            out.bytes += Plain;
        }
        if (const QByteArray title = ConvertToDosTurkish(centre.text.section('\n', -1)); !title.isEmpty()) {
            Line(Strong + Blanks((layout.CharCount - title.size()) / 2) + title);
            Line();
            out.bytes += Plain;
        }
        for (int row = 1; row <= book.TitleRows(); row++) {
            out.bytes += Strong;
            Row(book.Sheets[0], row, true);
            out.bytes += Plain;
        }
    }

    void Footer()
    {
        // Pages are counted even where no number is printed. The two lines below are those that
        // lastLine sets aside.
        const QByteArray number = QByteArray::number(++out.pages);
        out.bytes += Pitch(book.FormatAt(book.Sheets[0], 1, 1));
        if (!book.PrintFooter.isEmpty()) {
            Line();
            Line(Strong + Blanks(layout.CharCount - number.size() - 1) + number + ' ');
        }
        out.bytes += Plain + QByteArray("\f");
    }

    const TWorkbook& book;
    const TDraftLayout& layout;
    const QString stamp;
    const int length, lastLine;
    TDraftText out;
    int lines = 0;
};

void PrintThroughSpooler(const QString& printer, const QString& title, const QByteArray& bytes)
{
    QStringList arguments{"-o", "raw", "-t", title};
    if (!printer.isEmpty())
        arguments << "-d" << printer;
    QProcess spooler;
    spooler.start("lp", arguments);
    spooler.write(bytes);
    // lp reads to the end of its input, so the channel must be closed before the wait, which
    // blocks for up to 30 seconds and also fails when lp could not start.
    spooler.closeWriteChannel();
    if (!spooler.waitForFinished() || spooler.exitStatus() != QProcess::NormalExit || spooler.exitCode())
        RaiseWarning("Daha önceden tanımlanan yazıcıya erişim yapılamıyor. Çıktı almak isteğiniz yazıcı bilgilerini "
                     "tekrar kontrol ediniz.\n"
            + QString::fromUtf8(spooler.readAllStandardError()));
}
}

// A pointer, so another way of printing can be put in its place.
void (*PrintRaw)(const QString&, const QString&, const QByteArray&) = PrintThroughSpooler;

TDraftText DraftOf(const TWorkbook& book, const TDraftLayout& layout, const TDraftPage& page)
{
    return TDraftWriter(book, layout, page).Write();
}
