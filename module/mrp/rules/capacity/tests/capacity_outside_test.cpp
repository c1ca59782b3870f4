// Work at subcontractors and in ovens; and what holds for every plan.
#include "module/mrp/rules/capacity/tests/plant.h"
#include <cmath>
#include <random>

static constexpr double Days = 86400;

static void SubcontractorWithoutALimit()
{
    const TSubcontractorTrip tuesdaysAndFridays{{false, true, false, false, true}, QTime(9, 0), 11, QTime(15, 0)};
    const TSubcontractorTrip nineDays{{true}, QTime(9, 0), 17, QTime(15, 0)};
    const struct {
        int line;
        std::vector<TSubcontractorTrip> trips;
        double away;
        int day;
        const char* expected;
    } cases[] = {
        {__LINE__, {}, 3 * Days, 10, "A10:30 A9:30 A8:30 A7:30"},
        {__LINE__, {}, 0, 10, "A10:60 A9:60"},                   // there one day, back on the next
        {__LINE__, {}, 3 * Days, 1, "A3:30 A2:30 A1:30 A0:30"},  // the plan begins too late
        // needed on a Thursday: back on the Monday before, and away since Friday
        {__LINE__, {tuesdaysAndFridays}, 0, 10, "A7:30 A6:30 A5:30 A4:30"},
        {__LINE__, {tuesdaysAndFridays}, 1 * Days, 10, "A9:60 A8:60"},  // leaves on the last Tuesday
        {__LINE__, {nineDays}, 0, 16, "A16:12 A15:12 A14:12 A13:12 A12:12 A11:12 A10:12 A9:12 A8:12 A7:12"},
    };
    for (const auto& each : cases) {
        TPlant plant(20, 1, emtSubcontractor);
        plant.model.Centers[0].Logistics = LogisticsOfTrips(each.trips);
        TCapacityRotaOperation operation = plant.Operation(0, 1);
        operation.ProductionTimeTotal = each.away;
        plant.Place(120, each.day, {{operation}});
        Expect(plant.Pieces(), each.expected, each.line);
    }

    // What comes before is ready when the goods leave.
    TPlant plant(20, 2, emtSubcontractor);
    plant.model.Centers[0].Logistics = LogisticsOfTrips({});
    plant.model.Centers[1].MachineType = emtSingleProcessor;
    TCapacityRotaOperation coating = plant.Operation(0, 1);
    coating.ProductionTimeTotal = 1 * Days;
    plant.Place(20, 10, {{coating}, {plant.Operation(1)}});
    Expect(plant.Pieces(), "A10:10 A9:10 B9:20", __LINE__);

    TPlant weeks(28, 1, emtSubcontractor, ptWeek);  // three days are no three weeks
    weeks.model.Centers[0].Logistics = LogisticsOfTrips({});
    TCapacityRotaOperation short_ = weeks.Operation(0, 1);
    short_.ProductionTimeTotal = 3 * Days;
    weeks.Place(120, 2, {{short_}});
    Expect(weeks.Pieces(), "A2:120", __LINE__);
}

static void SubcontractorRests()
{
    // away from Friday to Monday; nobody works on it at the weekend, and nobody has it once it is back
    TPlant weekend(14, 1, emtSubcontractor);
    weekend.model.Centers[0].Logistics = LogisticsOfTrips(
        std::vector{TSubcontractorTrip{{false, false, false, false, true}, QTime(9, 0), 11, QTime(15, 0)}});
    InitializeContainers(weekend.model,
        [](const auto&, const TCapacityPeriodItem& day) { return day.StartTime.dayOfWeek() > 5 ? 0.0 : 1000.0; });
    TCapacityRotaOperation coating = weekend.Operation(0, 1);
    coating.ProductionTimeTotal = 0;
    weekend.Place(60, 7, {{coating}});
    Expect(weekend.Pieces(), "A7:30 A4:30", __LINE__);

    // Back on a Wednesday, nine days after a Monday. That Monday is a holiday, so it leaves a week earlier.
    TPlant holiday(28, 1, emtSubcontractor);
    holiday.model.Centers[0].Logistics = LogisticsOfTrips(
        std::vector{TSubcontractorTrip{{true}, QTime(9, 0), 17, QTime(15, 0)}});
    InitializeContainers(holiday.model,
        [](const auto&, const TCapacityPeriodItem& day) { return day.StartTime == Monday.addDays(14) ? 0.0 : 1000.0; });
    holiday.Place(160, 23, {{coating}});
    Expect(holiday.Pieces().section(' ', -1), "A7:10", __LINE__);
}

static void SubcontractorWithALimit()
{
    TPlant plant(20, 1, emtSubcontractor);
    plant.model.Centers[0].CapacitatedFason = true;
    plant.model.Centers[0].Logistics = LogisticsOfTrips({});
    InitializeContainers(plant.model, [](const auto&, const auto&) { return 1000.0; });
    const TRouting routing{plant.AllMachines()};
    plant.Place(60, 10, routing);
    Expect(plant.Pieces(), "A9:60", __LINE__);
    plant.Place(60, 10, routing);  // the rest of the day on which it leaves, and the next day
    Expect(plant.Pieces(), "A10:20 A9:40", __LINE__);
    plant.Place(150, 19, routing);
    Expect(plant.Pieces(), "A19:50 A18:100", __LINE__);
    plant.Place(3000, 19, routing);  // in 20 days he makes 2000, and 270 of them are there
    Expect(plant.Pieces().section(' ', -1), "-:1270", __LINE__);
}

static void Ovens()
{
    TPlant plant(5, 1, emtOven);
    TCapacityRotaOperation drying = plant.Operation(0, 25);
    drying.ProductionTimeTotal = 2500;  // two loads and a half
    drying.ProductionQuantity = 100;
    plant.Place(100, 4, {{drying}});
    Expect(plant.Pieces(), "A4:40 A3:40 A2:20", __LINE__);

    // Two loads of 48, for which there is time for 40 a day; the rest would have to begin before the plan.
    plant.Place(120, 1, {{drying}});
    Expect(plant.Pieces(), "A1:64 A0:56", __LINE__);

    TPlant closed(3, 1, emtOven);  // on the first two days
    InitializeContainers(closed.model,
        [](const auto&, const TCapacityPeriodItem& day) { return day.StartTime == Monday.addDays(2) ? 1000.0 : 0.0; });
    closed.Place(100, 2, {{drying}});
    Expect(closed.Pieces(), "A2:100", __LINE__);

    TPlant continuous(5, 1, emtContinuousOven);
    TCapacityRotaOperation baking = continuous.Operation(0, 300);
    baking.CycleTime = 20;  // the first one after 300 seconds, 35 others in the other 700
    continuous.Place(50, 4, {{baking}});
    Expect(continuous.Pieces(), "A4:36 A3:14", __LINE__);

    // Nobody entered its cycle time, and only a single unit would still fit on the last day.
    TPlant incomplete(5, 1, emtContinuousOven);
    incomplete.model.Container(0, 4).UsedCapacity = 705;
    baking.CycleTime = 0;
    baking.SetupTime = 600;
    incomplete.Place(50, 4, {{baking}});
    Expect(incomplete.Pieces(), "A3:50", __LINE__);

    TPlant line(5, 1, emtAssemblyLine);
    line.options.fKapasiteDengelemePol = kdpDengeYapma;  // goes back in time all the same
    line.Place(150, 4, {line.AllMachines()});
    Expect(line.Pieces(), "A4:100 A3:50", __LINE__);
}

// Four weeks of five days of 1000 seconds. Whatever is made is sawn (A, 100 a day), dried in the oven (B, 40 a day, 100
// in two and a half), lacquered by somebody else for three days (C), and put together (D, 50 a day).
static void AMonth()
{
    TPlant plant(28, 0);
    TCapacityModel& model = plant.model;
    model.AddCenter({.MachineId = 1, .StationId = "KESIM"});
    model.AddCenter({.MachineId = 2, .StationId = "FIRIN", .MachineType = emtOven});
    model.AddCenter({.MachineId = 3, .StationId = "FASON", .MachineType = emtSubcontractor});
    model.AddCenter({.MachineId = 4, .StationId = "MONTAJ"});
    model.Centers[2].Logistics = LogisticsOfTrips({});
    InitializeContainers(model,
        [](const auto&, const TCapacityPeriodItem& day) { return day.StartTime.dayOfWeek() > 5 ? 0.0 : 1000.0; });
    TCapacityRotaOperation drying = plant.Operation(1, 25), lacquer = plant.Operation(2, 1);
    drying.ProductionTimeTotal = 2500;
    drying.ProductionQuantity = 100;
    lacquer.ProductionTimeTotal = 3 * Days;
    const TRouting routing{{plant.Operation(3, 20)}, {lacquer}, {drying}, {plant.Operation(0, 10)}};

    // For the last Friday: put together on two full days, so the lacquer is dry on the Wednesday. It left on the Friday
    // before, and the oven was done with it on that day.
    plant.Place(100, 25, routing);
    Expect(plant.Pieces(), "D25:50 D24:50 C23:25 C22:25 C21:25 C18:25 B18:40 B17:40 B16:20 A16:100", __LINE__);
    // For the Tuesday of that week. It leaves on a Wednesday, on which the oven has half a day left. Its three loads of
    // 24, 24 and 12 follow each other, and the first one begins a day earlier.
    plant.Place(60, 22, routing);
    Expect(plant.Pieces(), "D22:50 D21:10 C21:15 C18:15 C17:15 C16:15 B16:20 B15:28 B14:12 A14:60", __LINE__);
    // For the last Friday, too. Whoever comes last finds what is free: loads of 16, 16 and 8, the last one before the
    // weekend.
    plant.Place(40, 25, routing);
    Expect(plant.Pieces(), "D23:40 C23:10 C22:10 C21:10 C18:10 B15:12 B14:20 B11:8 A11:40", __LINE__);

    const auto used = [&](const char* station) { return std::round(calculateStationCapacityRatio(model, station)); };
    CHECK(used("KESIM") == 10 && used("FIRIN") == 25 && used("MONTAJ") == 20);  // 200 pieces in 20000 seconds
}

// Random plans under all policies.
static void NothingIsLostOrPlacedTwice()
{
    std::mt19937 random(7);
    const auto upTo = [&](int last) { return int(random() % unsigned(last + 1)); };
    for (int plan = 0; plan < 400; plan++) {
        const int days = 5 + upTo(15), machines = 1 + upTo(5);
        TPlant plant(days, machines);
        TCapacityModel& model = plant.model;
        const bool onlyMachines = plan % 2;  // in the house, and of the plain kind
        for (TCapacityCenter& center : model.Centers) {
            center.MachineType = onlyMachines ? emtSingleProcessor : TERPMachineType(upTo(emtRobot));
            center.CapacitatedFason = center.IsSubcontractor() && upTo(1);
            center.ProcessorCount = 2;
            center.Logistics = LogisticsOfTrips({});
        }
        InitializeContainers(model, [&](const auto&, const auto&) { return upTo(5) ? 500.0 + 100 * upTo(5) : 0.0; });
        plant.options.fKapasiteDengelemePol = TKapDengePol(upTo(1));
        plant.options.fKapasiteBolmePol = TKapBolmePol2(upTo(kbpBolme));
        plant.options.fMpsEngine_ = upTo(1);
        plant.options.fSadeceArdisikPeriyotlar = upTo(3) == 0;
        plant.options.fFreezePeriodLength = upTo(3);
        ReSetForFreezeMpsPeriods(model, plant.options);
        const bool lots = upTo(1);
        if (lots)
            model.Stocks[plant.product] = {.LotSize = double(upTo(30)), .MinSip = double(upTo(40))};

        for (int need = 0; need < 40; need++) {
            TRouting routing;
            for (int step = 0; step <= upTo(2); step++) {
                routing.emplace_back();
                for (int machine = upTo(machines - 1); machine < machines; machine += 1 + upTo(2)) {
                    TCapacityRotaOperation operation = plant.Operation(machine, 1 + upTo(20));
                    operation.OpNo = TTextId(step + 1);
                    operation.SetupTime = upTo(60);
                    operation.CycleTime = upTo(5);
                    operation.ProductionTimeTotal = upTo(3000);
                    operation.ProductionQuantity = 1 + upTo(50);
                    routing.back().push_back(operation);
                }
            }
            const double quantity = 1 + upTo(100);
            plant.Place(quantity, upTo(days - 1), routing);

            std::vector<double> made(routing.size());
            for (const int index : model.Requirements.back().ContainerItemList) {
                const TCapacityContainerItem& item = model.Items[size_t(index)];
                made[item.OpNo - 1] += item.TotalQuantity - item.FreeQuantity;
                const TRouteStep& step = routing[item.OpNo - 1];
                CHECK(!item.processed()
                    || std::ranges::count(step, item.CapacityCenter, &TCapacityRotaOperation::CapacityCenter));
                CHECK(item.processed() ? std::abs(item.UsedQuantity - item.TotalQuantity) < 1e-9
                                       : item.UsedQuantity == 0);
            }
            for (const double all : made)
                CHECK(std::abs(all - quantity) < 1e-6);
        }

        for (int center = 0; center < machines; center++) {
            bool timeBefore = false;
            for (int day = 0; day < days; day++) {
                const TCapacityContainer& container = model.Container(center, day);
                double used = 0;
                for (const int index : container.ContainerItemList)
                    used += model.Items[size_t(index)].UsedCapacity;
                CHECK(std::abs(used - container.UsedCapacity) < 1e-6);

                // Too much lies on a day only where no time was left before.
                const double left = container.TotalCapacity - container.UsedCapacity;
                if (onlyMachines && plant.options.fKapasiteDengelemePol == kdpGeriDengeYap
                    && plant.options.fKapasiteBolmePol == kbpFarkliPeriyodMakine && !lots
                    && !plant.options.fSadeceArdisikPeriyotlar && !plant.options.fFreezePeriodLength)
                    CHECK(left > -1e-6 || !timeBefore);
                timeBefore |= left > 1e-6;
            }
        }
    }
}

int main()
{
    SubcontractorWithoutALimit();
    SubcontractorRests();
    SubcontractorWithALimit();
    Ovens();
    AMonth();
    NothingIsLostOrPlacedTwice();
    return failures;
}
