// Finds time on machines for one operation of one requirement. Work goes back in time from the period in which it is
// needed; what has no time there or before makes a machine work more than it can.
#pragma once
#include "module/mrp/rules/capacity/free_time.h"
#include "module/mrp/rules/capacity/options.h"
#include <span>

class TOperationPlacing {
public:
    // The work as it was before anything of it was placed.
    TOperationPlacing(TCapacityModel& pModel, TFreeTime& pFreeTime, const TCapacityOptions& pOptions,
        const TCapacityContainerItem& pWork, const TRouteStep& step);
    void Place(int period);

    double Rest() const { return rest; }  // what has no place
    int LastPiece() const { return lastPiece; }

private:
    struct TMachine {  // one that can do the operation
        const TCapacityRotaOperation* operation;
        int center;
    };
    using TMachines = std::span<const TMachine>;
    struct TPlace {  // a machine in a period
        const TMachine* machine = nullptr;
        int period = -1;
        double usage = 0;  // in percent, with all that is left of the work
        explicit operator bool() const { return machine; }
    };
    enum class TFull { Skipped, Taken };  // machines without time

    const TCapacityCenter& Center(const TMachine& machine) const { return model.Centers[size_t(machine.center)]; }
    TCapacityContainer& Container(const TMachine& machine, int period) const;
    TCapacityContainer& Container(const TPlace& place) const { return Container(*place.machine, place.period); }
    double Seconds(const TMachine& machine, double quantity) const;
    double QuantityThatFits(const TMachine& machine, int period) const;
    int LastPeriodWithMoreTime(TMachines among, int period, double quantity) const;  // than that takes; -1: none
    double calculateAvailableCapacity(TMachines machines, int period) const;
    double calculateUsedCapacityGivenItem(TMachines machines, int period) const;
    bool MayMoveTo(int period) const;

    TPlace BestOf(TMachines machines, int period, TFull full) const;
    TPlace findSuitableMachine(TMachines machines, int period, TFull full) const;  // there or before
    TPlace findSuitableMachineForHundredPercent(TMachines machines, int period) const;

    void Insert(const TMachine& machine, int period, double quantity);
    void InsertRest(const TPlace& place);
    void PlaceBackwards(TMachines machines, int period);
    void DivideAndDoNotBalance(TMachines machines, int period);

    // in whole lots
    bool ControlForLotSizeAndMinSip() const;
    double MoreInWholeLots(double quantity, double made, double (*round)(double)) const;
    void PlaceInLots(TMachines machines, int period, bool split);
    void PlaceLots(TMachines machines, int period, double quantity);

    // at subcontractors and in ovens
    struct TTrip {
        int period = -1;
        std::vector<TERPSubcontractorLogistic> events;  // all of its day
    };
    int PeriodWithTime(const TMachine& machine, int period, int step) const;
    TTrip findPreviousDateAsFasonPolicy(const TMachine& machine, std::span<const TERPSubcontractorLogistic> events,
        int period, const TERPSubcontractorLogistic* opposite = nullptr) const;
    int Departure(const TMachine& machine, const TTrip& arrival, int period) const;
    void PlaceAtSubcontractor(const TPlace& place);
    void PlaceAtLimitedSubcontractor(const TPlace& place);
    void PlaceInOven(const TPlace& place);

    TCapacityModel& model;
    TFreeTime& freeTime;
    const TCapacityOptions& options;
    TCapacityContainerItem work;
    std::vector<TMachine> machines;
    const TStokKoduRecord* stock = nullptr;
    double rest = 0, lot = 0;  // the set-up time is spread over the lot
    std::vector<int> pieces;
    int lastPiece = -1;
};
