// Orders of goods for which nobody has named any: first in, first out, or asked about before the document is saved.
#pragma once
#include "module/invoice/form/sources/line_sources.h"

class TUnnamedOrders : public TFormPart {
public:
    explicit TUnnamedOrders(TGnlFatFrm& entry) : TFormPart(entry) {}

    // order_split.cpp
    // With SIPARISFIFO the quantity of a new line becomes a line for each open order line. True: nothing is left for
    // the caller to do with it, also when the split was refused, or waits for the other fields of a line that is fed.
    bool Split(bool scanned);
    void SplitSizes(std::vector<TGnlKalem>& sizes);  // that were chosen together
    bool IsSplitting() const { return splitting; }

    // passed_orders.cpp
    // Order lines that still wait for goods which the document has without an order: nobody asked these for lines of
    // the grid view, nor for such as got other goods or another customer since. Without SIPARISFIFO, and on a saved
    // document, only the orders that it was made of count: what was taken off may have been typed again. An order
    // passes offers by in the same way.
    TSipKalanListe PassedBy();
    bool MayPass();             // asks the user. False: what he deletes and types again is its order's
    QStringList ToTie() const;  // open ones of the same customer or supplier, with goods that no line has of them
    bool Tie();
private:
    using TOpenLine = TLineSources::TOpenLine;
    struct TServed {
        std::vector<TOpenLine> pieces;
        size_t linked = 0;         // those after them go without an order
        std::optional<int> depot;  // from which all leave; none: each from that of its order
        QString note;              // what no order covers
    };
    bool DeliversOldest(bool scanned) const;
    bool TakesOldest(bool scanned) const;  // so does the line in the editor
    TSipKalanSorgu QueryOfOldest() const;
    std::vector<TOpenLine> OrdersOfEditor() const;  // of its stock and size
    TServed ServeFrom(const std::vector<TOpenLine>& open, double quantity, bool scanned) const;
    bool TakePiece(const TServed& served, size_t i);
    bool StorePieces(const TServed& served);
    QSet<int> RowsWithOtherGoods() const;

    bool splitting = false;
};
