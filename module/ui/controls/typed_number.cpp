/*
 * Turns keys into the text of a number field while the meaning of a point is still open. At the
 * end of the number, Type collects the raw keys in typed, has Understood read them anew and keeps
 * the result in shown. Edits elsewhere go to TypeIntoNumber or DeleteFromNumber. Delete and Doubt
 * rely on typed only while the field's text still equals shown.
 */
#include "module/ui/controls/typed_number.h"
#include "module/core/format/numbers.h"
#include "module/core/format/written_number.h"

static bool IsPoint(QChar key)
{
    const QChar thousands = NumberSigns().thousands;
    return key == (thousands.isSpace() ? QChar('.') : thousands);
}

// Decimals that the field has no place for are not shown.
static std::optional<QString> Understood(const TNumberField& field, const QString& typed)
{
    const auto number = ReadWrittenNumber(typed);
    if (!number)
        return {};
    if (number->digits.isEmpty() && (number->whole < 0 || !field.fraction))
        return number->negative && number->whole < 0 ? std::optional<QString>("-") : std::nullopt;
    QString plain = number->digits;
    if (number->whole >= 0 && field.fraction)
        plain.insert(number->whole, NumberSigns().decimal);
    else if (number->whole >= 0)
        plain.truncate(number->whole);
    // A decimal sign without digits before it gets a zero: ",5" becomes "0,5" where the comma is
    // the decimal sign.
    if (number->whole == 0)
        plain.prepend('0');
    const auto shown = PasteIntoNumber(field, {}, 0, 0, number->negative ? '-' + plain : plain);
    return shown ? std::optional(shown->text) : std::nullopt;
}

std::optional<TTypedText> TTypedNumber::Type(
    const TNumberField& field, const QString& text, int start, int length, QChar key)
{
    const TNumberSigns signs = NumberSigns();
    const bool point = IsPoint(key), atEnd = start + length == text.size();
    if (!atEnd || !(key.isDigit() || point || key == signs.decimal)) {
        shown.clear();
        // A point gets into this branch only before the end of the text, so text[start] exists.
        if (point && !length && text[start] == signs.thousands)
            return TTypedText{text, start + 1};  // typed over
        return TypeIntoNumber(field, text, start, length, point ? signs.decimal : key);
    }
    const bool goesOn = !length && !text.isEmpty() && text == shown;
    const QString keys = (goesOn ? typed : text.left(start).remove(signs.thousands)) + key;
    const std::optional<QString> next = Understood(field, keys);
    if (!next)
        return {};
    // The key is kept even where the shown text stays the same, as with a decimal that has no
    // place: Doubt finds it by comparing typed with the text.
    typed = keys;
    shown = *next;
    // Over a marked number the same digit is a new beginning.
    return shown == text && !length ? std::nullopt : std::optional(TTypedText{shown, int(shown.size())});
}

TTypedText TTypedNumber::Delete(const TNumberField& field, const QString& text, int start, int length, bool forward)
{
    if (forward || length || start != text.size() || text != shown || text.isEmpty())
        return DeleteFromNumber(field, text, start, length, forward);
    // Keys that changed nothing on the screen go together with the last one that did. The loop
    // ends at the latest with typed empty, since text is not.
    while (shown == text) {
        typed.chop(1);
        shown = typed.isEmpty() ? QString() : Understood(field, typed).value_or(QString());
    }
    return {shown, int(shown.size())};
}

TTypedNumber::TDoubt TTypedNumber::Doubt(const TNumberField& field, const QString& text) const
{
    if (text != shown || shown.isEmpty())
        return None;
    if (ParseAmount(typed) != ParseAmount(text))
        return Cut;
    // A single point with no decimal sign shown was read as dividing thousands, as in "12.345".
    // Where the field takes one or two decimals there is no doubt: three digits would not fit.
    const bool thousands = std::ranges::count_if(typed, IsPoint) == 1 && !text.contains(NumberSigns().decimal);
    return thousands && field.fraction && (!field.decimals || field.decimals > 2) ? Thousands : None;
}
