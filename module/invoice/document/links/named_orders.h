// A supplier's e-document may name the orders for which he has sent his goods: its lines deliver them, as if it had
// been made of the orders.
#pragma once
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/open_quantities.h"
#include "platform/database/connection.h"

class TNamedOrders {
public:
    explicit TNamedOrders(TGnlFat& purchase) : purchase(purchase) {}
    void Read(const QStringList& numbers, const QStringList& stocks);  // what is open of these goods
    // The line, or a line for each order line that waits for some of its goods, those of the order that it names before
    // others. More than was ordered goes with the last of them.
    std::vector<TGnlKalem> Divide(const TGnlKalem& line, const QString& ownOrder, bool mayDivide = true);
    bool Serve(TGnlKalem& line);                          // false: no order line waits for so much
    TListPrice AgreedPrice(const TGnlKalem& line) const;  // of such a line, with its discounts and without VAT
    void CheckLeft();  // behind the save, which holds the order lines: raises when others have delivered them meanwhile
    std::vector<db::Bound> Links() const;

private:
    struct TLine {
        TSipKalanKalem ordered;
        double open = 0;  // with free goods
        bool taken = false;
        TListPrice price = {};
    };
    void ReadPrices();
    double Without(double pieces, double taken) const;
    std::vector<TLine*> WaitingFor(const TGnlKalem& line);
    TGnlFat& purchase;
    std::vector<TLine> lines;  // the one that is due first before others
};

// Goods of a received document that somebody has named since it came: before the save that settles it, their lines
// serve its orders, too. CheckDeliveries tells whether these still wait for them. A save that fails gives them back.
QSet<int> ServeNamedOrders(TGnlFat& purchase);  // the answer is the keys of those lines
void GiveBackNamedOrders(TGnlFat& purchase, const QSet<int>& served);
