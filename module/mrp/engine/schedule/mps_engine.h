// The master schedule of stocks, or of groups of them, over one horizon.
#pragma once
#include "module/mrp/rules/schedule/periods.h"
#include <utility>

namespace mps {

struct TMPSKod {       // what a line of the schedule plans
    QString Kod;       // a stock, or the code of a group
    QString YapKod{};  // of a stock
    QString Adi{};     // none: the name on the card
};

struct TMPSOptions {
    QDate StartDate, EndDate;
    TKumuleTipType KumuleTip = ktStokKodu;
    int OlcuBr = 1;       // the unit of all quantities, 1 to 3
    int ForecastID = 0;   // of the plan that tells what is expected to be sold
    bool Taslak = false;  // it stands in FORECASTMAS and FORECAST, not in FORECASTMAS_MPS and FORECAST_MPS
    bool ForwardSmoothingUntilDueDate = false;
    TOrderSmoothingPolicyType OrderSmoothingPolicy = TOrderSmoothingPolicyType::Backward;
    std::optional<TPeriodType> PeriodType{};  // none: that of the company
};

class TMPSEngine {
public:
    // Reads stocks, orders, forecasts and the saved schedule, with as many statements for thousands of stocks as for
    // one. Products alone are planned, unless the company says otherwise; without any a warning is raised.
    TMPSEngine(const TMPSOptions& options, const std::vector<TMPSKod>& StockList);
    void ReCreate(const std::vector<TMPSKod>& StockList);  // the same for other stocks

    // Replaces the whole saved schedule by these lines, and keeps a copy of the old one. Nothing changes when it fails.
    // A warning tells that somebody else is planning, or has saved a schedule since this one was loaded.
    void SaveMPS(const std::vector<TStockKey>& StockItemKeyList);

    // On plain values, to be filled by the caller.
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
