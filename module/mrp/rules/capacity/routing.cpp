/*
 * Translates a route into centers of the capacity model, with its last step first, the order in
 * which work is placed back from its due period.
 */
#include "module/mrp/rules/capacity/routing.h"
#include <ranges>

TRouting RoutingOn(const TCapacityModel& model, const TRota& route)
{
    TRouting routing;
    for (const TRotaAdimi& step : route | std::views::reverse) {
        TRouteStep& machines = routing.emplace_back();
        // MachineId 0 means that the step names only a station; its dummy center is then found by
        // the station's text instead of an id.
        for (const TRotaOperasyonu& one : step)
            machines.push_back({.CapacityCenter = one.MachineId ? model.FindCenter(one.MachineId, one.Copy)
                                                                : model.FindDummyCenter(model.Ids.Text(one.Istkodu)),
                .OpKodu = one.OpKodu,
                .OpNo = one.OpNo,
                .ProductionTimeUnit = one.ProductionTimeUnit,
                .ProductionTimeTotal = one.ProductionTimeTotal,
                .ProductionQuantity = one.ProductionQuantity,
                .SetupTime = one.SetupTime,
                .CycleTime = one.CycleTime});
    }
    return routing;
}
