// Fills the lines of a schedule from the database, as it is at one moment.
#pragma once
#include "module/mrp/engine/schedule/mrp_transfer.h"

namespace mps {

struct TLoadOptions {
    TMPSOptions Schedule;
    const TMRPTransferOptions* Transfer = nullptr;  // for material planning: its orders, less the goods they have
};
void LoadSchedule(TMPSEngine& engine, const TLoadOptions& options, const std::vector<TMPSKod>& StockList);

}  // namespace mps
