/*
 * Gives scripts property tables for rectangles and fonts. A rectangle is four plain numbers that
 * are read and written directly. A font is changed by reading it whole through Font, altering the
 * copy and handing it back through SetFont, so a descendant that overrides those two gets each
 * change without a table of its own.
 */
#include "module/ui/scripting/graph_objects.h"

const TScriptMembers& TKorRect::Members() const
{
    using T = TKorRect;
    // Built at the first call and shared by all rectangles; an entry gets its object as o and must
    // not capture one.
    static const TScriptMembers members("IRect",
        {SCRIPT_FIELD(T, "Left", o.Left), SCRIPT_FIELD(T, "Top", o.Top), SCRIPT_FIELD(T, "Right", o.Right),
            SCRIPT_FIELD(T, "Bottom", o.Bottom), SCRIPT_GET(T, "IntRectAdr", 0)});
    return members;
}

static void ChangeFont(TKorFont& of, const std::function<void(TFont&)>& change)
{
    TFont font = of.Font();
    change(font);
    of.SetFont(font);
}

// The style is a template parameter, so the two lambdas need no capture. Switching one style
// leaves the others in the set.
template <TFontStyle Style> static TScriptMember StyleMember(const char* name)
{
    return {name, [](TKorFont& o) { return o.Font().Style.contains(Style); },
        [](TKorFont& o, bool on) { ChangeFont(o, [&](TFont& f) { on ? f.Style += Style : f.Style -= Style; }); }};
}

const TScriptMembers& TKorFont::Members() const
{
    using T = TKorFont;
    static const TScriptMembers members("Font",
        {{"Name", [](T& o) { return o.Font().Name; },
             [](T& o, QString name) { ChangeFont(o, [&](TFont& f) { f.Name = name; }); }},
            {"Size", [](T& o) { return o.Font().Size(); },
                [](T& o, uint8_t points) { ChangeFont(o, [&](TFont& f) { f.SetSize(std::max<int>(points, 1)); }); }},
            {"Charset", [](T& o) { return o.Font().Charset; },
                [](T& o, uint8_t charset) { ChangeFont(o, [&](TFont& f) { f.Charset = charset; }); }},
            {"Color", [](T& o) { return int(o.Font().Color); },
                [](T& o, int color) { ChangeFont(o, [&](TFont& f) { f.Color = TColor(color); }); }},
            StyleMember<fsBold>("Bold"), StyleMember<fsItalic>("Italic"), StyleMember<fsUnderline>("Underline"),
            StyleMember<fsStrikeOut>("Strikethrough")},
        "Name");
    return members;
}
