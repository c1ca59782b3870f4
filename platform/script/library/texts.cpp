// Functions of texts. Places count from 1.
#include "platform/script/library/library.h"
#include "platform/system/code_page.h"

namespace script {
Qt::CaseSensitivity Sensitivity(std::optional<int> compare)
{
    // Left out means 0, which tells capitals from small letters, and 1 does not. Other values
    // raise InvalidCall.
    return Within(0, 1, compare.value_or(0)) ? Qt::CaseInsensitive : Qt::CaseSensitive;
}

namespace {
using Value = TScriptValue;
using Number = std::optional<int>;
using Text = std::optional<QString>;

// Asc and Chr count in the Turkish code page of Windows.
QChar FirstOf(const QString& text)
{
    // An empty text has no first letter to read, so Asc and its sisters raise InvalidCall for it.
    if (text.isEmpty())
        Raise(InvalidCall);
    return text[0];
}

// Null goes through untouched and other values are handled as text, so Len of the number 12 is 2.
template <class F> Value WithText(const Value& argument, const F& function)
{
    return UnlessNull(argument, [&](const Value& plain) { return function(plain.ToText()); });
}

// Letter for letter, so that the length stays.
Value Mapped(const Value& argument, QChar (QChar::*change)() const)
{
    // The text is taken by value because the letters are changed in place. A letter whose capital
    // would need two letters, such as ß, stays as it is.
    return WithText(argument, [&](QString text) {
        for (QChar& c : text)
            c = (c.*change)();
        return text;
    });
}

Value Trimmed(const Value& argument, bool left, bool right)  // only blanks
{
    return WithText(argument, [&](const QString& text) {
        // Blanks are cut from a view, so the text is copied once at the end and not for each
        // blank. Tabs and line ends stay.
        QStringView rest(text);
        while (left && rest.startsWith(u' '))
            rest = rest.sliced(1);
        while (right && rest.endsWith(u' '))
            rest.chop(1);
        return rest.toString();
    });
}

// The functions that end in B count bytes, two a letter. A last half letter is filled up.
QByteArray Bytes(const QString& text) { return {reinterpret_cast<const char*>(text.utf16()), text.size() * 2}; }
QString OfBytes(QByteArray bytes)
{
    // Of 3 bytes the added zero makes 4 and so two letters; of 4 bytes it makes 5, and the halving
    // drops it again. LeftB of ab with 3 bytes thus gives ab back.
    bytes += '\0';
    return QString(reinterpret_cast<const QChar*>(bytes.constData()), bytes.size() / 2);
}

// InStr([start,] text, part [, compare])
Value InStr(TScriptArgs args, bool inBytes)
{
    if (args.Count() < 2 || args.Count() > 4)
        Raise(WrongArguments, "InStr");
    // The start is optional but stands first, so its presence is known from the count alone: a
    // compare mode can only be given together with a start. A start below 1 raises InvalidCall
    // even if a text is Null.
    const int first = args.Count() > 2, start = first ? AtLeast(1, args[0].ToInt()) : 1;
    const Value whole = args[first].Plain(), wanted = args[first + 1].Plain();
    if (whole.IsNull() || wanted.IsNull())
        return Value::Null();
    const QString text = whole.ToText(), part = wanted.ToText();
    // An empty text answers 0 even for an empty part; in other texts an empty part is found at the
    // start itself.
    if (text.isEmpty())
        return 0;
    // A part not found is -1 and so becomes 0. Searching bytes ignores the compare mode and
    // answers byte places: b in ab is at 3.
    return 1
        + int(inBytes ? Bytes(text).indexOf(Bytes(part), start - 1)
                      : text.indexOf(part, start - 1, Sensitivity(Argument<Number>(args, 3))));
}

int InStrRev(const QString& text, const QString& part, int start, Qt::CaseSensitivity sensitivity)
{
    // -1 means the end of the text. Otherwise start is the last letter a match may cover: in
    // abcabc, c from 5 is sought in abcab and found at 3.
    const int end = start == -1 ? int(text.size()) : AtLeast(1, start);
    // A start behind the end is not an error but finds nothing. After this test end is a length
    // that the text has.
    if (end > text.size())
        return 0;
    return part.isEmpty() ? end : 1 + int(text.left(end).lastIndexOf(part, sensitivity));
}

QStringList Split(const QString& text, const QString& separator, int most, Qt::CaseSensitivity sensitivity)
{
    QStringList parts;
    // most is the largest number of parts: 0 gives none, -1 sets no limit and less raises
    // InvalidCall. An empty text has no parts, not one empty part.
    if (text.isEmpty() || AtLeast(-1, most) == 0)
        return parts;
    qsizetype from = 0;
    // The last part is kept for the rest, so a,b,c with most 2 gives a and b,c. With -1 the sizes
    // never meet. An empty separator skips the loop and leaves the text whole, as it would
    // otherwise match without moving on.
    while (!separator.isEmpty() && parts.size() + 1 != most) {
        const qsizetype at = text.indexOf(separator, from, sensitivity);
        if (at < 0)
            break;
        if (parts.size() >= TScriptArray::MostItems)
            Raise(OutOfMemory);
        parts += text.mid(from, at - from);
        from = at + separator.size();
    }
    return parts << text.mid(from);
}

QString Joined(const QStringList& parts, const QString& separator)
{
    int64_t length = 0;
    // The running length is checked before join takes the memory. It counts one separator too
    // many, so the check is slightly strict.
    for (const QString& part : parts)
        CheckTextLength(length += part.size() + separator.size());
    return parts.join(separator);
}

QStringList TextsOf(const Value& list)
{
    const Value array = list.Plain();
    // Only a list of one dimension has an order of items to join or filter.
    if (array.ToArray().Sizes.size() > 1)
        Raise(TypeMismatch);
    QStringList texts;
    for (const Value& item : array.ToArray().Items)
        texts += item.ToText();
    return texts;
}

QString Repeated(int count, QChar letter)
{
    // Both limits are checked before the text is made: a negative count raises InvalidCall and a
    // huge one fails without taking memory.
    CheckTextLength(AtLeast(0, count));
    return {count, letter};
}

QString Escape(const QString& text)
{
    // A letter grows to at most six, as in %u015F. The worst case is checked once in advance, so a
    // long text is refused even if it would have grown less.
    CheckTextLength(text.size() * 6);
    QString escaped;
    for (const QChar c : text) {
        const bool wide = c.unicode() > 0xFF;
        // The limit of 0x80 is needed because letters such as ç count as letters too. That one
        // becomes %E7, and ş, being above 0xFF, becomes %u015F; the fixed widths let Unescape tell
        // where a code ends.
        if (c.unicode() < 0x80 && (c.isLetterOrNumber() || QStringView(u"@*_+-./").contains(c)))
            escaped += c;
        else
            escaped += (wide ? "%u" : "%")
                + QString::number(c.unicode(), 16).toUpper().rightJustified(wide ? 4 : 2, '0');
    }
    return escaped;
}

QString Unescape(QStringView text)
{
    QString plain;
    while (!text.isEmpty()) {
        // %u takes four digits and a bare % takes two.
        const int sign = text.startsWith(u"%u") ? 2 : 1, digits = 2 * sign;
        const QStringView code = text.mid(sign, digits);
        // At the end of the text the code may be shorter than asked, hence the test of its size.
        // Letters from 0x80 are ruled out first, since isxdigit is defined only for values of an
        // unsigned char.
        const bool escaped = text[0] == u'%' && code.size() == digits
            && std::ranges::all_of(code, [](QChar c) { return c.unicode() < 0x80 && std::isxdigit(c.unicode()); });
        plain += escaped ? QChar(code.toUShort(nullptr, 16)) : text[0];
        // An incomplete code is no error: its percent sign is copied and reading goes on with the
        // next letter, so %zz stays %zz.
        text = text.sliced(escaped ? sign + digits : 1);
    }
    return plain;
}
}

TScriptMembers TextFunctions(const TScriptMembers& before)
{
    // Counts and places are mostly checked inside the function given to WithText, so Left of Null
    // with -1 answers Null instead of raising InvalidCall.
    return {"",
        {{"Len", [](Value v) { return WithText(v, [](const QString& s) { return s.size(); }); }},
            {"Left",
                [](Value v, int n) { return WithText(v, [&](const QString& s) { return s.left(AtLeast(0, n)); }); }},
            {"Right",
                [](Value v, int n) { return WithText(v, [&](const QString& s) { return s.right(AtLeast(0, n)); }); }},
            {"Mid",
                [](Value v, int start, Number n) {
                    // The place is moved to count from 0. A count left out becomes -1, which takes
                    // the rest, and a start behind the end gives an empty text.
                    return WithText(
                        v, [&](const QString& s) { return s.mid(AtLeast(1, start) - 1, n ? AtLeast(0, *n) : -1); });
                }},
            {"LenB", [](Value v) { return WithText(v, [](const QString& s) { return s.size() * 2; }); }},
            {"LeftB",
                [](Value v, int n) {
                    return WithText(v, [&](const QString& s) { return OfBytes(Bytes(s).left(AtLeast(0, n))); });
                }},
            {"RightB",
                [](Value v, int n) {
                    return WithText(v, [&](const QString& s) { return OfBytes(Bytes(s).right(AtLeast(0, n))); });
                }},
            {"MidB",
                [](Value v, int start, Number n) {
                    return WithText(v, [&](const QString& s) {
                        // Start and count are bytes here, so a cut may fall inside a letter;
                        // OfBytes then joins the bytes into new letters from that place on.
                        return OfBytes(Bytes(s).mid(AtLeast(1, start) - 1, n ? AtLeast(0, *n) : -1));
                    });
                }},
            {"InStr", [](TScriptArgs args) { return InStr(args, false); }},
            {"InStrB", [](TScriptArgs args) { return InStr(args, true); }},
            {"InStrRev",
                [](QString text, QString part, Number start, Number compare) {
                    return InStrRev(text, part, start.value_or(-1), Sensitivity(compare));
                }},
            {"UCase", [](Value v) { return Mapped(v, &QChar::toUpper); }},
            {"LCase", [](Value v) { return Mapped(v, &QChar::toLower); }},
            {"Trim", [](Value v) { return Trimmed(v, true, true); }},
            {"LTrim", [](Value v) { return Trimmed(v, true, false); }},
            {"RTrim", [](Value v) { return Trimmed(v, false, true); }},
            {"StrReverse",
                [](QString text) {
                    std::reverse(text.begin(), text.end());
                    return text;
                }},
            {"StrComp",
                [](Value a, Value b, Number compare) {
                    // Null on either side answers Null. The library promises only the sign of a
                    // comparison, so it is clamped to -1, 0 or 1.
                    return WithText(a, [&](const QString& left) {
                        return WithText(b, [&](const QString& right) {
                            return Integer(std::clamp(left.compare(right, Sensitivity(compare)), -1, 1));
                        });
                    });
                }},
            {"Replace",
                [](QString text, QString old, QString with, Number start, Number count, Number compare) {
                    // n replacements need n + 1 parts, so a count of 0 leaves one part and changes
                    // nothing. INT32_MAX is treated as no limit because adding 1 would overflow.
                    const int most = AtLeast(-1, count.value_or(-1));
                    // What stands before start is cut off and not given back: abcabc with a
                    // replaced by x from 4 on gives xbc.
                    return Joined(Split(text.mid(AtLeast(1, start.value_or(1)) - 1), old,
                                      most < 0 || most == INT32_MAX ? -1 : most + 1, Sensitivity(compare)),
                        with);
                }},
            {"Split",
                [](QString text, Text separator, Number most, Number compare) {
                    return Split(text, separator.value_or(" "), most.value_or(-1), Sensitivity(compare));
                }},
            {"Join", [](Value list, Text separator) { return Joined(TextsOf(list), separator.value_or(" ")); }},
            {"Filter",
                [](Value list, QString part, std::optional<bool> include, Number compare) {
                    QStringList texts = TextsOf(list);
                    // Removes the texts whose answer differs from include, so false keeps those
                    // without the part.
                    texts.removeIf([&](const QString& s) {
                        return s.contains(part, Sensitivity(compare)) != include.value_or(true);
                    });
                    return texts;
                }},
            {"Space", [](int count) { return Repeated(count, ' '); }},
            {"String",
                [](int count, Value letter) {
                    // A text gives its first letter, and an empty one raises InvalidCall. A number
                    // is taken modulo 256 as a place in the code page: 321 is read as 65.
                    return UnlessNull(letter, [&](const Value& c) {
                        return Repeated(
                            count, c.Type() == vbString ? FirstOf(c.RawText()) : AnsiCharacters()[c.ToInt() & 0xFF]);
                    });
                }},
            {"Asc",
                [](QString text) {
                    // A letter that the code page lacks answers the code of the question mark, 63.
                    const qsizetype code = AnsiCharacters().indexOf(FirstOf(text));
                    return Integer(code < 0 ? '?' : int(code));
                }},
            {"AscB", [](QString text) { return Value::Whole(vbByte, FirstOf(text).cell()); }},
            {"AscW", [](QString text) { return Integer(int16_t(FirstOf(text).unicode())); }},
            {"Chr", [](int code) { return QString(AnsiCharacters()[Within(0, 255, code)]); }},
            {"ChrB", [](int code) { return QString(QChar(Within(0, 255, code))); }},
            {"ChrW", [](int code) { return QString(QChar(char16_t(Within(-32768, 65535, code)))); }},
            {"Escape", [](QString text) { return Escape(text); }},
            {"Unescape", [](QString text) { return Unescape(text); }}},
        nullptr, &before};
}
}
