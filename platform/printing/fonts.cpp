/*
 * Measures, wraps, shortens and positions text for printing by the glyph widths in font files.
 * FaceOf finds and reads a face at its first use, through fontconfig and FreeType, and keeps it
 * until the program ends. The methods of TPageFont add up widths from its table, in parts of an
 * em, and scale them by Em(); as they share that table, measured and placed text agree.
 */
#include "platform/printing/fonts.h"
#include "platform/base/errors.h"
#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <mutex>
#include FT_ADVANCES_H

namespace {
struct Letter {
    uint16_t glyph = 0;
    float width = 0;  // of an em
};

struct Face {
    QString file;
    std::vector<Letter> letters;  // by UTF-16 unit; never changed once read, so any thread may measure
};

QString FindFile(const QByteArray& name)
{
    using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;
    const Pattern wish(FcNameParse(reinterpret_cast<const FcChar8*>(name.constData())), FcPatternDestroy);
    FcConfigSubstitute(nullptr, wish.get(), FcMatchPattern);
    FcDefaultSubstitute(wish.get());
    FcResult result;
    const Pattern found(FcFontMatch(nullptr, wish.get(), &result), FcPatternDestroy);
    FcChar8* file = nullptr;
    if (found)
        FcPatternGetString(found.get(), FC_FILE, 0, &file);
    // The path belongs to the found pattern and is copied before that is freed.
    return QString::fromUtf8(reinterpret_cast<const char*>(file));
}

Face ReadFace(const TPageFont& font)
{
    QByteArray name = font.Mono ? "DejaVu Sans Mono" : "DejaVu Sans:width=semicondensed";
    name += font.Bold ? ":weight=bold" : ":weight=book";
    name += font.Italic ? ":slant=oblique" : ":slant=roman";
    Face read{FindFile(name), {}};

    FT_Library library = nullptr;
    FT_Init_FreeType(&library);
    // Freeing the library also closes the face opened from it.
    const std::unique_ptr<FT_LibraryRec_, decltype(&FT_Done_FreeType)> freed(library, FT_Done_FreeType);
    FT_Face face = nullptr;
    if (FT_New_Face(library, read.file.toUtf8().constData(), 0, &face))
        RaiseWarning("Yazı tipi bulunamadı / Font not found: " + name);
    const auto letter = [&](FT_UInt glyph) {
        FT_Fixed advance = 0;
        FT_Get_Advance(face, glyph, FT_LOAD_NO_SCALE, &advance);
        return Letter{uint16_t(glyph), float(advance) / face->units_per_EM};
    };
    // Every entry starts as the question mark, so a character that the font lacks is measured and
    // placed as one.
    read.letters.assign(0x10000, letter(FT_Get_Char_Index(face, '?')));
    FT_UInt glyph = 0;
    // The walk ends at glyph 0; characters beyond 0xFFFF get no entry, since the table goes by
    // UTF-16 unit.
    for (FT_ULong c = FT_Get_First_Char(face, &glyph); glyph && c < 0x10000; c = FT_Get_Next_Char(face, c, &glyph))
        read.letters[c] = letter(glyph);
    std::fill_n(read.letters.begin(), 32, read.letters[' ']);
    return read;
}

const Face& FaceOf(const TPageFont& font)
{
    static std::array<Face, 8> faces;
    static std::array<std::once_flag, 8> read;
    // Size, colour and underline play no part: bold mono is 1 + 4 = 5, whatever its size.
    const size_t i = size_t(font.Bold + 2 * font.Italic + 4 * font.Mono);
    // If reading raises, the flag stays unset and the next caller tries again.
    std::call_once(read[i], [&] { faces[i] = ReadFace(font); });
    return faces[i];
}

// How many letters from the start fit.
qsizetype Fitting(const TPageFont& font, QStringView text, double width)
{
    const Letter* letters = FaceOf(font).letters.data();
    // The small surplus lets a text fit into exactly its own Width despite rounding.
    double left = width / font.Em() + 1e-4;
    qsizetype count = 0;
    for (const QChar c : text) {
        left -= letters[c.unicode()].width;
        if (left < 0)
            break;
        count++;
    }
    return count;
}
}

double TPageFont::Width(QStringView text) const
{
    const Letter* letters = FaceOf(*this).letters.data();
    double width = 0;
    for (const QChar c : text)
        width += letters[c.unicode()].width;
    return width * Em();
}

QStringList TPageFont::Wrapped(const QString& text, double width) const
{
    if (!text.contains('\n') && Fitting(*this, text, width) == text.size())
        return {text};
    QStringList lines;
    for (QStringView rest : QStringView(text).split('\n')) {
        if (rest.endsWith('\r'))
            rest.chop(1);
        do {
            // At least one letter is taken, or a width below one letter would loop forever.
            const qsizetype fit = std::max<qsizetype>(1, Fitting(*this, rest, width));
            // The search starts at the first letter that no longer fits: with "ab cde" and two
            // fitting, the blank at 2 gives "ab" and then "cde".
            const qsizetype blank = fit < rest.size() ? rest.lastIndexOf(' ', fit) : -1;
            const qsizetype end = std::min(blank > 0 ? blank : fit, rest.size());
            lines += rest.left(end).toString();
            rest = rest.mid(end).trimmed();
        } while (!rest.isEmpty());
    }
    return lines;
}

QString TPageFont::Elided(const QString& text, double width) const
{
    if (Fitting(*this, text, width) == text.size())
        return text;
    // The room for "…" is set aside first; if too little is left for a letter, it stands alone.
    return text.left(Fitting(*this, text, width - Width(u"…"))) + u'…';
}

std::vector<TPageFont::TGlyph> TPageFont::Glyphs(QStringView text) const
{
    const Letter* letters = FaceOf(*this).letters.data();
    std::vector<TGlyph> glyphs;
    glyphs.reserve(size_t(text.size()));
    double x = 0;
    for (const QChar c : text) {
        glyphs.push_back({letters[c.unicode()].glyph, x});
        x += letters[c.unicode()].width * Em();
    }
    return glyphs;
}

const QString& TPageFont::File() const { return FaceOf(*this).file; }
