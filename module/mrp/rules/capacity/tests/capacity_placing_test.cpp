// Where the work of a plan goes, on machines in the house.
#include "module/mrp/rules/capacity/tests/plant.h"

static void OneOperation()
{
    const struct {
        int line;
        TKapDengePol balancing;
        TKapBolmePol2 splitting;
        int machines;
        double before;  // what lies there on day 4 already, on the first machine
        double quantity;
        const char* expected;
    } cases[] = {
        // earlier days and other machines take what does not fit; what fits nowhere stays on its own day
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyodMakine, 1, 0, 100, "A4:100"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyodMakine, 1, 0, 250, "A4:100 A3:100 A2:50"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyodMakine, 1, 30, 100, "A4:70 A3:30"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyodMakine, 1, 0, 600, "A4:200 A3:100 A2:100 A1:100 A0:100"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyodMakine, 2, 0, 250, "A4:100 B4:100 A3:50"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyodMakine, 2, 100, 80, "B4:80"},
        // one machine on several days
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyod, 2, 0, 250, "A4:100 A3:100 A2:50"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliPeriyod, 2, 50, 120, "B4:100 B3:20"},
        // all machines on one day
        {__LINE__, kdpGeriDengeYap, kbpFarkliMakine, 2, 0, 150, "A4:100 B4:50"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliMakine, 2, 100, 150, "A3:100 B3:50"},
        {__LINE__, kdpGeriDengeYap, kbpFarkliMakine, 2, 0, 300, "A4:150 B4:150"},
        // never split: the day needs time to spare
        {__LINE__, kdpGeriDengeYap, kbpBolme, 1, 0, 90, "A4:90"},
        {__LINE__, kdpGeriDengeYap, kbpBolme, 1, 20, 90, "A3:90"},
        {__LINE__, kdpGeriDengeYap, kbpBolme, 1, 20, 80, "A3:80"},
        {__LINE__, kdpGeriDengeYap, kbpBolme, 1, 0, 150, "A4:150"},
        // everything stays on its day
        {__LINE__, kdpDengeYapma, kbpBolme, 1, 0, 150, "A4:150"},
        {__LINE__, kdpDengeYapma, kbpFarkliPeriyod, 2, 50, 150, "B4:150"},
        {__LINE__, kdpDengeYapma, kbpFarkliPeriyodMakine, 2, 0, 150, "A4:100 B4:50"},
        {__LINE__, kdpDengeYapma, kbpFarkliPeriyodMakine, 2, 0, 300, "A4:150 B4:150"},
    };
    for (const auto& each : cases) {
        TPlant plant(5, each.machines);
        if (each.before)
            plant.Place(each.before, 4, {{plant.Operation(0)}});
        plant.options.fKapasiteDengelemePol = each.balancing;
        plant.options.fKapasiteBolmePol = each.splitting;
        plant.Place(each.quantity, 4, {plant.AllMachines()});
        Expect(plant.Pieces(), each.expected, each.line);
    }
}

static void SetUpIsSpreadOverTheLot()
{
    TPlant plant;
    TCapacityRotaOperation operation = plant.Operation(0, 9);
    operation.SetupTime = 200;  // 1 second for each of 200
    plant.Place(200, 4, {{operation}});
    Expect(plant.Pieces(), "A4:100 A3:100", __LINE__);
}

static void FrozenDays()
{
    TPlant plant;
    plant.options.fFreezePeriodLength = 4;
    ReSetForFreezeMpsPeriods(plant.model, plant.options);
    const TRouting routing{plant.AllMachines()};
    plant.Place(150, 4, routing);
    Expect(plant.Pieces(), "A4:150", __LINE__);  // the product stays out of them
    plant.Place(50, 2, routing);
    Expect(plant.Pieces(), "A2:50", __LINE__);  // unless it is needed there

    const TStockKey part{plant.model.Ids.Of("AYAK"), 0};
    TCapacityEngine(plant.model, plant.options).PrepareOperationMachineList({plant.Require(1, 4), part, 120}, &routing);
    Expect(plant.Pieces(), "A3:100 A2:20", __LINE__);
}

static void OperationsAndParts()
{
    TPlant plant(5, 3);
    // The product is put together on A for a whole day, after work on B; its part comes from C.
    const TRouting ofProduct{{plant.Operation(0)}, {plant.Operation(1)}}, ofPart{{plant.Operation(2)}};
    const int last = plant.Place(100, 4, ofProduct);
    Expect(plant.Pieces(), "A4:100 B3:100", __LINE__);

    TPlant hurry(5, 2);  // B hands on what is done, so A need not wait for the last one
    TCapacityRotaOperation first = hurry.Operation(1);
    first.QuantitiyToNextOp = 10;
    hurry.Place(100, 4, {{hurry.Operation(0)}, {first}});
    Expect(hurry.Pieces(), "A4:100 B4:100", __LINE__);

    const TStockKey part{plant.model.Ids.Of("AYAK"), 0};
    TCapacityEngine engine(plant.model, plant.options);
    const int ofLeg = engine.PrepareOperationMachineList({0, part, 40, plant.product, last}, &ofPart);
    Expect(plant.Pieces(), "A4:100 B3:100 C2:40", __LINE__);
    CHECK(engine.SetProcessedStatus() && plant.model.Errors.empty());

    // Nothing tells how a screw is made: told once, and what needs it stands for it.
    const TStockKey screw{plant.model.Ids.Of("VIDA"), 0};
    for (int i = 0; i < 2; i++)
        CHECK(engine.PrepareOperationMachineList({0, screw, 400, part, ofLeg}, nullptr) == ofLeg);
    CHECK(plant.model.Errors.size() == 1 && plant.model.Errors[0].ProcessErrType == cetType3);
    CHECK(plant.model.Errors[0].Stok == screw);

    plant.model.clearContainerItemList();
    CHECK(calculateFactoryCapacityRatio(plant.model) == 0 && plant.model.Errors.empty());
}

static void WorkIsTakenOff()
{
    TPlant plant;
    const TRouting routing{plant.AllMachines()};
    TCapacityEngine engine(plant.model, plant.options);
    plant.Require(150, 4);
    const int kept = engine.PrepareOperationMachineList(
        {.Requirement = 0, .Stok = plant.product, .Miktar = 30}, &routing);
    const int given = engine.PrepareOperationMachineList(
        {.Requirement = 0, .Stok = plant.product, .Miktar = 150, .KullanimData = 8}, &routing);
    Expect(plant.Pieces(), "A4:30 A4:70 A3:80", __LINE__);
    engine.TakeOffCapacityContainerItem(given);
    Expect(plant.Pieces(), "A4:30", __LINE__);
    CHECK(plant.model.Container(0, 4).ContainerItemList == std::vector{kept});
    engine.PrepareOperationMachineList({.Requirement = 0, .Stok = plant.product, .Miktar = 70}, &routing);
    Expect(plant.Pieces(), "A4:30 A4:70", __LINE__);  // the time is free again
}

static void WithoutAPlace()
{
    TPlant plant;
    TCapacityRotaOperation elsewhere = plant.Operation(-1);  // on a machine that takes no part
    elsewhere.OpNo = 20;
    TCapacityEngine engine(plant.model, plant.options);
    const int waiting = plant.Place(50, 4, {{elsewhere}, {plant.Operation(0)}});
    Expect(plant.Pieces(), "-:50 A4:50", __LINE__);
    CHECK(waiting == 1);
    CHECK(plant.model.Errors.size() == 1 && plant.model.Errors[0].ProcessErrType == cetType4);
    CHECK(plant.model.Errors[0].OpNo == 20 && plant.model.Errors[0].Miktar == 50);
    CHECK(!engine.SetProcessedStatus() && !plant.model.Requirements[0].AllItemProcessed);
    CHECK(plant.model.Errors.size() == 1);

    // needed after the plan ends
    plant.model.Requirements.back().Period = {2028, 1};
    const TRouting routing{{plant.Operation(0)}};
    engine.PrepareOperationMachineList({0, {99, 0}, 5}, &routing);
    Expect(plant.Pieces(), "-:50 A4:50 -:5", __LINE__);

    // A requirement that nobody selected tells nothing.
    plant.Require(7, 1);
    plant.model.Requirements.back().Secim = false;
    engine.PrepareOperationMachineList({1, plant.product, 7}, nullptr);
    CHECK(plant.model.Errors.size() == 2);
}

static void ConsecutiveDays()
{
    TPlant plant(6, 2);
    plant.options.fSadeceArdisikPeriyotlar = true;
    for (const int day : {2, 3, 4})
        plant.Place(100, day, {{plant.Operation(1)}});
    plant.Place(30, 5, {{plant.Operation(0)}, {plant.Operation(1)}});
    Expect(plant.Pieces(), "A5:30 B5:30", __LINE__);
    plant.Place(90, 5, {{plant.Operation(0)}, {plant.Operation(1)}});  // day 1 is too far from day 4
    Expect(plant.Pieces(), "A5:70 A4:20 B4:90", __LINE__);
}

static void WholeLots()
{
    const struct {
        int line;
        double lot, minimum, before, quantity;  // before: on the last day, of another product
        const char* expected;
        double free;
    } cases[] = {
        {__LINE__, 10, 0, 0, 75, "A4:80", 5},
        {__LINE__, 0, 50, 0, 12, "A4:50", 38},
        {__LINE__, 20, 0, 64, 50, "A4:20 A3:40", 10},  // there is time for 36: a lot of 20, and 30 become 40
        {__LINE__, 300, 0, 0, 250, "A4:300", 50},      // no day has so much time
        {__LINE__, 0.3, 0, 0, 2.1, "A4:2.1", 0},
    };
    for (const auto& each : cases) {
        TPlant plant;
        if (each.before) {
            const TStockKey other{plant.model.Ids.Of("DOLAP"), 0};
            const TRouting routing{plant.AllMachines()};
            TCapacityEngine(plant.model, plant.options)
                .PrepareOperationMachineList({plant.Require(1, 4), other, each.before}, &routing);
        }
        plant.model.Stocks[plant.product] = {.LotSize = each.lot, .MinSip = each.minimum};
        plant.options.fMpsEngine_ = true;
        plant.Place(each.quantity, 4, {plant.AllMachines()});
        Expect(plant.Pieces(), each.expected, each.line);
        double free = 0;
        for (const int index : plant.model.Requirements.back().ContainerItemList)
            free += plant.model.Items[size_t(index)].FreeQuantity;
        CHECK(std::abs(free - each.free) < 1e-9);
    }
}

int main()
{
    OneOperation();
    SetUpIsSpreadOverTheLot();
    FrozenDays();
    OperationsAndParts();
    WorkIsTakenOff();
    WithoutAPlace();
    ConsecutiveDays();
    WholeLots();
    return failures;
}
