// The master schedule of stocks, or of groups of them, over one horizon.
#pragma once
#include "module/mrp/rules/schedule/periods.h"

namespace mps {

class TMPSEngine {
public:
    TMPSEngine(const TMPSParams& params, QDate start, QDate end, std::span<const QDate> workingDays);
    QDate StartDate() const { return start; }
    QDate EndDate() const { return end; }
    TPeriods Periods() const { return periods; }

    // A new line begins with the company's parameters and empty periods. One that is there already is returned as it
    // is.
    TStockItem& AddStock(TStockKey key);
    TStockItem& Stock(TStockKey key);                                // raises a warning when it is not planned here
    std::map<TStockKey, TStockItem>& StockList() { return stocks; }  // in the order in which codes became known
    void ProcessAllMPS();

    TTextIds Ids;  // of all codes in the schedule

private:
    TMPSParams params;
    QDate start, end;
    std::vector<TPeriodItem> periods;
    std::map<TStockKey, TStockItem> stocks;
};

}  // namespace mps
