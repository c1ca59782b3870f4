#include "platform/base/turkish.h"

namespace {
struct Tables {  // up to Latin Extended-A; beyond it a letter stands for itself
    static constexpr int size = 0x180;
    std::array<char16_t, size> order{}, search{};
    Tables()
    {
        for (int c = 0; c < size; c++) {
            const QChar lower = QChar(c).toLower();
            const QString parts = lower.decomposition();
            order[size_t(c)] = char16_t(lower.unicode() < 'a' ? lower.unicode() : lower.unicode() + 64);
            search[size_t(c)] = parts.isEmpty() || !parts[0].isLetter() ? lower.unicode() : parts[0].unicode();
        }
        const QString alphabet = "aâbcçdefgğhıiîjklmnoöpqrsştuüûvwxyz";
        for (int i = 0; i < alphabet.size(); i++) {
            const QChar letter = alphabet[i];
            const QChar upper = letter == 'i' ? QChar(u'İ') : letter == u'ı' ? QChar('I') : letter.toUpper();
            order[letter.unicode()] = order[upper.unicode()] = char16_t('a' + i);
        }
        search[u'ı'] = search[u'İ'] = search['I'] = 'i';
    }
};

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

QString SortKey(const QString& text) { return Map(text, Letters().order); }
QString SearchText(const QString& text) { return Map(text, Letters().search); }

void AddSearchText(std::string& to, std::string_view utf8)
{
    const auto& table = Letters().search;
    auto put = [&to](unsigned c) {
        if (c < 0x80)
            to += char(c);
        else
            to += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
    };
    for (size_t i = 0; i < utf8.size(); i++) {
        const auto first = uint8_t(utf8[i]);
        const unsigned two = (first & 0x1F) << 6 | (i + 1 < utf8.size() ? uint8_t(utf8[i + 1]) & 0x3F : 0);
        if (first < 0x80)
            put(table[first]);
        else if (first >> 5 == 6 && two < table.size()) {  // two bytes: all letters of the Turkish alphabet
            put(table[two]);
            i++;
        } else
            to += utf8[i];
    }
}
