/*
 * Puts one operation of a requirement on machines and periods, as one piece of work or several.
 * Place finds a first machine and, by its type and the options, chooses how to go on: backwards
 * through the periods, shared within one period, in lots, or whole. The loops look for a machine,
 * compare its usage with 100 percent and hand over what fits. Insert records the work and lowers
 * rest, the quantity still without a place, on which the loops depend; it also keeps the
 * container, the free time and the requirement's lists in step.
 */
#include "module/mrp/rules/capacity/placing.h"
#include "module/mrp/rules/capacity/figures.h"
#include <algorithm>

TOperationPlacing::TOperationPlacing(TCapacityModel& pModel, TFreeTime& pFreeTime, const TCapacityOptions& pOptions,
    const TCapacityContainerItem& pWork, const TRouteStep& step)
    : model(pModel), freeTime(pFreeTime), options(pOptions), work(pWork), rest(pWork.TotalQuantity),
      lot(pWork.TotalQuantityBeforeDivide)
{
    // Machines on which the whole quantity takes no time are left out, since Insert would refuse
    // it there. The pointers lead into step, which therefore has to outlive this object.
    for (const TCapacityRotaOperation& operation : step)
        if (operation.CapacityCenter >= 0 && IsAboveZero(calculateCapacityFromQuantity(model, operation, rest, lot)))
            machines.push_back({&operation, operation.CapacityCenter});
    if (const auto found = model.Stocks.find(work.Stok); found != model.Stocks.end())
        stock = &found->second;
}

void TOperationPlacing::Place(int period)
{
    // Full machines are passed over just when work may both move to earlier periods and be split.
    // Otherwise the first search already accepts a full machine.
    const bool mayMove = options.fKapasiteDengelemePol == kdpGeriDengeYap && options.fKapasiteBolmePol != kbpBolme;
    TPlace place = findSuitableMachine(machines, period, mayMove ? TFull::Skipped : TFull::Taken);
    // No machine has time left up to this period, so one is overloaded rather than leaving the
    // work without a place.
    if (!place)
        place = findSuitableMachine(machines, period, TFull::Taken);
    // No machine has working time in this period or before it; nothing is inserted and rest stays
    // as it was.
    if (!place)
        return;
    const TMachines chosen{place.machine, 1};

    switch (Center(*place.machine).MachineType) {
    case emtSubcontractor:
        return Center(*place.machine).CapacitatedFason
            ? PlaceAtLimitedSubcontractor(place)
            : PlaceAtSubcontractor(place);
    // These two stay on the one machine that was found, whatever the options say about splitting.
    // The search starts again from the period of the need.
    case emtContinuousOven:
    case emtAssemblyLine: return PlaceBackwards(chosen, period);
    case emtOven: return PlaceInOven(place);
    default: break;
    }

    // Without balancing, work is shared among machines under kbpFarkliPeriyodMakine; the other
    // ways of splitting put it whole on the machine found, even beyond its time.
    if (options.fKapasiteDengelemePol == kdpDengeYapma)
        return options.fKapasiteBolmePol == kbpFarkliPeriyodMakine
            ? DivideAndDoNotBalance(machines, period)
            : InsertRest(place);
    const bool lots = ControlForLotSizeAndMinSip();
    switch (options.fKapasiteBolmePol) {
    case kbpFarkliPeriyodMakine: return lots ? PlaceInLots(machines, period, true) : PlaceBackwards(machines, period);
    case kbpFarkliPeriyod: return lots ? PlaceInLots(chosen, period, true) : PlaceBackwards(chosen, period);
    case kbpFarkliMakine: return PlaceInLots(machines, period, false);
    case kbpBolme:
        return lots ? PlaceInLots(machines, period, false)
                    : InsertRest(findSuitableMachineForHundredPercent(machines, period));
    }
}

TCapacityContainer& TOperationPlacing::Container(const TMachine& machine, int period) const
{
    return model.Container(machine.center, period);
}

double TOperationPlacing::Seconds(const TMachine& machine, double quantity) const
{
    return calculateCapacityFromQuantity(model, *machine.operation, quantity, lot);
}

double TOperationPlacing::QuantityThatFits(const TMachine& machine, int period) const
{
    return calculateQuantityFromCapacity(model, *machine.operation, freeTime.Seconds(machine.center, period), lot);
}

// Each machine is asked for the seconds that it would itself need for the quantity, as a slow one
// needs more free time than a fast one. The latest period found wins.
int TOperationPlacing::LastPeriodWithMoreTime(TMachines among, int period, double quantity) const
{
    int last = -1;
    for (const TMachine& machine : among)
        last = std::max(last, freeTime.LastWithMoreThan(Seconds(machine, quantity), machine.center, period));
    return last;
}

double TOperationPlacing::calculateAvailableCapacity(TMachines among, int period) const
{
    double quantity = 0;
    for (const TMachine& machine : among)
        quantity += QuantityThatFits(machine, period);
    return quantity;
}

// An end product does not enter the frozen periods; its parts may.
bool TOperationPlacing::MayMoveTo(int period) const
{
    const TCapacityPeriodItem& item = model.Periods[size_t(period)];
    // Work that was needed in a frozen period may still be placed in that period.
    return !item.Freeze || item.No == work.RawPeriod || work.Stok != work.Mamul;
}

// The machine that has the least to do once it has the work, too.
TOperationPlacing::TPlace TOperationPlacing::BestOf(TMachines among, int period, TFull full) const
{
    TPlace best;
    for (const TMachine& machine : among) {
        const TCapacityContainer& container = Container(machine, period);
        if (!IsAboveZero(container.TotalCapacity))
            continue;
        if (Center(machine).ControlForInfFason()) {
            best = {&machine, period, 100};
            continue;
        }
        if (full == TFull::Skipped && !freeTime.Seconds(machine.center, period))
            continue;
        // With 30000 of 40000 seconds used and 12000 more for the rest, usage is 105 percent:
        // above 100, the rest does not fit as a whole.
        const double usage = (container.UsedCapacity + Seconds(machine, rest)) / container.TotalCapacity * 100;
        if (!best || usage < best.usage)
            best = {&machine, period, usage};
    }
    return best;
}

TOperationPlacing::TPlace TOperationPlacing::findSuitableMachine(TMachines among, int period, TFull full) const
{
    if (full == TFull::Skipped) {
        // A quantity of 0 takes no seconds, so this jumps to the latest period in which a machine
        // has any time left.
        const int last = LastPeriodWithMoreTime(among, period, 0);
        return last < 0 ? TPlace() : BestOf(among, last, full);
    }
    // Here a full machine will do, so the walk back passes over just those periods in which none
    // of the machines has working time.
    for (; period >= 0; period--)
        if (const TPlace place = BestOf(among, period, full))
            return place;
    return {};
}

// One machine does all. It keeps some time; when there is none with so much time, that of the period works longer.
TOperationPlacing::TPlace TOperationPlacing::findSuitableMachineForHundredPercent(TMachines among, int period) const
{
    for (int earlier = period; earlier >= 0; earlier--) {
        // Jumps straight to the next period with enough time; the loop's own decrement then goes
        // past it if the machine chosen there would be filled up.
        earlier = LastPeriodWithMoreTime(among, earlier, rest);
        if (earlier < 0 || (earlier != period && !MayMoveTo(earlier)))
            break;
        const TPlace place = BestOf(among, earlier, TFull::Taken);
        if (place.usage < 100 - CapacityTolerance)
            return place;
    }
    return findSuitableMachine(among, period, TFull::Taken);
}

// Pieces of an operation that meet on a machine are one.
void TOperationPlacing::Insert(const TMachine& machine, int period, double quantity)
{
    // A quantity that takes no time is not recorded and does not lower rest, so a caller that
    // loops must notice this itself or it would not end.
    const double seconds = Seconds(machine, quantity);
    if (!IsAboveZero(seconds))
        return;
    TCapacityContainer& container = Container(machine, period);
    container.UsedCapacity += seconds;
    // Has to follow the change of UsedCapacity, or the next search would offer time that has just
    // been taken.
    freeTime.Refresh(container, machine.center, period);
    if (stock && (stock->LotSize > 0 || stock->MinSip > 0))
        container.MadeInLots[{work.Stok, work.OpNo}] += quantity;
    rest = std::max(0.0, rest - quantity);

    const auto there = std::ranges::find_if(pieces, [&](int index) {
        const TCapacityContainerItem& piece = model.Items[size_t(index)];
        return piece.CapacityCenter == machine.center && piece.Period == period;
    });
    if (there == pieces.end()) {
        // The copy brings the whole quantity of the operation, so TotalQuantity starts again at 0
        // and grows below by what is placed here.
        TCapacityContainerItem piece = work;
        piece.CoppyNo = int(pieces.size());
        piece.TotalQuantity = 0;
        piece.OpKodu = machine.operation->OpKodu;
        piece.OpNo = machine.operation->OpNo;
        piece.CapacityCenter = machine.center;
        piece.Period = period;
        // The first piece keeps the link to the work that needs it; a later one points to the
        // piece that was filled last.
        if (lastPiece >= 0)
            piece.prevCapacityContainerItem = lastPiece;
        lastPiece = int(model.Items.size());
        pieces.push_back(lastPiece);
        container.ContainerItemList.push_back(lastPiece);
        // Must come before the requirement is told, because that call reads the item by its index.
        model.Items.push_back(piece);
        model.InsertIntoRequirementItemContainerItemList(lastPiece);
    } else
        lastPiece = *there;

    // Taken again by index, since adding to Items may have moved its elements.
    TCapacityContainerItem& piece = model.Items[size_t(lastPiece)];
    piece.TotalQuantity += quantity;
    piece.UsedQuantity += quantity;
    piece.UsedCapacity += seconds;
    piece.TotalQuantityBeforeDivide = std::max(lot, piece.TotalQuantity);
}

void TOperationPlacing::InsertRest(const TPlace& place)
{
    if (place)
        Insert(*place.machine, place.period, rest);
}

// Each machine takes what it has time for, from the period back to the first one.
void TOperationPlacing::PlaceBackwards(TMachines among, int period)
{
    // Suppose 100 units of 10 seconds, 600 seconds free in period 3 and 3600 in period 2: usage in
    // period 3 is above 100, so 60 units go there, and the next search finds period 2, which takes
    // the other 40.
    for (int from = period; IsAboveZero(rest);) {
        const TPlace place = findSuitableMachine(among, from, TFull::Skipped);
        if (!place || !MayMoveTo(place.period))
            break;
        if (options.fSadeceArdisikPeriyotlar)
            if (const int earliest = model.Requirements[size_t(work.Requirement)].EarliestPeriod;
                earliest > place.period + 1) {  // that would leave a gap
                // With work in period 5 and free time not before period 3, period 4 would stay
                // empty. The loop ends, and the rest goes to period 5 or earlier, even onto a full
                // machine.
                period = std::min(period, earliest);
                break;
            }
        if (place.usage <= 100 + CapacityTolerance)
            return InsertRest(place);
        // An oven without a cycle time takes no time for a single unit, so it does not take one.
        const double fits = std::min(rest, QuantityThatFits(*place.machine, place.period));
        if (IsAboveZero(Seconds(*place.machine, fits))) {
            Insert(*place.machine, place.period, fits);
            // The same period is tried again, because another machine may still have time in it.
            // If nothing could be inserted, the search has to go one period back, or it would find
            // the same place for ever.
            from = place.period;
        } else
            from = place.period - 1;
    }
    if (IsAboveZero(rest))
        InsertRest(findSuitableMachine(among, period, TFull::Taken));
}

// The machines of the period share the work. What they have no time for keeps all of them busy equally long.
void TOperationPlacing::DivideAndDoNotBalance(TMachines among, int period)
{
    // Declared outside the loop because its period is needed afterwards to share out the overload.
    TPlace place;
    while (IsAboveZero(rest)) {
        place = findSuitableMachine(among, period, TFull::Taken);
        if (!place)
            return;
        if (place.usage <= 100 + CapacityTolerance)
            return InsertRest(place);
        const double fits = std::min(rest, QuantityThatFits(*place.machine, place.period));
        if (!IsAboveZero(Seconds(*place.machine, fits)))
            break;
        Insert(*place.machine, place.period, fits);
    }
    if (!IsAboveZero(rest))
        return;

    std::vector<std::pair<const TMachine*, double>> paces;  // units in a second
    double together = 0;
    for (const TMachine& machine : among)
        if (IsAboveZero(Container(machine, place.period).TotalCapacity)) {
            // For 90 units on machines that need 10 and 20 seconds for one, the paces are 0.1 and
            // 0.05. They get 90 * 0.1 / 0.15 = 60 units and 30 units, which is 600 seconds each.
            paces.emplace_back(&machine, rest / Seconds(machine, rest));
            together += paces.back().second;
        }
    // Insert lowers rest with each share, so the shares are reckoned from the quantity kept here.
    // The last machine takes what is then left, so rounding loses nothing.
    const double all = rest;
    for (const auto& [machine, pace] : paces)
        Insert(*machine, place.period, machine == paces.back().first ? rest : all * pace / together);
}
