/*
 * Divides demand over the periods of a capacity plan and, once the work is placed, reads back
 * where the schedule lines ended up. AddRequirement stores copies that keep their Id;
 * MpsTraMiktarKontrol finds the line of each by that Id, sums what AddFinished counts per period
 * and returns the lines that no longer lie wholly in their own period. In between, the placing
 * must have filled ContainerItemList.
 */
#include "module/mrp/rules/capacity/requirements.h"
#include "module/core/format/numbers.h"
#include "module/mrp/rules/capacity/figures.h"
#include <algorithm>
#include <cmath>

void AddRequirement(
    TCapacityModel& model, TPeriodType fPeriodType, TCapacityRequirementItem requirement, TPeriodType itsPeriodType)
{
    const QDate first = PeriodStartOfNo(itsPeriodType, requirement.Period),
                last = PeriodEndOfNo(itsPeriodType, requirement.Period);
    // Kinds with longer periods compare as smaller. A quarter with 90 in a monthly plan becomes
    // three requirements of 30; an equal or shorter kind stays one requirement with its whole
    // quantity.
    const int count = itsPeriodType < fPeriodType ? PeriodCountBetween(fPeriodType, first, last) : 1;
    requirement.Miktar /= std::max(1, count);
    QDate day = first;
    for (int i = 0; i < count; i++) {
        requirement.Period = GetPeriodNoOfDate(fPeriodType, day);
        requirement.PlanTarih = PeriodStartOfNo(fPeriodType, requirement.Period);
        model.Requirements.push_back(requirement);
        day = PeriodEndOfNo(fPeriodType, requirement.Period).addDays(1);
    }
}

// ---- The schedule afterwards

static int PeriodsUntil(TPeriodType kind, QDate from, QDate to)  // from the start of one to the start of another
{
    if (kind == ptDay || kind == ptWeek)
        return int(from.daysTo(to)) / (kind == ptWeek ? 7 : 1);
    // From November to February of the next year: 12 + 2 - 11 = 3. The division is exact because
    // both dates are starts of periods.
    const int months = (to.year() - from.year()) * 12 + to.month() - from.month();
    return months / (kind == ptMonth ? 1 : kind == ptQuarter ? 3 : 12);
}

// Work that stays in its period of the plan stays in that of the schedule, too, even where that is a shorter one.
static TPeriodNo PeriodOfLine(const TMpsRecord& line, const TCapacityPeriodItem& placed)
{
    const QDate start = PeriodStartOfNo(line.PeriodType, line.Period);
    return placed.StartTime <= start && start <= placed.EndTime
        ? line.Period
        : GetPeriodNoOfDate(line.PeriodType, placed.StartTime);
}

using TPlaced = std::map<TPeriodNo, double>;

// A product is there when its last operation is done, which is placed first. What fills a lot belongs to no line.
static void AddFinished(
    const TCapacityModel& model, const TCapacityRequirementItem& requirement, const TMpsRecord& line, TPlaced& placed)
{
    int lastOperation = 0;
    for (const int index : requirement.ContainerItemList) {
        const TCapacityContainerItem& item = model.Items[size_t(index)];
        if (item.Stok != requirement.Mamul)
            continue;
        // 0 means that none was found yet. The first item of the product sets the Id, and other
        // pieces with the same Id count too; the product's earlier operations have other Ids and
        // are left out.
        if (!lastOperation)
            lastOperation = item.Id;
        if (item.Id == lastOperation && item.processed())
            placed[PeriodOfLine(line, model.Periods[size_t(item.Period)])] += item.UsedQuantity - item.FreeQuantity;
    }
}

std::vector<TMpsRecord> MpsTraMiktarKontrol(TCapacityModel& model, std::span<const TMpsRecord> lines)
{
    std::unordered_map<int, size_t> lineOf;
    // The size before the insertion serves as the index of the line, so each line needs its own
    // IncKeyNo.
    for (const TMpsRecord& line : lines)
        lineOf.emplace(line.IncKeyNo, lineOf.size());
    std::vector<TPlaced> placedOf(lines.size());
    std::vector<int> requirementOf(lines.size(), -1);
    for (int i = 0; i < int(model.Requirements.size()); i++) {
        const TCapacityRequirementItem& requirement = model.Requirements[size_t(i)];
        if (const auto found = lineOf.find(requirement.Id); found != lineOf.end()) {
            // Requirements that were divided share the Id of their line, so their quantities add
            // up here.
            AddFinished(model, requirement, lines[found->second], placedOf[found->second]);
            requirementOf[found->second] = i;
        }
    }

    std::vector<TMpsRecord> moved;
    for (size_t i = 0; i < lines.size(); i++) {
        const TMpsRecord& line = lines[i];
        const TPlaced& placed = placedOf[i];
        if (placed.empty())
            continue;
        double total = 0;
        for (const auto& [period, quantity] : placed)
            total += quantity;
        // The tolerance grows with the quantity above 1 and stays absolute below, so that sums of
        // large lines do not fail on rounding alone.
        if (std::abs(total - line.Miktar) > CapacityTolerance * std::max(1.0, line.Miktar)) {
            model.Errors.push_back({.ProcessErrType = cetType5,
                .Requirement = requirementOf[i],
                .Stok = line.Stok,
                .Miktar = line.Miktar});
            continue;
        }
        if (placed.size() == 1 && placed.contains(line.Period))
            continue;
        const QDate start = PeriodStartOfNo(line.PeriodType, line.Period);
        double rest = line.Miktar;
        for (const auto& [period, quantity] : placed) {
            TMpsRecord result = line;
            result.Period = period;
            // A monthly line that goes from May to March loses 2. A period after its own gives a
            // negative distance, which counts as 0.
            result.YilPeriyot -= std::max(
                0, PeriodsUntil(line.PeriodType, PeriodStartOfNo(line.PeriodType, period), start));
            // without what calculations leave after the last digit; all together make the line
            result.Miktar = RoundToDecimals(period == placed.rbegin()->first ? rest : quantity, 8);
            // Taking off the rounded quantity keeps the sum exact: 10 in three equal parts gives
            // 3.33333333 twice, and the latest period gets the 3.33333334 left.
            rest -= result.Miktar;
            moved.push_back(result);
        }
    }
    return moved;
}
