// Plans a line of the schedule: what each period makes, and which orders it can promise to serve.
#pragma once
#include "module/mrp/rules/schedule/records.h"

namespace mps {

// Plans every period anew, but for those of a saved schedule that are frozen, typed by the user or without a working
// day. A group hands its quantities on to its stocks when it is planned for the first time.
void ProcessMPS(TStockItem& stock);

// After orders or planned quantities have changed, and after loading. A line without a saved schedule has new
// requirements, but nothing to promise before it is planned.
void UpdateATP(TStockItem& stock);

// Spreads the orders over the planned quantities as they stand, and tells what is left to promise.
void SmoothCustomerOrders(TStockItem& stock);

// Once, after loading: what customers already have is no longer expected.
void DeductDeliveredFromForecast(TStockItem& stock);

}  // namespace mps
