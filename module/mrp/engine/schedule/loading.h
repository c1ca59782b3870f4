// Fills the lines of a schedule from the database, as it is at one moment.
#pragma once
#include "module/mrp/engine/schedule/mrp_transfer.h"

namespace mps {

struct TLoadOptions {
    TMPSOptions Schedule;
    const TMRPTransferOptions* Transfer = nullptr;  // for material planning: its orders, less the goods they have
};
SqlPiece OrdersToServe(
    const QString& lines);  // approved ones of the session's branch and of all production: lines of TBLSIPATRA
// Those of the horizon, and what should have left in the year before it and has not: older ones were forgotten, not
// closed. A transfer of later periods leaves the orders of earlier ones where they are.
SqlPiece OrdersDue(const QString& lines, const TLoadOptions& options);
void LoadSchedule(TMPSEngine& engine, const TLoadOptions& options, const std::vector<TMPSKod>& StockList);

}  // namespace mps
