/*
 * Places the operations of a routing on machines one after the other, each tied by
 * prevCapacityContainerItem to the work that needs it and put no later than that. What finds no
 * time stays in the model as a waiting item. Pieces can be taken off again, and at the end the
 * requirements are marked as done or entered as errors. Items, requirements and periods are
 * referred to by their index in the model, so entries of Items are blanked, not erased.
 */
#include "module/mrp/rules/capacity/engine.h"
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/capacity/placing.h"
#include <algorithm>

int TCapacityEngine::PrepareOperationMachineList(const TCapacityWork& work, const TRouting* routing)
{
    const TCapacityError nobodyKnows{
        .ProcessErrType = cetType3, .Requirement = work.Requirement, .Stok = work.Stok, .Miktar = work.Miktar};
    int last = work.prevCapacityContainerItem;
    if (!routing || routing->empty()) {
        model.AddErrorList(nobodyKnows);
        return last;
    }
    // Each step is needed by the one before it in the list, so a routing runs from the last
    // operation back to the first. An empty step is an error even for a quantity of zero, and the
    // chain goes on past it.
    for (const TRouteStep& step : *routing)
        if (step.empty())
            model.AddErrorList(nobodyKnows);
        else if (IsAboveZero(work.Miktar))
            last = PlaceOperation(work, step, last);
    return last;
}

int TCapacityEngine::PlaceOperation(const TCapacityWork& work, const TRouteStep& step, int previous)
{
    TCapacityContainerItem item;
    item.Id = int(model.Items.size()) + 1;
    item.Requirement = work.Requirement;
    item.Stok = work.Stok;
    item.Mamul = model.Requirements[size_t(work.Requirement)].Mamul;
    item.OpKodu = step.front().OpKodu;
    item.OpNo = step.front().OpNo;
    item.TotalQuantity = item.TotalQuantityBeforeDivide = work.Miktar;
    item.RawPeriod = model.Requirements[size_t(work.Requirement)].Period;
    // A waiting piece has no period of its own, so it hands on the one it was wanted in.
    if (previous >= 0) {
        const TCapacityContainerItem& needing = model.Items[size_t(previous)];
        item.RawPeriod = needing.processed() ? model.Periods[size_t(needing.Period)].No : needing.RawPeriod;
    }
    item.prevCapacityContainerItem = previous;
    item.KullanimData = work.KullanimData;

    TOperationPlacing placing(model, freeTime, options, item, step);
    if (const int period = FirstPeriod(work, step, previous, item.RawPeriod); period >= 0)
        placing.Place(period);
    if (!IsAboveZero(placing.Rest()))
        return placing.LastPiece();

    // The index that the rest will have once it is pushed. If 70 of 100 were placed, an item of 30
    // waits behind the last piece with the next CoppyNo, and later work still hangs on the placed
    // piece.
    const int waiting = int(model.Items.size()), last = placing.LastPiece();
    item.TotalQuantity = placing.Rest();
    if (last < 0) {
        // Marked here, so that SetProcessedStatus does not enter it a second time. A partial rest
        // stays unmarked and gets its error there.
        item.ProcessErrType = cetType4;
        model.AddErrorList({cetType4, work.Requirement, work.Stok, item.OpKodu, item.OpNo, item.TotalQuantity});
    } else {
        item.CoppyNo = model.Items[size_t(last)].CoppyNo + 1;
        item.prevCapacityContainerItem = last;
    }
    model.Items.push_back(item);
    model.InsertIntoRequirementItemContainerItemList(waiting);
    return last < 0 ? waiting : last;
}

// Not after the work that needs it; before that, when it fills its machine or the machine has no more time. -1: the
// plan has no such period.
int TCapacityEngine::FirstPeriod(const TCapacityWork& work, const TRouteStep& step, int previous, TPeriodNo raw) const
{
    int period = work.Ust ? findParentContainerItemPeriod(work.Requirement, *work.Ust) : -1;
    if (period < 0)
        period = model.getPeriodItem(raw);
    // Without a quantity to pass on early, the next operation waits for the whole lot; otherwise
    // both may share a period.
    const bool waitsForLot = !IsAboveZero(step.front().QuantitiyToNextOp);
    if (period < 0 || !waitsForLot || previous < 0 || !model.Items[size_t(previous)].processed())
        return period;
    const TCapacityContainerItem& needing = model.Items[size_t(previous)];
    const double capacity = model.Container(needing.CapacityCenter, needing.Period).TotalCapacity;
    // Weighs this one piece, not all that the machine does. If it fills period 5, the work before
    // it goes to 4; in period 0 it has to stay there.
    const bool fillsAll = needing.UsedCapacity / capacity * 100 >= 100 - CapacityTolerance;
    return std::min(period, fillsAll && needing.Period > 0 ? needing.Period - 1 : needing.Period);
}

int TCapacityEngine::findParentContainerItemPeriod(int requirement, TStockKey parent) const
{
    const auto& byStock = model.Requirements[size_t(requirement)].ContainerItemDict;
    const auto ofParent = byStock.find(parent);
    if (ofParent == byStock.end())
        return -1;
    int earliest = -1;
    bool full = false;
    for (const int index : ofParent->second) {
        const TCapacityContainerItem& item = model.Items[size_t(index)];
        if (!item.processed() || (earliest >= 0 && item.Period > earliest))
            continue;
        // Compares with the earliest period so far, so it must come before that changes. For
        // pieces in 6 (full), 4 (free) and 4 (full), full goes true, false, true, and the answer
        // is 3.
        full = (full && item.Period == earliest)
            || !IsAboveZero(getRemainingCapacityRatio(model.Container(item.CapacityCenter, item.Period)));
        earliest = item.Period;
    }
    return full && earliest > 0 ? earliest - 1 : earliest;
}

void TCapacityEngine::TakeOffCapacityContainerItem(int item)
{
    // Read first, because the item is itself among the pieces that are blanked below.
    const int use = model.Items[size_t(item)].KullanimData;
    TCapacityRequirementItem& requirement = model.Requirements[size_t(model.Items[size_t(item)].Requirement)];
    // The requirement's lists are emptied and built again from the pieces that stay: those of
    // other uses, and those that still wait.
    const std::vector<int> all = std::move(requirement.ContainerItemList);
    requirement.clearCapacityRequirementItem();
    for (const int index : all) {
        TCapacityContainerItem& piece = model.Items[size_t(index)];
        if (!piece.processed() || piece.KullanimData != use) {
            model.InsertIntoRequirementItemContainerItemList(index);
            continue;
        }
        TCapacityContainer& container = model.Container(piece.CapacityCenter, piece.Period);
        container.UsedCapacity = std::max(0.0, container.UsedCapacity - piece.UsedCapacity);
        freeTime.Refresh(container, piece.CapacityCenter, piece.Period);
        std::erase(container.ContainerItemList, index);
        if (const auto made = container.MadeInLots.find({piece.Stok, piece.OpNo}); made != container.MadeInLots.end())
            made->second -= piece.UsedQuantity;
        // Comes last, since the steps above read the piece. Its slot remains, which keeps the
        // other indexes right.
        piece = {};
    }
}

bool TCapacityEngine::SetProcessedStatus()
{
    bool all = !model.Requirements.empty();
    for (size_t i = 0; i < model.Requirements.size(); i++) {
        TCapacityRequirementItem& requirement = model.Requirements[i];
        if (!requirement.Secim)
            continue;
        // Only the first waiting piece of a requirement is entered. A requirement without pieces
        // is not done either, but gets no error here.
        const auto waiting = std::ranges::find_if(
            requirement.ContainerItemList, [&](int index) { return !model.Items[size_t(index)].processed(); });
        requirement.AllItemProcessed = !requirement.ContainerItemList.empty()
            && waiting == requirement.ContainerItemList.end();
        all &= requirement.AllItemProcessed;
        if (waiting == requirement.ContainerItemList.end())
            continue;
        if (TCapacityContainerItem& item = model.Items[size_t(*waiting)]; !item.ProcessErrType) {
            item.ProcessErrType = cetType1;
            model.AddErrorList({cetType1, int(i), item.Stok, item.OpKodu, item.OpNo, item.TotalQuantity});
        }
    }
    return all;
}
