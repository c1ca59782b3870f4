// What a piece of a stock costs, by the way that the company chose (A to T in its parameters).
#pragma once
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/stock/price_lists.h"

// Who asks for many rows of a stock hands in what was read for the others.
class TStocksRead {
public:
    const TStockCosts& Of(const TCostSource& stock);
    void ChangeCost(const QString& stock, int movement, double by);
private:
    std::map<std::tuple<int, QString, TCostScope>, TStockCosts> stocks;  // by branch
};

bool IsCardPrice(QChar way);  // G to Q: whatever the goods have cost

// Sorgu: stock, day, and whose prices count where the company keeps price lists. Miktar: how much of it leaves, for
// FIFO and LIFO. DovTip: the currency of foreign prices. Result 0: nothing is known. Costs are those of the session's
// branch, as everywhere. "typed" are the rows of the line itself, when it is corrected, and what leaves before it.
// Without a document the card says its prices, whatever lists there are.
double GetStokBakiyeFiyat(QChar Yontem, TFiyatSorgusu Sorgu, double Miktar, int DovTip = 0, const QString& YapKod = {},
    const TTypedGoods& typed = {}, bool ofDocument = true, TStocksRead* read = nullptr);
