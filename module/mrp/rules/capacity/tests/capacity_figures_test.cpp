// How long work takes, how full machines are, and what a plan is asked.
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/capacity/options.h"
#include "platform/base/check.h"
#include <cmath>

// Checks the arithmetic of a plan on small models built in memory: work times, fill ratios and
// their colours, machine and period lookups, and options turned into text and back. The tests
// share no model, so none depends on another having run. AddMachine hands back the index by which
// a test then reaches the machine and its containers. Near allows for rounding in quotients.
static bool Near(double a, double b) { return std::abs(a - b) < 1e-9; }

static int AddMachine(TCapacityModel& model, const char* station, int machine, TERPMachineType type, int copy = 0)
{
    TCapacityCenter center;
    center.MachineId = machine;
    center.Copy = copy;
    center.ItemName = QString("M%1").arg(machine);
    center.StationId = station;
    center.StationName = QString("Station %1").arg(station);
    center.MachineType = type;
    return model.AddCenter(center);
}

static void TimesOfWork()
{
    TCapacityModel model;
    const int press = AddMachine(model, "A", 1, emtSingleProcessor);
    const int oven = AddMachine(model, "A", 2, emtContinuousOven);

    TCapacityRotaOperation pressing{press};
    pressing.ProductionTimeUnit = 10;
    pressing.SetupTime = 600;  // 6 seconds for each of 100
    // Each piece costs 10 seconds plus its share of the set-up, 600 / 100: 30 * 16 = 480. The
    // share comes from the lot passed last, so the way back needs the same 100.
    CHECK(Near(calculateCapacityFromQuantity(model, pressing, 30, 100), 480));
    CHECK(Near(calculateQuantityFromCapacity(model, pressing, 480, 100), 30));

    TCapacityRotaOperation baking{oven};
    baking.ProductionTimeUnit = 300;
    baking.CycleTime = 20;
    // One piece out of a lot of 11 counts as one cycle of 20 seconds. The whole lot also pays for
    // the first piece's way through: 300 + 10 * 20 = 500.
    CHECK(Near(calculateCapacityFromQuantity(model, baking, 1, 11), 20));
    CHECK(Near(calculateCapacityFromQuantity(model, baking, 11, 11), 500));
    CHECK(Near(calculateQuantityFromCapacity(model, baking, 500, 11), 11));
    CHECK(calculateQuantityFromCapacity(model, baking, 100, 11) == 0);  // shorter than the way through the oven
}

static void Ratios()
{
    TCapacityModel model;
    const int press = AddMachine(model, "A", 1, emtSingleProcessor);
    const int subcontractor = AddMachine(model, "A", 2, emtSubcontractor);
    const int saw = AddMachine(model, "B", 3, emtSingleProcessor);
    model.Periods.resize(2);
    model.MakeContainers();
    for (int period : {0, 1}) {
        model.Container(press, period).TotalCapacity = 1000;
        model.Container(saw, period).TotalCapacity = 1000;
        model.Container(subcontractor, period).TotalCapacity = UnlimitedCapacity;
    }
    model.Container(press, 0).UsedCapacity = 1200;
    model.Container(subcontractor, 1).UsedCapacity = 1000;

    // An overfull container has 0 left, not -200, though its own ratio is not capped: 1200 / 1000
    // gives 120.
    CHECK(getRemainingCapacity(model.Container(press, 0)) == 0);
    CHECK(getRemainingCapacityRatio(model.Container(press, 0)) == 0);
    CHECK(Near(calculateContainerCapacityRatio(model.Container(press, 0)), 120));
    CHECK(Near(calculateCapacityCenterCapacityRatio(model, press), 60));
    // Without a limit, what is used also counts as the capacity: 1000 / 1000 here, and nothing
    // from period 0, which is idle.
    CHECK(Near(calculateCapacityCenterPeriodListCapacityRatio(model, subcontractor, {0, 1}), 100));
    // 1200 + 1000 of 1000 + 1000 and the 1000 of the subcontractor
    CHECK(Near(calculateStationCapacityRatio(model, "A"), 2200.0 / 3000 * 100));
    CHECK(Near(calculateStationPeriodCapacityRatio(model, "A", 0), 120));
    CHECK(Near(calculatePeriodItemCapacityRatio(model, 0), 60));
    CHECK(Near(calculateFactoryCapacityRatio(model), 2200.0 / 5000 * 100));
    // An unknown station or an empty list of periods leaves nothing to divide by; the answer is 0.
    CHECK(calculateStationCapacityRatio(model, "C") == 0);
    CHECK(calculateStationPeriodListCapacityRatio(model, "A", {}) == 0);
    CHECK(model.Container(subcontractor, 0).TotalCapacity == UnlimitedCapacity);  // looking changes nothing
}

static void Colors()
{
    // Three pairs sit on both sides of a limit: 12.4 and 13, 100.4 and 100.6, 2999 and 3000. A
    // negative ratio takes the lowest colour.
    const struct {
        double ratio;
        const char* color;
    } cases[] = {{-5, "'#d4f1c3'"}, {12.4, "'#d4f1c3'"}, {13, "'#aee48e'"}, {100.4, "'#498b21'"}, {100.6, "'#ffd5d6'"},
        {120, "'#ffd5d6'"}, {2999, "'#ff4d41'"}, {3000, "'#fc0001'"}};
    for (const auto& each : cases)
        CHECK(getColorOfRatio(each.ratio) == each.color);
}

static void Machines()
{
    TCapacityModel model;
    AddMachine(model, "A", 7, emtSingleProcessor, 1);
    const int second = AddMachine(model, "A", 7, emtSingleProcessor, 2);
    // The station is named like the machine number, so a lookup that mixed up the two would fail
    // here.
    const int ofStation = AddMachine(model, "7", 0, emtSingleProcessor);
    CHECK(model.Centers[size_t(second)].ItemID() == "7.00002");
    CHECK(getMachineName(model.Centers[size_t(second)]) == "2/M7");
    CHECK(getMachineName(model.Centers[size_t(ofStation)]) == "ISTASYON/7");
    CHECK(getMachineDescription(model.Centers[size_t(ofStation)]) == "Station 7");

    CHECK(model.FindCenter(7, 2) == second);
    // Both copies carry a number, so asking without one finds neither.
    CHECK(model.FindCenter(7) == -1);
    CHECK(model.FindDummyCenter("7") == ofStation);
    CHECK(model.Stations.size() == 2 && model.Stations[0].MakList.size() == 2);
}

static void PeriodsOfTwoYears()
{
    TCapacityModel model;
    model.Periods = {{{2024, 12}, {}, {}}, {{2025, 1}, {}, {}}, {{2025, 2}, {}, {}}};
    CHECK(model.getPeriodItem({2025, 1}) == 1);
    CHECK(model.getPeriodItem({2024, 1}) == -1);
    // Number 12 is there, but in 2024: year and number must both match, whereas
    // getPeriodFromPeriodNo goes by the number alone.
    CHECK(model.getPeriodItem({2025, 12}) == -1);
    CHECK(model.getPeriodFromPeriodNo(12) == 0);
}

static void OptionsAreKept()
{
    CHECK(TCapacityOptions::Deserialize(TCapacityOptions().Serialize()) == TCapacityOptions());
    TCapacityOptions options;
    options.fStartDate = QDate(2026, 12, 28);
    options.fPeriodType = ptWeek;
    options.fKapasiteBolmePol = kbpBolme;
    options.fFIleriKisit = "GRUP_KODU = 'Çelik'";
    options.fFreezePeriodLength = 2;
    options.fTumSeviyeler = true;
    CHECK(TCapacityOptions::Deserialize(options.Serialize()) == options);

    CHECK(TCapacityOptions::Deserialize("") == TCapacityOptions());
    // An unknown name or an unreadable date falls back to the default of its field instead of
    // raising.
    CHECK(
        TCapacityOptions::Deserialize(R"({"kapasiteBolmePol": "somehow", "startDate": "soon"})") == TCapacityOptions());
}

int main()
{
    TimesOfWork();
    Ratios();
    Colors();
    Machines();
    PeriodsOfTwoYears();
    OptionsAreKept();
    return failures;
}
