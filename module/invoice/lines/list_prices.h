// What the company's price lists and stock cards ask for the lines of a document.
#pragma once
#include "module/invoice/document/document.h"
#include "module/stock/price_lists.h"
#include <optional>

struct TListPrice {
    double price = 0;  // of the stock's first unit, as in lines; 0: there is none
    int currency = 0;  // 0: local
    explicit operator bool() const { return price > 0; }
};

// Lists and cards may name the price of a larger unit. What it comes to for one of the first.
double OfFirstUnit(const TGnlKalem& line, double price);
double CardPriceOf(const TGnlKalem& line, int number);  // 1 to 4, 5 foreign purchase, 6 foreign sale, 7 foreign cost
// Detailed lists may have a row for the line's variant and unit, and one in the wanted currency beside the newest.
TListPrice PriceForLine(const TGnlKalem& line, const TStokFiyati& listed, std::optional<int> currency = {});
TListPrice PriceOnCard(
    const PARAM& prm, QChar side, const TGnlKalem& line, int list);  // of a line that has read its card

// The price in its own currency, and what it is worth at that rate; a discount that was agreed in it follows. Without
// "keepsCurrency" only its worth stays.
void GivePrice(TGnlKalem& line, const TListPrice& price, double rate, bool keepsCurrency = true);

// What was agreed in another document, as this one says it: the prices of each may hold VAT or not.
double PriceInTermsOf(const TGnlFat& document, double price, bool heldVat, double vatRate, bool foreign = false);
void TakeVatTerms(const TGnlFat& document, TGnlKalem& line, bool heldVat);  // its prices, and a discount by the piece

// Where VAT is part of the price, an invoice was saved with the rate 0, and so was a waybill that a run made of orders.
// A line that gets a new price needs its rate again, so that VAT comes on top of that one as well.
void TakeVatRateBack(const TGnlFat& document, TGnlKalem& line);

// Prices of one customer. Each list of a day, and the cards, are read once for all the stocks.
class TListPrices {
public:
    TListPrices(const PARAM& prm, QChar side, const QString& customer, const QStringList& stocks)
        : prm(prm), side(side), customer(customer), stocks(stocks)
    {}
    TListPrice ListPriceOf(
        const TGnlKalem& line, int list, const QDateTime& day);  // else the card's, where that counts
    TListPrice InLists(const TGnlKalem& line, int list, const QDateTime& day, std::optional<int> currency = {});
    TListPrice OnCard(const TGnlKalem& line, int list);
    TListPrice LocalOnCard(const TGnlKalem& line, int list);
    TListPrice ForeignOnCard(const TGnlKalem& line);
private:
    struct TCard {
        Numbered<double, 4> prices;
        double foreign = 0;
        int currency = 0;
    };
    TCard CardOf(const TGnlKalem& line);
    const PARAM& prm;
    const QChar side;  // A purchase, S sales
    const QString customer;
    const QStringList stocks;
    std::map<std::pair<int, QDate>, QHash<QString, TStokFiyati>> lists;
    std::optional<QHash<QString, TCard>> cards;
};

QStringList StocksOf(const TGnlKalemler& lines);
