// The unit that an e-document names, among those of a stock.
#pragma once
#include "module/edoc/rules/codes/code_lists.h"
struct TGnlKalem;

struct TStatedUnit {
    int Number = 0;          // 1 to 5, of the stock's units; 0: it has no such unit
    long double Pieces = 1;  // of the stock's first unit, in which the books count, in one of this

    double Quantity(long double stated) const;  // both for the first unit
    double Price(long double stated) const;
};
TStatedUnit StatedUnit(const TGnlKalem& card, const QString& code, const TUnitCodeList& units);
QString HasNoUnit(const QString& stock, const QString& code, const TUnitCodeList& units);  // for the user

// The other way: so many pieces in a unit of which `ratio` is one piece. It has the usual decimals, and more where
// those would lose some of the goods.
double QuantityInUnit(long double pieces, long double ratio, int decimals);
