#include "module/core/format/dates.h"
#include "platform/base/check.h"

int main()
{
    const QDateTime day = DateOf(2026, 2, 5);
    for (const char* text : {"05.02.2026", "5.2.26", "5/2/2026", "05022026", "050226", "2026-02-05"})
        CHECK(ParseDate(text) == day);
    for (const char* text : {"", "31.02.2026", "2026", "5.2", "x", "5.2/2026", "2026-13-01"})
        CHECK(!ParseDate(text));
    CHECK(ParseDate("5.2.2026 14:30") == day.addSecs(14 * 3600 + 30 * 60)
        && ParseDate("01.01.65")->date().year() == 1965);
    CHECK(DateText(day) == "05.02.2026" && DateText(DateOf(1900, 1, 1)) == "" && IsZeroDate(EmptyDate())
        && !DateOf(2025, 2, 29).isValid());

    static constexpr struct {
        TPeriodType kind;
        int year, number, first, last;
    } periods[] = {{ptYear, 2026, 1, 20260101, 20261231}, {ptQuarter, 2026, 2, 20260401, 20260630},
        {ptMonth, 2024, 2, 20240201, 20240229}, {ptWeek, 2026, 1, 20251229, 20260104},
        {ptWeek, 2027, 1, 20270104, 20270110}, {ptWeek, 2026, 53, 20261228, 20270103},
        {ptDay, 2026, 60, 20260301, 20260301}};
    const auto number = [](const QDateTime& date) { return date.toString("yyyyMMdd").toInt(); };
    for (const auto& p : periods)
        CHECK(number(PeriodStartDate(p.kind, p.year, p.number)) == p.first
            && number(PeriodEndDate(p.kind, p.year, p.number)) == p.last);
    CHECK(number(PeriodDateRange(ptWeek, 0, 2, day)) == 20260216
        && number(PeriodDateRange(ptMonth, 0, 1, DateOf(2026, 1, 31))) == 20260228);
    CHECK(number(PeriodDateRange(ptQuarter, 2026, 3, {})) == 20260701);
    CHECK(DaysInMonthOfDate(day) == 28 && FirstDayOfMonthInYear(11, day) == DateOf(2026, 11, 1));
    return failures;
}
