/*
 * Converts quantities to machine seconds and back, and turns the used and total seconds of
 * containers into percentages, with the colors and names to show them. Both conversions use the
 * same set-up share of a unit and the same test for a continuous oven, so a change to one formula
 * needs its counterpart changed as well. The ratios add up seconds first and divide once in
 * Percent; a station or the whole factory becomes a list of center indexes for the same summing
 * loop. The model is read and not changed.
 */
#include "module/mrp/rules/capacity/figures.h"
#include <algorithm>
#include <cmath>
#include <numeric>

// A lot of 200 units with 600 seconds of set-up adds 3 seconds to each unit. A lot of zero adds
// nothing, which also avoids the division.
static double SetupOfUnit(const TCapacityRotaOperation& operation, double lot)
{
    return IsAboveZero(lot) ? operation.SetupTime / lot : 0;
}

static bool IsContinuousOven(const TCapacityModel& model, const TCapacityRotaOperation& operation)
{
    // An operation without a machine has the index -1, so this test must come before the access to
    // Centers. Such an operation counts as one on an ordinary machine.
    return operation.CapacityCenter >= 0
        && model.Centers[size_t(operation.CapacityCenter)].MachineType == emtContinuousOven;
}

double calculateCapacityFromQuantity(
    const TCapacityModel& model, const TCapacityRotaOperation& operation, double quantity, double lot)
{
    if (!IsAboveZero(quantity))
        return 0;
    const double setup = SetupOfUnit(operation, lot);
    if (!IsContinuousOven(model, operation))
        return (operation.ProductionTimeUnit + setup) * quantity;
    // the first unit passes through the whole oven, the others follow at its pace
    return quantity <= 1 ? operation.CycleTime
                         : operation.ProductionTimeUnit + (operation.CycleTime + setup) * (quantity - 1);
}

// Reverses calculateCapacityFromQuantity and may return a fraction of a unit. For a continuous
// oven with a unit time of 600 seconds, a cycle of 10 and no set-up, 5 units take 600 + 4 * 10 =
// 640 seconds, and 640 seconds give (640 - 600) / 10 + 1 = 5 units.
double calculateQuantityFromCapacity(
    const TCapacityModel& model, const TCapacityRotaOperation& operation, double seconds, double lot)
{
    if (!IsAboveZero(lot))
        return 0;
    const double setup = SetupOfUnit(operation, lot);
    if (IsContinuousOven(model, operation)) {
        const double pace = operation.CycleTime + setup;
        // With 580 seconds the same oven would come to -1 units, so the result stops at zero.
        return IsAboveZero(pace) ? std::max(0.0, (seconds - operation.ProductionTimeUnit) / pace + 1) : 0;
    }
    const double unit = operation.ProductionTimeUnit + setup;
    return IsAboveZero(seconds) && IsAboveZero(unit) ? seconds / unit : 0;
}

double getRemainingCapacity(const TCapacityContainer& container)
{
    // Work may be put on a machine beyond its time; such a container has nothing left, not a
    // negative rest.
    return std::max(0.0, container.TotalCapacity - container.UsedCapacity);
}

// A whole of zero gives 0 percent even if the part is larger. Nothing is cut off at 100, because
// overload has to show.
static double Percent(double part, double whole) { return IsAboveZero(whole) ? std::max(0.0, part / whole * 100) : 0; }

double getRemainingCapacityRatio(const TCapacityContainer& container)
{
    return Percent(getRemainingCapacity(container), container.TotalCapacity);
}

enum class TUnlimited { AsAny, AsUsed };  // what a subcontractor without a limit counts as

// Sums before it divides, so long working times weigh more: 50 of 100 seconds and 300 of 300 give
// 350 / 400 = 87.5 percent, not the mean of 75. With AsUsed an unlimited subcontractor adds the
// same seconds to both sums; a total near UnlimitedCapacity would otherwise press the ratio of the
// others down to nothing. An empty range of periods gives 0.
static double RatioOf(
    const TCapacityModel& model, std::span<const int> centers, TPeriodRange periods, TUnlimited unlimited)
{
    double used = 0, total = 0;
    for (const int center : centers) {
        const bool asUsed = unlimited == TUnlimited::AsUsed && model.Centers[size_t(center)].ControlForInfFason();
        for (int period = periods.first; period <= periods.last; period++) {
            const TCapacityContainer& container = model.Container(center, period);
            used += container.UsedCapacity;
            total += asUsed ? container.UsedCapacity : container.TotalCapacity;
        }
    }
    return Percent(used, total);
}

static double RatioOfStation(const TCapacityModel& model, const QString& code, TPeriodRange periods)
{
    const int station = model.FindStation(code);
    // An unknown station code gives 0, the same as a station without work.
    return station < 0 ? 0 : RatioOf(model, model.Stations[size_t(station)].MakList, periods, TUnlimited::AsUsed);
}

static double RatioOfAll(const TCapacityModel& model, TPeriodRange periods)
{
    std::vector<int> centers(model.Centers.size());
    std::iota(centers.begin(), centers.end(), 0);
    return RatioOf(model, centers, periods, TUnlimited::AsUsed);
}

double calculateContainerCapacityRatio(const TCapacityContainer& container)
{
    return Percent(container.UsedCapacity, container.TotalCapacity);
}

double calculateCapacityCenterCapacityRatio(const TCapacityModel& model, int center)
{
    return RatioOf(model, {&center, 1}, model.AllPeriods(), TUnlimited::AsAny);
}

double calculateCapacityCenterPeriodCapacityRatio(const TCapacityModel& model, int center, int period)
{
    return calculateContainerCapacityRatio(model.Container(center, period));
}

double calculateCapacityCenterPeriodListCapacityRatio(const TCapacityModel& model, int center, TPeriodRange periods)
{
    return RatioOf(model, {&center, 1}, periods, TUnlimited::AsUsed);
}

double calculateStationCapacityRatio(const TCapacityModel& model, const QString& station)
{
    return RatioOfStation(model, station, model.AllPeriods());
}

double calculateStationPeriodCapacityRatio(const TCapacityModel& model, const QString& station, int period)
{
    return RatioOfStation(model, station, {period, period});
}

double calculateStationPeriodListCapacityRatio(
    const TCapacityModel& model, const QString& station, TPeriodRange periods)
{
    return RatioOfStation(model, station, periods);
}

double calculatePeriodItemCapacityRatio(const TCapacityModel& model, int period)
{
    return RatioOfAll(model, {period, period});
}

double calculatePeriodItemListCapacityRatio(const TCapacityModel& model, TPeriodRange periods)
{
    return RatioOfAll(model, periods);
}

double calculateFactoryCapacityRatio(const TCapacityModel& model) { return RatioOfAll(model, model.AllPeriods()); }

// Rounds first, so 100.4 still has the color of 100, and a half goes to the even number in the
// default rounding mode: 12.5 becomes 12 and keeps the first color. The bounds must rise, because
// the first one that is not exceeded wins. Above 2999 no entry matches and the last color is used.
QString getColorOfRatio(double ratio)
{
    static constexpr struct {
        double last;  // percent
        const char* color;
    } colors[] = {{12, "#d4f1c3"}, {24, "#aee48e"}, {36, "#9cde74"}, {48, "#7bd247"}, {60, "#66bf2f"}, {72, "#5eae2b"},
        {84, "#549d27"}, {100, "#498b21"}, {149, "#ffd5d6"}, {399, "#ffacaa"}, {999, "#ff7e79"}, {2999, "#ff4d41"}};
    const double rounded = std::nearbyint(ratio);
    const auto found = std::ranges::find_if(colors, [&](const auto& each) { return rounded <= each.last; });
    return QString("'%1'").arg(found == std::end(colors) ? "#fc0001" : found->color);
}

QString getMachineName(const TCapacityCenter& center)
{
    if (center.DummyMachine())
        return "ISTASYON/" + center.StationId;
    // The number is filled in before the name, so a percent sign in the name cannot be taken for a
    // marker.
    return center.Copy ? QString("%1/%2").arg(center.Copy).arg(center.ItemName) : center.ItemName;
}

QString getMachineDescription(const TCapacityCenter& center)
{
    return center.DummyMachine() ? center.StationName : center.ItemDescription;
}
