/*
 * Builds a weekly timetable of departures and arrivals for each subcontracting machine. Load
 * groups the trips by machine, and LogisticsOfTrips spreads each trip over its weekdays, entering
 * it twice: as a departure that knows its return and under an arrival that knows its departures.
 * Of answers from the finished lists and gives machines without trips the daily default.
 */
#include "module/mrp/rules/calendar/logistics.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/params/rows.h"
#include "platform/base/errors.h"
#include <algorithm>
#include <map>

static constexpr int DaysOfWeek = 7, SameDay = 8;

static bool IsBefore(const TERPSubcontractorLogistic& a, const TERPSubcontractorLogistic& b)
{
    return a.FDayOfWeek != b.FDayOfWeek ? a.FDayOfWeek < b.FDayOfWeek : a.FTime < b.FTime;
}

// Work that comes back on the same day and time arrives together, whenever it left.
static TERPSubcontractorLogistic& ArrivalOf(TERPSubcontractorLogisticEngineItem& item, int weekday, QTime time)
{
    // The reference returned points into the list and lasts only until the next arrival is added,
    // so it must be used at once.
    const auto found = std::ranges::find_if(
        item.fArrivalList, [&](const auto& each) { return each.FDayOfWeek == weekday && each.FTime == time; });
    return found != item.fArrivalList.end() ? *found : item.fArrivalList.emplace_back(weekday, time);
}

TERPSubcontractorLogisticEngineItem LogisticsOfTrips(std::span<const TSubcontractorTrip> trips)
{
    // Static, because the span below points at it after the assignment.
    static const TSubcontractorTrip daily{.GIDIS_GUN = {true, true, true, true, true, true, true}};
    if (trips.empty())
        trips = {&daily, 1};

    TERPSubcontractorLogisticEngineItem item;
    for (const TSubcontractorTrip& trip : trips)
        for (int weekday = 1; weekday <= DaysOfWeek; weekday++) {
            if (!trip.GIDIS_GUN[size_t(weekday - 1)])
                continue;
            // Below 8 the day of return is a fixed weekday and no weeks are counted. From 8 on it
            // is a distance: 9 on a Sunday gives 1 day and Monday, (6 + 1) % 7 + 1 = 1; 16 on a
            // Monday gives 8 days, so Tuesday and 1 whole week.
            const int days = trip.DONUS_GUNU - SameDay;
            const int back = days < 0 ? trip.DONUS_GUNU : (weekday - 1 + days) % DaysOfWeek + 1;
            const int weeks = std::max(0, days) / DaysOfWeek;
            item.fDepartureList.push_back({weekday, trip.GIDIS_ZAMANI, 0, {{back, trip.DONUS_ZAMANI, weeks}}});
            ArrivalOf(item, back, trip.DONUS_ZAMANI)
                .FReverseSubcontractorLogisticList.push_back({weekday, trip.GIDIS_ZAMANI, weeks});
        }
    // Sorted only once all trips are in, since ArrivalOf searches the list from end to end and
    // needs no order.
    std::ranges::stable_sort(item.fDepartureList, IsBefore);
    std::ranges::stable_sort(item.fArrivalList, IsBefore);
    return item;
}

TERPSubcontractorLogisticEngine TERPSubcontractorLogisticEngine::Load()
{
    const auto result = Database().run(
        "select machine_id, gidis_gun1, gidis_gun2, gidis_gun3, gidis_gun4, gidis_gun5, gidis_gun6, gidis_gun7,"
        " gidis_zamani, donus_gunu, donus_zamani from uretfasonlojistik where machine_id is not null");
    std::map<int, std::vector<TSubcontractorTrip>> trips;
    TRowReader rows(*result);
    while (rows.Next()) {
        const int machine = rows.Whole();
        TSubcontractorTrip trip;
        // The cells are read in the order of the select: seven weekdays, time of leaving, day and
        // time of return.
        for (bool& leaves : trip.GIDIS_GUN)
            leaves = rows.IsOn();
        trip.GIDIS_ZAMANI = rows.Time();
        trip.DONUS_GUNU = rows.Whole();
        trip.DONUS_ZAMANI = rows.Time();
        // A value below 1 would pass LogisticsOfTrips as a weekday that does not exist.
        if (trip.DONUS_GUNU < 1)
            RaiseWarning(
                Msg(39431, "The day of return of machine %1 does not exist").arg(machine).arg(trip.DONUS_GUNU));
        trips[machine].push_back(trip);
    }
    TERPSubcontractorLogisticEngine engine;
    for (const auto& [machine, ofMachine] : trips)
        engine.machines.emplace(machine, LogisticsOfTrips(ofMachine));
    return engine;
}

const TERPSubcontractorLogisticEngineItem& TERPSubcontractorLogisticEngine::Of(int machineId) const
{
    // The result refers into this engine, which has to outlive it.
    const auto found = machines.find(machineId);
    return found == machines.end() ? byDefault : found->second;
}
