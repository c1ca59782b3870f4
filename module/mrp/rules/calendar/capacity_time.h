// How many seconds machines work in the periods of a capacity plan: by the shift plans, or by the calendars of
// stations.
#pragma once
#include "module/mrp/rules/calendar/shifts.h"
#include "module/mrp/rules/capacity/model.h"
#include "module/mrp/rules/capacity/options.h"
#include <array>
#include <optional>

struct TShiftLengths {                       // of a station, or of the factory
    std::array<double, 4> VARDIYASURE{};     // in hours
    std::array<double, 4> ESZAMAN_OP{};      // operations at the same time
    double SecondsOf(int VARDIYASAY) const;  // when so many shifts work
};

class TCapacityShiftPlanEngine {
public:
    // A company that has moved to recipes and has no shift plans yet plans with the calendars of stations; then the
    // source in the options changes, too.
    static TCapacityShiftPlanEngine Load(TCapacityOptions& options);

    double CalculateCapacity(const TERPWorkCentre& centre, QDate first, QDate last) const;  // both included
    double CalculateCapacity(const TCapacityCenter& center, const TCapacityPeriodItem& period) const;

private:
    void ReadCalendars(const TCapacityOptions& options);
    std::optional<TERPShiftPlanEngine> shiftPlans;
    std::map<QString, std::map<QDate, double>> calendars;  // seconds of the days of each station; the factory's: ""
    bool personnel = false;                                // people have a time of their own
};
