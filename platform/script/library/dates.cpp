// Functions of dates and times.
#include "platform/script/formats.h"
#include "platform/script/library/library.h"
#include "platform/script/operators.h"

namespace script {
namespace {
using Value = TScriptValue;
using Number = std::optional<int>;

// The order matters twice. It must match the list in IntervalNamed, and DateAdd and DateDiff
// compare by it: up to Month they count in months, from DayOfYear to Week in days, from Hour on in
// seconds.
enum class Interval { Year, Quarter, Month, DayOfYear, Day, Weekday, Week, Hour, Minute, Second };

Interval IntervalNamed(const QString& name)
{
    // The position in this list is the number of the Interval: "ww" stands at 6, which is Week.
    // Note "m" for months and "n" for minutes. An unknown name gives -1, which AtLeast keeps from
    // being cast to an Interval.
    static const QStringList names{"yyyy", "q", "m", "y", "d", "w", "ww", "h", "n", "s"};
    return Interval(AtLeast(0, int(names.indexOf(Key(name)))));
}

Value AsDate(const QDateTime& moment)
{
    // Sums on dates can leave the calendar or the years 100 to 9999. Both end in InvalidCall here,
    // before the moment becomes a value.
    if (!moment.isValid() || moment.date().year() < 100 || moment.date().year() > 9999)
        Raise(InvalidCall);
    return moment;
}
// UTC has no summer time, so each day made here has a midnight and 86400 seconds.
QDateTime Midnight(QDate day) { return {day, QTime(0, 0), Qt::UTC}; }
QDateTime OnDayZero(QTime time) { return {DayZero, time, Qt::UTC}; }

// Turns the argument into a moment for the function, with the case of Null left to UnlessNull.
// Functions that take a date from a script share this way in.
template <class F> Value WithMoment(const Value& argument, const F& function)
{
    return UnlessNull(argument, [&](const Value& plain) { return function(MomentOf(plain.ToDate())); });
}

// The language counts Sunday as 1, and takes 0 for the locale's first day.
int FirstDayOfWeek(Number first)
{
    const int day = Within(0, 7, first.value_or(1));
    // Turns the script's count into Qt's, where Monday is 1 and Sunday 7. Sunday: (1 + 5) % 7 + 1
    // = 7; Monday: (2 + 5) % 7 + 1 = 1. With no argument the week starts on Sunday.
    return day == 0 ? TScriptLocale::Current()->FirstDay : (day + 5) % 7 + 1;
}
// Adding 7 keeps the remainder from going below zero: a Monday in a week from Sunday gives (1 - 7
// + 7) % 7 = 1.
int DaysIntoWeek(QDate day, Number first) { return (day.dayOfWeek() - FirstDayOfWeek(first) + 7) % 7; }
QDate StartOfWeek(QDate day, Number first) { return day.addDays(-DaysIntoWeek(day, first)); }

// The first week holds 1 January, four days of the year, or seven.
int WeekOfYear(QDate day, Number firstDay, Number rule)
{
    // Each rule comes down to one day of January that the first week must hold. A week has four
    // days in the new year just when it holds the 4th, and all seven just when it holds the 7th.
    // Rule 0 counts as rule 1.
    constexpr int heldDay[] = {1, 1, 4, 7};
    const int held = heldDay[Within(0, 3, rule.value_or(1))];
    const auto firstWeek = [&](int year) { return StartOfWeek(QDate(year, 1, held), firstDay); };
    // Under the rules of four or seven days, late December can belong to week 1 of the next year.
    // With weeks from Monday and four days, 31 December 2024 falls in the week that starts on the
    // 30th and holds 4 January. Where 1 January decides, such a day stays in its own year as week
    // 53.
    const bool nextYears = held > 1 && day >= firstWeek(day.year() + 1);
    // The first days of January may still belong to the last week of the year before: 1 January
    // 2021, with weeks from Monday and four days, is in week 53 of 2020.
    const int year = day.year() + nextYears - (day < firstWeek(day.year()));
    return int(firstWeek(year).daysTo(day) / 7) + 1;
}

int DatePart(Interval interval, const QDateTime& moment, Number firstDay = {}, Number firstWeek = {})
{
    const QDate day = moment.date();
    switch (interval) {
    case Interval::Year: return day.year();
    // Whole division makes the groups of three: March gives 5 / 3 = 1, April 6 / 3 = 2.
    case Interval::Quarter: return (day.month() + 2) / 3;
    case Interval::Month: return day.month();
    case Interval::DayOfYear: return day.dayOfYear();
    case Interval::Day: return day.day();
    case Interval::Weekday: return DaysIntoWeek(day, firstDay) + 1;
    case Interval::Week: return WeekOfYear(day, firstDay, firstWeek);
    case Interval::Hour: return moment.time().hour();
    case Interval::Minute: return moment.time().minute();
    // Seconds leave the switch for the return below, so that the function ends in a return on
    // every path.
    case Interval::Second: break;
    }
    return moment.time().second();
}

Value Part(Interval interval, const Value& date, Number firstDay = {}, Number firstWeek = {})
{
    return WithMoment(
        date, [&](const QDateTime& moment) { return Integer(DatePart(interval, moment, firstDay, firstWeek)); });
}

// Intervals not named here give 1, so these two are of use only after the caller has chosen months
// or seconds as the unit.
int MonthsOf(Interval interval) { return interval == Interval::Year ? 12 : interval == Interval::Quarter ? 3 : 1; }
int SecondsOf(Interval interval) { return interval == Interval::Hour ? 3600 : interval == Interval::Minute ? 60 : 1; }

Value DateAdd(Interval interval, int count, const QDateTime& moment)
{
    constexpr int MostMonths = 12 * 10000;
    // The bound on count keeps the product within an int: at most 120000 * 12 months. Qt moves a
    // day that the new month lacks to its last one, so 31 January and one month is the end of
    // February.
    if (interval <= Interval::Month)
        return AsDate(moment.addMonths(Within(-MostMonths, MostMonths, count) * MonthsOf(interval)));
    // DayOfYear, Day and Weekday all add plain days. The product is taken in 64 bits, since seven
    // times a large count would not fit an int.
    if (interval <= Interval::Week)
        return AsDate(moment.addDays(qint64(count) * (interval == Interval::Week ? 7 : 1)));
    return AsDate(moment.addSecs(qint64(count) * SecondsOf(interval)));
}

// Counts the borders between the two: from New Year's Eve to the next day is a year.
qint64 DateDiff(Interval interval, const QDateTime& from, const QDateTime& to, Number firstDay)
{
    // Gives each moment the number of the period it lies in; the difference of two such numbers is
    // the count of borders. By quarters, December 2023 is 24287 / 3 = 8095 and January 2024 is
    // 24288 / 3 = 8096, so one lies between.
    const auto period = [&](const QDateTime& moment) -> qint64 {
        const QDate day = moment.date();
        if (interval <= Interval::Month)
            return (day.year() * 12 + day.month() - 1) / MonthsOf(interval);
        // Counting from the year 1 keeps the seconds positive for the years that AsDate allows, so
        // the division rounds down throughout. From 10:59 to 11:00 is thus one hour.
        if (interval >= Interval::Hour)
            return Midnight(QDate(1, 1, 1)).secsTo(moment) / SecondsOf(interval);
        return (interval == Interval::Week ? StartOfWeek(day, firstDay) : day).toJulianDay();
    };
    // Week starts lie a multiple of seven days apart, so that division is exact. Weekday divides
    // the plain days and counts only full weeks: six days give 0, seven give 1.
    return (period(to) - period(from)) / (interval == Interval::Week || interval == Interval::Weekday ? 7 : 1);
}

QString FormatDateTime(const Value& date, int format)
{
    const TScriptLocale& locale = *TScriptLocale::Current();
    const QDateTime moment = MomentOf(date.ToDate());
    switch (Within(0, 4, format)) {
    case 0: return DateText(date.ToDate());
    case 1: return locale.Names().toString(moment.date(), locale.LongDate);
    case 2: return moment.date().toString(locale.ShortDate);
    // Serves formats 3 and 4; the second is the same in every locale.
    default: return moment.time().toString(format == 3 ? locale.LongTime : "HH:mm");
    }
}

QLocale::FormatType NameLength(std::optional<bool> brief)
{
    return brief.value_or(false) ? QLocale::ShortFormat : QLocale::LongFormat;
}
}

TScriptMembers DateFunctions(const TScriptMembers& before)
{
    return {"",
        {{"Now", [] { return QDateTime::currentDateTime(); }}, {"Date", [] { return Midnight(QDate::currentDate()); }},
            {"Time", [] { return OnDayZero(QTime::currentTime()); }},
            {"Timer", [] { return Finite(QTime::currentTime().msecsSinceStartOfDay() / 1000.0, vbSingle); }},
            {"Year", [](Value v) { return Part(Interval::Year, v); }},
            {"Month", [](Value v) { return Part(Interval::Month, v); }},
            {"Day", [](Value v) { return Part(Interval::Day, v); }},
            {"Hour", [](Value v) { return Part(Interval::Hour, v); }},
            {"Minute", [](Value v) { return Part(Interval::Minute, v); }},
            {"Second", [](Value v) { return Part(Interval::Second, v); }},
            {"Weekday", [](Value v, Number first) { return Part(Interval::Weekday, v, first); }},
            {"DatePart",
                [](QString interval, Value v, Number firstDay, Number firstWeek) {
                    return Part(IntervalNamed(interval), v, firstDay, firstWeek);
                }},
            {"DateAdd",
                [](QString interval, double count, Value v) {
                    // The fraction is cut off towards zero before the count becomes an int: 1.9
                    // adds 1, and -1.9 takes 1 away.
                    return WithMoment(v, [&](const QDateTime& moment) {
                        return DateAdd(IntervalNamed(interval), Value(std::trunc(count)).ToInt(), moment);
                    });
                }},
            {"DateDiff",
                [](QString interval, Value first, Value second, Number firstDay, Number) {
                    return WithMoment(first, [&](const QDateTime& from) {
                        return WithMoment(second,
                            [&](const QDateTime& to) { return DateDiff(IntervalNamed(interval), from, to, firstDay); });
                    });
                }},
            {"DateSerial",
                [](int16_t year, int16_t month, int16_t day) {
                    // Months and days beyond their range carry over, because both are added to 1
                    // January. Year 2024, month 3, day 0 goes to 1 March and one day back, to 29
                    // February.
                    return AsDate(Midnight(QDate(FullYear(year), 1, 1).addMonths(month - 1).addDays(day - 1)));
                }},
            {"TimeSerial",
                [](int16_t hour, int16_t minute, int16_t second) {
                    // The time is a fraction of a day: 12:30 is 45000 / 86400, about 0.52. Parts
                    // out of range carry over, and 25 hours come to more than one day.
                    return Value::Real(vbDate, (hour * 3600 + minute * 60 + second) / 86400.0);
                }},
            {"DateValue", [](Value v) { return WithMoment(v, [](const QDateTime& m) { return Midnight(m.date()); }); }},
            {"TimeValue",
                [](Value v) { return WithMoment(v, [](const QDateTime& m) { return OnDayZero(m.time()); }); }},
            {"MonthName",
                [](int month, std::optional<bool> brief) {
                    return TScriptLocale::Current()->Names().standaloneMonthName(
                        Within(1, 12, month), NameLength(brief));
                }},
            {"WeekdayName",
                [](int day, std::optional<bool> brief, Number first) {
                    // With no first day given, 0 asks for the locale's, whereas Weekday starts
                    // from Sunday. Day 2 of a week from Sunday is (7 + 2 - 2) % 7 + 1 = 1, Qt's
                    // Monday.
                    const int ofWeek = (FirstDayOfWeek(first.value_or(0)) + Within(1, 7, day) - 2) % 7 + 1;
                    return TScriptLocale::Current()->Names().standaloneDayName(ofWeek, NameLength(brief));
                }},
            {"FormatDateTime", [](Value v, Number format) { return FormatDateTime(v, format.value_or(0)); }}},
        nullptr, &before};
}
}
