// Writes a schedule in the place of the saved one; within the caller's transaction, who holds the planning lock.
#pragma once
#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/mrp/rules/params/backups.h"

namespace mps {

// Changes with every save. Whoever loaded the schedule before is told that somebody has replaced it since.
std::string SavedScheduleState();
void CheckSavedSchedule(const std::string& asLoaded);  // raises a warning when it is another one

struct TSavedKeys {  // of the rows, for the lines that they came from
    struct TKey {
        TStockItem* line;
        int master;
        std::vector<int> periods;  // of the rows of a stock; 0: it has none
    };
    std::vector<TKey> keys;
    void Apply() const;
};
TSavedKeys ReplaceSavedSchedule(
    const TMPSEngine& engine, const TMPSOptions& options, const std::vector<TStockItem*>& lines);

}  // namespace mps
