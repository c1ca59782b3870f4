// What a piece of a stock costs, by the way that the company chose (A to T in its parameters).
#pragma once
#include "module/stock/price_lists.h"
#include <cmath>

// Sorgu: stock, day, and whose prices count where the company keeps price lists. Miktar: how much of it leaves, for
// FIFO and LIFO. DovTip: the currency of foreign prices. Result 0: nothing is known. Costs are those of the company:
// goods that only change their warehouse or branch keep them.
double GetStokBakiyeFiyat(QChar Yontem, TFiyatSorgusu Sorgu, double Miktar, int DovTip = 0, const QString& YapKod = {});

// The cost methods of the profitability reports, in the order in which users are offered them.
enum class TCostMethod : uint8_t { LastNet, LastGross, Weighted, Moving, Purchase, Lifo, Fifo, Monthly };

struct TUnitCost {
    double price = 0;
    int paymentDays = 0;  // of the last receipt, where that decides
};

// Whose movements count: the session's branch, the branches that its reports may show, or the company as one.
enum class TCostScope : uint8_t { Branch, ReportBranches, Company };

// The costs of one stock on any day, from a single read of its movements.
class TStockCosts {
public:
    TStockCosts(const QString& stock, TCostScope scope);
    // 0: the method knows nothing. The weighted and the moving average begin with the year. LIFO and FIFO give the
    // average of the pieces that leave next: without a number, of all that are there.
    TUnitCost Cost(TCostMethod method, const QDate& day, double leaving = HUGE_VAL) const;
    // Where the method knows nothing: the card's purchase price, then the last receipt that the totals remember.
    TUnitCost MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant = {}) const;

    struct TMovement {
        QDate day;
        bool receipt;
        QChar kind;  // B transfer, E an amount without quantity, L and M returns
        double quantity, net, gross, cost;
        int paymentDays;
        bool IsReturn() const { return kind == 'L' || kind == 'M'; }
        double Price() const { return IsReturn() ? cost : net; }
    };
private:
    struct TLastPrices {
        double net = 0, gross = 0;
    };
    std::vector<TMovement> movements;        // oldest first
    QHash<QString, TLastPrices> remembered;  // by variant
    double purchasePrice = 0;
};
