/*
 * Changes, compares, splits and checks short texts, each function on its own and without shared
 * state. The functions for codes rest on the Turkish pairs of i, which are exchanged before Qt
 * changes the case of the rest. The list functions turn several parts into one text and back, and
 * the last two translate colours between a number and its hexadecimal form.
 */
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include <QRegularExpression>
#include <QUuid>

// By hand, letter for letter: the two Turkish pairs differ from what every locale-free routine does, and nothing
// depends on the machine.
QString UpperCaseForDB(const QString& text)
{
    QString result = text;
    result.replace(QChar('i'), QChar(u'İ')).replace(QChar(u'ı'), QChar('I'));
    return result.toUpper();
}

QString LowerCaseForDB(const QString& text)
{
    QString result = text;
    result.replace(QChar(u'İ'), QChar('i')).replace(QChar('I'), QChar(u'ı'));
    return result.toLower();
}

int CompareTextForDB(const QString& a, const QString& b) { return SortKey(a.trimmed()).compare(SortKey(b.trimmed())); }

QChar FirstCharOrDefault(const QString& text, QChar byDefault)
{
    // A control character at the start counts as no text.
    return text.isEmpty() || text[0] < ' ' ? byDefault : text[0];
}
QString PadLeftChar(const QString& text, int width, QChar fill) { return text.rightJustified(width, fill); }
QString RemoveText(const QString& part, const QString& text)
{
    return part.isEmpty() ? text : QString(text).remove(part, Qt::CaseInsensitive);
}
QString ReplaceCharAll(QChar before, QChar after, QString text) { return text.replace(before, after); }

QString ReplaceFileNameChars(QString text, QChar instead)
{
    for (QChar& c : text)
        if (c < ' ' || QStringView(u":/*\\?><|&\"").contains(c))
            c = instead;
    return text;
}

bool StartsWithStr(const QString& prefix, const QString& text, bool ignoreCase)
{
    // Both sides are put in Turkish capitals, so istanbul starts with İST.
    return ignoreCase ? UpperCaseForDB(text).startsWith(UpperCaseForDB(prefix)) : text.startsWith(prefix);
}

QStringList SplitToList(QChar delimiter, const QString& text)
{
    QStringList parts;
    // Each round reads one part and then steps over blanks and at most one delimiter. With a
    // semicolon, "a b;;c" gives a, b, an empty part and c.
    for (qsizetype i = 0; i < text.size();) {
        QString part;
        if (text[i] == '"') {  // "" inside is one quote
            // At a doubled quote the body adds one and steps over the other. A quote that is never
            // closed takes the rest of the text; the position then lies past the end, which is why
            // each later loop tests it first.
            for (i++; i < text.size() && (text[i] != '"' || (i + 1 < text.size() && text[i + 1] == '"')); i++) {
                part += text[i];
                i += text[i] == '"';
            }
            i++;
        } else {
            // The delimiter may itself be a blank such as a tab, so it is compared separately from
            // the blanks here and below.
            while (i < text.size() && text[i] != delimiter && text[i] > ' ')
                part += text[i++];
        }
        parts += part;
        while (i < text.size() && text[i] <= ' ' && text[i] != delimiter)
            i++;
        if (i < text.size() && text[i] == delimiter) {
            i++;
            // A delimiter at the very end still opens a last, empty part: "a;" gives two.
            if (i == text.size())
                parts += QString();
            while (i < text.size() && text[i] <= ' ' && text[i] != delimiter)
                i++;
        }
    }
    return parts;
}

QString JoinPipeList(const QStringList& parts) { return parts.join("|#|"); }
// Split alone would make one empty part of an empty text.
QStringList SplitPipeListEx(const QString& text) { return text.isEmpty() ? QStringList() : text.split("|#|"); }
QString JoinKeyValues(const QStringList& parts) { return parts.join("#$$#"); }

QString VarToText(const QVariant& value) { return value.isNull() ? QString() : value.toString(); }

QString TurkishToAscii(QString text)
{
    // Letters are paired by position, so both strings must keep the same length and order.
    static constexpr QStringView turkish = u"çğıöşüÇĞİÖŞÜâîûÂÎÛ", ascii = u"cgiosuCGIOSUaiuAIU";
    for (QChar& c : text)
        if (const qsizetype at = turkish.indexOf(c); at >= 0)
            c = ascii[at];
    return text;
}

QString NewGuidText() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }

bool IsValidEmail(const QString& text)
{
    // The \z allows nothing after the address, where a $ would let a final line break through.
    static const QRegularExpression address("^[A-Za-z0-9!#$%&'*+/=?^_`{|}~-]+(\\.[A-Za-z0-9!#$%&'*+/=?^_`{|}~-]+)*"
                                            "@([A-Za-z0-9]([A-Za-z0-9-]*[A-Za-z0-9])?\\.)+[A-Za-z]{2,}\\z");
    return text.size() <= 254 && address.match(text).hasMatch();
}

QString ColorToHexStr(uint32_t color)
{
    return QString::asprintf("%02X%02X%02X", color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF);
}

uint32_t HexStrToColor(const QString& hex)
{
    bool good = false;
    const uint32_t rgb = hex.toUInt(&good, 16);
    // FFF can be read as a number too, so the length is tested besides.
    if (!good || hex.size() != 6)
        RaiseWarning(QString("\"%1\" geçerli bir renk değil").arg(hex));
    // Red and blue change places and green stays: FF8000 gives 0x0080FF, which ColorToHexStr turns
    // back into FF8000.
    return rgb >> 16 | (rgb & 0xFF00) | (rgb & 0xFF) << 16;
}
