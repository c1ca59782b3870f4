/*
 * Draws laid-out pages through cairo into PDF bytes held in memory, and writes them to a path when
 * asked. PdfOf makes one painter per document, adds the pages in order and takes the bytes from
 * Finish, which must come last because it closes the surface. The Paint overloads share one
 * context scaled to millimetres. Glyphs gather until the font changes, something else is painted
 * or the page ends; the other overloads flush them first, so that things overlap in the order
 * given.
 */
#include "platform/printing/pdf.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include <cairo-ft.h>
#include <cairo-pdf.h>
#include <cstring>
#include <mutex>

namespace {
constexpr double kPoints = 72 / 25.4;  // in a millimetre
using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;

// The lock covers both the lookup and the filling, since faces is shared by painters on different
// threads. A new key starts as a null pointer, which marks a face still to be made.
cairo_font_face_t* FaceOfFile(const QString& file)  // kept for the life of the program
{
    static std::mutex guard;
    static QHash<QString, cairo_font_face_t*> faces;
    const std::lock_guard lock(guard);
    cairo_font_face_t*& face = faces[file];
    if (!face) {
        FcPattern* pattern = FcPatternCreate();
        FcPatternAddString(pattern, FC_FILE, reinterpret_cast<const FcChar8*>(file.toUtf8().constData()));
        FcPatternAddInteger(pattern, FC_INDEX, 0);
        face = cairo_ft_font_face_create_for_pattern(pattern);
        FcPatternDestroy(pattern);
    }
    return face;
}

cairo_surface_t* ReadPng(QByteArrayView rest)
{
    // Cairo asks for the file in pieces. Each piece moves the view forward, and a request beyond
    // the end is a read error, so a truncated PNG yields a surface in an error state.
    const auto read = [](void* from, unsigned char* to, unsigned size) {
        QByteArrayView& left = *static_cast<QByteArrayView*>(from);
        if (left.size() < size)
            return CAIRO_STATUS_READ_ERROR;
        std::memcpy(to, left.data(), size);
        left = left.sliced(size);
        return CAIRO_STATUS_SUCCESS;
    };
    return cairo_image_surface_create_from_png_stream(read, &rest);
}

// A JPEG goes into the file as it is; the pixels of the surface are never looked at.
cairo_surface_t* WrapJpeg(const QByteArray& file)
{
    const TPixelSize size = PictureSize(file);
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, size.Width, size.Height);
    // No copy is made and no destroy callback given, so the bytes must outlive the surface. The
    // key in pictures shares them and keeps them alive.
    cairo_surface_set_mime_data(surface, CAIRO_MIME_TYPE_JPEG, reinterpret_cast<const unsigned char*>(file.constData()),
        size_t(file.size()), nullptr, nullptr);
    return surface;
}

class PdfPainter {
public:
    // The size of 1 by 1 is a placeholder that Add replaces. The scale turns millimetres into
    // points: 210 mm become about 595.3.
    explicit PdfPainter(const QString& title)
        : surface(cairo_pdf_surface_create_for_stream(Write, &bytes, 1, 1), cairo_surface_destroy),
          context(cairo_create(surface.get()), cairo_destroy), c(context.get())
    {
        if (!title.isEmpty())
            cairo_pdf_surface_set_metadata(surface.get(), CAIRO_PDF_METADATA_TITLE, title.toUtf8().constData());
        cairo_scale(c, kPoints, kPoints);
        cairo_set_line_cap(c, CAIRO_LINE_CAP_SQUARE);
    }

    void Add(const TPage& page)
    {
        // The size has to be set before anything is drawn on the page.
        cairo_pdf_surface_set_size(surface.get(), page.Width * kPoints, page.Height * kPoints);
        for (const TPlaced& item : page.Items)
            std::visit([this](const auto& placed) { Paint(placed); }, item);
        FlushText();
        cairo_show_page(c);
    }

    QByteArray Finish()
    {
        // Finishing writes the rest of the file through Write. Errors in cairo stick, so one look
        // at the end covers the drawing before it.
        cairo_surface_finish(surface.get());
        for (const cairo_status_t status : {cairo_status(c), cairo_surface_status(surface.get())})
            if (status)
                RaiseWarning(QString("PDF: ") + cairo_status_to_string(status));
        return bytes;
    }
private:
    static cairo_status_t Write(void* to, const unsigned char* data, unsigned size)
    {
        static_cast<QByteArray*>(to)->append(reinterpret_cast<const char*>(data), size);
        return CAIRO_STATUS_SUCCESS;
    }

    void SetInk(TInk ink)
    {
        // Ink is 0xRRGGBB with nothing above the red: 0xECEEF2 gives 236, 238 and 242 out of 255.
        cairo_set_source_rgb(c, (ink >> 16) / 255.0, (ink >> 8 & 255) / 255.0, (ink & 255) / 255.0);
    }

    // Texts that follow each other in one font are written in one go.
    void Paint(const TPlacedText& text)
    {
        // The gathered glyphs belong to the old font, so they go out before it is replaced.
        if (text.Font != font)
            FlushText();
        font = text.Font;
        for (const auto& glyph : font.Glyphs(text.Text))
            glyphs.push_back({glyph.Index, text.X + glyph.X, text.Baseline});
    }

    void FlushText()
    {
        if (glyphs.empty())
            return;
        cairo_set_font_face(c, FaceOfFile(font.File()));
        cairo_set_font_size(c, font.Em());
        SetInk(font.Color);
        cairo_show_glyphs(c, glyphs.data(), int(glyphs.size()));
        glyphs.clear();
    }

    void Paint(const TPlacedLine& line)
    {
        FlushText();
        SetInk(line.Stroke.Color);
        cairo_set_line_width(c, line.Stroke.Width);
        cairo_move_to(c, line.X1, line.Y1);
        cairo_line_to(c, line.X2, line.Y2);
        cairo_stroke(c);
    }

    void Paint(const TPlacedFill& fill)
    {
        FlushText();
        SetInk(fill.Color);
        for (const TPageRect& area : fill.Areas)
            cairo_rectangle(c, area.X, area.Y, area.Width, area.Height);
        cairo_fill(c);
    }

    void Paint(const TPlacedPicture& picture)
    {
        FlushText();
        auto known = pictures.find(picture.File);  // a logo stands once in the file, however many pages show it
        if (known == pictures.end()) {
            cairo_surface_t* read = picture.File.startsWith("\x89PNG") ? ReadPng(picture.File) : WrapJpeg(picture.File);
            known = pictures.emplace(picture.File, Surface(read, cairo_surface_destroy)).first;
        }
        const TPixelSize size = PictureSize(picture.File);
        cairo_save(c);
        cairo_translate(c, picture.Area.X, picture.Area.Y);
        // One pixel becomes Area.Width / size.Width millimetres: 400 pixels over 40 mm give 0.1
        // each.
        cairo_scale(c, picture.Area.Width / size.Width, picture.Area.Height / size.Height);
        cairo_set_source_surface(c, known->second.get(), 0, 0);
        cairo_paint(c);
        cairo_restore(c);
    }

    // The order of the members matters: they are destroyed in reverse, so bytes and the JPEG data
    // held by pictures are still there while the surface is closed.
    QByteArray bytes;
    std::map<QByteArray, Surface> pictures;
    const Surface surface;
    const std::unique_ptr<cairo_t, decltype(&cairo_destroy)> context;
    cairo_t* const c;
    TPageFont font;
    std::vector<cairo_glyph_t> glyphs;
};
}

QByteArray PdfOf(std::span<const TPage> pages, const QString& title)
{
    PdfPainter painter(title);
    for (const TPage& page : pages)
        painter.Add(page);
    // Without pages the document still gets one blank sheet.
    if (pages.empty())
        painter.Add({});
    return painter.Finish();
}

void WritePdf(std::span<const TPage> pages, const QString& file, const QString& title)
{
    WriteWholeFile(file, PdfOf(pages, title));
}
