/*
 * Lets ZXing lay a text out as a grid of dark and light modules. PlaceBarcode scales the grid to
 * millimetres and adds it to the page as one black fill; SquareCodePicture draws a QR grid into
 * pixels and has cairo write them as PNG.
 */
#include "platform/printing/barcode.h"
#include "platform/base/errors.h"
#include <ZXing/BitMatrix.h>
#include <ZXing/CharacterSet.h>
#include <ZXing/MultiFormatWriter.h>
#include <cairo.h>

static ZXing::BitMatrix Modules(TBarcodeKind kind, const QString& text)
{
    using enum ZXing::BarcodeFormat;
    // Indexed by the kind, so the order must be that of TBarcodeKind.
    constexpr std::array formats{Code128, Code39, EAN13, EAN8, QRCode, DataMatrix};
    ZXing::MultiFormatWriter writer(formats[size_t(kind)]);
    writer.setMargin(0);
    if (kind == TBarcodeKind::Qr)
        writer.setEncoding(ZXing::CharacterSet::UTF8);
    try {
        return writer.encode(text.toStdWString(), 0, 0);
    } catch (const std::exception& error) {
        RaiseWarning(QString("Barkod / Barcode \"%1\": %2").arg(text, error.what()));
    }
}

void PlaceBarcode(TPage& page, const TPageRect& area, TBarcodeKind kind, const QString& text)
{
    if (text.isEmpty())
        return;
    const ZXing::BitMatrix modules = Modules(kind, text);
    double wide = area.Width / modules.width(), high = area.Height / modules.height();
    // Relies on the square kinds standing last in the enum. 25 modules in 30 x 40 mm get min(1.2,
    // 1.6) = 1.2 mm each.
    if (kind >= TBarcodeKind::Qr)
        wide = high = std::min(wide, high);
    TPlacedFill bars{{}, 0};
    for (int y = 0; y < modules.height(); y++)
        for (int x = 0; x < modules.width(); x++) {
            if (!modules.get(x, y))
                continue;
            // Dark neighbours in a row grow into one area: three modules of 0.5 mm give one of
            // 1.5. The module to the left has put its area last.
            if (x > 0 && modules.get(x - 1, y))
                bars.Areas.back().Width += wide;
            else
                bars.Areas.push_back({area.X + x * wide, area.Y + y * high, wide, high});
        }
    page.Items.push_back(std::move(bars));
}

QByteArray SquareCodePicture(const QString& text)
{
    constexpr int dot = 6;
    const ZXing::BitMatrix modules = Modules(TBarcodeKind::Qr, text);
    const int size = dot * modules.width();
    std::vector<uint32_t> pixels(size_t(size) * size_t(size));
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
            pixels[size_t(y) * size_t(size) + size_t(x)] = modules.get(x / dot, y / dot) ? 0 : 0xFFFFFF;
    QByteArray png;
    const auto write = [](void* to, const unsigned char* data, unsigned length) {
        static_cast<QByteArray*>(to)->append(reinterpret_cast<const char*>(data), length);
        return CAIRO_STATUS_SUCCESS;
    };
    // Cairo works on these pixels without copying them, so the vector must outlive the surface.
    cairo_surface_t* const picture = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(pixels.data()), CAIRO_FORMAT_RGB24, size, size, 4 * size);
    cairo_surface_write_to_png_stream(picture, write, &png);
    cairo_surface_destroy(picture);
    return png;
}
