// The type of printed pages, measured from the font files. Lengths are millimetres. All digits are equally wide.
#pragma once
#include <QStringList>
#include <vector>

using TInk = uint32_t;  // 0xRRGGBB

struct TPageFont {
    double Size = 9;  // points
    bool Bold = false, Italic = false, Underline = false;
    bool Mono = false;  // all letters equally wide
    TInk Color = 0;
    bool operator==(const TPageFont&) const = default;

    double Width(QStringView text) const;  // of one line
    double Em() const { return Size * 25.4 / 72; }
    double LineHeight() const { return 1.25 * Em(); }
    double Ascent() const { return 0.97 * Em(); }  // from the top of a line to where the letters stand
    // The lines that fit: broken at "\n" and at blanks, a word longer than a line where it must. At least one.
    QStringList Wrapped(const QString& text, double width) const;
    QString Elided(const QString& text, double width) const;  // ends in "…" when it does not fit

    // For those who paint.
    struct TGlyph {
        uint32_t Index;
        double X;  // from the start of the text
    };
    std::vector<TGlyph> Glyphs(QStringView text) const;
    const QString& File() const;  // raises when the font is not installed
};
