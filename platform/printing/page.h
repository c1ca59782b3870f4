// One sheet with everything in its place. Lengths are millimetres from the upper left corner.
#pragma once
#include "platform/printing/fonts.h"
#include <variant>

struct TPageRect {
    double X = 0, Y = 0, Width = 0, Height = 0;
    double Right() const { return X + Width; }
    double Bottom() const { return Y + Height; }
};
enum class TTextAlign : uint8_t { Left, Right, Center };
struct TStroke {
    double Width = 0.2;
    TInk Color = 0;
};

struct TPlacedText {  // one line
    double X, Baseline;
    QString Text;
    TPageFont Font;
};
struct TPlacedLine {
    double X1, Y1, X2, Y2;
    TStroke Stroke;
};
struct TPlacedFill {  // several areas are painted as one shape, so that no seams show between them
    std::vector<TPageRect> Areas;
    TInk Color;
};
struct TPlacedPicture {
    TPageRect Area;
    QByteArray File;  // PNG or JPEG
};
using TPlaced = std::variant<TPlacedText, TPlacedLine, TPlacedFill, TPlacedPicture>;

struct TPage {
    double Width = 210, Height = 297;  // A4, upright
    std::vector<TPlaced> Items;        // later ones cover earlier ones

    // One line whose top is at `y`, aligned within `width`; it is neither wrapped nor cut.
    void Text(double x, double y, double width, const QString& text, const TPageFont& font,
        TTextAlign align = TTextAlign::Left);
    // Wrapped into as many lines as it needs. Answers their height.
    double Paragraph(double x, double y, double width, const QString& text, const TPageFont& font,
        TTextAlign align = TTextAlign::Left);
    void Line(double x1, double y1, double x2, double y2, const TStroke& stroke = {});
    void Frame(const TPageRect& area, const TStroke& stroke = {});
    void Fill(const TPageRect& area, TInk color);
    // As large as fits, in its proportions, at the area's upper left. Raises for what is neither PNG nor JPEG.
    void Picture(const TPageRect& area, const QByteArray& file);
    void Append(const TPage& part, double dx, double dy);  // what was laid out apart, moved by so much

    QString PlainText() const;  // as it is read: a line for each baseline, its texts divided by " | "
};
using TPages = std::vector<TPage>;

struct TPixelSize {
    int Width = 0, Height = 0;
};
TPixelSize PictureSize(const QByteArray& file);  // 0 x 0: neither PNG nor JPEG
