// Canvas, pen and brush of a control that a script draws on, and "KorLibGraph". Coordinates fit into 16 bits.
#include "module/ui/scripting/core_objects.h"
#include "module/ui/scripting/graph_objects.h"
#include "module/ui/scripting/handles.h"
#include "platform/ui/drawing/canvas.h"
#include "platform/ui/drawing/colors.h"

namespace {
using Px = int16_t;
using Color = int;  // those of the theme are negative in a script

template <class Enum> Enum OneOf(int value, Enum last)
{
    if (value < 0 || value > last)
        script::Raise(script::InvalidCall, QString::number(value));
    return Enum(value);
}

TBounds AreaBetween(int x1, int y1, int x2, int y2)
{
    for (const int value : {x1, y1, x2, y2})
        if (!std::in_range<Px>(value))
            script::Raise(script::Overflow);
    return {std::min(x1, x2), std::min(y1, y2), std::abs(x2 - x1), std::abs(y2 - y1)};
}

TBounds AreaOf(const TKorRect& rect) { return AreaBetween(rect.Left, rect.Top, rect.Right, rect.Bottom); }

class TOfPaintBox {
public:
    explicit TOfPaintBox(TPaintBox& of) : box(&of) {}
    TPaintBox& Box() const
    {
        if (!box)
            RaiseGone();
        return *box.get();
    }
    TCanvas& Canvas() const { return Box().Canvas; }
    int Handle() const { return HandleForScript(Box()); }  // there is no device behind it: the control's number serves
private:
    const TRef<TPaintBox> box;
};

template <class T> TScriptMember HandleMember(const char* name)
{
    return {name, [](T& o) { return o.Handle(); }, [](T&, int) { script::Raise(script::PermissionDenied, "Handle"); }};
}

class TKorPoint : public TScriptObject {
public:
    explicit TKorPoint(QPoint of = {}) : X(of.x()), Y(of.y()) {}
    const TScriptMembers& Members() const override
    {
        using T = TKorPoint;
        static const TScriptMembers members(
            "IPoint", {SCRIPT_FIELD(T, "X", o.X), SCRIPT_FIELD(T, "Y", o.Y), SCRIPT_GET(T, "IntPointAdr", 0)});
        return members;
    }
    int X, Y;
};

class TKorBrush : public TScriptObject, public TOfPaintBox {
public:
    using TOfPaintBox::TOfPaintBox;
    const TScriptMembers& Members() const override
    {
        using T = TKorBrush;
        static const TScriptMembers members("IBrush",
            {{"Color", [](T& o) { return Color(o.Canvas().Brush.Color); },
                 [](T& o, Color color) {
                     TBrush& brush = o.Canvas().Brush;
                     brush = {TColor(color), brush.Style == bsClear ? bsSolid : brush.Style};
                 }},
                {"Style", [](T& o) { return o.Canvas().Brush.Style; },
                    [](T& o, int style) { o.Canvas().Brush.Style = OneOf(style, bsDiagCross); }},
                HandleMember<T>("Handle"), HandleMember<T>("IntBrushAdr")});
        return members;
    }
};

class TKorPen : public TScriptObject, public TOfPaintBox {
public:
    using TOfPaintBox::TOfPaintBox;
    const TScriptMembers& Members() const override
    {
        using T = TKorPen;
        static const TScriptMembers members("IPen",
            {{"Color", [](T& o) { return Color(o.Canvas().Pen.Color); },
                 [](T& o, Color color) { o.Canvas().Pen.Color = color; }},
                {"Mode", [](T& o) { return o.Canvas().Pen.Mode; },
                    [](T& o, int mode) { o.Canvas().Pen.Mode = OneOf(mode, pmNotXor); }},
                {"Style", [](T& o) { return o.Canvas().Pen.Style; },
                    [](T& o, int style) { o.Canvas().Pen.Style = OneOf(style, psInsideFrame); }},
                {"Width", [](T& o) { return o.Canvas().Pen.Width; },
                    [](T& o, Px width) { o.Canvas().Pen.Width = width; }},
                HandleMember<T>("Handle"), HandleMember<T>("IntPenAdr")});
        return members;
    }
};

class TCanvasFont : public TKorFont, public TOfPaintBox {
public:
    using TOfPaintBox::TOfPaintBox;
    TFont Font() const override { return Canvas().Font; }
    void SetFont(const TFont& font) override { Canvas().Font = font; }
};

class TKorCanvas : public TScriptObject, public TOfPaintBox {
public:
    explicit TKorCanvas(TPaintBox& of) : TOfPaintBox(of), FBrush(new TKorBrush(of)), FPen(new TKorPen(of)) {}
    const TScriptMembers& Members() const override
    {
        static const TScriptMembers members("ICanvas",
            {SCRIPT_GET(T, "Brush", o.FBrush), SCRIPT_GET(T, "Pen", o.FPen),
                SCRIPT_GET(T, "Font", new TCanvasFont(o.Box())), SCRIPT_FIELD(T, "CopyMode", o.Canvas().CopyMode),
                SCRIPT_FIELD(T, "TextFlags", o.Canvas().TextFlags),
                SCRIPT_GET(T, "PenPos", new TKorPoint(o.Canvas().PenPos)),
                SCRIPT_GET(T, "ClipRect", new TKorRect(o.Canvas().ClipRect())), SCRIPT_GET(T, "CanvasOrientation", 0),
                SCRIPT_GET(T, "HandleAllocated", true), HandleMember<T>("Handle"), HandleMember<T>("IntCanvasAdr"),
                SCRIPT_GET(T, "Refresh", o.Box().Repaint()), SCRIPT_GET(T, "LockCount", o.Canvas().LockCount),
                {"Lock", [](T& o) { o.Canvas().LockCount++; }},
                {"Unlock", [](T& o) { o.Canvas().LockCount = std::max(o.Canvas().LockCount - 1, 0); }},
                {"TryLock", [](T& o) { return !o.Canvas().LockCount && ++o.Canvas().LockCount; }}},
            nullptr, &Drawing());
        return members;
    }
private:
    using T = TKorCanvas;
    template <TCanvas::TSegment Kind> static TScriptMember Segment(const char* name)
    {
        return {name, [](T& o, Px x1, Px y1, Px x2, Px y2, Px x3, Px y3, Px x4, Px y4) {
                    o.Canvas().Segment(Kind, AreaBetween(x1, y1, x2, y2), {x3, y3}, {x4, y4});
                }};
    }
    static const TScriptMembers& Drawing()
    {
        static const TScriptMembers members("ICanvas",
            {{"Pixels",
                 [](T& o, Px x, Px y) {
                     return Color(o.Canvas().Pixel({x, y}));
                 },
                 [](T& o, Px x, Px y, Color color) {
                     o.Canvas().SetPixel({x, y}, color);
                 }},
                {"MoveTo",
                    [](T& o, Px x, Px y) {
                        o.Canvas().PenPos = {x, y};
                    }},
                {"LineTo",
                    [](T& o, Px x, Px y) {
                        o.Canvas().LineTo({x, y});
                    }},
                {"Rectangle",
                    [](T& o, Px x1, Px y1, Px x2, Px y2) { o.Canvas().Rectangle(AreaBetween(x1, y1, x2, y2)); }},
                {"Ellipse", [](T& o, Px x1, Px y1, Px x2, Px y2) { o.Canvas().Ellipse(AreaBetween(x1, y1, x2, y2)); }},
                {"RoundRect",
                    [](T& o, Px x1, Px y1, Px x2, Px y2, Px width, Px height) {
                        o.Canvas().RoundRect(AreaBetween(x1, y1, x2, y2), {width, height});
                    }},
                Segment<TCanvas::Arc>("Arc"), Segment<TCanvas::Chord>("Chord"), Segment<TCanvas::Pie>("Pie"),
                {"FillRect", [](T& o, TKorRect& rect) { o.Canvas().FillRect(AreaOf(rect)); }},
                {"FrameRect", [](T& o, TKorRect& rect) { o.Canvas().FrameRect(AreaOf(rect)); }},
                {"DrawFocusRect", [](T& o, TKorRect& rect) { o.Canvas().DrawFocusRect(AreaOf(rect)); }},
                {"FloodFill",
                    [](T& o, Px x, Px y, Color color, int style) {
                        o.Canvas().FloodFill({x, y}, color, OneOf(style, fsBorder));
                    }},
                {"CopyRect",
                    [](T& o, TKorRect& target, T& from, TKorRect& source) {
                        o.Canvas().CopyRect(AreaOf(target), from.Canvas(), AreaOf(source));
                    }},
                {"TextWidth", [](T& o, QString text) { return o.Canvas().TextWidth(text); }},
                {"TextHeight", [](T& o, QString) { return o.Canvas().TextHeight(); }},
                {"TextOut",
                    [](T& o, Px x, Px y, QString text) {
                        o.Canvas().TextOut({x, y}, text);
                    }},
                {"TextRect", [](T& o, TKorRect& rect, Px x, Px y, QString text) {
                     o.Canvas().TextRect(AreaOf(rect), {x, y}, text);
                 }}});
        return members;
    }
    const TScriptValue FBrush, FPen;
};
}

TScriptValue WrapCanvas(TPaintBox& box) { return new TKorCanvas(box); }

TScriptValue CreateGraphUtil()
{
    static const TScriptMembers members("IGraphUtil",
        {{"GetHighLightColor", [](Color color, int luminance) { return GetHighLightColor(color, luminance); }},
            {"GetShadowColor", [](Color color, int luminance) { return GetShadowColor(color, luminance); }},
            {"GradientFillCanvas",
                [](TScriptLibrary&, TKorCanvas& on, Color from, Color to, TKorRect& rect, int direction) {
                    on.Canvas().GradientFill(AreaOf(rect), from, to, OneOf(direction, gdVertical));
                }},
            {"ColorToWebColorName", [](Color color) { return ColorToWebColorName(color); }},
            {"WebColorNameToColor", [](QString name) { return WebColorNameToColor(name); }},
            {"WebColorStrToColor", [](QString text) { return WebColorStrToColor(text); }},
            {"NewPoint", [] { return new TKorPoint; }}, {"NewRect", [] { return new TKorRect; }}});
    return new TScriptLibrary(members);
}
