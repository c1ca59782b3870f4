// Placing work on machines: 5,000 requirements of 5 operations on 100 machines over 90 days in under a second, and ten
// times as many in at most 15 times as long, although there is no time for them by far.
#include "module/mrp/rules/capacity/engine.h"
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/capacity/set_up.h"
#include <chrono>
#include <cmath>
#include <climits>
#include <cstdio>
#include <malloc.h>

static constexpr int Stations = 20, MachinesOfStation = 5, Days = 90, Operations = 5;

static double Milliseconds(int requirements, TKapBolmePol2 splitting, bool lots, double pace)
{
    TCapacityOptions options;
    options.fStartDate = QDate(2027, 1, 4);
    options.fEndDate = options.fStartDate.addDays(Days - 1);
    options.fPeriodType = ptDay;
    options.fKapasiteBolmePol = splitting;
    options.fMpsEngine_ = lots;

    double best = 1e9;  // a busy machine only adds to it
    for (int round = 0; round < 3; round++) {
        TCapacityModel model;
        InitializePeriods(model, options);
        for (int i = 0; i < Stations * MachinesOfStation; i++)
            model.AddCenter({.MachineId = i + 1, .StationId = QString::number(i / MachinesOfStation)});
        InitializeContainers(model, [](const TCapacityCenter&, const TCapacityPeriodItem& period) {
            return period.StartTime.dayOfWeek() == 7 ? 0.0 : 57600.0;
        });

        std::vector<TRouting> routings(Stations);
        for (int product = 0; product < Stations; product++)
            for (int step = 0; step < Operations; step++) {
                TRouteStep& machines = routings[size_t(product)].emplace_back();
                for (int machine = 0; machine < MachinesOfStation; machine++)
                    machines.push_back({.CapacityCenter = (product + step * 3) % Stations * MachinesOfStation + machine,
                        .OpNo = TTextId(step + 1),
                        .ProductionTimeUnit = (100 + 10.0 * machine) / pace,
                        .SetupTime = 900 / pace});
            }

        // 5,000 of them need two thirds of all the time that there is.
        for (int i = 0; i < requirements; i++) {
            TCapacityRequirementItem requirement;
            requirement.Mamul = {TTextId(i % Stations + 1), 0};
            requirement.Period = model.Periods[size_t(Days - 1 - i * 7 % 60)].No;
            requirement.Miktar = 80 + i % 50;
            model.Requirements.push_back(requirement);
        }
        for (int product = 1; product <= Stations; product++)
            model.Stocks[{TTextId(product), 0}] = {.LotSize = 10};

        const auto start = std::chrono::steady_clock::now();
        TCapacityEngine engine(model, options);
        for (int i = 0; i < requirements; i++) {
            const TCapacityRequirementItem& requirement = model.Requirements[size_t(i)];
            engine.PrepareOperationMachineList(
                {i, requirement.Mamul, requirement.Miktar}, &routings[requirement.Mamul.stock - 1]);
        }
        const bool done = engine.SetProcessedStatus();
        best = std::min(
            best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());

        double placed = 0, needed = 0;
        for (const TCapacityContainerItem& item : model.Items)
            placed += item.UsedQuantity - item.FreeQuantity;
        for (const TCapacityRequirementItem& requirement : model.Requirements)
            needed += requirement.Miktar * Operations;
        if (!done || std::abs(placed - needed) > 1e-3) {
            std::printf("Not everything was placed\n");
            std::exit(1);
        }
        if (!round)
            std::printf("    %.0f%% of the time is used\n", calculateFactoryCapacityRatio(model));
    }
    return best;
}

int main()
{
    mallopt(M_MMAP_MAX, 0);  // memory that was touched once stays: the time of the system is not measured
    mallopt(M_TRIM_THRESHOLD, INT_MAX);
    const struct {
        const char* name;
        TKapBolmePol2 splitting;
        bool lots;
        double pace;  // of the machines that have ten times as many requirements
    } ways[] = {{"split over days and machines", kbpFarkliPeriyodMakine, false, 1}, {"not split", kbpBolme, false, 1},
        // what has no time lies on all machines of the station, so too much work is more than ten times as many pieces
        {"in whole lots", kbpFarkliPeriyodMakine, true, 10}};
    bool slow = false;
    for (const auto& way : ways) {
        const double some = Milliseconds(5000, way.splitting, way.lots, 1);
        const double many = Milliseconds(50000, way.splitting, way.lots, way.pace);
        std::printf("5,000 requirements %s: %.0f ms (limit 1,000)   50,000: %.1f times as long (limit 15)\n", way.name,
            some, many / some);
        slow |= some > 1000 || many / some > 15;
    }
    return slow;
}
