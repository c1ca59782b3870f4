// Quantities in the units of a stock, and the terms that hold on a day.
#pragma once
#include "module/core/sql/literals.h"

struct TUnitRatios {  // as cards hold them: the first unit has PAYDA_1 / PAY_1 for each second one, PAYDA2 / PAY2 for a
                      // third
    double PAY_1 = 0, PAYDA_1 = 0, PAY2 = 0, PAYDA2 = 0;
};
// Units are 1 to 3. A ratio that is not above 0 changes nothing.
double OlcuBirimiCevir(const TUnitRatios& ratios, int fromUnit, int toUnit, double quantity);

// CARISTOK as it holds on a day, as a table of a statement: one row for each stock, variant, customer and branch.
SqlPiece GetCariStokJoinSQL(const QDateTime& day);
