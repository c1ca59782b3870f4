// The session's calendar. It is the Gregorian one; another calendar takes the place of these bodies.
#pragma once
#include "module/core/format/dates.h"

namespace LocalizationConvert {
inline QString DateToLocalStr(const QDateTime& date) { return DateText(date); }
inline QDateTime EnCodeToLocalDate(int year, int month, int day) { return DateOf(year, month, day); }
inline int GetLocalYearFromDateTime(const QDateTime& date) { return YearOfDate(date); }
inline int GetLocalMonthFromDateTime(const QDateTime& date) { return MonthOfDate(date); }
inline int GetLocalDayFromDateTime(const QDateTime& date) { return DayOfDate(date); }
QString GetLocalMonthName(int month);                   // in the session's language
inline int GetLastDayOfMonth(const QDateTime& date) { return DaysInMonthOfDate(date); }
inline QDateTime GetFirstDayDateOfMonth(const QDateTime& date) { return DateOf(YearOfDate(date), MonthOfDate(date), 1); }
inline QDateTime GetLastDayDateOfMonth(const QDateTime& date) { return DateOf(YearOfDate(date), MonthOfDate(date), DaysInMonthOfDate(date)); }
inline QDateTime GetFirstDayDateofYear(const QDateTime& date) { return DateOf(YearOfDate(date), 1, 1); }
inline QDateTime GetLastDayDateOfYear(const QDateTime& date) { return DateOf(YearOfDate(date), 12, 31); }
}
constexpr bool IsFarsiCalendarActive() { return false; }
