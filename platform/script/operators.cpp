/*
 * Computes the script language's arithmetic, bitwise and comparison operators on values of mixed
 * types. An arithmetic operator handles numbers itself and sends other operands through Converted,
 * which turns them into numbers and calls the same operator again. Results take their type from
 * both operands and widen where the value does not fit, in Widened for whole numbers and Finite
 * for real ones. The bitwise operators first bring each side to whole bits or Null, and Compare
 * answers unordered for Null.
 */
#include "platform/script/operators.h"
#include "platform/script/formats.h"
#include "platform/script/object.h"
#include <cfloat>

namespace script {
// Gives the narrowest type, from least upwards, that holds the value. Bytes 200 + 100 make the
// Integer 300, 3 - 5 in Bytes the Integer -2, and Integers 32767 + 1 a Long; past 32 bits the
// result is a Double.
TScriptValue Widened(int64_t value, TVarType least)
{
    if (least == vbByte && std::in_range<uint8_t>(value))
        return TScriptValue::Whole(vbByte, value);
    if (least != vbLong && std::in_range<int16_t>(value))
        return TScriptValue::Whole(vbInteger, value);
    return std::in_range<int32_t>(value) ? TScriptValue(int(value)) : TScriptValue(double(value));
}

TScriptValue Finite(double value, TVarType type)
{
    if (!std::isfinite(value))
        Raise(Overflow);
    if (type == vbDouble)
        return value;
    // A Single that grows too large becomes a Double instead of failing; only what a Double cannot
    // hold is an overflow.
    if (type == vbSingle)
        return std::abs(value) <= FLT_MAX ? TScriptValue::Real(vbSingle, float(value)) : value;
    return TScriptValue::Real(type, type == vbDate ? CheckedDate(value) : value);
}

// The range is symmetric: INT64_MIN is refused too, so a result can always be negated.
static int64_t Narrowed(Wide value)
{
    if (value > INT64_MAX || value < -INT64_MAX)
        Raise(Overflow);
    return int64_t(value);
}

// Rounds to the nearest whole number, a tie to the even one; the divisor must be positive. With
// divisor 10, 25 gives 2 with a doubled rest of 10, a tie, and stays at the even 2; 35 goes from 3
// to 4, and -35 from -3 to -4.
int64_t DivideToEven(Wide value, int64_t divisor)
{
    const Wide whole = value / divisor, twiceRest = (value < 0 ? -value : value) % divisor * 2;
    const bool away = twiceRest > divisor || (twiceRest == divisor && whole % 2 != 0);
    return Narrowed(away ? whole + (value < 0 ? -1 : 1) : whole);
}

// --- arithmetic

static bool Either(TVarType type, const TScriptValue& a, const TScriptValue& b)
{
    return a.Type() == type || b.Type() == type;
}

static TVarType WholeType(const TScriptValue& a, const TScriptValue& b)
{
    return Either(vbLong, a, b) ? vbLong : a.Type() == vbByte && b.Type() == vbByte ? vbByte : vbInteger;
}

// A Single stays one only beside what it holds without loss.
static TVarType RealType(const TScriptValue& a, const TScriptValue& b)
{
    const auto small = [](const TScriptValue& v) {
        return v.Type() == vbSingle || (v.IsWhole() && v.Type() != vbLong);
    };
    return Either(vbSingle, a, b) && small(a) && small(b) ? vbSingle : vbDouble;
}

static bool IsNumber(const TScriptValue& value)
{
    return value.IsReal() || value.IsWhole() || value.Type() == vbCurrency;
}

// Operands that are no numbers yet; Null goes through.
static TScriptValue Converted(Operator again, const TScriptValue& a, const TScriptValue& b)
{
    const TScriptValue left = a.Plain(), right = b.Plain();
    // Null is looked for before the conversion to numbers, so Null - "abc" is Null and the text is
    // never converted.
    return Either(vbNull, left, right) ? TScriptValue::Null() : again(left.ToNumber(), right.ToNumber());
}

static TScriptValue Sum(const TScriptValue& a, const TScriptValue& b, int sign)
{
    if (a.IsWhole() && b.IsWhole())
        return Widened(a.RawWhole() + sign * b.RawWhole(), WholeType(a, b));
    if (Either(vbDate, a, b)) {
        // One date minus another is a number of days; a date with any other number stays a date.
        const bool distance = sign < 0 && a.Type() == b.Type();
        return Finite(a.ToDouble() + sign * b.ToDouble(), distance ? vbDouble : vbDate);
    }
    if (Either(vbCurrency, a, b))
        return TScriptValue::Whole(vbCurrency, Narrowed(Wide(a.ToCurrency()) + sign * Wide(b.ToCurrency())));
    return Finite(a.ToDouble() + sign * b.ToDouble(), RealType(a, b));
}

TScriptValue Add(const TScriptValue& a, const TScriptValue& b)
{
    if (IsNumber(a) && IsNumber(b))
        return Sum(a, b, 1);
    // Objects give way to their plain values before the test for text, because such a value may
    // itself be text to be joined.
    if (Either(vbObject, a, b))
        return Add(a.Plain(), b.Plain());
    const auto textual = [](const TScriptValue& v) { return v.Type() == vbString || v.IsEmpty(); };
    // Only text with text or Empty is joined: "2" + "3" is "23", but "2" + 3 goes through
    // Converted and is 5.
    if (!Either(vbString, a, b) || !textual(a) || !textual(b))
        return Converted(Add, a, b);
    const QString left = a.ToText(), right = b.ToText();
    CheckTextLength(left.size() + right.size());
    return left + right;
}

TScriptValue Subtract(const TScriptValue& a, const TScriptValue& b)
{
    return IsNumber(a) && IsNumber(b) ? Sum(a, b, -1) : Converted(Subtract, a, b);
}

TScriptValue Multiply(const TScriptValue& a, const TScriptValue& b)
{
    if (a.IsWhole() && b.IsWhole())
        return Widened(a.RawWhole() * b.RawWhole(), WholeType(a, b));
    if (!IsNumber(a) || !IsNumber(b))
        return Converted(Multiply, a, b);
    // With no real operand and not both whole, at least one is Currency. Each factor carries the
    // scale S, so 1.5 * 2 is 1.5S * 2S = 3S², and one division by S leaves 3S. Wide holds the
    // product until then.
    if (!a.IsReal() && !b.IsReal())
        return TScriptValue::Whole(vbCurrency, DivideToEven(Wide(a.ToCurrency()) * b.ToCurrency(), CurrencyScale));
    return Finite(a.ToDouble() * b.ToDouble(), RealType(a, b));
}

TScriptValue Divide(const TScriptValue& a, const TScriptValue& b)
{
    if (!IsNumber(a) || !IsNumber(b))
        return Converted(Divide, a, b);
    // Tested before dividing, so that 0 / 0 reports an overflow and any other number over zero a
    // division by zero.
    if (b.ToDouble() == 0)
        Raise(a.ToDouble() == 0 ? Overflow : DivisionByZero);
    return Finite(a.ToDouble() / b.ToDouble(), RealType(a, b));
}

static TScriptValue WholeDivision(const TScriptValue& a, const TScriptValue& b, bool rest)
{
    const int64_t dividend = a.ToInt(), divisor = b.ToInt();
    if (divisor == 0)
        Raise(DivisionByZero);
    return Widened(
        rest ? dividend % divisor : dividend / divisor, a.IsWhole() && b.IsWhole() ? WholeType(a, b) : vbLong);
}

TScriptValue DivideWhole(const TScriptValue& a, const TScriptValue& b)
{
    return IsNumber(a) && IsNumber(b) ? WholeDivision(a, b, false) : Converted(DivideWhole, a, b);
}

TScriptValue Modulo(const TScriptValue& a, const TScriptValue& b)
{
    return IsNumber(a) && IsNumber(b) ? WholeDivision(a, b, true) : Converted(Modulo, a, b);
}

TScriptValue Power(const TScriptValue& a, const TScriptValue& b)
{
    if (!IsNumber(a) || !IsNumber(b))
        return Converted(Power, a, b);
    const double power = std::pow(a.ToDouble(), b.ToDouble());
    // A negative base with a broken exponent gives NaN. Zero to a negative power would give
    // infinity, which Finite would report as an overflow, so it is caught here.
    if (std::isnan(power) || (a.ToDouble() == 0 && b.ToDouble() < 0))
        Raise(InvalidCall);
    return Finite(power);
}

TScriptValue Negate(const TScriptValue& a)
{
    if (a.IsReal())
        return Finite(-a.RawReal(), a.Type());
    // Subtracting from zero lets the result widen: the Integer -32768 becomes the Long 32768, and
    // the Byte 5 the Integer -5.
    return Subtract(TScriptValue::Whole(vbInteger, 0), a);
}

// --- bits

// A Boolean, a whole number or Null.
static TScriptValue Bits(const TScriptValue& given)
{
    if (given.IsWhole() || given.IsNull())
        return given;
    if (given.IsObject())
        return Bits(given.Plain());
    // Text that is no number is read as a Boolean; "12" goes on to ToInt. The callers rely on
    // getting either Null or something that RawWhole can read.
    if (given.Type() == vbString && !ParseNumber(given.RawText()))
        return given.ToBool();
    return given.ToInt();
}

static TScriptValue WithBits(int64_t bits, const TScriptValue& a, const TScriptValue& b)
{
    if (a.Type() == vbBoolean && b.Type() == vbBoolean)
        return bits != 0;
    const TVarType type = WholeType(a, b);
    // Not sets the high bits of a Byte as well: ~5 is -6, and the mask brings it back to 250.
    return TScriptValue::Whole(type, type == vbByte ? bits & 0xFF : bits);
}

TScriptValue Not(const TScriptValue& a)
{
    const TScriptValue bits = Bits(a);
    return bits.IsNull() ? bits : WithBits(~bits.RawWhole(), bits, bits);
}

// Null is "not known": it decides nothing where the other side decides alone.
TScriptValue And(const TScriptValue& a, const TScriptValue& b)
{
    const TScriptValue left = Bits(a), right = Bits(b);
    if (!Either(vbNull, left, right))
        return WithBits(left.RawWhole() & right.RawWhole(), left, right);
    // 0 And Null is 0, while 5 And Null is Null. If both are Null, known is Null too, and either
    // branch answers Null.
    const TScriptValue& known = left.IsNull() ? right : left;
    return known.RawWhole() == 0 ? known : TScriptValue::Null();
}

TScriptValue Or(const TScriptValue& a, const TScriptValue& b)
{
    const TScriptValue left = Bits(a), right = Bits(b);
    if (!Either(vbNull, left, right))
        return WithBits(left.RawWhole() | right.RawWhole(), left, right);
    // The reverse of And: 5 Or Null is 5, while 0 Or Null is Null.
    const TScriptValue& known = left.IsNull() ? right : left;
    return known.RawWhole() != 0 ? known : TScriptValue::Null();
}

TScriptValue Xor(const TScriptValue& a, const TScriptValue& b)
{
    const TScriptValue left = Bits(a), right = Bits(b);
    return Either(vbNull, left, right)
        ? TScriptValue::Null()
        : WithBits(left.RawWhole() ^ right.RawWhole(), left, right);
}

// Built on the others, so Null follows their rules: it makes Eqv Null, but 0 Imp Null is -1, as
// Not 0 has all bits set. 5 Eqv 3 is Not 6, that is -7.
TScriptValue Eqv(const TScriptValue& a, const TScriptValue& b) { return Not(Xor(a, b)); }
TScriptValue Imp(const TScriptValue& a, const TScriptValue& b) { return Or(Not(a), b); }

// --- comparisons

TScriptValue Is(const TScriptValue& a, const TScriptValue& b)
{
    if (!a.IsObject() || !b.IsObject())
        Raise(ObjectRequired);
    // Two empty references are the same by the first test; Identity is asked only when both sides
    // have an object.
    return a.RawObject() == b.RawObject()
        || (a.RawObject() && b.RawObject() && a.RawObject()->Identity() == b.RawObject()->Identity());
}

static std::partial_ordering CompareWithText(const TScriptValue& number, const QString& text, Mixed mixed)
{
    if (number.IsEmpty() || mixed == Mixed::AsTexts)
        return number.ToText().compare(text) <=> 0;
    if (mixed == Mixed::NumberIsLess)
        return std::partial_ordering::less;
    // In the remaining mode the text takes on the kind of the other side, so the call back to
    // Compare no longer meets text and cannot return here.
    const TScriptValue other(text);
    if (number.Type() == vbBoolean)
        return Compare(number, Bits(other), mixed);
    return Compare(number, number.Type() == vbDate ? other.ToDate() : other.ToDouble(), mixed);
}

std::partial_ordering Compare(const TScriptValue& a, const TScriptValue& b, Mixed mixed)
{
    if (a.IsWhole() && b.IsWhole())
        return a.RawWhole() <=> b.RawWhole();
    if (Either(vbObject, a, b))
        return Compare(a.Plain(), b.Plain(), mixed);
    if (Either(vbArray, a, b) || Either(vbError, a, b))
        Raise(TypeMismatch);
    // Callers must expect unordered, for which less, equal and greater are all false. An array or
    // an error value beside Null has already raised.
    if (Either(vbNull, a, b))
        return std::partial_ordering::unordered;
    if (a.Type() == vbString && b.Type() == vbString)
        return a.RawText().compare(b.RawText()) <=> 0;
    if (b.Type() == vbString)
        return CompareWithText(a, b.RawText(), mixed);
    // The helper wants the text second; 0 <=> turns its answer round, so that less becomes
    // greater.
    if (a.Type() == vbString)
        return 0 <=> CompareWithText(b, a.RawText(), mixed);
    if (a.Type() == vbCurrency && b.Type() == vbCurrency)
        return a.RawWhole() <=> b.RawWhole();
    // Compared as Singles, a Single 0.1 equals a Double 0.1; as Doubles they would differ by the
    // Single's rounding. The limit keeps out values that a float cannot hold.
    if (Either(vbSingle, a, b) && std::max(std::abs(a.ToDouble()), std::abs(b.ToDouble())) <= FLT_MAX)
        return float(a.ToDouble()) <=> float(b.ToDouble());
    return a.ToDouble() <=> b.ToDouble();
}
}
