// Open orders of a customer or supplier whose goods a document delivers, though none of its lines names them. Until
// they are tied, the orders stay open, and planning counts on them. Mixed parcels are left to the page of orders: what
// they hold is delivered line by line.
#pragma once
#include "module/invoice/lines/open_quantities.h"

class TWaitingOrders {
public:
    TWaitingOrders() = default;  // there are none
    // Of its partner, for goods of these lines. Nothing for returns, and for documents of other kinds.
    TWaitingOrders(TGnlFat& document, const std::vector<const TGnlKalem*>& lines);
    explicit TWaitingOrders(TGnlFat& document);  // for its own
    const TSipKalanListe& Open() const { return open; }
    const std::map<QString, double>& Goods() const { return goods; }  // of the lines without a source, by stock
    QStringList Numbers() const;
    void KeepOnly(const QStringList& numbers);

    // The line, or a line for each order line that has some of its goods, the one that is due first before the others.
    // Its serials go with the goods, free ones with the first. What none has stays without an order. So do goods that
    // can't be divided where no order line has them all. Who has only counted them has counted what the orders give
    // free.
    std::vector<TGnlKalem> Divide(const TGnlKalem& line, bool isCounted = false);
    // The document's own lines. What somebody said of them stays; where nobody has said what the goods cost, it is what
    // the order agreed, unless a condition renews that. So does what came beyond it, if nothing else tells. The answer
    // is lines to be added, where several orders have the goods of one.
    std::vector<TGnlKalem> Tie(TGnlFat& document);
private:
    TAltFat kind{};  // of the document
    std::map<QString, double> goods;
    TSipKalanListe open, gifts;  // Miktar and MalFazlasi are what is left; free goods on lines of their own
};
