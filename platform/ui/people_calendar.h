// The calendar in which people read and type dates. Programs, fields and tables always count in the Gregorian one.
#pragma once
#include <QCalendar>
#include <QString>
class TControl;

extern QCalendar (*PeoplesCalendar)();  // of the session in force; the module puts its own here

QCalendar UserCalendar(const TControl& field);  // of its form's session

// "05.02.2026" and "16.11.1404" are one day. A text that is no whole date stays as it is.
QString DateInTheirs(const QString& gregorian);
QString DateInOurs(const QString& typed);
