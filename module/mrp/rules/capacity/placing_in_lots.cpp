// Stocks of which a schedule makes whole lots, and no less than a minimum. What is made beyond the need is free.
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/capacity/placing.h"
#include "module/mrp/rules/dates/lots.h"
#include <algorithm>

bool TOperationPlacing::ControlForLotSizeAndMinSip() const
{
    return options.fMpsEngine_ && stock && (IsAboveZero(stock->LotSize) || IsAboveZero(stock->MinSip));
}

// So much more is made of the stock, where "made" of it lies already.
double TOperationPlacing::MoreInWholeLots(double quantity, double made, double (*round)(double)) const
{
    if (!stock)
        return quantity;
    double all = std::max(quantity + made, stock->MinSip);
    if (IsAboveZero(stock->LotSize))
        all = round(all / stock->LotSize) * stock->LotSize;
    return std::max(0.0, all - made);
}

double TOperationPlacing::calculateUsedCapacityGivenItem(TMachines among, int period) const
{
    double quantity = 0;
    for (const TMachine& machine : among) {
        const auto& made = Container(machine, period).MadeInLots;
        if (const auto found = made.find({work.Stok, work.OpNo}); found != made.end())
            quantity += found->second;
    }
    return quantity;
}

// Split: each period takes the whole lots for which it has time. Otherwise the first one that has time for all of them.
void TOperationPlacing::PlaceInLots(TMachines among, int period, bool split)
{
    const double least = split && stock ? std::min(rest, stock->LotSize) : rest;
    for (int each = period; each >= 0 && IsAboveZero(rest) && (each == period || MayMoveTo(each)); each--) {
        const double available = calculateAvailableCapacity(among, each);
        if (!IsAboveZero(available) || available < least)
            continue;
        const double made = calculateUsedCapacityGivenItem(among, each);
        const double all = MoreInWholeLots(rest, made, StartedLots);
        if (rest < available && all <= available)
            return PlaceLots(among, each, all);
        const double some = split ? MoreInWholeLots(available, made, WholeLots) : 0;
        if (IsAboveZero(some) && some <= available)
            PlaceLots(among, each, some);
    }
    if (IsAboveZero(rest))
        PlaceLots(among, period, MoreInWholeLots(rest, calculateUsedCapacityGivenItem(among, period), StartedLots));
}

void TOperationPlacing::PlaceLots(TMachines among, int period, double quantity)
{
    const double later = std::max(0.0, rest - quantity);
    double free = std::max(0.0, quantity - rest);
    lot = std::max(lot, quantity);
    rest = quantity;
    if (options.fKapasiteBolmePol == kbpFarkliPeriyod || options.fKapasiteBolmePol == kbpBolme)
        InsertRest(findSuitableMachineForHundredPercent(among, period));
    else
        DivideAndDoNotBalance(among, period);
    if (IsAboveZero(rest)) {  // nobody takes them
        rest = rest - free + later;
        return;
    }
    rest = later;
    for (const int index : pieces) {
        TCapacityContainerItem& piece = model.Items[size_t(index)];
        if (piece.Period == model.Items[size_t(lastPiece)].Period) {
            const double part = std::min(free, piece.UsedQuantity - piece.FreeQuantity);
            piece.FreeQuantity += part;
            free -= part;
        }
    }
}
