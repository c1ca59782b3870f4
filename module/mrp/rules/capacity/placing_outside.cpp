// Work that leaves the house, and work that an oven takes in full loads. What lies at a subcontractor is placed from
// its return back to its departure: whatever comes before must be ready when it leaves.
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/capacity/placing.h"
#include <algorithm>
#include <cmath>
#include <ranges>

static constexpr double SecondsOfDay = 86400;

// From there on, forwards (1) or backwards (-1). -1: nobody works any more.
int TOperationPlacing::PeriodWithTime(const TMachine& machine, int period, int step) const
{
    for (; period >= 0 && period < int(model.Periods.size()); period += step)
        if (IsAboveZero(Container(machine, period).TotalCapacity))
            return period;
    return -1;
}

// The last trip that is not after the period's first day. Opposite: the other end of the trip, when that is known.
TOperationPlacing::TTrip TOperationPlacing::findPreviousDateAsFasonPolicy(const TMachine& machine,
    std::span<const TERPSubcontractorLogistic> events, int period, const TERPSubcontractorLogistic* opposite) const
{
    const TTrip nowhereElse{period, {}};
    while (!events.empty()) {
        const QDate start = model.Periods[size_t(period)].StartTime;
        int best = 0, lastOfWeek = 0;
        for (const TERPSubcontractorLogistic& event : events) {
            lastOfWeek = std::max(lastOfWeek, event.FDayOfWeek);
            if (event.FDayOfWeek <= start.dayOfWeek())
                best = std::max(best, event.FDayOfWeek);
        }
        if (!best)
            best = lastOfWeek;  // of the week before
        TTrip trip;
        std::ranges::copy_if(events, std::back_inserter(trip.events),
            [&](const TERPSubcontractorLogistic& event) { return event.FDayOfWeek == best; });

        int daysBefore = (start.dayOfWeek() - best + 7) % 7;
        if (opposite) {
            const TERPSubcontractorLogistic& event = trip.events.front();
            daysBefore += 7 * event.FWeekIndex;
            if (!daysBefore && opposite->FTime < event.FTime)
                daysBefore = 7;
        }
        const QDate day = std::max(start.addDays(-daysBefore), options.fStartDate);
        trip.period = model.getPeriodItem(GetPeriodNoOfDate(options.fPeriodType, day));
        if (trip.period < 0)
            break;
        if (IsAboveZero(Container(machine, trip.period).TotalCapacity))
            return trip;
        period = PeriodWithTime(machine, trip.period - 1, -1);  // nobody takes it on that day
        if (period < 0)
            break;
        opposite = nullptr;  // any trip before is early enough
    }
    return nowhereElse;
}

// With what arrives then: the last one that leaves early enough to be back in the period.
int TOperationPlacing::Departure(const TMachine& machine, const TTrip& arrival, int period) const
{
    int last = -1;
    for (const TERPSubcontractorLogistic& event : arrival.events)
        last = std::max(last,
            findPreviousDateAsFasonPolicy(machine, event.FReverseSubcontractorLogisticList, period, &event).period);
    return last < 0 ? period : last;
}

// He takes any quantity, and works on it evenly all the time while it is there.
void TOperationPlacing::PlaceAtSubcontractor(const TPlace& place)
{
    const TMachine& machine = *place.machine;
    const TERPSubcontractorLogisticEngineItem& logistics = Center(machine).Logistics;
    int start = place.period, end = int(model.Periods.size()) - 1, count = 1;
    if (const double away = machine.operation->ProductionTimeTotal; IsAboveZero(away)) {
        const TCapacityPeriodItem& period = model.Periods[size_t(place.period)];
        const auto days = double(period.StartTime.daysTo(period.EndTime) + 1);
        const int before = int(std::min(away / SecondsOfDay / days, double(model.Periods.size())));
        for (int i = 0; i < before; i++)
            if (const int earlier = PeriodWithTime(machine, start - 1, -1); earlier >= 0)
                start = earlier;
        start = findPreviousDateAsFasonPolicy(machine, logistics.fDepartureList, start).period;
        count += before;
    } else {
        const TTrip arrival = findPreviousDateAsFasonPolicy(machine, logistics.fArrivalList, place.period);
        start = Departure(machine, arrival, arrival.period);
        end = arrival.period;
        count += end - start;
    }

    std::vector<int> periods;
    for (int period = start; period >= 0 && period <= end && int(periods.size()) < count;
         period = PeriodWithTime(machine, period + 1, 1))
        periods.push_back(period);
    const double share = rest / double(periods.size());
    for (const int period : periods | std::views::reverse)
        Insert(machine, period, period == start ? rest : share);
}

// He takes so much a day. It leaves early enough for all to be back in time; what finds no time comes back later.
void TOperationPlacing::PlaceAtLimitedSubcontractor(const TPlace& place)
{
    const TMachine& machine = *place.machine;
    const TTrip arrival = findPreviousDateAsFasonPolicy(machine, Center(machine).Logistics.fArrivalList, place.period);
    int begin = arrival.period;
    for (double fits = QuantityThatFits(machine, begin); rest - fits > CapacityTolerance;) {
        const int earlier = PeriodWithTime(machine, begin - 1, -1);
        if (earlier < 0)
            break;
        begin = earlier;
        fits += QuantityThatFits(machine, begin);
    }

    std::vector<std::pair<int, double>> parts;
    double left = rest;
    for (int period = Departure(machine, arrival, begin); period >= 0 && IsAboveZero(left);
         period = PeriodWithTime(machine, period + 1, 1))
        if (const double part = std::min(left, QuantityThatFits(machine, period)); IsAboveZero(part)) {
            parts.emplace_back(period, part);
            left -= part;
        }
    for (const auto& [period, part] : parts | std::views::reverse)
        Insert(machine, period, part);
}

// A load fills the oven for a period. The last one comes out when the work is needed, each other one a period earlier.
// What would have to begin before the plan joins the last one.
void TOperationPlacing::PlaceInOven(const TPlace& place)
{
    const TCapacityRotaOperation& operation = *place.machine->operation;
    const double capacity = Container(place).TotalCapacity;
    const double load = calculateQuantityFromCapacity(model, operation, capacity, lot) * lot
        / (operation.ProductionQuantity > 0 ? operation.ProductionQuantity : 1);
    const double loads = std::max(1.0, std::ceil(operation.ProductionTimeTotal / capacity - CapacityTolerance));

    double waiting = rest;
    for (int i = 0; i <= place.period && IsAboveZero(waiting); i++) {
        rest = i + 1 == loads ? waiting : std::min(waiting, load);
        waiting -= rest;
        PlaceBackwards({place.machine, 1}, place.period - i);
        waiting += rest;  // when nobody works there
    }
    rest = waiting;
    if (IsAboveZero(rest))
        PlaceBackwards({place.machine, 1}, place.period);
}
