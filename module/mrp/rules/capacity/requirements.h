// What a capacity plan has to make and when; and where the lines of the master schedule lie once their work has a
// place.
#pragma once
#include "module/mrp/rules/capacity/model.h"
#include <span>

// Into the periods of the plan. A requirement of a longer one is divided evenly, one of a shorter one joins the period
// in which that begins. What begins after the end of the plan is not selected.
void AddRequirement(
    TCapacityModel& model, TPeriodType fPeriodType, TCapacityRequirementItem requirement, TPeriodType itsPeriodType);

struct TMpsRecord {  // a line of the saved schedule
    int IncKeyNo = 0;
    TStockKey Stok;
    TPeriodType PeriodType = ptMonth;
    TPeriodNo Period;
    int YilPeriyot = 0;  // the period, counted from the first one of the schedule
    double Miktar = 0;   // in the first unit
};

// The lines that have moved, in their new periods; a line can have several. Requirements have the numbers of their
// lines. A line that was not placed as a whole stays as it is, and an error tells so when a part of it has a place.
std::vector<TMpsRecord> MpsTraMiktarKontrol(TCapacityModel& model, std::span<const TMpsRecord> lines);
