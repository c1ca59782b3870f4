/*
 * Sorts and searches Turkish texts through two tables that are filled once, at first use. One
 * table turns a letter into its place in the order, the other into its plain small letter. SortKey
 * and SearchText map a whole QString; AddSearchText uses the search table directly on UTF-8 bytes.
 * TurkishOrder tries the bytes first and builds sort keys only when these do not decide, and
 * SearchPattern writes the same tolerance as a regular expression.
 */
#include "platform/base/turkish.h"

namespace {
struct Tables {  // up to Latin Extended-A; beyond it a letter stands for itself
    static constexpr int size = 0x180;
    std::array<char16_t, size> order{}, search{};
    Tables()
    {
        // Other codes from 'a' on move up by 64, which leaves room for the 35 letters placed
        // below, 'a' to 'a' + 34. A decomposition counts only if it begins with a letter: ş
        // becomes s, but a sign such as ½ stays.
        for (int c = 0; c < size; c++) {
            const QChar lower = QChar(c).toLower();
            const QString parts = lower.decomposition();
            order[size_t(c)] = char16_t(lower.unicode() < 'a' ? lower.unicode() : lower.unicode() + 64);
            search[size_t(c)] = parts.isEmpty() || !parts[0].isLetter() ? lower.unicode() : parts[0].unicode();
        }
        const QString signs = "_-,;:!?.'\"()[]{}@*/\\&#%`^+<=>|~$0123456789";  // as the database has them
        // Signs and digits take the places from '!' on, below all letters. The point gets 40 and
        // the digit 0 gets 65, so "120.01" comes before "120002".
        for (int i = 0; i < signs.size(); i++)
            order[signs[i].unicode()] = char16_t('!' + i);
        const QString alphabet = "aâbcçdefgğhıiîjklmnoöpqrsştuüûvwxyz";
        for (int i = 0; i < alphabet.size(); i++) {
            const QChar letter = alphabet[i];
            const QChar upper = letter == 'i' ? QChar(u'İ') : letter == u'ı' ? QChar('I') : letter.toUpper();
            order[letter.unicode()] = order[upper.unicode()] = char16_t('a' + i);
        }
        search[u'ı'] = search[u'İ'] = search['I'] = 'i';
    }
};

// Gives exactly one character for each one, so places in the result are places in the text.
QString Map(const QString& text, const std::array<char16_t, Tables::size>& table)
{
    QString result(text.size(), Qt::Uninitialized);
    const QChar* from = text.constData();
    QChar* to = result.data();
    for (qsizetype i = 0; i < text.size(); i++)
        to[i] = from[i].unicode() < Tables::size ? QChar(table[from[i].unicode()]) : from[i].toLower();
    return result;
}
const Tables& Letters()
{
    static const Tables tables;
    return tables;
}
}

std::strong_ordering TurkishOrder(std::string_view a, std::string_view b)
{
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    const auto [inA, inB] = std::ranges::mismatch(a, b);
    // One text begins with the other, or they are equal: the shorter comes first.
    if (inA == a.end() || inB == b.end())
        return a.size() <=> b.size();
    // All before this place is equal, so two digits decide without the cost of building keys.
    if (isDigit(*inA) && isDigit(*inB))
        return *inA <=> *inB;
    const QString one = QString::fromUtf8(a), other = QString::fromUtf8(b);
    if (const int order = SortKey(one).compare(SortKey(other)))
        return order <=> 0;
    // The keys are equal, so the texts differ only in case, or in letters with one key: "ali"
    // comes before "Ali".
    const QChar differs = *std::ranges::mismatch(one, other).in1;  // small letters first
    return differs.isLower() ? std::strong_ordering::less : std::strong_ordering::greater;
}

QString SortKey(const QString& text) { return Map(text, Letters().order); }
QString SearchText(const QString& text) { return Map(text, Letters().search); }

// On bare pointers: every cell of a large table goes through here.
void AddSearchText(std::string& to, std::string_view utf8)
{
    static const char16_t* const table = Letters().search.data();
    const size_t before = to.size();
    to.append(utf8);  // no letter becomes longer
    char* const begin = to.data();
    char* out = begin + before;
    for (const char* in = out, * const end = begin + to.size(); in != end; in++) {
        const auto first = uint8_t(*in);
        if (first < 0x80) {
            *out++ = char(table[first]);
            continue;
        }
        // Puts together a letter of two bytes: ş is C5 9F, 5 << 6 | 1F = 15F. Longer letters, and
        // a first byte cut off at the end, get the size of the table and are copied as they are.
        const unsigned two = first >> 5 == 6 && in + 1 != end ? (first & 0x1F) << 6 | (in[1] & 0x3F) : Tables::size;
        if (two >= Tables::size) {  // all letters of the Turkish alphabet have one byte or two
            *out++ = *in;
            continue;
        }
        in++;
        const unsigned letter = table[two];
        // A letter that stays above 7F, such as ß, is written in two bytes again.
        if (letter >= 0x80)
            *out++ = char(0xC0 | letter >> 6);
        *out++ = char(letter < 0x80 ? letter : 0x80 | (letter & 0x3F));
    }
    // Marked letters shrink from two bytes to one, so the rest of the appended text is cut off.
    to.resize(size_t(out - begin));
}

// "şu1." becomes "[sSşŞ][uUüÜûÛ]1\.": letters turn into a choice of their forms, and ASCII signs
// get a backslash.
QString SearchPattern(const QString& text)
{
    static const QString groups[] = {"cCçÇ", "gGğĞ", "iIıİ", "oOöÖ", "sSşŞ", "uUüÜûÛ", "aAâÂ"};
    QString pattern;
    for (const QChar c : text) {
        const auto group = std::find_if(
            std::begin(groups), std::end(groups), [&](const QString& one) { return one.contains(c); });
        if (group != std::end(groups))
            pattern += '[' + *group + ']';
        else if (c.isLetter())
            pattern += QString("[%1%2]").arg(c.toLower(), c.toUpper());
        else
            pattern += c.isDigit() || c.isSpace() || c.unicode() > 127 ? QString(c) : QString('\\') + c;
    }
    return pattern;
}
