/*
 * Works out when a task runs from its start, its unit and its interval, without keeping any state.
 * Regular intervals are numbered from the start, which is number 0, and the wanted number is
 * searched for. Days of the week or month are found by walking the calendar day by day. PlannedRun
 * only chooses the moment from which NextRunAfter looks.
 */
#include "suite/scheduler/recurrence.h"

// Days and longer units keep the time of day, also when the clocks change.
static QDateTime Occurrence(const TSchedulerTask& task, qint64 number)
{
    // At least 1: with an interval of 0 every occurrence would equal the start, and the doubling
    // in OccurrencesUntil would not end.
    const qint64 units = number * std::max(task.RECURRENCE, 1);
    switch (task.RECURRENCETYPE) {
    case rtsecond: return task.STARTTIME.addSecs(units);
    case rtminute: return task.STARTTIME.addSecs(units * 60);
    case rtHour: return task.STARTTIME.addSecs(units * 3600);
    case rtDay: return task.STARTTIME.addDays(units);
    case rtWeek: return task.STARTTIME.addDays(units * 7);
    // Counted from the start and not from the last run, so 31 January gives 28 February and then
    // 31 March again.
    case rtMonth: return task.STARTTIME.addMonths(int(units));
    default: return task.STARTTIME.addYears(int(units));
    }
}

// Counts the occurrences up to and including the moment, which is also the number of the first one
// behind it. Daily from 08:00, asked three days later at 09:00: coming doubles to 4, the halving
// tries 3, and the answer is 4.
static qint64 OccurrencesUntil(const TSchedulerTask& task, const QDateTime& moment)
{
    if (task.STARTTIME > moment)
        return 0;
    qint64 past = 0, coming = 1;
    while (Occurrence(task, coming) <= moment)
        past = std::exchange(coming, coming * 2);
    while (coming - past > 1) {
        const qint64 middle = (past + coming) / 2;
        (Occurrence(task, middle) <= moment ? past : coming) = middle;
    }
    return coming;
}

static bool IsListed(const TSchedulerTask& task, const QDate& day)
{
    return std::ranges::any_of(DaysOfTask(task), [&](int listed) {
        return task.RECURRENCETYPE == rtDaysOfTheWeek
            ? listed == day.dayOfWeek()
            : std::min(listed, day.daysInMonth()) == day.day();
    });
}

static QDateTime NextListedDay(const TSchedulerTask& task, const QDateTime& moment)
{
    // Without a valid day the loop below would find nothing and have no end.
    if (DaysOfTask(task).isEmpty())
        return {};
    for (QDate day = std::max(moment, task.STARTTIME).date();; day = day.addDays(1))
        if (const QDateTime time(day, task.STARTTIME.time()); time > moment && IsListed(task, day))
            return time;
}

QList<int> DaysOfTask(const TSchedulerTask& task)
{
    QList<int> days;
    for (const QString& written : task.SETTINGS.DAYS.split(',', Qt::SkipEmptyParts)) {
        // Text that is no number becomes 0 and is refused like any other day out of range; one
        // such entry empties the whole list.
        days += written.toInt();
        if (days.last() < 1 || days.last() > (task.RECURRENCETYPE == rtDaysOfTheWeek ? 7 : 31))
            return {};
    }
    return days;
}

QDateTime NextRunAfter(const TSchedulerTask& task, const QDateTime& moment)
{
    if (!task.ACTIVE || !task.STARTTIME.isValid())
        return {};
    QDateTime next;
    switch (task.RECURRENCETYPE) {
    case rtnone: return task.STARTTIME > moment ? task.STARTTIME : QDateTime();
    case rtOnLogOn:
    case rtOnLogOff: return {};
    case rtDaysOfTheWeek:
    case rtDaysOfTheMonth: next = NextListedDay(task, moment); break;
    default: next = Occurrence(task, OccurrencesUntil(task, moment));
    }
    return task.HasEnded(next) ? QDateTime() : next;
}

QDateTime RunBefore(const TSchedulerTask& task, const QDateTime& time)
{
    if (task.RECURRENCETYPE != rtDaysOfTheWeek && task.RECURRENCETYPE != rtDaysOfTheMonth) {
        // One millisecond less leaves out a run at the given time itself.
        const qint64 runs = OccurrencesUntil(task, time.addMSecs(-1));
        return runs > 0 ? Occurrence(task, runs - 1) : QDateTime();
    }
    for (QDate day = time.date().addDays(-1); day >= task.STARTTIME.date(); day = day.addDays(-1))
        if (IsListed(task, day))
            return {day, task.STARTTIME.time()};
    return {};
}

QDateTime PlannedRun(const TSchedulerTask& task, const QDateTime& now)
{
    // NextRunAfter takes only times behind the moment, hence the second less. Once such a task has
    // run, its last execution is the later of the two, and no time is left.
    const QDateTime from = task.RECURRENCETYPE == rtnone ? task.STARTTIME.addSecs(-1) : now.addSecs(-60);
    const bool ran = task.LASTEXECUTIONDATE.isValid() && task.LASTEXECUTIONDATE <= now;  // else a clock was wrong
    return NextRunAfter(task, ran ? std::max(from, task.LASTEXECUTIONDATE) : from);
}
