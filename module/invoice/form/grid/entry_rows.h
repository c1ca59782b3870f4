// The rows of the grid view, from the top: titles, defaults, then the lines of the document and the stocks that wait to
// become one, an empty row for the next line, and the totals. A line stands where its stock has waited, though it is
// the last of the document.
#pragma once
#include "module/invoice/lines/line_list.h"
class TGnlFatFrm;

struct TWaitingStock {  // until it gets a quantity, or a tick and "Kaydet"
    QString code, name;
    std::shared_ptr<const TGnlKalem> ticked{};  // the line that it would become
};
using TWaitingPtr = std::shared_ptr<TWaitingStock>;

class TEntryRows {
public:
    explicit TEntryRows(const TGnlFatFrm& entry) : form(entry) {}
    static constexpr int DefaultsRow = 1, FirstRow = 2;
    int EmptyRow() const { return FirstRow + int(rows.size()); }
    int TotalsRow() const { return EmptyRow() + 1; }

    int LineIndex(int row) const;                  // in the document; -1: there is no line in that row
    TGnlKalem* Line(int row) const;                // null: the same
    TWaitingPtr Stock(int row) const;              // null: no stock waits there
    const TGnlKalem* LineOrTicked(int row) const;  // or what a ticked stock would become
    int RowOf(const TGnlKalem* line) const { return Find({.line = line}); }  // the empty one: it has none
    int RowOf(const TWaitingPtr& stock) const { return Find({.stock = stock}); }

    void Clear() { rows.clear(); }
    void Add(const TWaitingStock& stock) { rows.push_back({.stock = std::make_shared<TWaitingStock>(stock)}); }
    void Remove(const TWaitingPtr& stock) { std::erase(rows, TRow{.stock = stock}); }
    void Remove(const TGnlKalem& line) { std::erase(rows, TRow{.line = &line}); }
    // As the document has its lines now. New ones stand before that stock, or at the end. False: nothing has changed.
    bool TakeLines(const TWaitingPtr& stock = {});
    void TakeOrder();  // that the lines have in the document now
private:
    struct TRow {                         // has one of both
        const TGnlKalem* line = nullptr;  // tells it from others, and is never followed: the line may have gone
        TWaitingPtr stock{};
        bool operator==(const TRow&) const = default;
    };
    const TRow* At(int row) const;
    int Find(const TRow& row) const { return FirstRow + int(std::ranges::find(rows, row) - rows.begin()); }

    const TGnlFatFrm& form;
    std::vector<TRow> rows;  // from FirstRow on
};
