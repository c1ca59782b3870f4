// What material planning has to bring about for a line of the schedule.
#pragma once
#include "module/mrp/rules/schedule/records.h"

namespace mps {

struct TPlanLineOptions {
    QString FabrikaKodu;
    QDate BazTarih;     // the day of all lines; none: each has its own
    QString PlanKesin;  // only P planned orders, with what nobody has ordered, or only K firm ones
    bool Select = true;
};

// First the depots serve the orders, the earliest first; then the schedule. What it makes for nobody becomes a line
// without an order. Takes what it uses from the balances of the depots. Parts of one need on the same day are one line.
std::vector<TMRPPlanItem> PlanLinesOf(TStockItem& stock, const TPlanLineOptions& options);

}  // namespace mps
