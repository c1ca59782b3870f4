// Dates, the empty date and periods. An empty date is an invalid QDateTime; old rows hold 1 January 1900 for it.
#pragma once
#include <QDateTime>
#include <QString>
#include <optional>

inline QDateTime EmptyDate() { return {}; }
bool IsZeroDate(const QDateTime& date);          // none, or not after 1 January 1900
QDateTime DateOf(int year, int month, int day);  // midnight; invalid for a day that does not exist
QDateTime Today();

QString DateText(const QDateTime& date);       // "05.02.2026", as people read it; empty for no date
QString DateTimeText(const QDateTime& date);   // "05.02.2026 14:30"
QString DateToYMDText(const QDateTime& date);  // "260205", as keys hold it
// of people ("5.2.26", "05022026") or ISO; nothing when it is no date
std::optional<QDateTime> ParseDate(const QString& text);

int YearOfDate(const QDateTime& date);
int MonthOfDate(const QDateTime& date);
int DayOfDate(const QDateTime& date);
int DaysInMonthOfDate(const QDateTime& date);
QDateTime FirstDayOfMonthInYear(int month, const QDateTime& date);

enum TPeriodType : uint8_t { ptYear, ptQuarter, ptMonth, ptWeek, ptDay };  // weeks begin on Monday, as ISO counts them
QDateTime PeriodStartDate(TPeriodType kind, int year, int number);         // numbers count from 1
QDateTime PeriodEndDate(TPeriodType kind, int year, int number);
// moved by periods; without a date the start of period "count"
QDateTime PeriodDateRange(TPeriodType kind, int year, int count, const QDateTime& date);
