#include "module/core/format/numbers.h"
#include "module/core/format/written_number.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include <bit>
#include <charconv>

static constexpr int MostDecimals = 18;
static constexpr std::array<double, MostDecimals + 1> PowerOf10 = {
    1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18};

// A half counts as reached when the value is the double next to it (2.675 is stored as 2.67499999999999982), or when it
// lacks no more than calculations lose: 8 units in the last place, and never more than half a unit of the fifth further
// decimal, so that amounts that really have more decimals keep their side.
double RoundToDecimals(long double value, int decimals)
{
    if (value == 0)  // as most discounts and foreign amounts are
        return 0;
    const double stored = std::fabs(double(value));
    if (decimals < 0) {
        const double power = PowerOf10[size_t(std::min(-decimals, MostDecimals))];
        return RoundToDecimals(value / power, 0) * power;
    }
    const double power = PowerOf10[size_t(std::min(decimals, MostDecimals))];
    const long double scaled = std::fabs(value) * power;
    if (!(scaled < 0x1p53L))  // no digit after these decimals fits into a double; neither is NaN rounded
        return double(value);
    // in the last place
    const double unit = std::bit_cast<double>(std::bit_cast<uint64_t>(stored) & 0x7FF0000000000000) * 0x1p-52 * power;
    const double missing = std::max(0.5 * unit, std::min(8 * unit, 0.5e-4));
    int64_t whole = int64_t(double(scaled));  // one too many just below a whole number: then the rest is negative
    const double rest = double(scaled - (long double)whole);
    whole += rest >= 0.5 - missing;
    return std::copysign(double(whole) / power, double(value)) + 0.0;  // + 0.0: no negative zero
}

TNumberSigns NumberSigns()
{
    const TBasisClass* session = CurrentSession();
    switch (session ? session->State().CalismaKulturNumarasi : 0) {
    case 1:
    case 2:
    case 6: return {'.', ','};
    case 3:
    case 5: return {',', QChar(0x00A0)};
    default: return {',', '.'};
    }
}

// Shortest exact text of the decimal value, with "." and without an exponent.
static std::string Digits(double value)
{
    char text[400];  // the largest double has 309 digits
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr};
}

QString FormatAmount(double value, const TAmountForm& form)
{
    const int decimals = form.decimals < 0 ? 8 : std::min(form.decimals, MostDecimals);
    const double rounded = RoundToDecimals(value, decimals);
    if (rounded == 0 && decimals == 0 && !form.zeroAsText)
        return {};
    std::string digits = Digits(rounded);
    const size_t point = std::min(digits.find('.'), digits.size());
    if (form.fixed && form.decimals != 0) {
        if (point == digits.size())
            digits += '.';
        digits.resize(point + 1 + size_t(decimals), '0');
    }
    const TNumberSigns signs = NumberSigns();
    QString text;
    text.reserve(qsizetype(digits.size() + digits.size() / 3));
    const size_t first = digits[0] == '-';
    for (size_t i = 0; i < digits.size(); i++) {
        if (form.thousands && i > first && i < point && (point - i) % 3 == 0)
            text += signs.thousands;
        text += i == point ? signs.decimal : QChar(digits[i]);
    }
    return text;
}

QString FormatNDSValue(double value, int decimals, TNDSOndalikTipi kind)
{
    return FormatAmount(value, {.decimals = decimals, .fixed = decimals >= 0 && kind == notTamGoster});
}

// "Foreign" signs count only where they leave no doubt: each group of thousands is whole.
static std::optional<TWrittenNumber> ReadWritten(const QString& given, TNumberSigns signs, bool foreign)
{
    const bool spaced = signs.thousands.isSpace();
    QStringView text = QStringView(given).trimmed();
    TWrittenNumber number{.negative = text.startsWith('-')};
    if (number.negative || text.startsWith('+'))
        text = text.mid(1);
    qsizetype group = -1;  // where the digits after the last thousands sign begin
    bool divided = false;  // the first group is one
    bool point = false;    // the last sign may be the decimal one, too
    const auto complete = [&] { return group < 0 || (divided && number.digits.size() - group == 3); };
    for (QChar c : text) {
        if (c >= '0' && c <= '9') {
            number.digits += c;
        } else if (number.whole >= 0 || !complete()) {
            return {};
        } else if (c == signs.decimal) {
            number.whole = number.digits.size();
        } else if (c == signs.thousands || (spaced && (c == ' ' || c == '.'))) {
            if (group < 0)
                divided = !number.digits.isEmpty() && number.digits.size() <= 3 && number.digits[0] != '0';
            group = number.digits.size();
            point = !c.isSpace();
        } else {
            return {};
        }
    }
    if (number.whole < 0 && !complete()) {
        if (!point || foreign)
            return {};
        number.whole = group;
    }
    return number;
}

std::optional<TWrittenNumber> ReadWrittenNumber(const QString& text)
{
    const TNumberSigns ours = NumberSigns(), theirs = ours.decimal == ',' ? TNumberSigns{'.', ','} : TNumberSigns();
    const auto number = ReadWritten(text, ours, false);
    return number ? number : ReadWritten(text, theirs, true);
}

static std::optional<double> Read(const QString& text)
{
    const std::optional<TWrittenNumber> number = ReadWrittenNumber(text);
    if (!number || number->digits.isEmpty())
        return {};
    std::string plain = number->digits.toStdString();
    if (number->whole >= 0)
        plain.insert(size_t(number->whole), 1, '.');
    double value = 0;
    if (std::from_chars(plain.data(), plain.data() + plain.size(), value).ec != std::errc())
        return {};
    return number->negative ? 0.0 - value : value;
}

static std::optional<int> ReadInteger(const QString& text)
{
    const std::optional<double> value = Read(text);
    if (!value || *value != std::floor(*value) || std::fabs(*value) > INT32_MAX)
        return {};
    return int(*value);
}

template <class T> static T Strict(const QString& text, const std::optional<T>& value)
{
    if (!value && !text.trimmed().isEmpty())
        RaiseWarning(QString("\"%1\" geçerli bir sayı değil").arg(text.trimmed()));
    return value.value_or(0);
}

double TextToFloat(const QString& text) { return Strict(text, Read(text)); }
int LocalStrToInt(const QString& text) { return Strict(text, ReadInteger(text)); }
double ParseAmount(const QString& text) { return Read(text).value_or(0); }
int StrToIntNoSeparators(const QString& text) { return ReadInteger(text).value_or(0); }
bool IsFloatText(const QString& text) { return Read(text).has_value(); }
bool IsIntegerText(const QString& text) { return ReadInteger(text).has_value(); }
