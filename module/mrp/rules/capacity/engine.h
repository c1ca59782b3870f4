// Puts the work of requirements on machines. Whoever explodes recipes calls it for the product, then for each part with
// the answer for what the part goes into.
#pragma once
#include "module/mrp/rules/capacity/model.h"
#include "module/mrp/rules/capacity/options.h"
#include <optional>

struct TCapacityWork {  // so much of a stock, for a requirement
    int Requirement = -1;
    TStockKey Stok;
    double Miktar = 0;
    std::optional<TStockKey> Ust{};  // the product of which it becomes a part; none: the requirement's product itself
    int prevCapacityContainerItem = -1;  // the work that needs it
};

class TCapacityEngine {
public:
    TCapacityEngine(TCapacityModel& pModel, const TCapacityOptions& pOptions) : model(pModel), options(pOptions) {}

    // The last piece that was placed, or the work that needs it when there is none. Null: nothing tells how it is made.
    int PrepareOperationMachineList(const TCapacityWork& work, const TRouting* routing);
    // Gives back the time of all work that serves the same use of a document of the material plan.
    void TakeOffCapacityContainerItem(int item);
    void SetProcessedStatus();  // once all is placed: what has no place becomes an error
    bool AllSelectedRequirementsProcessed() const { return allProcessed; }

    // Each stock of a product is told once for an order line.
    void AddErrorList(const TCapacityError& error);

private:
    TCapacityModel& model;
    const TCapacityOptions& options;
    bool allProcessed = true;
};
