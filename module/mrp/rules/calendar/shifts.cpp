/*
 * Works out on which days and for how many seconds a work centre works. Activities are kept in
 * seconds from midnight of the day their shift belongs to, so that a night simply runs past 24
 * hours. The constructor resolves the shift codes of the plans and files the result by type and
 * code; CalendarOf then collects the lists that apply to a centre, and On picks the plan of one
 * day from them. Working days and working seconds are both derived from that, always with a look
 * at the night of the day before.
 */
#include "module/mrp/rules/calendar/shifts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/mrp/rules/params/rows.h"
#include "platform/base/errors.h"
#include <algorithm>

static constexpr int Day = 24 * 60 * 60;

// ---- Shifts

TERPShiftActivity TERPShiftActivity::Of(
    TERPActivityType kind, QTime start, QTime end, bool IsFullTime, bool IsEndNextDay)
{
    // 22:00 to 06:00 becomes 79200 to 108000. 01:00 to 05:00 marked as next day becomes 90000 to
    // 104400. A full day lasts 24 hours from its start, whatever its end says.
    int from = start.msecsSinceStartOfDay() / 1000, to = end.msecsSinceStartOfDay() / 1000;
    if (IsFullTime)
        to = from + Day;
    else if (IsEndNextDay && from <= to)  // all of it lies after midnight
        from += Day, to += Day;
    else if (to < from)  // it crosses midnight, even where nobody has marked it
        to += Day;
    return {kind, from, to, IsFullTime};
}

// An end at exactly midnight still belongs to the same day, while a start at midnight is already
// the next one.
bool TERPShiftActivity::IsEndNextDay() const { return EndTime > Day || StartTime >= Day; }

bool IsActivityCounted(TERPActivityType kind, bool OvertimeUsage)
{
    return kind == eatWorking || (kind == eatOvertime && OvertimeUsage);
}

static QDateTime TimeOfDay(QDate day, int seconds)
{
    // Whole days move the date: 108000 seconds are 06:00 on the following day.
    return {day.addDays(seconds / Day), QTime::fromMSecsSinceStartOfDay(seconds % Day * 1000)};
}

QDateTime TERPShift::StartTime(QDate day) const
{
    return Activities.empty() ? QDateTime() : TimeOfDay(day, Activities.front().StartTime % Day);
}

QDateTime TERPShift::EndTime(QDate day) const
{
    return Activities.empty() ? QDateTime() : TimeOfDay(day, Activities.back().EndTime);
}

bool TERPShift::IsEndNextDay() const { return !Activities.empty() && Activities.back().IsEndNextDay(); }

double TERPShift::TotalWorkingTimeAsSecond(bool OvertimeUsage) const
{
    int total = 0;
    for (const TERPShiftActivity& activity : Activities) {
        if (!IsActivityCounted(activity.ActivityType, OvertimeUsage))
            continue;
        // A full-time activity fills the day alone; adding the others would give more than 24
        // hours.
        if (activity.IsFullTime)
            return Day;
        total += activity.EndTime - activity.StartTime;
    }
    return total;
}

// ---- Plans

TERPShiftPlanEngine::TERPShiftPlanEngine(
    const std::vector<TERPShift>& shifts, std::vector<TERPShiftPlan> plans, TOptions pOptions)
    : options(std::move(pOptions))
{
    // Holds pointers into the shifts only while the constructor runs, as the activities are copied
    // below. Of two shifts with the same code the first one counts.
    std::map<QString, const TERPShift*> known;
    for (const TERPShift& shift : shifts)
        known.emplace(UpperCaseForDB(shift.Code.trimmed()), &shift);

    // On takes the first plan that fits, so this order is the priority: the latest start wins, and
    // with equal starts a plan for one weekday (1 to 7) comes before the one for every day (8).
    std::ranges::stable_sort(plans, [](const TERPShiftPlan& a, const TERPShiftPlan& b) {
        return a.StartDate != b.StartDate ? a.StartDate > b.StartDate : a.DayOfWeek < b.DayOfWeek;
    });
    for (const TERPShiftPlan& plan : plans) {
        TWork work{plan.StartDate, plan.EndDate, plan.DayOfWeek};
        for (const QString& code : plan.Shifts) {
            const auto found = known.find(UpperCaseForDB(code.trimmed()));
            if (found == known.end())
                continue;
            const std::vector<TERPShiftActivity>& activities = found->second->Activities;
            // The start of the first shift is noted even if its activity is not counted.
            // WorkingSeconds uses it to end the night before.
            if (&code == &plan.Shifts.front() && !activities.empty())
                work.Begins = activities.front().StartTime;
            // Shifts side by side are two crews, and count twice.
            for (const TERPShiftActivity& activity : activities) {
                if (!IsActivityCounted(activity.ActivityType, options.OvertimeUsage))
                    continue;
                work.Activities.push_back(activity);
                // What follows in the same shift would only count the day twice; the next shift is
                // still added.
                if (activity.IsFullTime)
                    break;
            }
        }
        plansOf[{plan.RelatedType, UpperCaseForDB(plan.ReletedCode.trimmed())}].push_back(std::move(work));
    }
}

// Collects the lists from the most specific to the most general: the centre itself, its station,
// the factory. A subcontractor stops after its own plans and otherwise works around the clock. The
// calendar points into this engine and must not outlive it.
TERPShiftPlanEngine::TCalendar TERPShiftPlanEngine::CalendarOf(const TERPWorkCentre& centre) const
{
    TCalendar calendar{.engine = this};
    const auto add = [&](TERPRelatedType type, const QString& code) {
        if (const auto found = plansOf.find({type, UpperCaseForDB(code.trimmed())}); found != plansOf.end())
            calendar.lists.push_back(&found->second);
    };
    if (centre.RelatedType != ertPlantWork) {
        add(centre.RelatedType, centre.RelatedCode);
        calendar.worksAlways = centre.MachineType == emtSubcontractor;
        if (calendar.worksAlways)
            return calendar;
        if (centre.RelatedType != ertStation)
            add(ertStation, centre.StationCode);
    }
    add(ertPlantWork, options.PlantCode);
    return calendar;
}

const TERPShiftPlanEngine::TWork& TERPShiftPlanEngine::TCalendar::On(QDate day) const
{
    // Static, because On returns references that callers keep across days.
    static const TWork rest, always{.Activities = {{.EndTime = Day, .IsFullTime = true}}, .Begins = 0};
    // The first plan that fits decides even if it has no activities: an idle day of a machine is
    // not filled by its station or the factory. A plan without an end date stays open.
    for (const TWorkList* list : lists)
        for (const TWork& work : *list)
            if (work.StartDate <= day && (!work.EndDate.isValid() || day <= work.EndDate)
                && (work.DayOfWeek == 8 || work.DayOfWeek == day.dayOfWeek()))
                return work;
    if (worksAlways)
        return always;
    // A day that no plan covers is a day of rest as long as the factory has plans at all. Without
    // them a warning is raised, except for MPS, which gets the day of rest.
    if (!engine->options.forMPS && !engine->plansOf.contains({ertPlantWork, UpperCaseForDB(engine->options.PlantCode)}))
        RaiseWarning(Msg(39430, "The factory has no shift plan").arg(engine->options.PlantCode));
    return rest;
}

bool TERPShiftPlanEngine::IsWorkingDay(const TCalendar& calendar, QDate day)
{
    // A night shift from Friday 22:00 to 06:00 makes Saturday a working day, too. An activity that
    // starts after midnight counts for the following day only.
    return std::ranges::any_of(calendar.On(day.addDays(-1)).Activities, &TERPShiftActivity::IsEndNextDay)
        || std::ranges::any_of(calendar.On(day).Activities, [](const auto& each) { return each.StartTime < Day; });
}

bool TERPShiftPlanEngine::IsWorkingDay(QDate day, const TERPWorkCentre& centre) const
{
    return IsWorkingDay(CalendarOf(centre), day);
}

std::vector<QDate> TERPShiftPlanEngine::WorkingDayListBetweenDates(
    QDate first, QDate last, const TERPWorkCentre& centre) const
{
    // The calendar is the same for the whole range, so it is looked up once and not for each day.
    const TCalendar calendar = CalendarOf(centre);
    std::vector<QDate> days;
    for (QDate day = first; day <= last; day = day.addDays(1))
        if (IsWorkingDay(calendar, day))
            days.push_back(day);
    return days;
}

// Adds up the seconds between midnight of the first day and midnight after the last. For one day
// with a nightly shift from 22:00 to 06:00, the night before gives 21600 and the evening 7200,
// together 28800.
double TERPShiftPlanEngine::WorkingSeconds(QDate first, QDate last, const TERPWorkCentre& centre) const
{
    const TCalendar calendar = CalendarOf(centre);
    qint64 total = 0;
    const TWork* work = &calendar.On(first.addDays(-1));  // whose night belongs to the first day
    for (QDate day = first.addDays(-1); day <= last; day = day.addDays(1)) {
        // The day after the last is not looked up, as its start cannot matter: the last day is cut
        // at midnight anyway.
        const TWork& next = day < last ? calendar.On(day.addDays(1)) : *work;
        // Of the day before the range only the part after midnight counts, of the last day only
        // the part before it.
        const int from = day < first ? Day : 0, to = day == last ? Day : 2 * Day;
        for (const TERPShiftActivity& activity : work->Activities) {
            // A shift that runs into the start of the next day's work is cut at midnight: 20:00 to
            // 08:00 before a start at 06:00 counts 4 hours and not 12. Full days, the night before
            // the range and the last day are exempt.
            const bool isRelieved = day >= first && day < last && !activity.IsFullTime && activity.StartTime < Day
                && activity.EndTime - Day > next.Begins;
            const int end = std::min(activity.EndTime, isRelieved ? Day : to);
            // Activities that lie wholly outside the window would come out negative and count as
            // 0.
            total += std::max(0, end - std::max(activity.StartTime, from));
        }
        work = &next;
    }
    return double(total);
}

// ---- From the database

static int ValueOf(char letter, std::string_view codes) { return std::max(0, IndexOfCode(QChar(letter), codes)); }

static std::vector<TERPShift> ReadShifts(const db::Result& result)
{
    std::vector<TERPShift> shifts;
    TRowReader rows(result);
    while (rows.Next()) {
        const QString code = rows.Text(), name = rows.Text();
        // Relies on rows sorted by shift code: each row is one activity, and a new code opens a
        // new shift.
        if (shifts.empty() || shifts.back().Code != code)
            shifts.push_back({code, name});
        const auto kind = TERPActivityType(ValueOf(rows.Letter('A'), ERPActivityTypeCodes));
        const QTime start = rows.Time(), end = rows.Time();
        const bool isFullTime = rows.Letter('0') == '1', endsNextDay = rows.Letter('0') == '1';
        shifts.back().Activities.push_back(TERPShiftActivity::Of(kind, start, end, isFullTime, endsNextDay));
    }
    return shifts;
}

static std::vector<TERPShiftPlan> ReadPlans(const db::Result& result)
{
    std::vector<TERPShiftPlan> plans;
    TRowReader rows(result);
    for (int number = 0; rows.Next();) {
        // A plan comes as one row for each of its shifts, so a new number opens a new plan. The
        // number has to be read in any case, to move on to the next column.
        if (const int read = rows.Whole(); plans.empty() || read != number) {
            number = read;
            plans.emplace_back();
        }
        TERPShiftPlan& plan = plans.back();
        plan.RelatedType = TERPRelatedType(ValueOf(rows.Letter('F'), ERPRelatedTypeCodes));
        plan.ReletedCode = rows.Text();
        plan.StartDate = rows.Day();
        plan.EndDate = rows.Day();
        plan.DayOfWeek = rows.Whole();
        // The rows come in the order of the shifts, and the first one decides when the day begins.
        plan.Shifts += rows.Text();
    }
    return plans;
}

TERPShiftPlanEngine TERPShiftPlanEngine::Load(int VardiyaPlaniTaslakId, bool FazlaMesaiKullanilsin, bool forMPS)
{
    // 0 stands for the default set; if several are marked as default, the one with the lowest
    // number is taken.
    const std::string set = VardiyaPlaniTaslakId
        ? std::to_string(VardiyaPlaniTaslakId)
        : "(select min(inckeyno) from uretvardiyaplanitaslak where varsayilan = 'E')";
    // Activities come sorted by day and end time, since the start and end of a shift are taken
    // from its first and last one. Both readers take the columns by position, so a change here
    // needs the same change there.
    const auto read = Database().runMany(std::vector<std::string>{
        "select v.vardiya_kod, v.vardiya_isim, e.etkinlik_tipi, e.bassaati, e.bitsaati, e.tamgun, e.sonrakigun"
        " from uretvardiya v left join uretvardiyaetkinlik e on e.vardiya_kod = v.vardiya_kod"
        " order by v.vardiya_kod, coalesce(e.sonrakigun, '0'), e.bitsaati::time, e.inckeyno",
        // X and T are plans of other kinds
        "select p.inckeyno, p.ilgitipi, p.ilgikodu, p.bastarihi, p.bittarihi, p.haftaningunu, s.vardiya_kod"
        " from uretvardiyaplani p join uretvardiyaplanivardiya s on s.vardiyaplani_id = p.inckeyno"
        " where p.vardiyaplanitaslak_id = "
            + set + " and p.ilgitipi not in ('X', 'T') order by p.inckeyno, s.sira"});
    return {ReadShifts(*read[0]), ReadPlans(*read[1]),
        {.PlantCode = QString::number(NeededSession().Company().IsletmeKodu),
            .OvertimeUsage = FazlaMesaiKullanilsin,
            .forMPS = forMPS}};
}
