// Bands become strips, and strips fill pages.
#include "platform/base/errors.h"
#include "suite/designs/design.h"

namespace {
// Calls `work` for each time that the statement applies, with the index of the list's row, or -1.
void ForEachUse(const TDesign& design, const TStatement& statement, const TDesignData& data, const TFieldScope& outer,
    const auto& work)
{
    // With a list the conditions are tested for each row. A row they leave out still counts in the
    // index: if the second of three fails, `work` gets 0 and 2.
    const auto use = [&](const TFieldScope& scope, int row) {
        if ((statement.If.empty() || IsFilled(scope[statement.If]))
            && (statement.Unless.empty() || !IsFilled(scope[statement.Unless])))
            work(scope, row);
    };
    // `work` runs inside the try as well, so an unknown field in a statement's text is also
    // reported with the design's name and the line.
    try {
        if (statement.Each.empty())
            return use(outer, -1);
        int index = 0;
        for (const TDesignRow& row : ListOf(data, statement.Each))
            use({row, &outer}, index++);
    } catch (const EKorvanWarning& fault) {
        RaiseDesignFault(design.Name, statement.Line, fault);
    }
}

// None when the statement has fields and nothing stands in them.
std::optional<QStringList> TextsOf(const TStatement& statement, const TFieldScope& scope)
{
    // Texts without fields count as filled, so plain headings are printed. Otherwise one filled
    // field in any cell is enough to keep the whole row.
    bool filled = statement.Always || std::ranges::none_of(statement.Texts, &TFieldText::HasFields);
    QStringList texts;
    for (const TFieldText& text : statement.Texts)
        texts += text.Expand(scope, filled);
    return filled ? std::optional(texts) : std::nullopt;
}

// Turns the statements of a band into one strip, measured from the strip's own corner. x, y and
// width are the place where the next statement goes; each one that takes room moves y down. The
// finished height is known before PageMaker decides on which page the strip belongs.
class StripMaker {
public:
    explicit StripMaker(double wholeWidth) : strip{.Width = wholeWidth, .Height = 0}, width(wholeWidth) {}
    TPage strip;

    void Put(const TStatement& statement, const QStringList& texts)
    {
        const std::vector<double>& n = statement.Numbers;
        switch (statement.Kind) {
        case TStatement::Column: BeginColumn(n[0], n[1]); break;
        case TStatement::Below: EndColumns(); break;
        case TStatement::Rule:
            strip.Line(x, y, x + width, y, {statement.Font.Bold ? 0.4 : 0.15, statement.Font.Color});
            break;
        case TStatement::Space: y += n[0]; break;
        case TStatement::Barcode: PlaceBarcode(strip, TakeArea(statement), statement.Code, texts[0]); break;
        case TStatement::Picture:
            strip.Picture(TakeArea(statement), QByteArray::fromBase64(texts[0].toLatin1()));
            break;
        default: PutCells(statement, texts);
        }
        // The highest y so far counts, because a column sets y back: a column of 30 followed by
        // one of 12 leaves the strip 30 high.
        strip.Height = std::max(strip.Height, y);
    }
private:
    void BeginColumn(double left, double wide)
    {
        // The first column of a group fixes the top that the later ones return to, until
        // EndColumns forgets it.
        if (!top)
            top = y;
        x = left;
        y = *top;
        width = wide;
    }

    void EndColumns()
    {
        // What follows starts below the tallest column and has the whole width again.
        top.reset();
        x = 0;
        y = strip.Height;
        width = strip.Width;
    }

    TPageRect TakeArea(const TStatement& statement)
    {
        // The first number is the width of the area and the second its height. An area of 50 in a
        // width of 190 leaves 140 free, so centred it begins 70 from the left.
        const double free = width - statement.Numbers[0];
        const double left = statement.Align == TTextAlign::Left ? 0
            : statement.Align == TTextAlign::Right
            ? free
            : free / 2;
        const TPageRect area{x + left, y, statement.Numbers[0], statement.Numbers[1]};
        y = area.Bottom();
        return area;
    }

    std::vector<double> EdgesOf(const std::vector<TGridCell>& cells) const
    {
        // Gives one edge more than there are cells. Cells of width 0 share what the others leave:
        // 30, 0, 0 and 40 in a width of 190 leave 120, so the edges from x = 0 are 0, 30, 90, 150
        // and 190.
        double left = width;
        for (const TGridCell& cell : cells)
            left -= cell.Width;
        // At least 1, so that nothing is divided by zero when all cells have a width.
        const double share = left / double(std::max<ptrdiff_t>(1, std::ranges::count(cells, 0.0, &TGridCell::Width)));
        std::vector<double> edges{x};
        for (const TGridCell& cell : cells)
            edges.push_back(edges.back() + (cell.Width > 0 ? cell.Width : share));
        return edges;
    }

    // An amount that is too long for its cell gets smaller letters: in two lines it would read as two numbers.
    static TPageFont FontFor(const QString& text, TPageFont font, TTextAlign align, double room)
    {
        // The size goes down in half steps and not below 4. Size 10 for a text 20 wide in a room
        // of 15 becomes 7.5. Text with a blank or a line break keeps its size.
        if (align == TTextAlign::Right && !text.contains(' ') && !text.contains('\n') && font.Width(text) > room)
            font.Size = std::max(4.0, std::floor(2 * font.Size * room / font.Width(text)) / 2);
        return font;
    }

    void PutCells(const TStatement& row, const QStringList& texts)
    {
        constexpr double side = 1;
        const std::vector<double> edges = EdgesOf(row.Cells);
        // The height of the fill is known only after the texts are placed, yet it has to lie
        // behind them. So the place of the row's first item is kept and the fill is inserted
        // there.
        const size_t behind = strip.Items.size();
        double height = 0;
        for (size_t i = 0; i < row.Cells.size(); i++) {
            const QString& text = texts[qsizetype(i)];
            const TTextAlign align = row.Cells[i].Align.value_or(row.Align);
            const double room = edges[i + 1] - edges[i] - 2 * side;
            const TPageFont font = FontFor(text, row.Font, align, room);
            // Smaller letters are lowered by the difference of the ascents, which puts all first
            // lines of the row on one baseline.
            const double textTop = y + row.Padding + row.Font.Ascent() - font.Ascent();
            height = std::max(height, strip.Paragraph(edges[i] + side, textTop, room, text, font, align));
        }
        // The given height is a minimum; a longer text makes the whole row, with its fill and
        // frames, taller.
        height = std::max(row.Height, height + 2 * row.Padding);
        if (row.Fill)
            strip.Items.insert(
                strip.Items.begin() + ptrdiff_t(behind), TPlacedFill{{{x, y, edges.back() - x, height}}, *row.Fill});
        for (size_t i = 0; row.Framed && i < row.Cells.size(); i++)
            strip.Frame({edges[i], y, edges[i + 1] - edges[i], height}, {0.15, 0x8A94A3});
        y += height;
    }

    double x = 0, y = 0, width;
    std::optional<double> top;  // of the columns that stand side by side
};

// Spreads the lines of a document over pages. Strips are made first and placed afterwards, so a
// page can be closed before a line that no longer fits. Feet come last.
class PageMaker {
public:
    // A name is looked for in the band's own row, then among the document's values and at last in
    // `more`, so `more` cannot replace a value of the document.
    PageMaker(const TDesign& d, const TDesignData& values, const TDesignRow& more)
        : design(d), data(values), added{more}, document{data.Values, &added}
    {}

    TPages Pages()
    {
        const TPage head = Strip(design.Head, {}), closing = Strip(design.Closing, {});
        // Here the lines must end and the foot begins. The foot is measured as page 1 of 1, and
        // that height is kept free on all pages.
        const double bottom = design.Height - design.Bottom - Foot(1, 1).Height;
        const std::span<const TDesignRow> rows = Rows();
        const double carriedHeight = rows.empty() ? 0 : Carried(rows.first(1)).Height;
        BeginPage(head);
        for (size_t i = 0; i < rows.size(); i++) {
            const TPage line = Strip(design.Line, rows[i]);
            // The last line needs room for the closing below it, the others for the carried sums.
            // With bottom at 275, y at 240, a line of 10, sums of 8 and a closing of 60, the line
            // stays if more follow, but goes to a new page if it is the last.
            const double after = i + 1 == rows.size() ? closing.Height : carriedHeight;
            // The first line goes on the first page whatever its height, so no page is left with a
            // head alone before it. The 0.001 absorbs rounding in the added heights.
            if (i > 0 && y + line.Height + after > bottom + 0.001) {
                // The same sums end the old page and open the new one. They cover all rows before
                // line i, not just those of the page.
                const TPage carried = Carried(rows.first(i));
                Put(carried);
                BeginPage(head);
                Put(carried);
            }
            Put(line);
        }
        if (y + closing.Height > bottom + 0.001 && closing.Height > 0)  // too high even for a page with one line
            BeginPage(head);
        Put(closing);
        // The number of pages is known only now, and each foot may print it.
        for (size_t i = 0; i < pages.size(); i++)
            pages[i].Append(Foot(i + 1, pages.size()), design.Left, bottom);
        return std::move(pages);
    }
private:
    std::span<const TDesignRow> Rows() const
    {
        try {
            // The span points into `data`, which must outlive it. Without a list the pages get
            // head, closing and foot but no lines.
            return design.List.empty() ? std::span<const TDesignRow>() : ListOf(data, design.List);
        } catch (const EKorvanWarning& fault) {
            RaiseDesignFault(design.Name, design.ListLine, fault);
        }
    }

    TPage Strip(const TBand& band, const TDesignRow& own) const
    {
        StripMaker maker(design.Width - design.Left - design.Right);
        for (const TStatement& statement : band)
            ForEachUse(design, statement, data, {own, &document}, [&](const TFieldScope& scope, int) {
                if (const auto texts = TextsOf(statement, scope))
                    maker.Put(statement, *texts);
            });
        return std::move(maker.strip);
    }

    TPage Foot(size_t page, size_t count) const
    {
        return Strip(design.Foot, {{"Sayfa", QString::number(page)}, {"SayfaAdedi", QString::number(count)}});
    }

    // The rows of a list have the same fields in the same order.
    TPage Carried(std::span<const TDesignRow> printed) const
    {
        // Fields that are numbers in the first row are added up by position and offered under a
        // new name: Tutar becomes Nakil.Tutar. A design without this band skips the adding.
        TDesignRow sums;
        for (size_t i = 0; !design.Carried.empty() && i < printed[0].size(); i++)
            if (const auto* first = std::get_if<TDesignNumber>(&printed[0][i].Value)) {
                long double sum = 0;
                for (const TDesignRow& row : printed)
                    sum += std::get<TDesignNumber>(row.at(i).Value).Value;
                sums.push_back({"Nakil." + printed[0][i].Name, TDesignNumber{double(sum), first->Decimals}});
            }
        return Strip(design.Carried, sums);
    }

    void BeginPage(const TPage& head)
    {
        pages.push_back({.Width = design.Width, .Height = design.Height});
        y = design.Top;
        Put(head);
    }

    void Put(const TPage& strip)
    {
        pages.back().Append(strip, design.Left, y);
        y += strip.Height;
    }

    const TDesign& design;
    const TDesignData& data;
    // `document` points to `added` in the same object, so a copy of a PageMaker would still refer
    // to the original.
    const TFieldScope added, document;
    TPages pages;
    double y = 0;
};
}

TPages LayOut(const TDesign& design, const TDesignData& data, const TDesignRow& more)
{
    return PageMaker(design, data, more).Pages();
}

// Level 1 is the document's, level 2 that of its lines; what concerns the whole conversion has none. A
// line break in a value would begin a new key.
QString EDocumentValues(const TDesign& design, const TDesignData& data)
{
    QStringList lines;
    for (const TStatement& statement : design.Values)
        ForEachUse(design, statement, data, {data.Values}, [&](const TFieldScope& scope, int row) {
            // Row -1 means that the statement names no list, so its value belongs to the document.
            // A value from the second row of a list is written with row 1 and level 2.
            const int level = statement.Tag == "XSLTPath" || statement.Tag == "BILESENBAS" ? -1 : row < 0 ? 1 : 2;
            if (const auto texts = TextsOf(statement, scope))
                lines += statement.Tag + QString("#%1#%2#%3#$").arg(row).arg(level).arg(statement.Group)
                    + texts->front().simplified();
        });
    return lines.join('\n');
}
