#pragma once
#include <QStringList>

// Tax codes of the special consumption tax (ÖTV), one for each list of its law.
inline const QStringList SpecialTaxCodes{"0071", "0073", "0074", "0075", "0076", "0077", "9077"};
