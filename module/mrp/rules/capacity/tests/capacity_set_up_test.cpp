// What a capacity plan finds: its periods, the company's machines and their time.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/capacity/set_up.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Fills models from options and from a test database, and checks their periods, machines and
// working time. Periods needs only the options; Machines empties the station and machine tables
// and inserts its own rows, so its counts rest on these alone. There the calls go in order:
// periods, then machines, then the containers, which need both. main puts a session in force
// before either test runs.
static void Run(const char* sql) { Database().run(sql); }

static void Periods()
{
    TCapacityOptions options;
    options.fPeriodType = ptMonth;
    options.fStartDate = QDate(2026, 12, 15);
    options.fEndDate = QDate(2027, 2, 28);
    options.fFreezePeriodLength = 2;
    TCapacityModel model;
    InitializePeriods(model, options);
    CHECK(model.Periods.size() == 2);
    CHECK(model.Periods[0].StartTime == options.fStartDate && model.Periods[0].EndTime == QDate(2026, 12, 31));
    CHECK(model.Periods[1].No == (TPeriodNo{2027, 1}) && model.Periods[1].StartTime == QDate(2027, 1, 1));
    CHECK(model.Periods[1].Freeze);
    options.fFreezePeriodLength = 1;
    // A shorter freeze must also clear the flag of the second period, not just set that of the
    // first.
    ReSetForFreezeMpsPeriods(model, options);
    CHECK(model.Periods[0].Freeze && !model.Periods[1].Freeze);

    options.fEndDate = QDate(2026, 12, 1);
    // The model still holds the two periods from before, and they have to go.
    InitializePeriods(model, options);
    CHECK(model.Periods.empty());
}

static void Machines()
{
    Run("delete from tblmrpmakine");
    Run("delete from tblistasyon");
    Run("insert into tblistasyon (istkodu, istisim) values ('BOYA', 'Boyahane'), ('EL', 'El işçiliği'), ('TORNA',"
        " 'Torna')");
    Run("insert into tblmrpmakine (inckeyno, demir_kodu, demir_ismi, istkodu, durum, makinetipi, makinesayisi,"
        " islemcisayisi, uretmiktari) values (71, 'T1', 'Torna 1', 'TORNA', 'A', '1', 3, null, 0),"
        " (72, 'T2', 'Torna 2', 'TORNA', null, '2', 0, 4, 0), (73, 'T3', 'Eski', 'TORNA', 'P', '1', 1, 1, 0),"
        " (74, 'B1', 'Fason', 'BOYA', 'A', '3', 1, 1, 0), (75, 'B2', 'Fason', 'BOYA', 'A', '3', 1, 1, 500),"
        " (76, 'T4', 'Torna 4', 'TORNA', 'A', '2', 1, null, 0)");
    TCapacityOptions options;
    options.fPeriodType = ptDay;
    options.fStartDate = options.fEndDate = QDate(2027, 1, 4);
    TCapacityModel model;
    InitializePeriods(model, options);
    InitializeMachines(model, options);

    // T1 counts three times, T2, T4, B1 and B2 once each, and EL, which has no machine, gets a
    // dummy: 3 + 4 + 1 = 8. T3 is left out for its state P, while T2, which has none, is taken.
    CHECK(model.Stations.size() == 3 && model.Centers.size() == 8);
    CHECK(model.FindCenter(71) == -1 && model.FindCenter(71, 3) >= 0 && model.FindCenter(73) == -1);
    const int byHand = model.FindDummyCenter("EL");
    CHECK(byHand >= 0 && model.Centers[size_t(byHand)].ItemName == "Dummy Makine 1");
    const TCapacityCenter& subcontractor = model.Centers[size_t(model.FindCenter(74))];
    CHECK(subcontractor.ControlForInfFason() && subcontractor.Logistics.fDepartureList.size() == 7);

    InitializeContainers(model, [](const TCapacityCenter& center, const auto&) { return center.Copy == 2 ? 0 : 100; });
    const auto capacity = [&](int machine, int copy = 0) {
        return model.Container(model.FindCenter(machine, copy), 0).TotalCapacity;
    };
    // Time is given per processor: T2 has 4, so 4 * 100 = 400, and a null count works as 1.
    CHECK(capacity(71, 1) == 100 && capacity(71, 2) == 0 && capacity(72) == 400 && capacity(76) == 100);
    // B1, with 0 in uretmiktari, is unlimited whatever the function returns; B2, with 500, gets
    // its 100.
    CHECK(capacity(74) == UnlimitedCapacity && capacity(75) == 100);

    options.fMakKodu1 = "T1";
    options.fMakKodu2 = "T1";
    TCapacityModel some;
    InitializeMachines(some, options);
    // The range includes both ends and leaves the three copies of T1; EL gets no dummy this time.
    CHECK(some.Centers.size() == 3);

    Run("update tblmrpmakine set makinetipi = 'X' where inckeyno = 72");
    CHECK_RAISES(EKorvanWarning, InitializeMachines(some, {}));
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Periods();
    Machines();
    return failures;
}
