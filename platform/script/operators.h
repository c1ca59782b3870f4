// The operators of the language, with its rules for widening and for Null.
#pragma once
#include "platform/script/value.h"
#include <compare>

namespace script {
using Operator = TScriptValue (*)(const TScriptValue&, const TScriptValue&);
TScriptValue Add(const TScriptValue& a, const TScriptValue& b);
TScriptValue Subtract(const TScriptValue& a, const TScriptValue& b);
TScriptValue Multiply(const TScriptValue& a, const TScriptValue& b);
TScriptValue Divide(const TScriptValue& a, const TScriptValue& b);
TScriptValue DivideWhole(const TScriptValue& a, const TScriptValue& b);
TScriptValue Modulo(const TScriptValue& a, const TScriptValue& b);
TScriptValue Power(const TScriptValue& a, const TScriptValue& b);
TScriptValue And(const TScriptValue& a, const TScriptValue& b);
TScriptValue Or(const TScriptValue& a, const TScriptValue& b);
TScriptValue Xor(const TScriptValue& a, const TScriptValue& b);
TScriptValue Eqv(const TScriptValue& a, const TScriptValue& b);
TScriptValue Imp(const TScriptValue& a, const TScriptValue& b);
TScriptValue Is(const TScriptValue& a, const TScriptValue& b);
TScriptValue Negate(const TScriptValue& a);
TScriptValue Not(const TScriptValue& a);

// Of a number and a text the number is less, unless one of them is written out in the script: then the other follows
// it.
enum class Mixed { NumberIsLess, AsNumbers, AsTexts };
std::partial_ordering Compare(const TScriptValue& a, const TScriptValue& b, Mixed mixed);  // unordered with Null

TScriptValue Widened(int64_t value, TVarType least);  // in that type, or the first wider one that holds it
TScriptValue Finite(double value, TVarType type = vbDouble);
__extension__ using Wide = __int128;
int64_t DivideToEven(Wide value, int64_t divisor);
}
