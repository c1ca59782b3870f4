// Who works when: shifts over midnight, plans that take the place of others, the seconds that are left for work, and
// the days on which a subcontractor gets it and brings it back.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/calendar/capacity_time.h"
#include "module/mrp/rules/calendar/shifts.h"
#include "module/mrp/rules/schedule/periods.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// A day past the 30th runs on into July. June(8) is the second Monday and June(10) a Wednesday, so
// the cases below can be read by weekday.
static QDate June(int day) { return QDate(2026, 6, 1).addDays(day - 1); }  // the 1st is a Monday
static constexpr int Hour = 3600;

struct TTime {
    TERPActivityType kind;
    int from, to;  // hours of the day
    bool endsNextDay = false, fullTime = false;
};
static TERPShift Shift(const char* code, std::initializer_list<TTime> times)
{
    TERPShift shift{code, code};
    // Of takes the full-time flag before the next-day one, while TTime lists them the other way
    // round.
    for (const TTime& each : times)
        shift.Activities.push_back(
            TERPShiftActivity::Of(each.kind, QTime(each.from, 0), QTime(each.to, 0), each.fullTime, each.endsNextDay));
    return shift;
}

// Some checks reach in by index, so GUN and GECE have to stay first. GUN has 4 + 4 = 8 working
// hours, or 10 with overtime; GECE runs from hour 22 to hour 30. An end of 0 is the midnight after
// the start for AKSAM, which has 8 hours, while BOS begins and ends at 0 and has none.
static const std::vector<TERPShift> Shifts = {
    Shift("GUN", {{eatWorking, 8, 12}, {eatLunchBreak, 12, 13}, {eatWorking, 13, 17}, {eatOvertime, 17, 19}}),
    Shift("GECE", {{eatWorking, 22, 6, true}}),
    Shift("ERKEN", {{eatWorking, 5, 13}}),
    Shift("SABAH", {{eatWorking, 1, 5, true}}),  // all of it on the next day
    Shift("TAM", {{eatWorking, 6, 6, true, true}}),
    Shift("BOS", {{eatWorking, 0, 0}}),
    Shift("AKSAM", {{eatWorking, 16, 0}}),
};

// PlantCode is the same "1" that Plan gives by default, so a plan made without a code belongs to
// this factory.
static TERPShiftPlanEngine Factory(std::vector<TERPShiftPlan> plans, bool overtime = false, bool forMPS = false)
{
    return {Shifts, std::move(plans), {.PlantCode = "1", .OvertimeUsage = overtime, .forMPS = forMPS}};
}
static TERPShiftPlan Plan(QStringList shifts, int weekday = 8, TERPRelatedType type = ertPlantWork,
    const char* code = "1", QDate from = June(1))
{
    return {type, code, from, {}, weekday, std::move(shifts)};
}

static void WorkingTimeOfPeriods()
{
    const struct {
        const char* what;
        QStringList shifts;
        // With ERKEN and GECE the 26 hours are 6 from the night before the first day, then 8 + 2
        // on both days. The night between the two gives nothing after midnight, because ERKEN
        // starts at 5 and GECE would run until 6. In the last case YOK adds nothing, but "gun"
        // finds GUN in spite of its small letters and gives 8 hours.
        int days, hours;
    } cases[] = {
        {"a lunch break does not count, nor does overtime", {"GUN"}, 5, 40},
        {"nights: 6 hours of the day before, 8, and 2 before the last midnight", {"GECE"}, 3, 6 + 8 + 8 + 2},
        {"one day has the end of a night and the beginning of the next one", {"GECE"}, 1, 8},
        {"the morning shift relieves the night at midnight", {"ERKEN", "GECE"}, 2, 6 + (8 + 2) + (8 + 2)},
        {"a shift after midnight counts once, on the day on which it is worked", {"SABAH"}, 3, 12},
        {"day and night from six o'clock", {"TAM"}, 3, 6 + 24 + 24 + 18},
        {"a shift to midnight", {"AKSAM"}, 2, 16},
        {"shifts that overlap are two crews", {"AKSAM", "GUN", "GECE"}, 1, 6 + 8 + 8 + 2},
        {"and so are two at the same time", {"GUN", "GUN"}, 1, 16},
        {"unknown shifts", {"YOK", "gun"}, 1, 8},
    };
    for (const auto& each : cases) {
        // Both ends count, so 3 days run from June(10) to June(12). The plans begin on the 1st, so
        // there is a night of the 9th that can give its hours after midnight to the first day.
        const double seconds = Factory({Plan(each.shifts)}).WorkingSeconds(June(10), June(9 + each.days), {});
        // Whole seconds are exact in a double, so the comparison needs no tolerance.
        if (seconds != each.hours * Hour)
            std::printf("%s: %g hours\n", each.what, seconds / Hour), failures++;
    }
    CHECK(Factory({Plan({"GUN"})}, true).WorkingSeconds(June(10), June(10), {}) == 10 * Hour);
    CHECK(
        Shifts[0].TotalWorkingTimeAsSecond(true) == 10 * Hour && Shifts[1].TotalWorkingTimeAsSecond(false) == 8 * Hour);
    CHECK(Shifts[1].EndTime(June(1)) == QDateTime(June(2), QTime(6, 0)) && Shifts[1].IsEndNextDay());
}

static void PlansTakeThePlaceOfOthers()
{
    TERPShiftPlan summer = Plan({"ERKEN"}, 8, ertStation, "KESIM", June(8));
    summer.EndDate = June(9);
    // The factory works from Monday to Wednesday, machine 7 has a plan for Fridays alone, and
    // machine 8 gets its own only on the 20th. On other days the search has to go on to the
    // station and the factory.
    const TERPShiftPlanEngine engine = Factory({Plan({"GUN"}, 1), Plan({"GUN"}, 2), Plan({"GUN"}, 3), summer,
        Plan({"GUN", "GECE"}, 5, ertMachine, "7"), Plan({"BOS"}, 8, ertMachine, "8", June(20))});
    const TERPWorkCentre machine{ertMachine, "7", "kesim"}, other{ertMachine, "9", "KESIM"},
        subcontractor{ertMachine, "8", "KESIM", emtSubcontractor};
    const auto hours = [&](int day, const TERPWorkCentre& centre) {
        // A single day takes in the end of the night before, and leaves out what its own night
        // works after midnight.
        return engine.WorkingSeconds(June(day), June(day), centre) / Hour;
    };
    CHECK(hours(3, machine) == 8 && hours(4, machine) == 0);   // the factory's Wednesday; nobody works on Thursdays
    CHECK(hours(5, machine) == 10 && hours(6, machine) == 6);  // its own Friday, with the night that ends on Saturday
    // The station's plan covers the 8th and the 9th. On Wednesday the 10th GUN of the factory is
    // back, and for Thursday the 11th neither has a plan.
    CHECK(hours(9, other) == 8 && hours(10, other) == 8 && hours(11, other) == 0);
    CHECK(hours(7, subcontractor) == 24 && hours(20, subcontractor) == 0);  // until it has a plan of its own

    CHECK(engine.WorkingDayListBetweenDates(June(1), June(14))
        == (std::vector{June(1), June(2), June(3), June(8), June(9), June(10)}));
    // Saturday the 6th is in the list only because Friday's night ends on it.
    CHECK(engine.WorkingDayListBetweenDates(June(4), June(6), machine) == (std::vector{June(5), June(6)}));
    CHECK(engine.IsWorkingDay(June(20), {ertMachine, "8", ""}));  // without any time, and yet a working day
}

// The only plan is that of station KESIM. Machine 7 gets its 8 hours there, but at MONTAJ the
// search goes on to the factory, which has nothing, and raises the warning. With forMPS the same
// gap gives an empty list.
static void AFactoryWithoutPlans()
{
    const std::vector<TERPShiftPlan> ofStation = {Plan({"GUN"}, 8, ertStation, "KESIM")};
    CHECK(Factory(ofStation).WorkingSeconds(June(2), June(2), {ertMachine, "7", "KESIM"}) == 8 * Hour);
    CHECK_RAISES(EKorvanWarning, Factory(ofStation).WorkingSeconds(June(2), June(2), {ertMachine, "7", "MONTAJ"}));
    CHECK(Factory(ofStation, false, true).WorkingDayListBetweenDates(June(1), June(30)).empty());
}

// Of the demo company, for a week: the saw has two shifts and one on Saturdays, the benches one, the oven three.
// Calendars of stations tell the same, but know no machines.
static void CapacityOfMachines()
{
    const struct {
        int machine;
        const char* station;
        TERPMachineType type;
        // In hours of the week. Machine 0 at the unknown station YOK still gets 82.5 by shifts,
        // from the factory, but 0 by calendar. The subcontractor's 168 by shifts are seven whole
        // days.
        double byShifts, byCalendar;
    } machines[] = {{1, "KESIM", emtSingleProcessor, 5 * 15 + 7.5, 5 * 15 + 7.5},
        {2, "MONTAJ", emtSingleProcessor, 6 * 8, 6 * 8}, {4, "FIRIN", emtOven, 5 * 23 + 7.5, 5 * 15 + 7.5},
        {5, "FASON", emtSubcontractor, 7 * 24, 5 * 15 + 7.5}, {0, "YOK", emtSingleProcessor, 5 * 15 + 7.5, 0}};
    const int year = QDate::currentDate().year();  // the calendars of stations begin with the last one
    const TPeriodNo week{year, 24};
    const TCapacityPeriodItem period{week, PeriodStartOfNo(ptWeek, week), PeriodEndOfNo(ptWeek, week)};
    TCapacityOptions options;
    options.fStartDate = period.StartTime;
    options.fEndDate = period.EndTime;
    options.fKapasitePlanKaynakVeri = kpkCizelge;
    const auto byShifts = TCapacityShiftPlanEngine::Load(options);
    options.fKapasitePlanKaynakVeri = kpkRecete;
    const auto byCalendar = TCapacityShiftPlanEngine::Load(options);
    for (const auto& each : machines) {
        TCapacityCenter center;
        center.MachineId = each.machine;
        center.StationId = each.station;
        center.MachineType = each.type;
        const double shifts = byShifts.CalculateCapacity(center, period) / Hour,
                     calendar = byCalendar.CalculateCapacity(center, period) / Hour;
        if (shifts != each.byShifts || calendar != each.byCalendar)
            std::printf("%s: %g and %g hours\n", each.station, shifts, calendar), failures++;
    }
    // By calendar a person has no time until FPersonelVardiyalariDahil is set. The 48 hours are
    // then the same 6 * 8 that the machine at MONTAJ has.
    const TERPWorkCentre person{ertProductionResource, "9", "MONTAJ"};
    CHECK(byCalendar.CalculateCapacity(person, period.StartTime, period.EndTime) == 0);
    options.FPersonelVardiyalariDahil = true;
    CHECK(TCapacityShiftPlanEngine::Load(options).CalculateCapacity(person, period.StartTime, period.EndTime)
        == 48 * Hour);
    CHECK(TShiftLengths({{8, 8, 8, 0}, {1, 2, 0, 0}}).SecondsOf(2) == 24 * Hour);

    // Without shift plans a company that has moved to recipes looks at the calendars.
    options.fKapasitePlanKaynakVeri = kpkCizelge;
    options.fVardiyaPlaniTaslak_Id = 99;
    options.fReceSistemineGecis = true;
    // Called for what it does to its argument: the options go in with kpkCizelge and have to come
    // out with kpkRecete, while the engine itself is dropped.
    TCapacityShiftPlanEngine::Load(options);
    CHECK(options.fKapasitePlanKaynakVeri == kpkRecete);
}

static void StoredShifts()
{
    // Set 902 is the default one. Its plan 901 holds on Mondays, and the end in 1900 has to read
    // as no end, or the plan would never hold. Plan 903, with the letter X, must add nothing to
    // the sums below. The activity without a type counts as work.
    Database().run(
        "delete from tbluretvardiyaplani; delete from tbluretvardiyaplanitaslak;"
        "insert into tbluretvardiya (vardiya_kod, vardiya_isim) values ('T1', 'Deneme');"
        "insert into tbluretvardiyaetkinlik (vardiya_kod, etkinlik_tipi, bassaati, bitsaati, sonrakigun) values"
        " ('T1', 'A', '2020-01-01 22:00', '2020-01-01 06:30', '1'), ('T1', null, '2020-01-01 08:00', '2020-01-01 "
        "10:00', null);"
        "insert into tbluretvardiyaplanitaslak (inckeyno, varsayilan) values (901, 'H'), (902, 'E');"
        "insert into tbluretvardiyaplani (inckeyno, vardiyaplanitaslak_id, ilgitipi, ilgikodu, bastarihi, bittarihi, "
        "haftaningunu)"
        " values (901, 902, 'F', '1', '2026-06-01', '1900-01-01', 1), (902, 901, 'F', '1', '2026-06-01', null, 8),"
        " (903, 902, 'X', '1', '2026-06-01', null, 8);"
        "insert into tbluretvardiyaplanivardiya (vardiyaplani_id, vardiya_kod, sira) values (901, 'T1', 1), (902, "
        "'T1', 1), (903, 'T1', 1)");
    // Monday has 8 to 10 and 22 to 24, Tuesday the 6.5 hours after midnight: 2 + 2 + 6.5 = 10.5.
    const TERPShiftPlanEngine ofDefault = TERPShiftPlanEngine::Load(0, false);
    CHECK(ofDefault.WorkingSeconds(June(8), June(9), {}) == 2 * Hour + 8.5 * Hour);
    // Plan 902 holds every day, so Monday alone reaches the same 10.5 hours: 6.5 from Sunday's
    // night, 2 in the morning and 2 before midnight.
    CHECK(TERPShiftPlanEngine::Load(901, false).WorkingSeconds(June(8), June(8), {}) == 2 * Hour + 8.5 * Hour);

    // A schedule works on the days of the shifts where the company plans its machines, otherwise on those of the
    // calendar.
    CHECK(mps::WorkingDays({.IleriUretimPlanlama = true}, June(8), June(14)) == (std::vector{June(8), June(9)}));
    Database().run("delete from tblgenel_takvim;"
                   "insert into tblgenel_takvim (tarih, vardiyasayi) values ('2026-06-10', 2), ('2026-06-11', 0)");
    // The 11th has a row with 0 shifts and the remaining days have no row; neither makes a working
    // day.
    CHECK(mps::WorkingDays({}, June(8), June(14)) == std::vector{June(10)});
}

static QString Events(const std::vector<TERPSubcontractorLogistic>& list)  // "1 08:00 (3 17:00, 5 17:00 +1) ..."
{
    QStringList events;
    for (const TERPSubcontractorLogistic& each : list) {
        QString text = QString::number(each.FDayOfWeek) + each.FTime.toString(" HH:mm");
        if (each.FWeekIndex)
            text += QString(" +%1").arg(each.FWeekIndex);
        // The other ends of a trip are written by the same function. The recursion stops at
        // entries whose own list is empty.
        if (!each.FReverseSubcontractorLogisticList.empty())
            text += " (" + Events(each.FReverseSubcontractorLogisticList) + ')';
        events += text;
    }
    return events.join(", ");
}

static void WorkLeavesAndComesBack()
{
    // Without trips there is one on each day at midnight, and what arrives has left the day
    // before: Monday's arrival belongs to Sunday's departure.
    const TERPSubcontractorLogisticEngineItem daily = LogisticsOfTrips({});
    CHECK(daily.fDepartureList.size() == 7 && daily.fArrivalList.size() == 7);
    CHECK(Events({daily.fArrivalList[0], daily.fArrivalList[1]}) == "1 00:00 (7 00:00), 2 00:00 (1 00:00)");

    // The number between the two times is the day of return. As the events below show, 8 is the
    // day of departure itself, 15 is seven days after it, and 3 is the Wednesday that follows.
    const TSubcontractorTrip sameDay{{true, false, true}, QTime(8, 0), 8, QTime(17, 0)},
        aWeekLater{{true}, QTime(6, 0), 15, QTime(17, 0)}, onWednesday{{false, true}, QTime(14, 0), 3, QTime(17, 0)};
    const TERPSubcontractorLogisticEngineItem item = LogisticsOfTrips(std::vector{sameDay, onWednesday, aWeekLater});
    // Departures are in the order of day and time, not of the trips: the one at 06:00 comes first
    // though it was given last.
    CHECK(
        Events(item.fDepartureList) == "1 06:00 (1 17:00 +1), 1 08:00 (1 17:00), 2 14:00 (3 17:00), 3 08:00 (3 17:00)");
    // Trips that come back at the same moment share one arrival. In its list the latest departure
    // stands first: 08:00 of the same day before 06:00 of the week before.
    CHECK(Events(item.fArrivalList) == "1 17:00 (1 08:00, 1 06:00 +1), 3 17:00 (3 08:00, 2 14:00)");

    Database().run("delete from tbluretfasonlojistik;"
                   "insert into tbluretfasonlojistik (machine_id, gidis_gun5, gidis_zamani, donus_gunu, donus_zamani)"
                   " values (71, 'E', '2020-01-01 09:30', 11, '2020-01-01 15:00')");
    const auto engine = TERPSubcontractorLogisticEngine::Load();
    // 11 is three days past 8, so Friday's work is back on Monday. There is no +1, since that is
    // less than a whole week. Machine 72 has no row and gets the seven daily trips.
    CHECK(Events(engine.Of(71).fDepartureList) == "5 09:30 (1 15:00)" && engine.Of(72).fDepartureList.size() == 7);
    // A return day of 0 is refused while loading, before a machine is asked for.
    Database().run("update tbluretfasonlojistik set donus_gunu = 0");
    CHECK_RAISES(EKorvanWarning, TERPSubcontractorLogisticEngine::Load());
}

int main()
{
    WorkingTimeOfPeriods();
    PlansTakeThePlaceOfOthers();
    // The two tests above need neither a database nor a session. StoredShifts deletes the shift
    // plans that CapacityOfMachines counts on, so it has to run after it. At the end the scope
    // goes first, then the session, then the database.
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    AFactoryWithoutPlans();
    CapacityOfMachines();
    StoredShifts();
    WorkLeavesAndComesBack();
    return failures;
}
