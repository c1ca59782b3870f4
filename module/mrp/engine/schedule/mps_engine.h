// The master schedule of stocks, or of groups of them, over one horizon.
#pragma once
#include "module/mrp/rules/production/quantities.h"
#include "module/mrp/rules/schedule/periods.h"

namespace mps {

struct TMPSKod {       // what a line of the schedule plans
    QString Kod;       // a stock, or the code of a group
    QString YapKod{};  // of a stock
    QString Adi{};     // none: the name on the stock's card
};

struct TMPSOptions {
    QDate StartDate, EndDate;
    TKumuleTipType KumuleTip = ktStokKodu;
    int OlcuBr = 1;       // the unit of all quantities, 1 to 3
    int ForecastID = 0;   // of the plan that tells what is expected to be sold
    bool Taslak = false;  // it stands in FORECASTMAS and FORECAST, not in FORECASTMAS_MPS and FORECAST_MPS
    bool ForwardSmoothingUntilDueDate = false;
    TOrderSmoothingPolicyType OrderSmoothingPolicy = TOrderSmoothingPolicyType::Backward;
};

class TMPSEngine {
public:
    // Reads stocks, orders, forecasts and the saved schedule, with as many statements for thousands of stocks as for
    // one. Products alone are planned, unless the company says otherwise; without any a warning is raised.
    TMPSEngine(const TMPSOptions& options, const std::vector<TMPSKod>& StockList);
    void ReCreate(const std::vector<TMPSKod>& StockList);  // the same for other stocks

    // Replaces the whole saved schedule by these lines, and keeps a copy of the old one. Nothing changes when it fails.
    // A warning tells that somebody else is planning, or has changed the saved schedule since this one was loaded.
    void SaveMPS(const std::vector<TStockKey>& StockItemKeyList);

    // Without lines, for whoever fills them.
    TMPSEngine(const TMPSParams& params, QDate start, QDate end, std::span<const QDate> workingDays);
    QDate StartDate() const { return options.StartDate; }
    QDate EndDate() const { return options.EndDate; }
    TPeriods Periods() const { return periods; }

    // A new line begins with the company's parameters and empty periods. One that is there already is returned as it
    // is.
    TStockItem& AddStock(TStockKey key);
    TStockItem& Stock(TStockKey key);                                // raises a warning when it is not planned here
    std::map<TStockKey, TStockItem>& StockList() { return stocks; }  // in the order in which codes became known
    void ProcessAllMPS();

    TTextIds Ids;                                            // of all codes in the schedule
    std::unordered_map<TTextId, TUnitRatios> OlcuBirimleri;  // of its stocks
    int LastMovement = 0;                                    // of stock that its balances know

private:
    TMPSEngine(const TMrpPar& par, const TMPSOptions& options);

    TMPSParams params;
    TMPSOptions options;
    std::vector<TPeriodItem> periods;
    std::map<TStockKey, TStockItem> stocks;
    std::optional<std::string> savedSchedule;  // as it was when this one was loaded
};

}  // namespace mps
