// Conversions, arithmetic, and numbers for people.
#include "platform/script/library/library.h"
#include "platform/script/machine.h"
#include "platform/script/operators.h"
#include <bit>
#include <cfloat>

namespace script {
namespace {
// The value arrives as an int and is checked against Range before it gets its type, so CInt of
// 40000 raises Overflow instead of wrapping to a negative number.
template <class Range> TScriptValue Narrow(int value, TVarType type)
{
    if (!std::in_range<Range>(value))
        Raise(Overflow);
    return TScriptValue::Whole(type, value);
}

// Int and Fix keep the type of their number.
TScriptValue WithoutFraction(const TScriptValue& argument, bool down)
{
    // The variant type is looked at only after ToNumber, so a text is turned into a number first.
    return UnlessNull(argument, [&](const TScriptValue& plain) {
        const TScriptValue number = plain.ToNumber();
        if (number.IsReal())
            return Finite(down ? std::floor(number.RawReal()) : std::trunc(number.RawReal()), number.Type());
        if (number.IsWhole())
            return number;
        // Currency is held as a whole count of ten-thousandths. For -2.5 the raw value is -25000
        // and the rest -5000. Fix takes away -0.5 and answers -2; Int lifts the rest to 5000,
        // takes away 0.5 and answers -3.
        const int64_t rest = number.RawWhole() % CurrencyScale;
        return Subtract(number, TScriptValue::Whole(vbCurrency, down && rest < 0 ? rest + CurrencyScale : rest));
    });
}

// Rounds halves to the even neighbour, unlike FixedDigits: 2.5 gives 2 and 3.5 gives 4. The caller
// must have refused negative decimals.
TScriptValue Round(const TScriptValue& number, int decimals)
{
    // Currency has four decimals, so asking for more than three leaves nothing to round. For real
    // numbers 10 to the 22 is the last power of ten that a Double holds exactly.
    if (number.IsWhole() || decimals > (number.IsReal() ? 22 : 3))
        return number;
    const double scale = std::pow(10, decimals);
    if (number.IsReal()) {
        const double scaled = number.RawReal() * scale;
        // At 1e15 and above hardly any fraction is left in a Double, so the number goes back as it
        // came instead of through a scaling that could disturb it.
        return std::abs(scaled) < 1e15 ? Finite(std::nearbyint(scaled) / scale, number.Type()) : number;
    }
    // For two decimals the step is 100: raw 12345, which is 1.2345, becomes 123 steps and then
    // 12300. The product is taken as Wide before the outer call turns it into the raw value.
    const int64_t step = CurrencyScale / int64_t(scale);
    return TScriptValue::Whole(vbCurrency, DivideToEven(Wide(DivideToEven(number.RawWhole(), step)) * step, 1));
}

TScriptValue Digits(const TScriptValue& argument, int base)
{
    return UnlessNull(argument, [&](const TScriptValue& plain) {
        const TScriptValue number = plain.ToNumber();
        // Negative numbers show their two's complement in the width of their type: Hex of -1 is
        // FFFF for an Integer and FFFFFFFF for the wider types.
        const uint bits = number.Type() == vbInteger ? uint16_t(number.ToInt()) : uint(number.ToInt());
        return QString::number(bits, base).toUpper();
    });
}

// The same row of numbers for the same seed: a congruence modulo 2 to the 24.
TScriptValue Rnd(Machine& machine, double argument)
{
    constexpr uint32_t Modulus = 1 << 24;
    uint32_t& seed = machine.randomSeed;
    // A negative argument sets the seed from its own bits, so the same one gives the same number
    // again. The lower bound keeps a large negative Double inside the range of float before the
    // cast.
    if (const auto bits = std::bit_cast<uint32_t>(float(std::max<double>(argument, -FLT_MAX))); argument < 0)
        seed = bits + (bits >> 24);
    // Zero skips this step and so repeats the last number. The product may wrap at 2 to the 32,
    // which does no harm, since that is a multiple of the modulus.
    if (argument != 0)
        seed = (seed * 1140671485 + 12820163) % Modulus;
    // The seed is below the modulus after a step, so the answer is from 0 up to but not including
    // 1.
    return TScriptValue::Real(vbSingle, double(seed) / Modulus);
}

void Randomize(Machine& machine, std::optional<double> number)
{
    const double given = number.value_or(QTime::currentTime().msecsSinceStartOfDay() / 1000.0);
    const auto high = uint32_t(std::bit_cast<uint64_t>(given) >> 32);
    // Only bits 8 to 23 are replaced and the low eight stay. The same number given twice therefore
    // need not start the same row, unless the seed was first set by a negative Rnd.
    machine.randomSeed = (machine.randomSeed & 0xFF) | ((high ^ high >> 16) & 0xFFFF) << 8;
}

// Digits for people round halves away from zero, on the fifteen digits that a Double shows.
QString FixedDigits(const TScriptValue& number, int decimals, int shift)
{
    // Answers bare digits without sign or point, the last decimals of them being the fraction.
    // Currency is read from its raw whole number, so it does not pass through the rounding of a
    // Double.
    const bool exact = number.Type() == vbCurrency;
    const QString shown = QString::number(std::abs(number.ToDouble()), 'e', 14);
    QString digits = exact ? QString::number(number.RawWhole()).remove('-') : shown.left(16).remove('.');
    // point counts the digits before the decimal point and may be negative. 12.5 is shown with
    // exponent 1, so point is 2; Currency 0.0005 has the single digit 5, so point is -3.
    const int point = shift + (exact ? int(digits.size()) - 4 : shown.mid(17).toInt() + 1);
    const int zeros = std::max(1 - point, 1);  // one takes a carry
    // One digit more than wanted is kept to decide the rounding, and the rest is cut. Currency
    // 0.0005 with three decimals becomes 00005, and the last 5 carries to give 0001.
    digits = (QString(zeros, '0') + digits).leftJustified(zeros + point + decimals + 1, '0', true);
    bool carry = digits.back() >= u'5';
    digits.chop(1);
    // The carry runs left through nines: 9.995 with two decimals is 09995, then 0999 with a carry,
    // then 1000. The zero put in front stops it before it leaves the text.
    for (qsizetype i = digits.size(); carry && i-- > 0;) {
        carry = digits[i] == u'9';
        digits[i] = carry ? QChar('0') : QChar(digits[i].unicode() + 1);
    }
    return digits;
}

// FormatNumber(number, decimals, leading zero, brackets for the minus, groups) and its two sisters.
QString Formatted(const TScriptValue& argument, TScriptArgs options, const QString& pattern, int shift = 0)
{
    const auto option = [&](int i, bool usual) {
        // -2 stands for the usual setting, the same as an option left out; other values count as
        // on unless they are 0.
        const int state = options.Has(i) ? options[i].ToInt() : -2;
        return state == -2 ? usual : state != 0;
    };
    const TScriptValue plain = argument.Plain();
    if (plain.IsNull())
        Raise(TypeMismatch);
    const TScriptLocale& locale = *TScriptLocale::Current();
    const TScriptValue number = plain.ToNumber();
    // -1 asks for the usual two decimals. Less than that or more than 255 raises InvalidCall.
    const int wanted = options.Has(0) ? Within(-1, 255, options[0].ToInt()) : -1, decimals = wanted < 0 ? 2 : wanted;
    const QString digits = FixedDigits(number, decimals, shift);
    QString whole = digits.chopped(decimals);
    while (whole.startsWith('0'))
        whole.remove(0, 1);
    // Goes from right to left so that places still to come do not shift: 1234567 gets its signs at
    // 4 and then at 1. The test for i above 0 keeps one from standing in front.
    for (qsizetype i = whole.size() - 3; i > 0 && option(3, true); i -= 3)
        whole.insert(i, QChar(locale.Group));
    // Without the leading zero 0.5 shows as a bare fraction, but with no decimals the zero must
    // stay or the text would be empty.
    if (whole.isEmpty() && (option(1, true) || !decimals))
        whole = "0";
    const QString text = pattern.arg(decimals ? whole + QChar(locale.Decimal) + digits.right(decimals) : whole);
    // The digits are looked at after rounding, so -0.001 with two decimals loses its minus and
    // shows as zero.
    if (number.ToDouble() >= 0 || digits.count('0') == digits.size())
        return text;
    return option(2, false) ? '(' + text + ')' : '-' + text;
}

double Defined(bool allowed, double result)
{
    // The result was already computed by the caller, so for a forbidden argument it is dropped
    // here unseen.
    if (!allowed)
        Raise(InvalidCall);
    return Finite(result).RawReal();
}
}

TScriptMembers NumberFunctions()
{
    using Value = TScriptValue;
    // CByte takes the value unconverted because True counts as -1: the mask makes it 255, while a
    // number -1 fails in Narrow.
    return {"",
        {{"CBool", [](bool value) { return value; }},
            {"CByte",
                [](Value v) { return Narrow<uint8_t>(v.Type() == vbBoolean ? v.ToInt() & 0xFF : v.ToInt(), vbByte); }},
            {"CInt", [](int value) { return Narrow<int16_t>(value, vbInteger); }},
            {"CLng", [](int value) { return value; }},
            {"CSng",
                [](double value) {
                    // Compared while still a Double, since the largest Single is the limit and not
                    // the largest Double.
                    if (std::abs(value) > FLT_MAX)
                        Raise(Overflow);
                    return Finite(value, vbSingle);
                }},
            {"CDbl", [](double value) { return value; }},
            {"CCur", [](Value v) { return Value::Whole(vbCurrency, v.ToCurrency()); }},
            {"CDate", [](Value v) { return Value::Real(vbDate, v.ToDate()); }},
            {"CStr", [](QString text) { return text; }}, {"Hex", [](Value v) { return Digits(v, 16); }},
            {"Oct", [](Value v) { return Digits(v, 8); }}, {"Int", [](Value v) { return WithoutFraction(v, true); }},
            {"Fix", [](Value v) { return WithoutFraction(v, false); }},
            {"Round",
                [](Value v, std::optional<int> decimals) {
                    // The decimals are checked inside the function for non-Null values, so a Null
                    // number answers Null even with negative decimals.
                    return UnlessNull(
                        v, [&](const Value& n) { return Round(n.ToNumber(), AtLeast(0, decimals.value_or(0))); });
                }},
            {"Abs",
                [](Value v) {
                    return UnlessNull(v, [](const Value& n) { return n.ToDouble() < 0 ? Negate(n) : n.ToNumber(); });
                }},
            {"Sgn", [](double x) { return Integer((x > 0) - (x < 0)); }},
            {"Sqr", [](double x) { return Defined(x >= 0, std::sqrt(x)); }},
            {"Log", [](double x) { return Defined(x > 0, std::log(x)); }},
            {"Exp", [](double x) { return Finite(std::exp(x)); }}, {"Sin", [](double x) { return std::sin(x); }},
            {"Cos", [](double x) { return std::cos(x); }}, {"Tan", [](double x) { return std::tan(x); }},
            {"Atn", [](double x) { return std::atan(x); }},
            {"Rnd", [](Machine& m, std::optional<double> argument) { return Rnd(m, argument.value_or(1)); }},
            {"Randomize", [](Machine& m, std::optional<double> number) { Randomize(m, number); }},
            {"RGB",
                [](int red, int green, int blue) {
                    // A part above 255 is cut to 255, but a negative one raises InvalidCall. Red
                    // takes the lowest byte: 1, 2, 3 gives 1 + 512 + 196608 = 197121.
                    const auto part = [](int value) { return std::min(AtLeast(0, value), 255); };
                    return part(red) | part(green) << 8 | part(blue) << 16;
                }},
            {"FormatNumber", [](Value v, TScriptArgs options) { return Formatted(v, options, "%1"); }},
            {"FormatPercent", [](Value v, TScriptArgs options) { return Formatted(v, options, "%1%", 2); }},
            {"FormatCurrency",
                [](Value v, TScriptArgs options) { return Formatted(v, options, TScriptLocale::Current()->Money); }}}};
}
}
