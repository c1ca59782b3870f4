/*
 * Finds periods, stations and machines by their codes, and keeps the records of a plan consistent
 * with each other. Machines are added first, then MakeContainers lays out one container for each
 * machine and period; then work and errors are entered, until clearContainerItemList empties the
 * plan for another run. Records refer to each other by position in their vectors, so these lists
 * are extended at the end or emptied together.
 */
#include "module/mrp/rules/capacity/model.h"
#include <algorithm>

QString TCapacityCenter::ItemID() const
{
    if (DummyMachine())
        return StationId;
    return Copy ? QString("%1.%2").arg(MachineId).arg(Copy, 5, 10, QChar('0')) : QString::number(MachineId);
}

template <class Key> static int IndexIn(const std::map<Key, int>& indexes, const Key& key)
{
    const auto found = indexes.find(key);
    return found == indexes.end() ? -1 : found->second;
}

int TCapacityModel::getPeriodItem(TPeriodNo period) const
{
    // The binary search needs Periods in ascending order of No.
    const auto found = std::ranges::lower_bound(Periods, period, {}, &TCapacityPeriodItem::No);
    return found != Periods.end() && found->No == period ? int(found - Periods.begin()) : -1;
}

int TCapacityModel::getPeriodFromPeriodNo(int number) const
{
    // Numbers repeat from year to year and so are not in order over the horizon; hence the search
    // one by one.
    const auto found = std::ranges::find(Periods, number, [](const auto& period) { return period.No.number; });
    return found == Periods.end() ? -1 : int(found - Periods.begin());
}

int TCapacityModel::FindStation(const QString& code) const { return IndexIn(stationByCode, code); }
int TCapacityModel::FindCenter(int machineId, int copy) const { return IndexIn(centerByMachine, {machineId, copy}); }
int TCapacityModel::FindDummyCenter(const QString& stationCode) const { return IndexIn(dummyByStation, stationCode); }

int TCapacityModel::AddCenter(TCapacityCenter center)
{
    const int index = int(Centers.size());
    if (center.DummyMachine())
        dummyByStation.emplace(center.StationId, index);
    else
        centerByMachine.emplace(std::pair(center.MachineId, center.Copy), index);

    // The new station's index is taken before it is appended. If the code is known, emplace
    // changes nothing and returns the existing index, so the station keeps the name that its first
    // machine brought.
    const auto [station, isNew] = stationByCode.emplace(center.StationId, int(Stations.size()));
    if (isNew)
        Stations.push_back({center.StationId, center.StationName, {}});
    Stations[size_t(station->second)].MakList.push_back(index);
    Centers.push_back(std::move(center));
    return index;
}

// The place of a container depends on the number of periods, so a later change of Periods or
// Centers needs this call again, which also drops working times and work.
void TCapacityModel::MakeContainers() { containers.assign(Centers.size() * Periods.size(), {}); }

void TCapacityModel::clearContainerItemList()
{
    // TotalCapacity stays, so the next plan starts with the same working time.
    for (TCapacityContainer& container : containers) {
        container.UsedCapacity = 0;
        container.ContainerItemList.clear();
        container.MadeInLots.clear();
    }
    // Requirements hold indexes into Items and must let go of them when Items is emptied.
    for (TCapacityRequirementItem& requirement : Requirements)
        requirement.clearCapacityRequirementItem();
    Items.clear();
    Errors.clear();
    told.clear();
}

void TCapacityRequirementItem::clearCapacityRequirementItem()
{
    ContainerItemList.clear();
    ContainerItemDict.clear();
    EarliestPeriod = -1;
    AllItemProcessed = false;
}

// The item must already be in Items with its period set, because EarliestPeriod is taken from it
// here and is not updated later.
void TCapacityModel::InsertIntoRequirementItemContainerItemList(int item)
{
    const TCapacityContainerItem& work = Items[size_t(item)];
    TCapacityRequirementItem& requirement = Requirements[size_t(work.Requirement)];
    requirement.ContainerItemList.push_back(item);
    requirement.ContainerItemDict[work.Stok].push_back(item);
    if (work.processed() && (requirement.EarliestPeriod < 0 || work.Period < requirement.EarliestPeriod))
        requirement.EarliestPeriod = work.Period;
}

void TCapacityModel::AddErrorList(const TCapacityError& error)
{
    const TCapacityRequirementItem& requirement = Requirements[size_t(error.Requirement)];
    if (!requirement.Secim)
        return;
    auto& orderLines = told[{requirement.Mamul, error.Stok}];
    const std::pair orderLine{requirement.SipNo, requirement.SipKont};
    if (requirement.SipNo ? orderLines.contains(orderLine) : !orderLines.empty())
        return;
    orderLines.insert(orderLine);
    Errors.push_back(error);
    if (!error.Miktar)
        Errors.back().Miktar = requirement.Miktar;
}
