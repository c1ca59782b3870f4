#include "platform/ui/layout/layout.h"

namespace {
struct TLetter {
    uint16_t code, regular, bold;
};  // widths in 1/64 pixel
constexpr TLetter Letters[] = {
#include "platform/ui/layout/text_widths.inc"
};
constexpr int Unknown = 600;  // a letter outside the table

constexpr auto Widths = [] {  // by code: all that a Turkish form shows stands below 0x180
    std::array<std::array<uint16_t, 0x180>, 2> widths{};
    for (const TLetter& letter : Letters)
        if (letter.code < 0x180) {
            widths[0][letter.code] = letter.regular;
            widths[1][letter.code] = letter.bold;
        }
    return widths;
}();

int WidthOf(QChar c, bool bold)
{
    const char16_t code = c.unicode();
    if (code < 0x180)
        return Widths[bold][code];
    const auto* letter = std::ranges::find(Letters, code, &TLetter::code);
    return letter == std::end(Letters) ? Unknown : bold ? letter->bold : letter->regular;
}
}

int TextWidth(const QString& text, bool bold)
{
    int width = 0, widest = 0;
    for (qsizetype i = 0; i < text.size(); i++) {
        if (text[i] == '&' && ++i == text.size())  // marks the next letter; "&&" is a letter
            break;
        if (text[i] == '\n')
            width = 0;
        else
            widest = std::max(widest, width += WidthOf(text[i], bold));
    }
    return (widest + 63) / 64;
}

int TextWidth(const QString& text, const TFont& font)
{
    const int width = TextWidth(text, font.Style.contains(fsBold));
    return font.Height == 13 ? width : (width * font.Height + 12) / 13;
}

int FieldWidth(int characters) { return characters * WidthOf('0', false) / 64 + 16; }

// Titles are drawn a little bolder than texts.
int TitleWidth(const QString& title)
{
    return title.isEmpty() ? 0 : (TextWidth(title) + TextWidth(title, true) + 1) / 2 + 13;
}
