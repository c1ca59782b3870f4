// The periods of a schedule. All its lines have the same ones.
#pragma once
#include "module/mrp/rules/schedule/records.h"
#include <span>

namespace mps {

// The days on which the general calendar has a shift, or, where the company plans its machines (IleriUretimPlanlama),
// those of the factory's shift plans.
std::vector<QDate> WorkingDays(const TMrpPar& par, QDate start, QDate end);

// Without working days there is no calendar, and every period suits. The last days may belong to no period: as many
// months, quarters and years are planned as fit the distance. Raises a warning when the end lies before the start.
std::vector<TPeriodItem> BuildLinePeriods(
    const TMPSParams& params, QDate start, QDate end, std::span<const QDate> workingDays);

using TPeriods = std::span<const TPeriodItem>;
// The index, or -1.
int GetPeriodIndexByDate(TPeriods periods, QDate aDate);
int GetPeriodIndexByDates(TPeriods periods, QDate aStartDate, QDate aEndDate);  // the first one that lies within them
int GetPeriodIndexByYearPeriod(TPeriods periods, TPeriodNo period);

QString PeriodTitle(TPeriodType kind, TPeriodNo period);  // "2026 / 23.Hafta"

}  // namespace mps
