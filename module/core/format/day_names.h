#pragma once
#include "module/core/messages/catalogue.h"
#include <QStringList>

// The days among which somebody chooses: those of the week from Sunday on, or of the month, "1" to "31".
inline QStringList DayNames(bool ofWeek)
{
    QStringList names;
    for (int day = 0; day < (ofWeek ? 7 : 31); day++)
        names += ofWeek ? GetModuleMessageText(709 + day, 16) : QString::number(day + 1);
    return names;
}
