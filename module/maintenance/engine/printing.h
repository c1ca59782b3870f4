// A maintenance order on paper, with its operations and what they use.
#pragma once
#include "module/maintenance/rules/records.h"
#include "module/ui/designs/design_library.h"

inline constexpr int kMaintenanceDesigns = 43;
TDesignData MaintenanceOrderDesignData(const TBakimEmri& order);
bool PrintMaintenanceOrder(const TBakimEmri& order);  // false: no design was chosen
