// The calendar in which the session's user counts: the Gregorian one, in Iran the Persian one. Dates stay what they are
// in programs, fields and tables; only what people read and type is in their calendar.
#pragma once
#include "module/core/format/dates.h"
#include <QCalendar>

bool IsFarsiCalendarActive();
QCalendar SessionCalendar();

namespace LocalizationConvert {
QString DateToLocalStr(const QDateTime& date);              // "16.11.1404"; empty for no date
QDateTime EnCodeToLocalDate(int year, int month, int day);  // invalid for a day that does not exist
int GetLocalYearFromDateTime(const QDateTime& date);
int GetLocalMonthFromDateTime(const QDateTime& date);
int GetLocalDayFromDateTime(const QDateTime& date);
QString GetLocalMonthName(int month);  // in the session's language
int GetLastDayOfMonth(const QDateTime& date);
QDateTime GetFirstDayDateOfMonth(const QDateTime& date);
QDateTime GetLastDayDateOfMonth(const QDateTime& date);
QDateTime GetFirstDayDateofYear(const QDateTime& date);
QDateTime GetLastDayDateOfYear(const QDateTime& date);
}
