// What evaluations read from the tables, for one stock or for all stocks of a document. Each thing is asked once, for
// all the stocks together. Private to the engine.
#pragma once
#include "module/conditions/conditions.h"
#include "module/invoice/lines/list_prices.h"
#include <QSet>
#include <map>

// Rows for groups name a code of the stock card, or one of these two.
constexpr int ByStockFilter = 8, ByPriceGroup = 9;
QString GroupCode(int kind, const TGnlKalem& line);  // that code of the line's stock

// Discounts by range, as 5 % from 100 pieces on and 8 % from 500. 300 pieces reach the first.
int ReachedRange(const TRangeIskonto& range, double base);             // 0: none. -300 pieces come back as 300 go
double RangeBase(QChar measure, const TGnlKalem& line, double price);  // M: its pieces or their weight; T: their worth
// A further condition's range joins what stands in its slot. "reached": as above.
void AddRange(const TRangeIskonto& range, int reached, TIskToplamSekli sum, TIlaveSekli mode, TIskontolar& discounts);

class TKosul::Reads {
public:
    Reads(TKosul& engine, const std::vector<const TGnlKalem*>& lines);
    bool IsOf(const TGnlKalem& line) const;        // and of no others
    const TKosulMas* Master(const QString& code);  // null: there is no such condition
    // The rows that are open, or were, valid on the day and name the line's stock or its group, the best first. No day:
    // all.
    std::vector<const TKosulDetay*> RowsFor(
        const TGnlKalem& line, const TKosulMas& master, const QDateTime& day, bool withoutDiscounts);
    bool Passes(const QString& filter, const TGnlKalem& line);
    TStokFiyati Price(const TFiyatSorgusu& wanted);
    // The line may have read its card for the other side: a sale has become a return, or was one.
    TListPrice OnCard(const TGnlKalem& line, const TFiyatSorgusu& wanted);
    TFeatureCosts Features;
    std::map<int, double> Rates;  // by currency
    // What free goods of another stock cost, by side, stock, day, list and group.
    std::map<std::tuple<QChar, QString, QDateTime, int, QString>, double> Gifts;
    const QStringList& Stocks() const { return stocks; }
    std::optional<QHash<QString, double>> Wastage;
    std::optional<double> TurnoverOfOthers;  // what other documents have had of the budget
private:
    const std::vector<TKosulDetay>& Rows(const TKosulMas& master, const QDateTime& day, bool withoutDiscounts);
    bool InPriceGroup(const QString& stock, const QString& group, const QDateTime& day);

    TKosul& engine;
    QStringList stocks;
    QString variant;                    // of a line that stands alone
    std::map<int, QStringList> groups;  // of the stocks, by the code that conditions may name them by
    std::map<QString, std::optional<TKosulMas>> masters;
    std::map<std::tuple<QString, QDateTime, bool>, std::vector<TKosulDetay>> rows;
    std::map<QString, QSet<QString>> passing;
    std::map<QDateTime, QSet<std::pair<QString, QString>>> priceGroups;
    std::map<std::tuple<QChar, QString, QDateTime, int, QString, bool, int>, QHash<QString, TStokFiyati>> prices;
    std::map<QChar, TListPrices> cards;  // by side
};

// The statement for open rows of conditions: those of a stock before those of its group, the newest first.
QString DetailRowsOrder();  // the first row that fits counts
QString DetailRowsStatement(const QString& condition, const QDateTime& day, bool closedToo = false);
