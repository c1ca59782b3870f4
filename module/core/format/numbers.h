// Rounding, and numbers to and from people. Nothing else in the system rounds an amount.
#pragma once
#include "platform/base/value_types.h"
#include <concepts>

// Half away from zero on the decimal value: 2.675 gives 2.68, -12.345 gives -12.35. The noise that calculations leave
// after the last digit (1.1 * 1.15 is a hair below 1.265) does not cost a cent. The result equals the decimal literal:
// == 2.68 holds.
double RoundToDecimals(long double value, int decimals);
void RoundToDecimals(auto value, std::floating_point auto decimals) = delete;  // the value comes first
// What was parted and joined again is whole, so that an order closes with its last gram. A piece of a dozen needs more
// places than anybody types.
inline double RoundQuantity(long double quantity) { return RoundToDecimals(quantity, 10); }

struct TNumberSigns {
    QChar decimal = ',', thousands = '.';
};
TNumberSigns NumberSigns();  // of the session's culture; without a session those of Turkey

struct TAmountForm {
    int decimals = -1;       // -1: up to 8, none that are zero at the end
    bool fixed = false;      // all decimals, also when they are zero
    bool zeroAsText = true;  // false: 0 without fixed decimals gives an empty text
    bool thousands = true;
};
QString FormatAmount(double value, const TAmountForm& form = {});
QString FormatNDSValue(double value, int decimals, TNDSOndalikTipi kind = notTamGoster);  // "1.234,50"

// Strict: for everything that is saved or posted. Empty gives 0, a text that is no number raises EKorvanWarning.
// "1.234,50" and "1234.50" are the same number: written_number.h tells which sign is which.
double TextToFloat(const QString& text);
int LocalStrToInt(const QString& text);

// Lenient: 0 for a text that is no number. For display and filters only.
double ParseAmount(const QString& text);
int StrToIntNoSeparators(const QString& text);

bool IsFloatText(const QString& text);
bool IsIntegerText(const QString& text);
