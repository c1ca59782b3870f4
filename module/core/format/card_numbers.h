// Numbers of payment cards as the system keeps them.
#pragma once
#include <QString>

QString KartNoKodla(const QString& KartNo);  // only the first six and the last four digits are ever kept
