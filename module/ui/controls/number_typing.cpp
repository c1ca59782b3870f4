/*
 * Turns the text of a number field and its caret into a new text for a key, a paste or a deletion;
 * a refused key or paste gives nothing. TypeIntoNumber holds the rules for one key.
 * PasteIntoNumber sends a cleaned number through it character by character, and accepted edits end
 * in Regroup, which puts the thousands signs back. CompleteDate stands apart: it fills up a partly
 * typed date from today.
 */
#include "module/ui/controls/number_typing.h"
#include "module/core/format/calendar.h"
#include "module/core/format/numbers.h"
#include "module/core/format/written_number.h"
#include "platform/ui/clipboard.h"
#include <QRegularExpression>

// Divides the digits before the decimals anew. What stands right of the caret stays right of it.
static TTypedText Regroup(const TNumberField& field, const QString& text, int caret)
{
    if (!field.grouped)
        return {text, caret};
    const TNumberSigns signs = NumberSigns();
    // Thousands signs are not counted, since regrouping changes their number. With "." for
    // thousands and the caret after "12" in "12345", three digits stand right of it, and in
    // "12.345" it comes to stand after "12" again.
    const auto right = std::count_if(text.begin() + caret, text.end(), [&](QChar c) { return c != signs.thousands; });
    const bool minus = text.startsWith('-');
    const qsizetype point = text.indexOf(signs.decimal), end = point < 0 ? text.size() : point;
    QString whole = text.mid(minus, end - minus).remove(signs.thousands);
    while (whole.size() > 1 && whole[0] == '0')
        whole.remove(0, 1);
    // From the right, so that places further left stay valid: "1234567" becomes "1234.567", then
    // "1.234.567".
    for (qsizetype at = whole.size() - 3; at > 0; at -= 3)
        whole.insert(at, signs.thousands);
    const QString result = (minus ? "-" : "") + whole + text.mid(end);
    qsizetype place = result.size();
    for (auto left = right; left > 0 && place > 0;)
        if (result[--place] != signs.thousands)
            left--;
    // A caret that lands behind a thousands sign moves before it.
    while (place > 0 && result[place - 1] == signs.thousands)
        place--;
    return {result, int(place)};
}

std::optional<TTypedText> TypeIntoNumber(
    const TNumberField& field, const QString& text, int start, int length, QChar key)
{
    const TNumberSigns signs = NumberSigns();
    QString rest = text;
    rest.remove(start, length);
    const qsizetype point = rest.indexOf(signs.decimal);
    if (key == signs.decimal) {
        if (!field.fraction || point >= 0)
            return {};
    } else if (key == '-') {
        // A minus goes to the very front. One inside the replaced selection no longer counts, as
        // rest is without it.
        if (start || rest.contains('-'))
            return {};
    } else if (key == '+') {
        if (!field.thousandsKey || rest.isEmpty())
            return {};
        return Regroup(field, rest + "000", int(rest.size()) + 3);
    } else if (key < '0' || key > '9' || (start == 0 && rest.startsWith('-')))
        return {};
    else if (point >= 0 && start > point) {
        // With two decimals "1,23" takes no third: 4 - 1 - 1 = 2. Right before the decimal sign a
        // digit still belongs to the whole part.
        if (field.decimals && rest.size() - point - 1 >= field.decimals)
            return {};
    } else if (field.digits) {
        // Without a decimal sign point is -1, and left() then gives the whole text.
        const auto before = rest.left(point);
        if (std::count_if(before.begin(), before.end(), [](QChar c) { return c.isDigit(); }) >= field.digits)
            return {};
    }
    return Regroup(field, rest.insert(start, key), start + 1);
}

// The number that a text is, as keys would type it; empty when it is none.
static QString WholeNumberIn(const QString& text)
{
    const auto number = ReadWrittenNumber(TClipboard::NumberIn(text));
    if (!number || number->digits.isEmpty() || number->whole == 0)
        return {};
    QString plain = number->digits;
    // whole is the place of the decimal sign: digits "123450" with 4 give "1234,50"; below zero
    // there is none.
    if (number->whole > 0)
        plain.insert(number->whole, NumberSigns().decimal);
    return number->negative ? '-' + plain : plain;
}

std::optional<TTypedText> PasteIntoNumber(
    const TNumberField& field, const QString& text, int start, int length, const QString& pasted)
{
    const TNumberSigns signs = NumberSigns();
    const QString plain = WholeNumberIn(pasted);
    // Decimals that are all zero do not count, so "12,00" can enter a field without decimals as
    // 12.
    const bool hasFraction = plain.section(signs.decimal, 1).remove('0').size();
    if (plain.isEmpty() || (hasFraction && !field.fraction))
        return {};
    TNumberField free = field;
    free.grouped = false;  // groups once, at the end
    TTypedText now{text, start};
    for (qsizetype i = 0; i < plain.size(); i++) {
        auto next = TypeIntoNumber(free, now.text, now.caret, i ? 0 : length, plain[i]);
        if (next)
            now = *next;
        else if (plain[i] == signs.decimal || now.text.contains(signs.decimal))
            break;  // decimals that the field has no place for
        else
            return {};
    }
    return Regroup(field, now.text, now.caret);
}

TTypedText DeleteFromNumber(const TNumberField& field, const QString& text, int start, int length, bool forward)
{
    QString rest = text;
    if (!length) {  // a sign between thousands goes with the digit after it
        const QChar thousands = NumberSigns().thousands;
        if (forward) {
            while (start < rest.size() && rest[start] == thousands)
                start++;
            length = start < rest.size();
        } else {
            // With the caret behind the sign in "1.234", this steps over it and takes the 1, which
            // leaves "234".
            while (start > 0 && rest[start - 1] == thousands)
                start--;
            length = start > 0;
            start -= length;
        }
    }
    return Regroup(field, rest.remove(start, length), start);
}

std::optional<QDateTime> CompleteDate(const QString& typed, const QDateTime& today)
{
    static const QRegularExpression digits("[0-9]+");
    QStringList parts;
    for (auto part = digits.globalMatch(typed); part.hasNext();)
        parts += part.next().captured();
    // One unbroken run is cut by place: "0502" is day and month, "050226" has a year, too.
    if (parts.size() == 1 && parts[0].size() > 2) {
        const QString all = parts[0];
        parts = {all.left(2), all.mid(2, 2)};
        if (all.size() > 4)
            parts += all.mid(4);
    }
    if (parts.isEmpty() || parts.size() > 3)
        return {};
    // The month must be added before the year, for parts are read by place.
    if (parts.size() < 2)
        parts += QString::number(LocalizationConvert::GetLocalMonthFromDateTime(today));
    const int year = LocalizationConvert::GetLocalYearFromDateTime(today);
    if (parts.size() < 3)
        parts += QString::number(year);
    if (!IsFarsiCalendarActive())
        return ParseDate(parts.join('.'));
    // A year of two digits or less gets the century of today: in 1404, "03" becomes 1400 + 3 =
    // 1403.
    const int typedYear = parts[2].toInt();
    const QDateTime date = LocalizationConvert::EnCodeToLocalDate(
        parts[2].size() > 2 ? typedYear : year / 100 * 100 + typedYear, parts[1].toInt(), parts[0].toInt());
    return date.isValid() ? std::optional(date) : std::nullopt;
}

QString GetDateEditMask() { return "!90/90/0000;1;_"; }
