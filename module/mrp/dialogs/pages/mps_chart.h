// The rows of a stock's master schedule as lines over its periods.
#pragma once
#include "module/mrp/engine/schedule/mps_engine.h"

struct TMpsChartSeries {
    const char *code, *color;
    int message;  // its name, of module 16
    double (*value)(const mps::TPeriodItem& period);
};
extern const std::array<TMpsChartSeries, 8> MpsChartSeries;
inline constexpr int MpsChartCumulatedATP = 6, MpsChartMPS = 7;

extern const std::array<int, 5> PeriodTypeMessages;  // names of the period types, of module 16

// A page for a browser control. It opens with the planned quantity, for an order with what can be promised up to each
// period. The host shows and hides lines by their places in the table above:
//     browser.ExecScript("hideSerie([0, 7])")      turns these two on or off
//     browser.ExecScript("hideAll(8, false)")      hides the first eight
QString CreateChart(mps::TMPSEngine& engine, TStockKey StockItemKey, bool forOrder);
