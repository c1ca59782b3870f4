// Periods of planning. Whole days are QDate; weeks belong to the year that holds their Thursday.
#pragma once
#include "module/core/format/dates.h"
#include <QDate>
#include <compare>
#include <string_view>

// the letters that tables hold, in the order of the values
inline constexpr std::string_view PeriodTypeCodes = "YCAHG";  // TPeriodType: yıl, çeyrek, ay, hafta, gün
inline constexpr TPeriodType ptUnknown{255};                  // a letter that names no period

int IndexOfCode(QChar code, std::string_view codes);  // ignores case; -1: it is none of them
TPeriodType PeriodTypeOf(QChar code);

struct TPeriodNo {
    int year = 0, number = 0;  // counted from 1 within the year
    auto operator<=>(const TPeriodNo&) const = default;
};
TPeriodNo GetPeriodNoOfDate(TPeriodType kind, QDate day);
QDate PeriodStartOfNo(TPeriodType kind, TPeriodNo period);
QDate PeriodEndOfNo(TPeriodType kind, TPeriodNo period);  // its last day

// What was due a year before a plan and is still open was forgotten, not closed. None: the plan has no first day.
inline QDate AcikBelgeBaslangici(QDate BasTar, QDate Bugun)
{
    return BasTar.isValid() ? std::min(BasTar, Bugun).addYears(-1) : QDate();
}

// Weeks and days that the two days touch, both included; of longer periods the rounded distance. -1: end before start.
int PeriodCountBetween(TPeriodType kind, QDate start, QDate end);
