/*
 * Reads and builds dates in the calendar of the session in force. The calendar is asked for anew
 * at each call, so the same date gives other parts under another session. First and last days are
 * found by taking a date apart in that calendar and encoding it again.
 */
#include "module/core/format/calendar.h"
#include "module/core/session/session.h"

// Without a session the Gregorian calendar holds.
bool IsFarsiCalendarActive() { return CurrentSession() && CurrentSession()->State().CalismaKulturNumarasi == 2; }
QCalendar SessionCalendar() { return IsFarsiCalendarActive() ? QCalendar(QCalendar::System::Jalali) : QCalendar(); }

namespace LocalizationConvert {
QString DateToLocalStr(const QDateTime& date)
{
    return IsZeroDate(date) ? QString() : date.toString("dd.MM.yyyy", SessionCalendar());
}

QDateTime EnCodeToLocalDate(int year, int month, int day)
{
    // Year, month and day are numbers of the session's calendar; the QDate made from them is the
    // same day in any calendar.
    const QDate date(year, month, day, SessionCalendar());
    return date.isValid() ? QDateTime(date, QTime(0, 0)) : QDateTime();
}

int GetLocalYearFromDateTime(const QDateTime& date) { return date.date().year(SessionCalendar()); }
int GetLocalMonthFromDateTime(const QDateTime& date) { return date.date().month(SessionCalendar()); }
int GetLocalDayFromDateTime(const QDateTime& date) { return date.date().day(SessionCalendar()); }

QString GetLocalMonthName(int month)
{
    const TBasisClass* session = CurrentSession();
    // Month 1 is Farvardin or January, depending on the calendar; the locale decides just the
    // language of the name.
    return SessionCalendar().standaloneMonthName(
        QLocale(session && session->State().AktifKorvanDilNo == 1 ? QLocale::English : QLocale::Turkish), month);
}

int GetLastDayOfMonth(const QDateTime& date) { return date.date().daysInMonth(SessionCalendar()); }
QDateTime GetFirstDayDateOfMonth(const QDateTime& date)
{
    return EnCodeToLocalDate(GetLocalYearFromDateTime(date), GetLocalMonthFromDateTime(date), 1);
}
QDateTime GetLastDayDateOfMonth(const QDateTime& date)
{
    // In a month of 31 days the first moves on by 30.
    return GetFirstDayDateOfMonth(date).addDays(GetLastDayOfMonth(date) - 1);
}
QDateTime GetFirstDayDateofYear(const QDateTime& date)
{
    return EnCodeToLocalDate(GetLocalYearFromDateTime(date), 1, 1);
}
QDateTime GetLastDayDateOfYear(const QDateTime& date)
{
    // The day before the next new year, so leap years need no rule here.
    return EnCodeToLocalDate(GetLocalYearFromDateTime(date) + 1, 1, 1).addDays(-1);
}
}
