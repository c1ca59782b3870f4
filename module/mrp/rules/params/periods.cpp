/*
 * Translates stored letters into kinds of periods, days into numbered periods and back, and counts
 * the periods between two days. An unknown kind is not an error everywhere: numbering treats it
 * like a year, while counting answers -1.
 */
#include "module/mrp/rules/params/periods.h"
#include <cmath>

int IndexOfCode(QChar code, std::string_view codes)
{
    for (size_t i = 0; i < codes.size(); i++)
        if (QChar(codes[i]).toUpper() == code.toUpper())
            return int(i);
    return -1;
}

TPeriodType PeriodTypeOf(QChar code)
{
    const int index = IndexOfCode(code, PeriodTypeCodes);
    return index < 0 ? ptUnknown : TPeriodType(index);
}

TPeriodNo GetPeriodNoOfDate(TPeriodType kind, QDate day)
{
    switch (kind) {
    // Months 1 to 3 give 1 and months 10 to 12 give 4.
    case ptQuarter: return {day.year(), (day.month() - 1) / 3 + 1};
    case ptMonth: return {day.year(), day.month()};
    case ptWeek: {
        TPeriodNo week;
        // Qt sets the year that the week belongs to, which can differ from that of the day: a 1
        // January on a Friday lies in week 53 of the year before.
        week.number = day.weekNumber(&week.year);
        return week;
    }
    case ptDay: return {day.year(), day.dayOfYear()};
    default: return {day.year(), 1};
    }
}

QDate PeriodStartOfNo(TPeriodType kind, TPeriodNo period)
{
    return PeriodStartDate(kind, period.year, period.number).date();
}

QDate PeriodEndOfNo(TPeriodType kind, TPeriodNo period)
{
    return PeriodEndDate(kind, period.year, period.number).date();
}

int PeriodCountBetween(TPeriodType kind, QDate start, QDate end)
{
    // The second test also catches ptUnknown, whose value is 255.
    if (start > end || kind > ptDay)
        return -1;
    const auto days = double(start.daysTo(end));
    switch (kind) {
    case ptYear: return int(std::nearbyint(days / 365.25));
    // Rounds to whole months first and then drops the rest: 1 January to 31 December is 364 days,
    // 12 months, 4 quarters, while 5 months give 1.
    case ptQuarter: return int(std::nearbyint(days / 30.4375)) / 3;
    case ptMonth: return int(std::nearbyint(days / 30.4375));
    case ptWeek: {
        // Widens both ends to whole weeks, so a Sunday and the Monday after it span 14 days and
        // count as 2.
        const QDate monday = start.addDays(1 - start.dayOfWeek()), nextMonday = end.addDays(8 - end.dayOfWeek());
        return int(monday.daysTo(nextMonday) / 7);
    }
    default: return int(days) + 1;
    }
}
