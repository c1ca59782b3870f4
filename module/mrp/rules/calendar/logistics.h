// On which weekdays work leaves for a subcontractor, and on which it comes back.
#pragma once
#include <QTime>
#include <array>
#include <span>
#include <unordered_map>
#include <vector>

struct TERPSubcontractorLogistic {  // a departure or an arrival
    int FDayOfWeek = 1;             // Monday
    QTime FTime{0, 0};
    int FWeekIndex = 0;  // so many whole weeks lie between both
    // Of a departure: with what it comes back; of an arrival: when that left. These have none themselves.
    std::vector<TERPSubcontractorLogistic> FReverseSubcontractorLogisticList;
};
struct TERPSubcontractorLogisticEngineItem {  // of one machine, by day and time
    std::vector<TERPSubcontractorLogistic> fArrivalList, fDepartureList;
};

struct TSubcontractorTrip {
    std::array<bool, 7> GIDIS_GUN{};  // leaves on Mondays, and so on
    QTime GIDIS_ZAMANI{0, 0};
    int DONUS_GUNU = 9;  // back on 1 Monday to 7 Sunday; 8: on the same day, 9: on the next one, and so on
    QTime DONUS_ZAMANI{0, 0};
};
// Without a trip: they leave each day and are back on the next.
TERPSubcontractorLogisticEngineItem LogisticsOfTrips(std::span<const TSubcontractorTrip> trips);

class TERPSubcontractorLogisticEngine {
public:
    // Of all machines. Raises a warning when a trip comes back on no day.
    static TERPSubcontractorLogisticEngine Load();
    const TERPSubcontractorLogisticEngineItem& Of(int machineId) const;

private:
    std::unordered_map<int, TERPSubcontractorLogisticEngineItem> machines;
    TERPSubcontractorLogisticEngineItem byDefault = LogisticsOfTrips({});
};
