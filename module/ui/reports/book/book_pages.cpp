/*
 * Cuts a workbook into pages and draws them, measured in millimetres. TPaginator first fixes the
 * frame within the margins and the body between header and footer, then divides each sheet that
 * has rows into blocks of row and column numbers with a scale. Drawing comes afterwards, one block
 * to a page, so the number of pages is known before a header shows it. Blocks point into the
 * book's sheets, so the book must stay unchanged while its paginator is in use.
 */
#include "module/ui/reports/book/book_pages.h"
#include "module/core/format/dates.h"
#include "module/core/text/text.h"

// Text before the first position code goes to the centre. On page 2, "&LStock&RPage &P" gives
// "Stock" on the left and "Page 2" on the right.
std::array<THeaderPart, 3> HeaderParts(const QString& coded, const THeaderValues& values)
{
    std::array<THeaderPart, 3> parts;
    THeaderPart* part = &parts[1];
    for (qsizetype at = 0; at < coded.size(); at++) {
        // A sign at the very end has no code after it and stays as text.
        if (coded[at] != '&' || at + 1 == coded.size()) {
            part->text += coded[at];
            continue;
        }
        switch (const char16_t code = coded[++at].unicode()) {
        case 'L': part = &parts[0]; break;
        case 'C': part = &parts[1]; break;
        case 'R': part = &parts[2]; break;
        case 'P': part->text += QString::number(values.page); break;
        case 'N': part->text += QString::number(values.pages); break;
        case 'D': part->text += DateText(Today()); break;
        case 'T': part->text += QTime::currentTime().toString("HH:mm"); break;
        case 'F': part->text += values.title; break;
        case 'A': part->text += values.sheet; break;
        // Styles and size belong to the whole part, including the text before the code: "a&Bb"
        // prints both letters bold.
        case 'B': part->font.Bold = true; break;
        case 'I': part->font.Italic = true; break;
        case 'U': part->font.Underline = true; break;
        case 'S': break;
        // Moves on to the closing quote. Without one indexOf gives -1, and max then keeps the
        // place, so only the opening quote is dropped.
        case '"': at = std::max(at, coded.indexOf('"', at + 1)); break;  // paper has one type face
        case '&': part->text += '&'; break;
        default:
            if (!coded[at].isDigit()) {  // as in the name of a company
                part->text += QString('&') + QChar(code);
                break;
            }
            // At most two digits make the size: "&123" sets size 12 and leaves "3" as text.
            part->font.Size = coded[at].digitValue();
            if (at + 1 < coded.size() && coded[at + 1].isDigit())
                part->font.Size = part->font.Size * 10 + coded[++at].digitValue();
        }
    }
    // Blanks around lines and empty lines at the end are dropped, so they take no height from the
    // body. Empty lines above or between texts stay as spacing.
    for (THeaderPart& each : parts) {
        QStringList lines = each.text.split('\n');
        for (QString& line : lines)
            line = line.trimmed();
        while (!lines.isEmpty() && lines.last().isEmpty())
            lines.removeLast();
        each.text = lines.join('\n');
    }
    return parts;
}

// A number counts even when it is zero; a text of blanks does not.
static bool Shows(const TBookCell* cell) { return cell && (cell->IsNumber() || !cell->text.trimmed().isEmpty()); }

bool OnlyTitled(const TWorkbook& book, int col)
{
    bool hasRows = false;
    for (const TBookSheet& sheet : book.Sheets) {
        // The first sheet has at least one title row here. A later one has titles only with
        // BaslikBas; otherwise its row 1 is searched as well.
        const int titles = &sheet == &book.Sheets[0] || book.BaslikBas ? std::max(1, book.TitleRows()) : 0;
        // With one title row, a sheet needs at least three rows to count. This way a book with no
        // more than a single line under its titles keeps all its columns.
        hasRows |= sheet.lastRow > titles + 1;  // more than a line of totals
        for (int row = titles + 1; row <= sheet.lastRow; row++)
            if (Shows(sheet.Find(row, col)))
                return false;
    }
    return hasRows;
}

namespace {
// Factors to millimetres: 96 pixels or 1440 twips make an inch, and twips get 15 percent on top. A
// row of 240 twips comes to about 4.9 mm.
constexpr double Inch = 25.4, Pixel = Inch / 96, Twip = Inch / 1440 * 1.15;  // rows get some air
constexpr double HeadingWidth = 12, CellMargin = 1;

class TPaginator {
public:
    explicit TPaginator(const TWorkbook& book) : book(book)
    {
        // Must come before the frame, which is worked out from the turned paper.
        if (book.PrintLandscape)
            std::swap(paper.Width, paper.Height);
        frame = {book.PrintLeftMargin * Inch, book.PrintTopMargin * Inch};
        // Margins are given in inches. However wide they are, at least 20 mm remain, so the layout
        // never works with a negative room.
        frame.Width = std::max(20.0, paper.Width - frame.X - book.PrintRightMargin * Inch);
        frame.Height = std::max(20.0, paper.Height - frame.Y - book.PrintBottomMargin * Inch);
        const double header = HeightOf(book.CodedHeader()), footer = HeightOf(book.PrintFooter);
        body = {frame.X, frame.Y + header, frame.Width, std::max(10.0, frame.Height - header - footer)};
        // Has to be complete before Divide, which gets a width of 0 for these columns and so
        // leaves them out. A book without title rows keeps all columns.
        for (int col = 1; book.TitleRows() && col <= book.Sheets[0].lastCol; col++)
            if (OnlyTitled(book, col))
                leftOut.insert(col);
        for (const TBookSheet& sheet : book.Sheets)
            if (sheet.lastRow)
                Divide(sheet);
    }
    int Count() const { return int(blocks.size()); }
    // Numbers run from 1 to Count(); the caller keeps to that range, as it is not checked here.
    TPage Page(int number) const
    {
        const TBlock& block = blocks[size_t(number - 1)];
        const THeaderValues values{number, Count(), book.Title, block.sheet->name};
        TPage page = paper;
        PlaceHeader(page, book.CodedHeader(), values, frame.Y);
        PlaceCells(page, block);
        // The footer starts a gap below the body; HeightOf has already counted that gap.
        PlaceHeader(page, book.PrintFooter, values, body.Bottom() + Gap);
        return page;
    }
private:
    static constexpr double Gap = 3;
    using TNumbers = std::vector<int>;  // of rows or columns; 0 is the heading
    struct TBlock {
        const TBookSheet* sheet;
        TNumbers rows, columns;
        double scale;
    };

    // The tallest of the three parts decides. Sample values stand in for page and title, since the
    // real page count depends on this height.
    static double HeightOf(const QString& coded)
    {
        double height = 0;
        for (const THeaderPart& part : HeaderParts(coded, {1, 1, "-", "-"}))
            if (!part.text.isEmpty())
                height = std::max(height, double(part.text.count('\n') + 1) * part.font.LineHeight() + Gap);
        return height;
    }

    void PlaceHeader(TPage& page, const QString& coded, const THeaderValues& values, double top) const
    {
        constexpr TTextAlign aligns[] = {TTextAlign::Left, TTextAlign::Center, TTextAlign::Right};
        const auto parts = HeaderParts(coded, values);
        // The parts share the full width of the frame and differ only in alignment, so a long one
        // can run into its neighbour.
        for (size_t i = 0; i < 3; i++)
            for (double y = top; const QString& line : parts[i].text.split('\n')) {
                if (!line.isEmpty())
                    page.Text(frame.X, y, frame.Width, line, parts[i].font, aligns[i]);
                y += parts[i].font.LineHeight();
            }
    }

    double Width(const TBookSheet& sheet, int col) const
    {
        return !col ? HeadingWidth : leftOut.contains(col) ? 0 : sheet.ColumnAt(col).Pixels() * Pixel;
    }
    double Height(const TBookSheet& sheet, int row) const
    {
        return (row ? book.RowHeight(sheet, row) : TBookRow::DefaultHeight) * Twip;
    }

    // Number 0 is the heading, so counting starts at 0 with a heading and at 1 without.
    static double Sum(int last, const auto& sizeOf, bool heading)
    {
        double sum = 0;
        for (int number = !heading; number <= last; number++)
            sum += sizeOf(number);
        return sum;
    }

    // Rows or columns page by page; heading and titles begin each.
    static std::vector<TNumbers> Runs(
        int last, int titles, bool heading, const std::set<int>& breaks, double room, const auto& sizeOf)
    {
        TNumbers head;
        // What begins each page is taken from the room once, here. Hidden and left out ones have
        // size 0 and are not listed.
        for (int number = !heading; number <= titles; number++)
            if (sizeOf(number) > 0) {
                head.push_back(number);
                room -= sizeOf(number);
            }
        std::vector<TNumbers> runs{head};
        double used = 0;
        for (int number = titles + 1; number <= last; number++) {
            const double size = sizeOf(number);
            // With a room of 100 and sizes of 40, the third would reach 120 and opens a new page.
            // A break opens one before its own number. Testing used first lets something larger
            // than the room have a page to itself rather than leave an empty one before it. The
            // 0.01 absorbs rounding when a scaled sheet fits exactly.
            if (used > 0 && (breaks.contains(number) || used + size > room + 0.01)) {
                runs.push_back(head);
                used = 0;
            }
            if (size > 0)
                runs.back().push_back(number);
            used += size;
        }
        return runs;
    }

    void Divide(const TBookSheet& sheet)
    {
        const auto width = [&](int col) { return Width(sheet, col); };
        const auto height = [&](int row) { return Height(sheet, row); };
        double scale = book.PrintScale > 0 ? book.PrintScale / 100.0 : 1;
        if (book.PrintScaleFitToPage) {
            const int across = std::max(1, book.PrintScaleFitHPages), down = book.PrintScaleFitVPages;
            // Fitting only shrinks: a sheet 300 mm wide on a body of 200 mm gets 0.67 for one page
            // across, and a narrow one stays at 1. With no pages given for the height, only the
            // width counts.
            scale = std::min(1.0, across * body.Width / Sum(sheet.lastCol, width, book.PrintRowHeading));
            if (down > 0)
                scale = std::min(scale, down * body.Height / Sum(sheet.lastRow, height, book.PrintColHeading));
        }
        scale = std::clamp(scale, 0.1, 4.0);
        // A sheet that only continues the one before it has no title rows of its own.
        const int titleRows =
            &sheet == &book.Sheets[0] || book.BaslikBas ? std::min(book.TitleRows(), sheet.lastRow) : 0;
        // The room is divided by the scale instead of scaling each size: at 0.5 a body of 200 mm
        // holds 400 mm of rows.
        const auto rows = Runs(
            sheet.lastRow, titleRows, book.PrintColHeading, sheet.rowBreaks, body.Height / scale, height);
        const auto columns = Runs(
            sheet.lastCol, book.TitleColumns(), book.PrintRowHeading, sheet.colBreaks, body.Width / scale, width);
        // With 2 runs of rows and 3 of columns, the fourth page (i = 3) shows the second rows with
        // the first columns when going across first, and the second rows with the second columns
        // when going down first.
        for (size_t i = 0; i < rows.size() * columns.size(); i++)
            if (book.PrintLeftToRight)
                blocks.push_back({&sheet, rows[i / columns.size()], columns[i % columns.size()], scale});
            else
                blocks.push_back({&sheet, rows[i % rows.size()], columns[i / rows.size()], scale});
    }

    void PlaceCells(TPage& page, const TBlock& block) const
    {
        const TBookSheet& sheet = *block.sheet;
        // Edges, not sizes: one more than there are columns or rows, so cell c lies between xs[c]
        // and xs[c + 1].
        std::vector<double> xs{0}, ys{0};
        for (const int col : block.columns)
            xs.push_back(xs.back() + Width(sheet, col) * block.scale);
        for (const int row : block.rows)
            ys.push_back(ys.back() + Height(sheet, row) * block.scale);
        const double left = body.X + (book.PrintHCenter ? (body.Width - xs.back()) / 2 : 0);
        const double top = body.Y + (book.PrintVCenter ? (body.Height - ys.back()) / 2 : 0);
        for (size_t r = 0; r < block.rows.size(); r++)
            for (size_t c = 0; c < block.columns.size(); c++) {
                const int row = block.rows[r], col = block.columns[c];
                const TPageRect area{left + xs[c], top + ys[r], xs[c + 1] - xs[c], ys[r + 1] - ys[r]};
                size_t end = c + 1;  // a text runs on over empty cells
                // If columns 2 and 3 show nothing and 4 does, a cell in column 1 gets the width of
                // three. The search ends with the block, so no text leaves its page.
                while (
                    sheet.Find(row, col) && end < block.columns.size() && !Shows(sheet.Find(row, block.columns[end])))
                    end++;
                // Where there is no cell, only a place with exactly one of row and column at 0
                // gets a heading. The corner, where both are 0, stays blank.
                if (const TBookCell* cell = sheet.Find(row, col))
                    PlaceCell(page, *cell, area, xs[end] - xs[c], block.scale);
                else if (!row != !col)
                    page.Text(area.X, area.Y, area.Width, row ? QString::number(row) : ColumnLetters(col),
                        {.Size = 9 * block.scale}, TTextAlign::Center);
            }
        // Drawn after the cells, or their fills would cover the lines.
        const TStroke thin{0.1, 0xA0A0A0};
        for (const double x : book.PrintGridLines ? xs : std::vector<double>())
            page.Line(left + x, top, left + x, top + ys.back(), thin);
        for (const double y : book.PrintGridLines ? ys : std::vector<double>())
            page.Line(left, top + y, left + xs.back(), top + y, thin);
    }

    // Swaps the outer bytes, as TColor has red lowest and ink has it highest: 0x0000FF becomes
    // 0xFF0000.
    static TInk Ink(TColor color) { return (color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF); }

    void PlaceCell(TPage& page, const TBookCell& cell, const TPageRect& area, double freeWidth, double scale) const
    {
        const TCellFormat& format = book.Format(cell.format);
        if (format.Fill() != clNone && !book.PrintNoColor)
            page.Fill(area, Ink(format.Fill()));
        // Left, right, top, bottom: the order in which format.Border is read below.
        const double sides[4][4] = {{area.X, area.Y, area.X, area.Bottom()},
            {area.Right(), area.Y, area.Right(), area.Bottom()}, {area.X, area.Y, area.Right(), area.Y},
            {area.X, area.Bottom(), area.Right(), area.Bottom()}};
        for (size_t side = 0; side < 4; side++)
            if (const double* line = sides[side]; format.Border[side])
                page.Line(line[0], line[1], line[2], line[3], {0.2 * format.Border[side]});
        const QString text = book.ShownText(&cell);
        if (text.isEmpty())
            return;
        TPageFont font{format.FontSize * scale * 0.95, format.FontBold, format.FontItalic, format.FontUnderline,
            format.FontName.startsWith("Courier"), book.PrintNoColor ? 0 : Ink(format.FontColor)};
        const THAlign across = book.ShownAlignment(cell);
        const TTextAlign align = across == haRight ? TTextAlign::Right
            : across == haCenter                   ? TTextAlign::Center
                                                   : TTextAlign::Left;
        const double x = area.X + CellMargin * scale;
        // Only unwrapped text aligned to the left may use the empty cells beside it; the rest
        // stays within its own cell.
        const double room = (across == haLeft && !format.WordWrap ? freeWidth : area.Width) - 2 * CellMargin * scale;
        if (room <= 0)
            return;
        if (format.WordWrap && !cell.IsNumber()) {
            page.Paragraph(x, area.Y, room, text, font, align);
            return;
        }
        // A number 30 mm wide in a room of 20 is set at two thirds of its size, whereas a text is
        // shortened by Elided.
        if (cell.IsNumber())  // no digit is ever cut off
            font.Size *= std::min(1.0, room / font.Width(text));
        const double free = area.Height - font.LineHeight();
        // Any alignment but top and centre leaves a fifth of the free height below the text.
        const double y = area.Y
            + free
                * (format.AlignVertical == vaTop           ? 0
                        : format.AlignVertical == vaCenter ? 0.5
                                                           : 0.8);
        page.Text(x, y, room, cell.IsNumber() ? text : font.Elided(text, room), font, align);
    }

    const TWorkbook& book;
    TPage paper;
    TPageRect frame, body;
    std::set<int> leftOut;
    std::vector<TBlock> blocks;
};
}

// One paginator serves all pages, so the book is divided only once.
TPages PagesOf(const TWorkbook& book)
{
    const TPaginator paginator(book);
    TPages pages;
    for (int number = 1; number <= paginator.Count(); number++)
        pages.push_back(paginator.Page(number));
    return pages;
}

int PageCountOf(const TWorkbook& book) { return TPaginator(book).Count(); }
