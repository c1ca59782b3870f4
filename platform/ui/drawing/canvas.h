// A control to draw on. It keeps its pixels, so they can be read, flooded and copied, and the renderer only shows them.
// Areas leave out their right and bottom edge; nothing but text is smoothed.
#pragma once
#include "platform/ui/control.h"
#include <QPoint>

enum TPenStyle : uint8_t { psSolid, psDash, psDot, psDashDot, psDashDotDot, psClear, psInsideFrame };
// How the pen's colour meets the one that is there.
enum TPenMode : uint8_t {
    pmBlack,
    pmWhite,
    pmNop,
    pmNot,
    pmCopy,
    pmNotCopy,
    pmMergePenNot,
    pmMaskPenNot,
    pmMergeNotPen,
    pmMaskNotPen,
    pmMerge,
    pmNotMerge,
    pmMask,
    pmNotMask,
    pmXor,
    pmNotXor
};
enum TBrushStyle : uint8_t {
    bsSolid,
    bsClear,
    bsHorizontal,
    bsVertical,
    bsFDiagonal,
    bsBDiagonal,
    bsCross,
    bsDiagCross
};
enum TFillStyle : uint8_t { fsSurface, fsBorder };  // as far as the colour reaches; up to it
enum TGradientDirection : uint8_t { gdHorizontal, gdVertical };
constexpr int cmSrcCopy = 0xCC0020;

struct TPen {
    TColor Color = clBlack;
    TPenMode Mode = pmCopy;
    TPenStyle Style = psSolid;
    int Width = 1;
};

struct TBrush {
    TColor Color = clWhite;
    TBrushStyle Style = bsSolid;
};

class TCanvas {
public:
    explicit TCanvas(TControl& of) : control(of) {}
    TPen Pen;
    TBrush Brush;
    TFont Font;
    QPoint PenPos;
    int CopyMode = cmSrcCopy;  // its third byte is the truth table of brush, source and target
    int TextFlags = 0;
    int LockCount = 0;

    TBounds ClipRect() const;
    TColor Pixel(QPoint at) const;  // -1 outside
    void SetPixel(QPoint at, TColor color);

    void LineTo(QPoint to);
    // Filled by the brush, with an edge by the pen.
    void Rectangle(const TBounds& area) { RoundRect(area, {}); }
    void RoundRect(const TBounds& area, QPoint cornerSize);
    void Ellipse(const TBounds& area) { RoundRect(area, {area.w, area.h}); }
    // Of the area's ellipse, counterclockwise between the rays from its centre through the two points.
    enum TSegment : uint8_t { Arc, Chord, Pie };
    void Segment(TSegment kind, const TBounds& area, QPoint from, QPoint to);

    void FillRect(const TBounds& area);
    void FrameRect(const TBounds& area);      // in the brush's colour
    void DrawFocusRect(const TBounds& area);  // a second one takes it away
    void FloodFill(QPoint from, TColor color, TFillStyle style);
    void GradientFill(const TBounds& area, TColor from, TColor to, TGradientDirection direction);
    void CopyRect(const TBounds& target, const TCanvas& from, const TBounds& source);

    int TextWidth(const QString& text) const;
    int TextHeight() const { return (Font.Height * 5 + 3) / 4; }
    void TextOut(QPoint at, const QString& text);  // on the brush's colour; the pen goes to its end
    void TextRect(const TBounds& clip, QPoint at, const QString& text);

    const std::vector<TColor>& Pixels() const;  // of ClipRect, row by row
private:
    class TStencil;
    void Change(const TBounds& area, const std::function<void(int x, int y, TColor& pixel)>& change);
    void Brushed(int x, int y, TColor& pixel) const;
    void Fill(TStencil& shape);
    void Stroke(TStencil& shape);
    TControl& control;
    mutable std::vector<TColor> pixels;
    mutable int width = 0;
};

class TPaintBox : public TControl {
public:
    using TControl::TControl;
    TCanvas Canvas{*this};
};
