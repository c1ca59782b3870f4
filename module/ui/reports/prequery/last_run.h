// The name under which a pre-query form keeps the choices of the run that emptied its lists (TPreQuery).
#pragma once
#include <QString>

inline const QString RanWith = "RanWith";
