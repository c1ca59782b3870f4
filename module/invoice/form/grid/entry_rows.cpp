/*
 * Keeps the order of the grid's rows in step with the lines of the document, while stocks that
 * wait keep their places between them. Line pointers serve only for comparison here; the line
 * itself is fetched from the document by its index. TakeLines follows lines that came or went, and
 * TakeOrder then hands the existing places to the lines in their new order.
 */
#include "module/invoice/form/grid/entry_rows.h"
#include "module/invoice/form/entry_form.h"

const TEntryRows::TRow* TEntryRows::At(int row) const
{
    // With three rows held, 2 to 4 are answered; 5 is the empty row and gives null.
    return row >= FirstRow && row < EmptyRow() ? &rows[size_t(row - FirstRow)] : nullptr;
}

int TEntryRows::LineIndex(int row) const
{
    const TRow* shown = At(row);
    if (!shown || !shown->line)
        return -1;
    const TGnlKalemler& lines = form.GnlFat->FGnlKalemler;
    const int usual = row - FirstRow;  // no search among thousands
    return lines.GetKalem(usual) == shown->line ? usual : lines.KalemIndex(shown->line);
}

TGnlKalem* TEntryRows::Line(int row) const { return form.GnlFat->FGnlKalemler.GetKalem(LineIndex(row)); }

TWaitingPtr TEntryRows::Stock(int row) const
{
    const TRow* shown = At(row);
    return shown ? shown->stock : nullptr;
}

const TGnlKalem* TEntryRows::LineOrTicked(int row) const
{
    const TWaitingPtr stock = Stock(row);
    return stock ? stock->ticked.get() : Line(row);
}

bool TEntryRows::TakeLines(const TWaitingPtr& stock)
{
    const TKalemListesi& lines = form.GnlFat->FGnlKalemler.KlmList();
    // A waiting stock has a null line and so never equals a line of the document; with one
    // present, the full comparison below decides.
    if (std::ranges::equal(rows, lines, {}, &TRow::line, &TGnlKalemPtr::get))
        return false;
    QSet<const TGnlKalem*> newLines;
    for (const TGnlKalemPtr& line : lines)
        newLines += line.get();
    // One pass does two things: rows whose line has gone are dropped, and lines that have a row
    // leave the set, so that only lines without one remain in it.
    const bool gone = std::erase_if(rows, [&](const TRow& row) { return row.line && !newLines.remove(row.line); });

    // They are the last of the document, but for one that was deleted and came back as a change failed.
    const auto isNew = [&](const TGnlKalemPtr& line) { return newLines.contains(line.get()); };
    // Each run of new lines goes in as one block before the row of the line that follows it. A run
    // at the end goes before the given stock: with A in row 2 and the stock in row 3, the new line
    // takes row 3 and the stock moves to 4.
    for (auto end = lines.begin(), first = end; (first = std::find_if(end, lines.end(), isNew)) != lines.end();) {
        end = std::find_if_not(first, lines.end(), isNew);
        const int row = end == lines.end() ? RowOf(stock) : RowOf(end->get());
        const auto place = rows.insert(rows.begin() + (row - FirstRow), size_t(end - first), TRow());
        std::transform(first, end, place, [](const TGnlKalemPtr& line) { return TRow{.line = line.get()}; });
    }
    return gone || !newLines.isEmpty();
}

void TEntryRows::TakeOrder()
{
    // Makes the line rows as many as the document's lines, without which the iterator below could
    // run past the end.
    TakeLines();
    auto next = form.GnlFat->FGnlKalemler.KlmList().begin();
    for (TRow& row : rows)
        if (row.line)
            row.line = next++->get();
}
