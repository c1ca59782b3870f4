// A small plant for tests: machines A, B ... work 1000 seconds on each of the days 0, 1 ... from a Monday on. A piece
// reads "A4:100": 100 units on machine A on day 4.
#pragma once
#include "module/mrp/rules/capacity/engine.h"
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/capacity/set_up.h"
#include "platform/base/check.h"

// The periods start here, so day 4 of the default five is Friday the 8th.
inline const QDate Monday(2027, 1, 4);

struct TPlant {
    TCapacityModel model;
    TCapacityOptions options;
    // Its initializer calls model.Ids, so model has to stay declared above it.
    TStockKey product{model.Ids.Of("MASA"), 0};

    // The steps build on each other: the dates are set before the periods are made, and the
    // machines are added before their containers get 1000 seconds each.
    explicit TPlant(
        int days = 5, int machines = 1, TERPMachineType type = emtSingleProcessor, TPeriodType period = ptDay)
    {
        options.fPeriodType = period;
        options.fStartDate = Monday;
        options.fEndDate = Monday.addDays(days - 1);
        InitializePeriods(model, options);
        // MachineId counts from 1, while Operation and PieceText count from 0: machine A has the
        // id 1.
        for (int i = 1; i <= machines; i++)
            model.AddCenter({.MachineId = i, .StationId = "S", .MachineType = type});
        InitializeContainers(model, [](const auto&, const auto&) { return 1000.0; });
    }
    TCapacityRotaOperation Operation(int machine, double seconds = 10) const
    {
        return {.CapacityCenter = machine,
            .OpKodu = 1,
            .ProductionTimeUnit = seconds,
            .ProductionTimeTotal = seconds,
            .ProductionQuantity = 1};
    }
    // Offers every machine the model has, each with the same time, as alternatives for one step.
    TRouteStep AllMachines(double seconds = 10) const
    {
        TRouteStep step;
        for (int i = 0; i < int(model.Centers.size()); i++)
            step.push_back(Operation(i, seconds));
        return step;
    }
    // Returns the index of the new requirement. The day is not checked against the number of
    // periods, so it must be below the days given to the constructor.
    int Require(double quantity, int day)
    {
        TCapacityRequirementItem requirement;
        requirement.Mamul = product;
        requirement.Period = model.Periods[size_t(day)].No;
        requirement.Miktar = quantity;
        model.Requirements.push_back(requirement);
        return int(model.Requirements.size()) - 1;
    }
    // Require appends the requirement before PrepareOperationMachineList begins, so that Pieces
    // can afterwards read it as the last one.
    int Place(double quantity, int day, const TRouting& routing)
    {
        return TCapacityEngine(model, options)
            .PrepareOperationMachineList({Require(quantity, day), product, quantity}, &routing);
    }
    // A piece that was not processed has no machine or day to show: 40 units of it read "-:40".
    QString PieceText(int index) const
    {
        const TCapacityContainerItem& item = model.Items[size_t(index)];
        return item.processed()
            ? QString("%1%2:%3").arg(QChar('A' + item.CapacityCenter)).arg(item.Period).arg(item.TotalQuantity)
            : QString("-:%1").arg(item.TotalQuantity);
    }
    // There must be a requirement already, since back() of an empty list is undefined.
    QString Pieces() const  // of the last requirement
    {
        QStringList texts;
        for (const int index : model.Requirements.back().ContainerItemList)
            texts += PieceText(index);
        return texts.join(' ');
    }
};

// A mismatch is printed and counted, but the test goes on, so one run shows them all.
inline void Expect(const QString& found, const QString& expected, int line)
{
    if (found == expected)
        return;
    std::printf("line %d: %s, not %s\n", line, qPrintable(found), qPrintable(expected));
    failures++;
}
