/*
 * Draws on a pixel buffer that belongs to a control. Cairo never touches that buffer: it draws a
 * shape into a stencil of coverage, and Change then walks over the touched area and lets a small
 * function recolour the covered pixels by brush, pen or font. Pixels brings the buffer to the
 * control's size and must run before pixels and width are used directly. Drawing ends by asking
 * the control to repaint.
 */
#include "platform/ui/drawing/canvas.h"
#include "platform/ui/drawing/colors.h"
#include <cairo.h>
#include <cmath>
#include <numbers>

static constexpr double FullTurn = 2 * std::numbers::pi;

// A shape, as how much of each pixel it covers.
class TCanvas::TStencil {
public:
    explicit TStencil(const TBounds& size)
        : surface(cairo_image_surface_create(CAIRO_FORMAT_A8, size.w, size.h)), path(cairo_create(surface))
    {
        // Without smoothing a pixel is either covered or not, which pens that combine bits need.
        cairo_set_antialias(path, CAIRO_ANTIALIAS_NONE);
        cairo_translate(path, 0.5, 0.5);  // whole numbers are the centres of pixels
    }
    ~TStencil()
    {
        cairo_destroy(path);
        cairo_surface_destroy(surface);
    }
    TStencil(const TStencil&) = delete;
    operator cairo_t*() const { return path; }

    int Cover(int x, int y) const
    {
        return cairo_image_surface_get_data(surface)[y * cairo_image_surface_get_stride(surface) + x];
    }
    // Draws the path on a clean stencil; answers the area that it may have touched.
    TBounds Draw(void (*how)(cairo_t*))
    {
        // Painting with CLEAR wipes the former shape but leaves the current path, which is still
        // to be drawn.
        cairo_set_operator(path, CAIRO_OPERATOR_CLEAR);
        cairo_paint(path);
        cairo_set_operator(path, CAIRO_OPERATOR_OVER);
        double left = 0, top = 0, right = 0, bottom = 0;
        // Measured before drawing, because a plain stroke or fill uses up the path.
        cairo_path_extents(path, &left, &top, &right, &bottom);
        how(path);
        cairo_surface_flush(surface);
        // The extents leave out the pen. With width 3 the margin is 4, so a path from 10 to 20
        // answers 6 to 24.
        const int margin = int(cairo_get_line_width(path)) + 1;
        return {int(left) - margin, int(top) - margin, int(right - left) + 2 * margin + 1,
            int(bottom - top) + 2 * margin + 1};
    }
    void AddArc(double x, double y, double radiusX, double radiusY, double from, double to)
    {
        // Scaling by 0 would put cairo into an error state, so a flat arc becomes a line to its
        // centre. RoundRect gets its square corners this way.
        if (radiusX <= 0 || radiusY <= 0)
            return cairo_line_to(path, x, y);
        cairo_save(path);
        cairo_translate(path, x, y);
        cairo_scale(path, radiusX, radiusY);
        // Points are placed while the scale holds, and the path outlives the restore, so a later
        // stroke has the same width all round.
        cairo_arc_negative(path, 0, 0, 1, from, to);
        cairo_restore(path);
    }
    void SetFont(const TFont& font)
    {
        cairo_select_font_face(path, font.Name.isEmpty() ? "Inter" : font.Name.toUtf8().constData(),
            font.Style.contains(fsItalic) ? CAIRO_FONT_SLANT_ITALIC : CAIRO_FONT_SLANT_NORMAL,
            font.Style.contains(fsBold) ? CAIRO_FONT_WEIGHT_BOLD : CAIRO_FONT_WEIGHT_NORMAL);
        cairo_set_font_size(path, font.Height);
        // Letters do get soft edges, and Cover then answers values between 0 and 255.
        cairo_set_antialias(path, CAIRO_ANTIALIAS_GRAY);
    }
private:
    cairo_surface_t* const surface;
    cairo_t* const path;
};

// Bit by bit: the table's bit 4p + 2s + t answers for the bits of pattern, source and target.
static TColor Combined(uint8_t table, TColor pattern, TColor source, TColor target)
{
    uint32_t result = 0;
    // Each row whose bit is set adds the pixels' bits that match it. Table 0xCC has rows 2, 3, 6
    // and 7, those with the source bit, and so copies the source; 0x66 has 1, 2, 5 and 6, where
    // source and target differ, and so is an exclusive or.
    for (int row = 0; row < 8; row++)
        if (table >> row & 1)
            result |= (row & 4 ? pattern : ~pattern) & (row & 2 ? source : ~source) & (row & 1 ? target : ~target);
    // The complements also set bits above the colour; the mask cuts them off.
    return TColor(result & clWhite);
}

static bool Holds(const TBounds& area, QPoint at)
{
    return at.x() >= area.x && at.x() < area.x + area.w && at.y() >= area.y && at.y() < area.y + area.h;
}

TBounds TCanvas::ClipRect() const
{
    constexpr int Largest = 4096;
    // At least one pixel each way keeps the buffer from being empty and its width from being 0;
    // the upper bound limits the memory.
    return {0, 0, std::clamp(control.Width(), 1, Largest), std::clamp(control.Height(), 1, Largest)};
}

// What was drawn stays where it is when the control changes its size.
const std::vector<TColor>& TCanvas::Pixels() const
{
    const TBounds all = ClipRect();
    // The size alone would not tell 2 by 3 from 3 by 2, so the width is compared too.
    if (all.w == width && pixels.size() == size_t(all.w * all.h))
        return pixels;
    std::vector<TColor> resized(size_t(all.w * all.h), clWhite);
    // A width of 0 means that there is nothing to keep yet, and it is tested before the division.
    // Rows are copied one by one since they start at other places in the new buffer.
    for (int y = 0; width && y < std::min(all.h, int(pixels.size()) / width); y++)
        std::copy_n(pixels.begin() + y * width, std::min(width, all.w), resized.begin() + y * all.w);
    width = all.w;
    return pixels = std::move(resized);
}

void TCanvas::Change(const TBounds& area, const std::function<void(int, int, TColor&)>& change)
{
    // This call also resizes the buffer, so it has to come before the loops. They clip the area,
    // and callers may pass one that reaches outside.
    const int height = int(Pixels().size()) / ClipRect().w;
    for (int y = std::max(area.y, 0); y < std::min(area.y + area.h, height); y++)
        for (int x = std::max(area.x, 0); x < std::min(area.x + area.w, width); x++)
            change(x, y, pixels[size_t(y * width + x)]);
    control.Repaint();
}

TColor TCanvas::Pixel(QPoint at) const
{
    return Holds(ClipRect(), at) ? Pixels()[size_t(at.y() * ClipRect().w + at.x())] : TColor(-1);
}

void TCanvas::SetPixel(QPoint at, TColor color)
{
    Change({at.x(), at.y(), 1, 1}, [&](int, int, TColor& pixel) { pixel = ColorToRGB(color); });
}

void TCanvas::Brushed(int x, int y, TColor& pixel) const
{
    constexpr int Step = 8;
    // Counted from the corner of the canvas, not of the shape, so hatching runs on without a break
    // between neighbouring areas.
    const bool across = y % Step == 0, down = x % Step == 0;
    const bool falling = x % Step == y % Step, rising = (x + y) % Step == 0;
    // In the order of the brush styles. The second leaves the pixel alone, so a clear brush fills
    // nothing.
    const bool painted[] = {true, false, across, down, falling, rising, across || down, falling || rising};
    if (painted[Brush.Style])
        pixel = ColorToRGB(Brush.Color);
}

void TCanvas::Fill(TStencil& shape)
{
    // The path is preserved so that Stroke can outline the same shape afterwards.
    Change(shape.Draw(cairo_fill_preserve), [&](int x, int y, TColor& pixel) {
        if (shape.Cover(x, y))
            Brushed(x, y, pixel);
    });
}

void TCanvas::Stroke(TStencil& shape)
{
    // Lengths of dash and gap by pen style; an empty list is an unbroken line.
    static const std::vector<double> dashes[] = {{}, {17, 7}, {2, 4}, {8, 7, 2, 7}, {8, 4, 2, 4, 2, 4}, {}, {}};
    // of the source, in the order of TPenMode
    constexpr uint8_t tables[] = {
        0x00, 0xFF, 0xAA, 0x55, 0xCC, 0x33, 0xDD, 0x44, 0xBB, 0x22, 0xEE, 0x11, 0x88, 0x77, 0x66, 0x99};
    if (Pen.Style == psClear)
        return;
    cairo_set_line_width(shape, std::max(Pen.Width, 1));
    cairo_set_line_cap(shape, Pen.Width > 1 ? CAIRO_LINE_CAP_ROUND : CAIRO_LINE_CAP_SQUARE);
    cairo_set_dash(shape, dashes[Pen.Style].data(), int(dashes[Pen.Style].size()), 0);
    // The tables have equal halves, so the pattern has no say and black is as good as any colour.
    // Going by stencil combines a pixel once even where the path crosses itself; twice would undo
    // an exclusive or.
    Change(shape.Draw(cairo_stroke), [&](int x, int y, TColor& pixel) {
        if (shape.Cover(x, y))
            pixel = Combined(tables[Pen.Mode], clBlack, ColorToRGB(Pen.Color), pixel);
    });
}

void TCanvas::LineTo(QPoint to)
{
    // Kept so that a thin line can give its last pixel back. Outside the canvas this is -1, but
    // SetPixel then changes nothing.
    const TColor atEnd = Pixel(to);
    TStencil line(ClipRect());
    cairo_move_to(line, PenPos.x(), PenPos.y());
    cairo_line_to(line, to.x(), to.y());
    Stroke(line);
    if (Pen.Width <= 1)  // the last point belongs to the next line
        SetPixel(to, atEnd);
    PenPos = to;
}

void TCanvas::RoundRect(const TBounds& area, QPoint cornerSize)
{
    if (area.w <= 0 || area.h <= 0)
        return;
    // The limit keeps left from passing right. A width of 10 with corner 4 at x 0 gives rx 2, left
    // 2 and right 7.
    const double rx = std::clamp(cornerSize.x(), 0, area.w - 1) / 2.0;
    const double ry = std::clamp(cornerSize.y(), 0, area.h - 1) / 2.0;
    const double left = area.x + rx, right = area.x + area.w - 1 - rx;
    const double top = area.y + ry, bottom = area.y + area.h - 1 - ry;
    TStencil shape(ClipRect());
    double angle = 0;
    // Starts at the right end of the upper right corner and goes a quarter turn against the clock
    // at each; cairo joins the arcs with straight lines.
    for (const auto& [x, y] : {std::pair(right, top), {left, top}, {left, bottom}, {right, bottom}}) {
        shape.AddArc(x, y, rx, ry, angle, angle - FullTurn / 4);
        angle -= FullTurn / 4;
    }
    cairo_close_path(shape);
    Fill(shape);
    Stroke(shape);
}

void TCanvas::Segment(TSegment kind, const TBounds& area, QPoint from, QPoint to)
{
    const double rx = (area.w - 1) / 2.0, ry = (area.h - 1) / 2.0;
    const double x = area.x + rx, y = area.y + ry;
    // The angle on the unit circle that AddArc stretches, not the one seen. With rx 20 and ry 10 a
    // ray to (20, 10) from the centre gives 45 degrees. Multiplying crosswise avoids dividing by a
    // flat side.
    const auto angle = [&](QPoint ray) { return std::atan2((ray.y() - y) * rx, (ray.x() - x) * ry); };
    TStencil shape(ClipRect());
    if (kind == Pie)
        cairo_move_to(shape, x, y);
    // Equal points mean the whole ellipse; without the extra turn the arc would have no length.
    shape.AddArc(x, y, rx, ry, angle(from), angle(to) - (from == to ? FullTurn : 0));
    if (kind != Arc) {
        cairo_close_path(shape);
        Fill(shape);
    }
    Stroke(shape);
}

void TCanvas::FillRect(const TBounds& area)
{
    Change(area, [&](int x, int y, TColor& pixel) { Brushed(x, y, pixel); });
}

static bool OnEdge(const TBounds& area, int x, int y)
{
    // With a side of 2 or less there is no inside, and all of the area counts as edge.
    return !Holds({area.x + 1, area.y + 1, area.w - 2, area.h - 2}, {x, y});
}

void TCanvas::FrameRect(const TBounds& area)
{
    Change(area, [&](int x, int y, TColor& pixel) {
        if (OnEdge(area, x, y))
            Brushed(x, y, pixel);
    });
}

void TCanvas::DrawFocusRect(const TBounds& area)
{
    Change(area, [&](int x, int y, TColor& pixel) {
        // Inverts every second pixel, so drawing the same frame again removes it.
        if (OnEdge(area, x, y) && (x + y) % 2)
            pixel = TColor(pixel ^ clWhite);
    });
}

void TCanvas::FloodFill(QPoint from, TColor color, TFillStyle style)
{
    const TBounds all = ClipRect();
    // Marks visited pixels; the colour cannot do it, as a hatched brush leaves some unchanged and
    // they would be visited for ever.
    std::vector<bool> reached(Pixels().size());
    for (std::vector<QPoint> open{from}; !open.empty();) {
        const QPoint at = open.back();
        open.pop_back();
        const size_t place = size_t(at.y() * all.w + at.x());
        // Holds comes first because place means nothing outside the canvas. With fsSurface the
        // fill spreads over pixels of the colour, otherwise up to them.
        if (!Holds(all, at) || reached[place] || (pixels[place] == ColorToRGB(color)) != (style == fsSurface))
            continue;
        reached[place] = true;
        Brushed(at.x(), at.y(), pixels[place]);
        for (const QPoint step : {QPoint(1, 0), {-1, 0}, {0, 1}, {0, -1}})
            open.push_back(at + step);
    }
    control.Repaint();
}

void TCanvas::GradientFill(const TBounds& area, TColor from, TColor to, TGradientDirection direction)
{
    // One less than the size, so the last pixel gets the full end colour: 5 pixels give 0, 1/4,
    // 1/2, 3/4 and 1. The minimum of 1 serves an area one pixel long.
    const double length = std::max((direction == gdHorizontal ? area.w : area.h) - 1, 1);
    Change(area, [&](int x, int y, TColor& pixel) {
        pixel = MixedColor(from, to, (direction == gdHorizontal ? x - area.x : y - area.y) / length);
    });
}

void TCanvas::CopyRect(const TBounds& target, const TCanvas& from, const TBounds& source)
{
    const std::vector<TColor> original = from.Pixels();  // it may be this very canvas
    const TBounds all = from.ClipRect();
    Change(target, [&](int x, int y, TColor& pixel) {
        // Stretches by picking the nearest earlier pixel: 2 source pixels on 4 give offsets 0, 0,
        // 1, 1. The product is taken in 64 bits so that it cannot overflow.
        const QPoint at(source.x + int(int64_t(x - target.x) * source.w / target.w),
            source.y + int(int64_t(y - target.y) * source.h / target.h));
        // Where the source has no pixel the target stays. The table for Combined is the third byte
        // of CopyMode, and here the brush does count as pattern.
        if (Holds(all, at))
            pixel = Combined(
                uint8_t(CopyMode >> 16), ColorToRGB(Brush.Color), original[size_t(at.y() * all.w + at.x())], pixel);
    });
}

int TCanvas::TextWidth(const QString& text) const
{
    // Nothing is drawn on it, so one pixel is enough to measure with.
    TStencil ruler({0, 0, 1, 1});
    ruler.SetFont(Font);
    cairo_text_extents_t size{};
    cairo_text_extents(ruler, text.toUtf8().constData(), &size);
    return int(std::ceil(size.x_advance));
}

void TCanvas::TextOut(QPoint at, const QString& text)
{
    TextRect({at.x(), at.y(), TextWidth(text), TextHeight()}, at, text);
    PenPos = at + QPoint(TextWidth(text), 0);
}

void TCanvas::TextRect(const TBounds& clip, QPoint at, const QString& text)
{
    // Other brushes leave what is behind the letters.
    if (Brush.Style == bsSolid)
        FillRect(clip);
    // Takes back the half pixel by which stencils are shifted. The given point is the upper left
    // corner, while cairo wants the baseline, one font height lower.
    const double left = at.x() - 0.5, baseline = at.y() + Font.Height - 0.5;
    TStencil letters(ClipRect());
    letters.SetFont(Font);
    cairo_move_to(letters, left, baseline);
    cairo_text_path(letters, text.toUtf8().constData());
    if (Font.Style.contains(fsUnderline))
        cairo_rectangle(letters, left, baseline + 1, TextWidth(text), 1);
    if (Font.Style.contains(fsStrikeOut))
        cairo_rectangle(letters, left, baseline - Font.Height / 3, TextWidth(text), 1);
    letters.Draw(cairo_fill);
    // Coverage is the share of the font colour, so an edge pixel at 128 is about half mixed. Only
    // the clip is walked, which cuts off letters that reach beyond it.
    Change(
        clip, [&](int x, int y, TColor& pixel) { pixel = MixedColor(pixel, Font.Color, letters.Cover(x, y) / 255.0); });
}
