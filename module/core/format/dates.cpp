/*
 * Recognises empty dates, turns dates into text and back, and calculates periods. ParseDate tries
 * ISO first, then the forms people type. Periods rest on Moved: a start is the year's first period
 * moved on, and an end is the day before the next start.
 */
#include "module/core/format/dates.h"
#include <QRegularExpression>

// An invalid day gives an invalid QDateTime, which IsZeroDate counts as empty.
static QDateTime Midnight(QDate day) { return QDateTime(day, QTime(0, 0)); }

bool IsZeroDate(const QDateTime& date) { return !date.isValid() || date.date() <= QDate(1900, 1, 1); }
QDateTime DateOf(int year, int month, int day) { return Midnight(QDate(year, month, day)); }
QDateTime Today() { return Midnight(QDate::currentDate()); }

QString DateText(const QDateTime& date) { return IsZeroDate(date) ? QString() : date.toString("dd.MM.yyyy"); }
QString DateTimeText(const QDateTime& date) { return IsZeroDate(date) ? QString() : date.toString("dd.MM.yyyy HH:mm"); }

// Years of two digits: up to 20 years ahead of today belong to this century, the others to the last one.
static int FullYear(int year, qsizetype digits)
{
    // The count of digits decides, not the value: "0026" stays year 26.
    if (digits > 2)
        return year;
    const int now = QDate::currentDate().year();
    // In 2026 the border is 46: 46 becomes 2046 and 47 becomes 1947.
    return year + now / 100 * 100 - (year > now % 100 + 20 ? 100 : 0);
}

std::optional<QDateTime> ParseDate(const QString& given)
{
    const QString text = given.trimmed();
    if (const QDateTime date = QDateTime::fromString(text, Qt::ISODate); date.isValid() && text.size() >= 10)
        return QDateTime(date.date(), date.time());  // as a local time: no zone is kept
    // The second separator must repeat the first: "5.2.26" fits, "5.2/26" does not.
    static const QRegularExpression people(
        "^(\\d{1,2})([./-])(\\d{1,2})\\2(\\d{4}|\\d{2})(?:\\s+(\\d{1,2}):(\\d{2})(?::(\\d{2}))?)?$");
    // The empty second group stands in for the separator, so day, month and year have the same
    // capture numbers in both patterns.
    static const QRegularExpression digits("^(\\d{2})()(\\d{2})(\\d{4}|\\d{2})$");
    QRegularExpressionMatch match = people.match(text);
    if (!match.hasMatch())
        match = digits.match(text);
    if (!match.hasMatch())
        return {};
    const QDate day(FullYear(match.captured(4).toInt(), match.capturedLength(4)), match.captured(3).toInt(),
        match.captured(1).toInt());
    // Parts not typed are empty captures and read as 0, so a date alone means midnight.
    const QTime time(match.captured(5).toInt(), match.captured(6).toInt(), match.captured(7).toInt());
    // The patterns check just the shape; 31.02.2026 and 25:00 are turned away here.
    if (!day.isValid() || !time.isValid())
        return {};
    return QDateTime(day, time);
}

int YearOfDate(const QDateTime& date) { return date.date().year(); }
int MonthOfDate(const QDateTime& date) { return date.date().month(); }
int DayOfDate(const QDateTime& date) { return date.date().day(); }
int DaysInMonthOfDate(const QDateTime& date) { return date.date().daysInMonth(); }
QDateTime FirstDayOfMonthInYear(int month, const QDateTime& date) { return DateOf(date.date().year(), month, 1); }

// Monday moves by 0 days, Sunday by -6.
static QDate Monday(QDate day) { return day.addDays(1 - day.dayOfWeek()); }

// A week first goes back to its Monday, even for a count of 0; the other kinds start from the day
// itself. Where the target month is shorter, Qt takes its last day: 31 January and one month give
// the end of February.
static QDate Moved(QDate day, TPeriodType kind, int count)
{
    switch (kind) {
    case ptYear: return day.addYears(count);
    case ptQuarter: return day.addMonths(3 * count);
    case ptMonth: return day.addMonths(count);
    case ptWeek: return Monday(day).addDays(7 * count);
    case ptDay: return day.addDays(count);
    }
    throw std::logic_error("unknown kind of period");
}

// Quarter 2 is 1 January moved by one quarter, 1 April. Week 1 may begin in the year before: for
// 2026 it starts on 29 December 2025.
QDateTime PeriodStartDate(TPeriodType kind, int year, int number)
{
    // Week 1 is the one with 4 January.
    return Midnight(Moved(kind == ptWeek ? QDate(year, 1, 4) : QDate(year, 1, 1), kind, number - 1));
}

QDateTime PeriodEndDate(TPeriodType kind, int year, int number)
{
    // One past the last period is fine: quarter 5 of 2026 starts on 1 January 2027, so quarter 4
    // ends on 31 December.
    return PeriodStartDate(kind, year, number + 1).addDays(-1);
}

QDateTime PeriodDateRange(TPeriodType kind, int year, int count, const QDateTime& date)
{
    // With a date, count is a distance and may be 0 or negative; without one it is a period's
    // number, counted from 1.
    return IsZeroDate(date) ? PeriodStartDate(kind, year, count) : Midnight(Moved(date.date(), kind, count));
}

QString DateToYMDText(const QDateTime& date) { return date.toString("yyMMdd"); }
