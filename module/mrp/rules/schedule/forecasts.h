// Puts the lines of a forecast plan into the periods of a schedule.
#pragma once
#include "module/mrp/rules/schedule/records.h"

namespace mps {

// "line" holds the whole amount, its own period, and from when to when the goods for it are loaded. Within a longer
// period it belongs where its first day lies; shorter ones share it.
void AddForecast(TStockItem& stock, const TDetailItem& line);
void SetForecastPercents(TStockItem& stock);  // of a group: what each of its stocks is expected to sell

}  // namespace mps
