/*
 * Builds a printed page as a list of placed items. Text aligns and places one line, Paragraph
 * stacks such lines, and Append copies another page's items with an offset. PlainText reads the
 * placed texts back from top to bottom, and PictureSize takes the size of a picture from its
 * header without decoding it.
 */
#include "platform/printing/page.h"
#include "platform/base/errors.h"
#include <QtEndian>

void TPage::Text(double x, double y, double width, const QString& text, const TPageFont& font, TTextAlign align)
{
    if (text.isEmpty())
        return;
    // A text 40 wide in a width of 100 moves by 60 to the right edge or by 30 to the centre; one
    // that is too wide sticks out on the left, or on both sides.
    if (align != TTextAlign::Left)
        x += (width - font.Width(text)) / (align == TTextAlign::Center ? 2 : 1);
    const double baseline = y + font.Ascent();
    Items.push_back(TPlacedText{x, baseline, text, font});
    if (font.Underline) {
        const double below = baseline + font.Em() / 8;
        Line(x, below, x + font.Width(text), below, {font.Em() / 18, font.Color});
    }
}

double TPage::Paragraph(double x, double y, double width, const QString& text, const TPageFont& font, TTextAlign align)
{
    double height = 0;
    // An empty text still counts one line of height, since Wrapped answers one empty line, though
    // Text places nothing for it.
    for (const QString& line : font.Wrapped(text, width)) {
        Text(x, y + height, width, line, font, align);
        height += font.LineHeight();
    }
    return height;
}

void TPage::Line(double x1, double y1, double x2, double y2, const TStroke& stroke)
{
    Items.push_back(TPlacedLine{x1, y1, x2, y2, stroke});
}

void TPage::Frame(const TPageRect& area, const TStroke& stroke)
{
    Line(area.X, area.Y, area.Right(), area.Y, stroke);
    Line(area.X, area.Bottom(), area.Right(), area.Bottom(), stroke);
    Line(area.X, area.Y, area.X, area.Bottom(), stroke);
    Line(area.Right(), area.Y, area.Right(), area.Bottom(), stroke);
}

void TPage::Fill(const TPageRect& area, TInk color) { Items.push_back(TPlacedFill{{area}, color}); }

void TPage::Picture(const TPageRect& area, const QByteArray& file)
{
    const TPixelSize size = PictureSize(file);
    if (size.Width <= 0 || size.Height <= 0)
        RaiseWarning("Resim PNG ya da JPEG olmalıdır. / A picture must be PNG or JPEG.");
    // 400 x 200 pixels in 100 x 100 mm: min(0.25, 0.5) = 0.25, so 100 x 50 mm. The test above
    // rules out a division by zero.
    const double scale = std::min(area.Width / size.Width, area.Height / size.Height);
    Items.push_back(TPlacedPicture{{area.X, area.Y, size.Width * scale, size.Height * scale}, file});
}

namespace {
struct Mover {
    double dx, dy;
    void operator()(TPageRect& area) const { area.X += dx, area.Y += dy; }
    void operator()(TPlacedText& text) const { text.X += dx, text.Baseline += dy; }
    void operator()(TPlacedLine& line) const { line.X1 += dx, line.X2 += dx, line.Y1 += dy, line.Y2 += dy; }
    void operator()(TPlacedFill& fill) const { std::ranges::for_each(fill.Areas, *this); }
    void operator()(TPlacedPicture& picture) const { (*this)(picture.Area); }
};
}

void TPage::Append(const TPage& part, double dx, double dy)
{
    // The part must be another page, as Items grows during the walk.
    for (const TPlaced& item : part.Items)
        std::visit(Mover{dx, dy}, Items.emplace_back(item));
}

QString TPage::PlainText() const
{
    // Baselines of 12.26 and 12.34 both round to 123 and share a line. The outer map sorts from
    // top to bottom, the inner one from left to right, and keeps texts with the same X.
    std::map<long, std::multimap<double, QString>> lines;  // by tenths of a millimetre
    for (const TPlaced& item : Items)
        if (const auto* text = std::get_if<TPlacedText>(&item))
            lines[std::lround(text->Baseline * 10)].emplace(text->X, text->Text);
    QString all;
    for (const auto& line : lines) {
        QStringList texts;
        for (const auto& text : line.second)
            texts += text.second;
        all += texts.join(" | ") + '\n';
    }
    return all;
}

TPixelSize PictureSize(const QByteArray& file)
{
    const char* bytes = file.constData();
    if (file.startsWith("\x89PNG") && file.size() >= 24)
        return {qFromBigEndian<int32_t>(bytes + 16), qFromBigEndian<int32_t>(bytes + 20)};
    // Each JPEG segment has a two-byte marker and then a length that counts itself but not the
    // marker: a length of 16 leads 18 bytes on. The frame segment holds the height before the
    // width.
    if (!file.startsWith("\xFF\xD8"))
        return {};
    // A JPEG is a chain of segments; the one that starts the frame tells the size.
    for (qsizetype at = 2; at + 9 <= file.size(); at += 2 + qFromBigEndian<uint16_t>(bytes + at + 2))
        if (const uint8_t kind = uint8_t(bytes[at + 1]); kind >= 0xC0 && kind <= 0xC2)
            return {qFromBigEndian<uint16_t>(bytes + at + 7), qFromBigEndian<uint16_t>(bytes + at + 5)};
    return {};
}
