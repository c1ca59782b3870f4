/*
 * Turns a table into one HTML document with a section for each printed sheet. The constructor of
 * Printer measures headings, head and notes, Starts uses these heights to choose the first row of
 * each sheet, and Pages then writes the sheets in order. Row adds to the running sums while it
 * writes, and SumRow prints them as they stand, so rows must be written once each and in sequence.
 * The measured heights and the style sheet describe the same layout and have to be changed
 * together.
 */
#include "platform/ui/printed_table.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/questions.h"

// Where a sheet ends is reckoned here, not by the browser: it cannot carry sums on. All lengths are millimetres.
namespace {
constexpr double kPaper = 277, kWidth = 190, kBinding = 5;  // A4 within margins of 10; room for the holes
constexpr double kLine = 3.7, kPadding = 1.8, kRule = 0.3, kFoot = 6, kTitleLine = 6, kSignature = 24;
constexpr double kText = 8, kHead = 9, kTitle = 14;  // points

// Length in millimetres. TextWidth is taken for a font of 13 pixels, so 130 pixels are 10 times
// the font size, which at 8 points is 80 points or 28.2 mm. The factor 1.02 adds a small reserve,
// giving 28.8.
double Wide(const QString& text, double points, bool bold = false)
{
    constexpr double pixel = 25.4 / 72 / 13;  // of the font that TextWidth measures, for each point
    // TextWidth takes a single ampersand for a mark and skips it, while here it is printed, so it
    // is doubled first.
    return 1.02 * pixel * points * TextWidth(QString(text).replace('&', "&&"), bold);
}

// Fills lines greedily, as a browser does. Two words of 30 mm in a width of 50 need two lines. An
// empty text, or an empty part between line breaks, still counts as one.
int LinesOf(const QString& text, double width, double points, bool bold = false)
{
    int lines = 0;
    for (const QString& part : text.split('\n')) {
        const double blank = Wide(" ", points, bold);
        double used = 0;
        lines++;
        for (const QString& word : part.split(' ', Qt::SkipEmptyParts)) {
            const double wide = Wide(word, points, bold);
            if (used > 0 && used + blank + wide > width) {
                lines++;
                used = 0;
            }
            // A word of 120 mm in a width of 50 adds ceil(2.4) - 1 = 2 lines. Its last line is
            // then taken as full, so the next word opens a new one; the estimate errs towards more
            // height.
            lines += std::max(0, int(std::ceil(wide / width)) - 1);  // a word longer than a line is cut
            used += (used > 0 ? blank : 0) + std::min(wide, width);
        }
    }
    return lines;
}

class Printer {
public:
    // Everything measured here holds for all sheets, since head, notes and column headings are
    // repeated on each of them.
    explicit Printer(const TPrintedTable& t) : table(t), widths(Widths()), sums(t.Columns.size())
    {
        for (const TPrintedColumn& column : table.Columns) {
            titleLines = std::max(
                titleLines, LinesOf(column.Title, widths[size_t(&column - table.Columns.data())], kText, true));
            hasSums |= bool(column.Sum);
        }
        double owner = 0;
        for (const QString& line : table.Owner)
            owner += (kLine + 0.4) * LinesOf(line, 65, kHead, true);
        // 55 is what remains of the 185 mm between the two cells of 65 that Head() sets for the
        // owner and the facts.
        const double title = kTitleLine * LinesOf(table.Title, 55, kTitle, true);
        // The tallest of the three cells decides. The extra fact is the sheet number, which Head()
        // appends to the table's own.
        headHeight = std::max({owner, title, (kLine + 0.6) * double(table.Facts.size() + 1)}) + 2;
        noteHeight = 0;
        for (const QString& note : table.Notes)
            noteHeight += kLine * LinesOf(note, kWidth - kBinding, kText);
        noteHeight += noteHeight > 0 ? 2 : 0;
    }

    // With rows of 10 and 20 on the first sheet and 5 on the second, 30 is carried at the foot of
    // the first and again at the top of the second, and the total is 35. The sums are not reset,
    // so a Printer is good for one call.
    QString Pages()
    {
        const std::vector<size_t> starts = Starts();
        QString html = Style();
        for (size_t sheet = 0; sheet < starts.size(); sheet++) {
            const bool last = sheet + 1 == starts.size();
            html += "<section>" + Head(int(sheet) + 1, int(starts.size()))
                + "<table class=rows cellpadding=3 width=100%>" + Titles();
            // Has to come before the rows of this sheet, while the sums still hold just those of
            // the sheets before.
            if (sheet && hasSums)
                html += SumRow("carried", CommonText(9780));
            for (size_t row = starts[sheet]; row < (last ? table.Rows.size() : starts[sheet + 1]); row++)
                html += Row(table.Rows[row]);
            if (hasSums)
                html += SumRow(last ? "total" : "carried", CommonText(last ? 9712 : 9780));
            html += "</table>" + (last ? Closing() : QString());
            html += "<div class=foot>" + table.Foot.toHtmlEscaped() + "</div></section>\n";
        }
        return html + "</body></html>";
    }
private:
    // Columns without a width share what the others leave: with 20, 30, 0 and 0 the rest is 185 -
    // 50 = 135, so each open column gets 67.5 and its text 65.5.
    std::vector<double> Widths() const
    {
        double left = kWidth - kBinding;
        int open = 0;
        for (const TPrintedColumn& column : table.Columns) {
            left -= column.Width;
            open += !column.Width;
        }
        std::vector<double> all;
        for (const TPrintedColumn& column : table.Columns)
            all.push_back((column.Width ? column.Width : left / open) - 2);  // a millimetre is free on each side
        return all;
    }

    double Height(const std::vector<TPrintedCell>& row) const
    {
        int lines = 1;
        for (size_t i = 0; i < row.size(); i++)
            lines = std::max(lines, LinesOf(row[i].Text, widths[i], kText));
        return lines * kLine + kPadding + kRule;
    }

    // Measured in bold throughout although the label is printed in normal weight, which leaves
    // some reserve. The 2 mm above each fact and the 4 above the signatures are the distances set
    // in Style().
    double ClosingHeight() const
    {
        double height = 0;
        for (const TPrintedFact& fact : table.Closing)
            height += 2 + kLine * LinesOf(fact.Label + ' ' + fact.Value, kWidth - kBinding - 2, kText, true);
        return height + (table.Signatures.empty() ? 0 : kSignature + 4);
    }

    // The first row of each sheet. The last one has room for what closes the table, and a row of its own above it.
    std::vector<size_t> Starts() const
    {
        const double sumRow = hasSums ? kLine + kPadding + 2 * kRule : 0;
        // What is left for rows after all that each sheet repeats. The sum row at the foot is
        // taken off here; the one at the top is missing on the first sheet and is counted in used
        // instead.
        const double room = kPaper - 1 - headHeight - noteHeight - kFoot - (titleLines * kLine + kPadding + 2 * kRule)
            - sumRow;
        // Starts with row 0, so a table without rows still gets one sheet.
        std::vector<size_t> starts{0};
        double used = 0;
        for (size_t row = 0; row < table.Rows.size(); row++) {
            const double height = Height(table.Rows[row]);
            const bool last = row + 1 == table.Rows.size();
            // The last row must fit together with the closing part, or both move on, so that part
            // never stands on a sheet without a row. The first test keeps a first row that is too
            // tall from leaving an empty sheet before it.
            if (row > starts.back() && used + height + (last ? ClosingHeight() : 0) > room) {
                starts.push_back(row);
                // With room for 30 mm and rows of 5.8, the first sheet takes five rows; the next
                // begins at 6.1 for the carried sums and takes four.
                used = sumRow;
            }
            used += height;
        }
        return starts;
    }

    // Each arg fills the lowest number still open, at every place where it occurs, so the calls
    // below must keep the order of %1 to %7. A percent sign without a digit behind it, as in 100%,
    // is left alone.
    static QString Style()
    {
        return QString(
            "<!DOCTYPE html><html><head><meta charset=utf-8><style>"
            "* { box-sizing: border-box }"
            "body { margin: 0; font: %1pt/%2mm Inter, 'DejaVu Sans', sans-serif; color: #000; "
            "-webkit-print-color-adjust: exact }"
            "section { position: relative; width: %3mm; min-height: %4mm; padding: 0 0 %5mm %6mm; break-after: page; "
            "overflow-wrap: anywhere }"
            "section:last-of-type { break-after: auto }"
            "table { border-collapse: collapse; width: 100%; table-layout: fixed } td, th { padding: 0; "
            "vertical-align: top; text-align: left; font-weight: 400 }"
            ".head td { line-height: 4.1mm; font-size: 9pt } .head .title { text-align: center; font-size: 14pt; "
            "font-weight: 700; line-height: 6mm }"
            ".head b { font-weight: 600 } .facts { width: auto; margin-left: auto } .facts td { line-height: 4.3mm; "
            "padding-left: 11px; white-space: nowrap } .facts td + td { font-weight: 600 }"
            ".quiet { color: #444 }"
            ".rows th, .rows td { padding: 3.4px 3.75px; border-bottom: 0.3mm solid #c8ccd2 }"  // 0.9 and 1 mm: without
                                                                                                // the browser engine
                                                                                                // only pixels count
            ".rows th { font-weight: 600; background: #eceef2; border-top: 0.3mm solid #000; border-bottom: 0.3mm "
            "solid #000; vertical-align: bottom }"
            ".rows .n { text-align: right; font-variant-numeric: tabular-nums }"
            ".carried td { font-style: italic } .total td { font-weight: 700; border-top: 0.3mm solid #000; "
            "border-bottom: 0.8mm double #000 }"
            ".closing { padding: 2mm 1mm 0 } .closing b { font-weight: 600 }"
            ".signed { margin-top: 4mm } .signed td { height: %7mm; border: 0.3mm solid #8a94a3; padding: 1mm 2mm; "
            "text-align: center }"
            ".foot { position: absolute; left: %6mm; right: 0; bottom: 0; font-size: 7pt; color: #666 }"
            "@media screen { body { background: #d5d9df; padding: 6mm 0 }"
            "section { background: #fff; width: 210mm; min-height: 297mm; margin: 0 auto 6mm; padding: 10mm 10mm 16mm "
            "15mm; box-shadow: 0 1px 5px #0005 } .foot { left: 15mm; right: 10mm; bottom: 10mm } }"
            "</style></head><body>\n")
            .arg(kText)
            .arg(kLine)
            .arg(kWidth)
            .arg(kPaper - 1)
            .arg(kFoot)
            .arg(kBinding)
            .arg(kSignature);
    }

    // headHeight and noteHeight are written into the HTML as the same values that Starts
    // subtracted.
    QString Head(int sheet, int sheets) const
    {
        QString owner, facts;
        for (const QString& line : table.Owner)
            owner += (owner.isEmpty() ? "<b>" + line.toHtmlEscaped() + "</b>" : "<br>" + line.toHtmlEscaped());
        const auto fact = [&](const QString& label, const QString& value) {
            facts += "<tr><td>" + label.toHtmlEscaped() + "</td><td>" + value.toHtmlEscaped() + "</td></tr>";
        };
        for (const TPrintedFact& one : table.Facts)
            fact(one.Label, one.Value);
        fact(CommonText(9781), QString("%1 / %2").arg(sheet).arg(sheets));
        QString notes;
        for (const QString& note : table.Notes)
            notes += "<div>" + note.toHtmlEscaped() + "</div>";
        // The three texts go into one arg call, which does not search inserted text again; a title
        // that contains %4 stays as it is. For the same reason the notes are inserted last.
        return QString("<table class=head width=100% style='height: %1mm'><tr><td style='width: 65mm'>%2</td><td "
                       "class=title>%3</td><td style='width: 65mm'><table class=facts>%4</table></td></tr></table>")
                   .arg(headHeight)
                   .arg(owner, table.Title.toHtmlEscaped(), facts)
            + (notes.isEmpty() ? QString() : QString("<div style='height: %1mm'>%2</div>").arg(noteHeight).arg(notes));
    }

    // The fixed table layout divides the rest among the columns without a width, just as Widths()
    // does for the measuring.
    QString Titles() const
    {
        QString html = "<colgroup>";
        for (const TPrintedColumn& column : table.Columns)
            html += column.Width ? QString("<col style='width: %1mm'>").arg(column.Width) : QString("<col>");
        html += "</colgroup><tr>";
        for (const TPrintedColumn& column : table.Columns)
            html += (column.Right ? "<th class=n>" : "<th>") + Lines(column.Title) + "</th>";
        return html + "</tr>";
    }

    // The first line is printed normally and the others in grey: A, B and C on three lines become
    // A<br><span class=quiet>B<br>C</span>. Escaping comes before the line breaks are replaced, or
    // the <br> would be escaped too.
    static QString Lines(const QString& text)
    {
        const qsizetype first = text.indexOf('\n');
        return first < 0 ? text.toHtmlEscaped()
                         : text.left(first).toHtmlEscaped() + "<br><span class=quiet>"
                + text.mid(first + 1).toHtmlEscaped().replace('\n', "<br>") + "</span>";
    }

    // Not only formats: it also adds the amounts to the sums, in every column, whether or not the
    // column shows one.
    QString Row(const std::vector<TPrintedCell>& row)
    {
        QString html = "<tr>";
        for (size_t i = 0; i < row.size(); i++) {
            sums[i] += row[i].Amount;
            html += (table.Columns[i].Right ? "<td class=n>" : "<td>") + Lines(row[i].Text) + "</td>";
        }
        return html + "</tr>";
    }

    // The label takes the columns before the first sum.
    QString SumRow(const char* kind, const QString& label) const
    {
        // With sums in columns 3 and 5 of five, first is 2: the label spans two columns and three
        // cells follow, the middle one empty. Needs at least one column with a Sum, which Pages
        // ensures through hasSums.
        const auto first = std::ranges::find_if(table.Columns, [](const TPrintedColumn& column) {
            return bool(column.Sum);
        }) - table.Columns.begin();
        QString html =
            QString("<tr class=%1><td class=n colspan=%2>%3</td>").arg(kind).arg(first).arg(label.toHtmlEscaped());
        for (size_t i = size_t(first); i < table.Columns.size(); i++)
            html += "<td class=n>"
                + (table.Columns[i].Sum ? table.Columns[i].Sum(double(sums[i])).toHtmlEscaped() : QString()) + "</td>";
        return html + "</tr>";
    }

    // Whatever is added here needs its height in ClosingHeight() as well, or the last sheet may
    // run over.
    QString Closing() const
    {
        QString html;
        for (const TPrintedFact& fact : table.Closing)
            html += "<div class=closing>" + fact.Label.toHtmlEscaped() + " <b>" + fact.Value.toHtmlEscaped()
                + "</b></div>";
        if (table.Signatures.empty())
            return html;
        html += "<table class=signed cellpadding=6 width=100%><tr>";
        for (const TPrintedFact& who : table.Signatures)
            html += "<td>" + who.Label.toHtmlEscaped() + "<br><b>" + who.Value.toHtmlEscaped() + "</b></td>";
        return html + "</tr></table>";
    }

    // Only referred to, so the table must outlive the Printer. It must also stay declared before
    // widths, because members are initialized in this order and Widths() reads it.
    const TPrintedTable& table;
    const std::vector<double> widths;  // of the text in each column
    // Totals by column of the rows written so far.
    std::vector<long double> sums;
    double headHeight = 0, noteHeight = 0;
    int titleLines = 1;
    bool hasSums = false;
};
}

QString PrintedPages(const TPrintedTable& table) { return Printer(table).Pages(); }
