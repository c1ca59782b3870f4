// Puts the work of requirements on machines. Whoever explodes recipes calls it for the product, then for each part with
// the answer for what the part goes into.
#pragma once
#include "module/mrp/rules/capacity/free_time.h"
#include "module/mrp/rules/capacity/options.h"
#include <optional>

struct TCapacityWork {  // so much of a stock, for a requirement
    int Requirement = -1;
    TStockKey Stok;
    double Miktar = 0;
    std::optional<TStockKey> Ust{};  // the product of which it becomes a part; none: the requirement's product itself
    int prevCapacityContainerItem = -1;  // the work that needs it
    int KullanimData = 0;                // the use of a document of the material plan that it serves
};

class TCapacityEngine {
public:
    // Once the machines have their working time.
    TCapacityEngine(TCapacityModel& pModel, const TCapacityOptions& pOptions)
        : model(pModel), options(pOptions), freeTime(pModel)
    {}

    // The piece that was placed last, of the work that begins first: parts are made for that. Without a place it is the
    // work that waits; without any work the one that needs it. An empty routing, or none, is an error in the model.
    int PrepareOperationMachineList(const TCapacityWork& work, const TRouting* routing);
    // Gives back the time of all pieces that serve the same use for the requirement.
    void TakeOffCapacityContainerItem(int item);
    // Once all is placed: tells which requirements are done, and enters what waits as an error. True: all are done.
    bool SetProcessedStatus();

private:
    int PlaceOperation(const TCapacityWork& work, const TRouteStep& step, int previous);
    int FirstPeriod(const TCapacityWork& work, const TRouteStep& step, int previous, TPeriodNo raw) const;
    int findParentContainerItemPeriod(int requirement, TStockKey parent) const;

    TCapacityModel& model;
    const TCapacityOptions& options;
    TFreeTime freeTime;
};
