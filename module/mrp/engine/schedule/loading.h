// Fills the lines of a schedule from the database, as it is at one moment.
#pragma once
#include "module/mrp/engine/schedule/mrp_transfer.h"

namespace mps {

struct TLoadOptions {
    TMPSOptions Schedule;
    const TMRPTransferOptions* Transfer = nullptr;  // for material planning: its orders, less the goods they have
};
SqlPiece OrdersToServe(const QString& lines);  // of the session's branch and of all production: lines of TBLSIPATRA
void LoadSchedule(TMPSEngine& engine, const TLoadOptions& options, const std::vector<TMPSKod>& StockList);

}  // namespace mps
