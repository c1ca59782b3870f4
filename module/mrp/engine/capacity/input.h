// What a capacity plan has to make: the saved master schedule, or the plan of materials.
#pragma once
#include "module/mrp/rules/capacity/options.h"
#include "module/mrp/rules/capacity/requirements.h"

class TCapacityInputEngine {
public:
    // Reads the requirements into the model, in the place of those that it has. Raises a warning when the restriction
    // of stocks (fFIleriKisit) is none.
    void InitializeRequirementItems(TCapacityModel& model, const TCapacityOptions& options);
    const std::vector<TMpsRecord>& Lines() const { return lines; }  // of the schedule

    // Puts these lines in the place of those that they came from, under the planning lock. The former schedule is kept
    // (BCK_MPSTRA). False: nothing has moved. Raises a warning when somebody has changed the schedule since it was
    // read.
    bool SaveMpsTraRec(const std::vector<TMpsRecord>& moved) const;

private:
    void ReadSchedule(TCapacityModel& model, const TCapacityOptions& options);
    std::vector<TMpsRecord> lines;
    std::string scheduleAsRead;
};
