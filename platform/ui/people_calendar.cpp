/*
 * Translates day.month.year texts between two calendars by way of a QDate. PeoplesCalendar is
 * called anew for each conversion, so the answer follows whatever it returns at that moment.
 */
#include "platform/ui/people_calendar.h"
#include "platform/ui/form.h"
#include <QDate>

QCalendar (*PeoplesCalendar)() = [] { return QCalendar(); };

QCalendar UserCalendar(const TControl& field)
{
    // Must live until PeoplesCalendar has returned, which answers for the session in force.
    const SessionScope inForce(field.Form() ? field.Form()->session : CurrentSession());
    return PeoplesCalendar();
}

static QString Converted(const QString& text, QCalendar from, QCalendar to)
{
    if (from.isGregorian() && to.isGregorian())
        return text;
    // A short year, as in 05.02.26, fails the length test, and the text comes back unchanged.
    const QStringList parts = text.split('.');
    const QDate date = parts.size() == 3 && parts[2].size() == 4
        ? QDate(parts[2].toInt(), parts[1].toInt(), parts[0].toInt(), from)
        : QDate();
    return date.isValid() ? date.toString("dd.MM.yyyy", to) : text;
}

QString DateInTheirs(const QString& gregorian) { return Converted(gregorian, QCalendar(), PeoplesCalendar()); }
QString DateInOurs(const QString& typed) { return Converted(typed, PeoplesCalendar(), QCalendar()); }
