/*
 * Lays a table out on as many sheets as it needs and sizes its columns. FitToSheet, where it is
 * wanted, comes first, because it sets the widths, the orientation and the text scale that Printer
 * then reads. Printer builds titles, rows, sums and closing as strips that start at their own top,
 * so their height is known before Put places them at y and moves y down. Rows add to the running
 * sums, which the carried and total rows show.
 */
#include "platform/printing/printed_table.h"
#include <numeric>

namespace {
constexpr double kLeft = 15, kTop = 10, kRight = 10, kFootRoom = 16;  // the left margin has room for the holes
constexpr double kPadding = 1, kSide = 65, kSignature = 24;
constexpr TPageFont kText{.Size = 8.5}, kBold{.Size = 8.5, .Bold = true}, kQuiet{.Size = 8.5, .Color = 0x444444};
constexpr TPageFont kCarried{.Size = 8.5, .Italic = true}, kTitle{.Size = 14, .Bold = true};
constexpr TPageFont kFoot{.Size = 7, .Color = 0x666666};
constexpr TStroke kRule{0.3}, kThinRule{0.2, 0xC8CCD2};

class Printer {
public:
    // Two passes, since columns of width 0 share what the fixed ones leave. On a sheet lying on
    // its side room is 272, so widths 100, 0 and 0 leave 172 and give edges 0, 100, 186 and 272.
    // Column i lies between edges i and i + 1.
    explicit Printer(const TPrintedTable& t)
        : table(t), empty(t.Across ? TPage{.Width = 297, .Height = 210} : TPage()), sums(t.Columns.size())
    {
        double left = room;
        int open = 0;
        for (const TPrintedColumn& column : table.Columns) {
            left -= column.Width;
            open += !column.Width;
            hasSums |= bool(column.Sum);
        }
        for (const TPrintedColumn& column : table.Columns)
            edges.push_back(edges.back() + (column.Width ? column.Width : left / open));
    }

    TPages Pages()
    {
        const TPage closing = Closing();
        const double sumHeight = hasSums ? SumRow({}, kBold).Height : 0;
        BeginSheet();
        for (const auto& cells : table.Rows) {
            const TPage row = Row(cells);
            // What closes the table has a row of its own above it.
            const double needed = row.Height + sumHeight + (&cells == &table.Rows.back() ? closing.Height : 0);
            // Room for the sum row is kept below a row. With lowest at 194 and y at 180, a row of
            // 6 and a sum row of 6 end at 192 and fit; if it is the last row and the closing takes
            // 10, the sheet is turned. The first row stays on the first sheet whatever its height.
            if (&cells != &table.Rows.front() && y + needed > lowest)
                TurnSheet();
            Put(row);
            // Added after a possible turn, so the carried sums cover just the rows on earlier
            // sheets.
            for (size_t i = 0; i < cells.size(); i++)
                sums[i] += cells[i].Amount;
        }
        if (hasSums) {
            Rule(0);
            Put(SumRow(table.Words.Total, kBold));
            Rule(0);
            Rule(0.6);
        }
        Put(closing);
        // The number of sheets is not known before this point. BeginSheet left the place after the
        // facts free for it.
        for (size_t sheet = 0; sheet < pages.size(); sheet++)
            Fact(pages[sheet], table.Facts.size(),
                {table.Words.Sheet, QString("%1 / %2").arg(sheet + 1).arg(pages.size())});
        // The pages are moved out of the member, so Pages may run once per Printer.
        return std::move(pages);
    }
private:
    // A strip of the sheet, laid out from its own top.
    TPage Strip() const { return {.Width = room, .Height = 0}; }
    void Put(const TPage& strip)
    {
        pages.back().Append(strip, kLeft, y);
        y += strip.Height;
    }
    void Rule(double below) { pages.back().Line(kLeft, y + below, kLeft + room, y + below, kRule); }

    void Fact(TPage& page, size_t place, const TPrintedFact& fact) const
    {
        const double top = kTop + 4.3 * double(place), x = kLeft + room - 56;
        page.Text(x, top, 0, fact.Label, kText);
        page.Text(x, top, 56, fact.Value, kBold, TTextAlign::Right);
    }

    void BeginSheet()
    {
        TPage& page = pages.emplace_back(empty);
        double owner = 0;
        for (const QString& line : table.Owner)
            owner += page.Paragraph(kLeft, kTop + owner, kSide, line, owner > 0 ? kText : kBold);
        const double title = page.Paragraph(
            kLeft + kSide, kTop, room - 2 * kSide, table.Title, kTitle, TTextAlign::Center);
        for (size_t i = 0; i < table.Facts.size(); i++)
            Fact(page, i, table.Facts[i]);
        // The head is as tall as its tallest block, counting one more fact for the sheet number:
        // two facts take 4.3 * 3 = 12.9.
        y = kTop + std::max({owner, title, 4.3 * double(table.Facts.size() + 1)}) + 2;
        for (const QString& note : table.Notes)
            y += page.Paragraph(kLeft, y, room, note, kText) + 1;
        page.Text(kLeft, lowest + 3, room, table.Foot, kFoot);

        // The titles are laid out before the fill, which needs their height, and put after it so
        // that it does not cover them.
        TPage titles = Strip();
        for (size_t i = 0; i < table.Columns.size(); i++)
            Cell(titles, i, table.Columns[i].Title, kBold, kBold);
        page.Fill({kLeft, y, room, titles.Height}, 0xECEEF2);
        Rule(0);
        Put(titles);
        Rule(0);
    }

    void TurnSheet()
    {
        // Made once, since the same sums close this sheet and open the next. Without sums it is an
        // empty strip of no height.
        const TPage carried = hasSums ? SumRow(table.Words.Carried, kCarried) : Strip();
        Put(carried);
        BeginSheet();
        Put(carried);
    }

    TPageFont Scaled(TPageFont font) const
    {
        font.Size *= table.TextScale;
        return font;
    }

    void Cell(TPage& row, size_t column, const QString& text, const TPageFont& first, const TPageFont& further) const
    {
        const double x = edges[column] + kPadding, width = edges[column + 1] - x - kPadding;
        const TTextAlign align = table.Columns[column].Right ? TTextAlign::Right : TTextAlign::Left;
        double bottom = kPadding + row.Paragraph(x, kPadding, width, text.section('\n', 0, 0), Scaled(first), align);
        if (text.contains('\n'))
            bottom += row.Paragraph(x, bottom, width, text.section('\n', 1), Scaled(further), align);
        row.Height = std::max(row.Height, bottom + kPadding);
    }

    TPage Row(const std::vector<TPrintedCell>& cells) const
    {
        TPage row = Strip();
        for (size_t i = 0; i < cells.size(); i++)
            Cell(row, i, cells[i].Text, kText, kQuiet);
        row.Line(0, row.Height, room, row.Height, kThinRule);
        return row;
    }

    // The label takes the columns before the first sum.
    TPage SumRow(QString label, const TPageFont& unscaled) const
    {
        const TPageFont font = Scaled(unscaled);
        TPage row = Strip();
        for (size_t i = 0; i < table.Columns.size(); i++) {
            if (!table.Columns[i].Sum)
                continue;
            // The exchange empties the label after its first use, so further sums get none. With
            // edges 0, 100 and 186 and a sum in the second column, the label ends at 99 and the
            // sum at 185.
            row.Text(0, kPadding, edges[i] - kPadding, std::exchange(label, {}), font, TTextAlign::Right);
            row.Text(
                0, kPadding, edges[i + 1] - kPadding, table.Columns[i].Sum(double(sums[i])), font, TTextAlign::Right);
        }
        row.Height = font.LineHeight() + 2 * kPadding;
        return row;
    }

    TPage Closing() const
    {
        TPage strip = Strip();
        for (const TPrintedFact& fact : table.Closing) {
            const double top = strip.Height + 2, x = kPadding + kText.Width(fact.Label) + 1.5;
            strip.Text(kPadding, top, 0, fact.Label, kText);
            strip.Height = top + strip.Paragraph(x, top, room - x, fact.Value, kBold);
        }
        if (table.Signatures.empty())
            return strip;
        TPageRect box{0, strip.Height + 4, room / double(table.Signatures.size()), kSignature};
        for (const TPrintedFact& who : table.Signatures) {
            strip.Frame(box, {0.3, 0x8A94A3});
            strip.Text(box.X, box.Y + 1, box.Width, who.Label, kText, TTextAlign::Center);
            strip.Text(box.X, box.Y + 5, box.Width, who.Value, kBold, TTextAlign::Center);
            box.X += box.Width;
        }
        strip.Height = box.Bottom();
        return strip;
    }

    const TPrintedTable& table;
    const TPage empty;  // the sheet, with nothing on it
    const double room = empty.Width - kLeft - kRight, lowest = empty.Height - kFootRoom;
    std::vector<double> edges{0};  // of the columns
    std::vector<long double> sums;
    bool hasSums = false;
    TPages pages;
    double y = 0;
};
}

// Line breaks count as spaces. A word wider than 60 mm counts as 60 and may later be broken.
static double LongestWord(const QString& text, const TPageFont& font)
{
    constexpr double mayBreak = 60;
    double longest = 0;
    for (const QString& word : text.simplified().split(' '))
        longest = std::max(longest, font.Width(word));
    return std::min(longest, mayBreak);
}

void FitToSheet(TPrintedTable& table)
{
    constexpr double upright = 210 - kLeft - kRight, onItsSide = 297 - kLeft - kRight, air = 2 * kPadding + 0.2;
    std::vector<double> words, spare;  // what a column has beyond its words
    for (size_t i = 0; i < table.Columns.size(); i++) {
        // Rows must have a cell for each column. Words are measured at full size, before any
        // scale.
        double& longest = words.emplace_back(LongestWord(table.Columns[i].Title, kBold));
        for (const auto& row : table.Rows)
            longest = std::max(longest, LongestWord(row[i].Text, kText));
        // At least 0.1, so that the sum of the spares is not zero when share divides by it.
        spare.push_back(std::max(table.Columns[i].Width - longest - air, 0.1));
    }
    // Two columns with words of 20 and 30 and widths of 40 and 60 have 17.8 and 27.8 to spare.
    // With the air that makes 100, so the sheet stays upright; 130.6 is left to share, and the
    // widths become about 73.2 and 111.8, which fill the 185.
    const double allWords = std::reduce(words.begin(), words.end()), allSpare = std::reduce(spare.begin(), spare.end()),
                 allAir = air * double(words.size());
    table.Across = allWords + allSpare + allAir > upright;
    const double room = (table.Across ? onItsSide : upright) - allAir;
    // Text shrinks but does not grow. With 26 columns and 300 mm of words, 214.8 is left beside
    // the air and the scale is 0.716.
    table.TextScale = std::clamp(room / allWords, 0.1, 1.0);
    const double share = std::max(room - allWords * table.TextScale, 0.0) / allSpare;
    for (size_t i = 0; i < words.size(); i++)
        table.Columns[i].Width = air + words[i] * table.TextScale + spare[i] * share;
}

TPages PrintedPages(const TPrintedTable& table) { return Printer(table).Pages(); }
