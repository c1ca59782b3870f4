// Plans a line of the schedule: what each period makes, and which orders it can promise to serve.
#pragma once
#include "module/mrp/rules/schedule/records.h"

namespace mps {

// Plans every period anew, but for those of a saved schedule that are frozen, typed by the user or without a working
// day.
void ProcessMPS(TStockItem& stock);

// After loading, and when orders have changed. A line without a saved schedule has new requirements, but nothing to
// promise before it is planned.
void UpdateATP(TStockItem& stock);

// The user types the quantity of a period. What can be promised follows, in a schedule that was never saved, too.
void EditMPS(TStockItem& stock, int index, double quantity);

// What the quantity of a period follows: F the forecast, S the orders (sipariş), T the sum of both (toplam).
char KayitTipiOfMPS(TDemandPolicyType policy, const TPeriodItem& period);

// Once, after loading: what customers already have is no longer expected.
void DeductDeliveredFromForecast(TStockItem& stock);

}  // namespace mps
