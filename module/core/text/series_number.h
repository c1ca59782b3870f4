#pragma once
#include <QString>

QString WholeSeriesNumber(const QString& typed);  // M16 is M00000000000016; empty for what is no series and its number
