/*
 * Reckons how large a control wants to be as long as nobody has fixed its size. Classify sorts a
 * control into a Kind, KindOf remembers the answer by class, and Natural turns kind, caption, font
 * and wanted character count into a size. For tool bars and flow panels Natural calls FlowSize,
 * which calls Natural again for each child in the flow, so an outer size is built from the inner
 * ones. A width or height marked as given replaces the reckoned one at the very end.
 */
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/form.h"
#include "platform/ui/layout/layout_parts.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/picture.h"
#include "platform/ui/controls/tag_editor.h"
#include "platform/ui/controls/tool_bar.h"
#include <typeindex>
#include "platform/ui/controls/tree_view.h"

namespace layout {
// The first match wins, so the order is part of the logic: a class that passes several of these
// casts gets the kind of the earliest one.
static Kind Classify(const TControl& control)
{
    // The null pointer only carries the type T into the lambda; it is never read.
    const auto is = [&]<class T>(T*) { return dynamic_cast<const T*>(&control) != nullptr; };
    if (is((TLabel*)nullptr))
        return Kind::Label;
    if (is((TMemo*)nullptr))
        return Kind::Memo;
    // These share the kind of a memo, and Natural tells them apart again by further casts.
    if (is((TListBox*)nullptr) || is((TTreeView*)nullptr) || is((TTagEditor*)nullptr))
        return Kind::Memo;
    if (is((TCustomEdit*)nullptr) || is((TComboBox*)nullptr) || is((TDateTimePicker*)nullptr))
        return Kind::Field;
    if (is((TCheckBox*)nullptr) || is((TRadioButton*)nullptr) || is((TLinkButton*)nullptr))
        return Kind::Check;
    if (is((TButton*)nullptr))
        return Kind::Button;
    if (is((TSpeedButton*)nullptr))
        return Kind::Picker;
    if (is((TPageControl*)nullptr))
        return Kind::Pages;
    if (is((TRadioGroup*)nullptr))
        return Kind::Radio;
    if (is((TFlowPanel*)nullptr))
        return Kind::Flow;
    if (is((TStatusBar*)nullptr))
        return Kind::Status;
    if (is((TProgressBar*)nullptr))
        return Kind::Progress;
    if (is((TToolBar*)nullptr))
        return Kind::Tools;
    if (is((TToolButton*)nullptr))
        return Kind::ToolButton;
    // Asked before the containers below, or a panel that reports IsField would be laid out as a
    // box of separate controls.
    const auto* window = dynamic_cast<const TWinControl*>(&control);
    if (window && window->IsField())
        return Kind::Field;  // several controls that stand for one
    if (is((TCustomPanel*)nullptr) || is((TGroupBox*)nullptr) || is((TFrame*)nullptr) || is((TScrollBox*)nullptr)
        || is((TTabSheet*)nullptr))
        return Kind::Box;
    // What no test knew: no window is Plain, a window without children is Growing, one with
    // children is a Box.
    return !window ? Kind::Plain : window->Controls().empty() ? Kind::Growing : Kind::Box;
}

Kind KindOf(const TControl& control)  // asked for every control in every pass
{
    // One map for each thread, so no lock is needed. The key is the dynamic type, which spares the
    // long chain of casts after the first control of a class.
    thread_local std::unordered_map<std::type_index, Kind> known;
    auto [at, unknown] = known.try_emplace(typeid(control));
    if (unknown)
        at->second = Classify(control);
    return at->second;
}

// An alignment that was set wins, and so does a given place, even with alNone. Only otherwise do
// status bars go to the bottom and tool bars to the top.
TAlign AlignOf(const TControl& c)
{
    if (c.Align() != alNone || c.Given() & gvPlace)
        return c.Align();
    const Kind kind = KindOf(c);
    return kind == Kind::Status ? alBottom : kind == Kind::Tools ? alTop : alNone;
}

bool InFlow(const TControl& c) { return c.Visible() && !(c.Given() & gvPlace) && AlignOf(c) == alNone; }

// An explicit Chars comes first, then the length of the mask's text, then MaxLength capped at 30:
// a limit of 5 gives 5, a limit of 100 gives 30.
static int Characters(const TControl& field)  // that a field should show at once
{
    if (field.Chars > 0)
        return field.Chars;
    if (const auto* edit = dynamic_cast<const TTextControl*>(&field)) {
        if (const auto* masked = dynamic_cast<const TCustomMaskEdit*>(edit); masked && masked->IsMasked())
            return int(masked->EditText().size());
        if (edit->MaxLength)
            return std::min(edit->MaxLength, 30);
        return edit->Alignment() == taRightJustify ? 14 : 22;
    }
    return 12;
}

// x is where the next control would start, gap included. A row's first control never wraps,
// however wide it is, because x is still 0; without children in the flow the result is 0 by 0.
static TSize FlowSize(TWinControl& box, TSize most)  // of controls that stand side by side and wrap
{
    int x = 0, y = 0, height = 0, width = 0;
    for (TControl* child : box.Controls())
        if (InFlow(*child)) {
            const TSize size = Natural(*child, most);
            if (x && x + size.w > most.w) {
                y += height + RowGap;
                x = height = 0;
            }
            x += size.w + RowGap;
            // x already holds the gap after this control, which must not count at the end of a
            // row.
            width = std::max(width, x - RowGap);
            height = std::max(height, size.h);
        }
    return {width, y + height};
}

static TSize TextSize(const TLabel& label)
{
    if (label.Chars > 0)
        return {FieldWidth(label.Chars), LabelHeight};
    const int width = TextWidth(label.Caption(), label.Font());
    if (!label.WordWrap() || width <= 360)
        return {width, LabelHeight * (1 + int(label.Caption().count('\n')))};
    // Reckons with 330 of the 360 pixels, as lines broken between words are seldom full: a text of
    // 700 pixels gets 700 / 330 + 1 = 3 lines.
    return {360, LabelHeight * (width / 330 + 1)};
}

TSize Natural(TControl& c, TSize most)
{
    TSize size;
    const int text = TextWidth(c.Caption(), c.Font());
    // The static_casts in the cases rely on Classify, which gives those kinds only after a
    // dynamic_cast to the same class. There is no default, so a new Kind needs its own case here.
    switch (KindOf(c)) {
    case Kind::Label: size = TextSize(static_cast<TLabel&>(c)); break;
    case Kind::Field:
        size = {FieldWidth(Characters(c)) + (dynamic_cast<TCustomEdit*>(&c) ? 0 : 22), FieldHeight};
        break;
    case Kind::Check: size = {text + 24, FieldHeight - 4}; break;
    case Kind::Memo:
        if (dynamic_cast<TTagEditor*>(&c)) {
            size = {FieldWidth(c.Chars > 0 ? c.Chars : 44), 2 * TTagEditor::Spacing + TTagEditor::TagHeight};
            break;
        }
        size = {FieldWidth(c.Chars > 0 ? c.Chars : 33),
            dynamic_cast<TListBox*>(&c) || dynamic_cast<TTreeView*>(&c) ? 5 * FieldHeight + 4 : 3 * LabelHeight + 10};
        break;
    case Kind::Button: {
        const auto* withIcon = dynamic_cast<TBitBtn*>(&c);
        // A text of 40 pixels stays at the minimum of 88; one of 70 gets 98, or 120 with an icon.
        size = {std::max(88, text + (withIcon && !withIcon->Glyph().isEmpty() ? 50 : 28)), ButtonHeight};
        break;
    }
    case Kind::Picker:
        size = {
            c.Caption().isEmpty() ? PickerWidth : text + (static_cast<TSpeedButton&>(c).Glyph().isEmpty() ? 16 : 38),
            FieldHeight};
        break;
    case Kind::ToolButton: {
        const auto& button = static_cast<TToolButton&>(c);
        const auto* bar = dynamic_cast<TToolBar*>(c.Parent());
        const bool line = button.Style() == tbsSeparator || button.Style() == tbsDivider;
        // An icon counts only if the parent bar has images. caption reads bar only when icon is
        // true, and so never through a null pointer.
        const bool icon = bar && bar->Images() && button.ImageIndex() >= 0,
                   caption = !c.Caption().isEmpty() && (!icon || bar->ShowCaptions());
        size = {line ? 12 : (caption ? text + (icon ? 34 : 14) : ToolHeight) + (button.Style() == tbsDropDown ? 16 : 0),
            ToolHeight};
        break;
    }
    case Kind::Status: size = {200, BarHeight}; break;
    case Kind::Progress: size = {FieldWidth(33), BarHeight}; break;
    case Kind::Growing: size = {420, 200}; break;
    case Kind::Plain: size = dynamic_cast<TBevel*>(&c) ? TSize{120, 2} : TSize{32, 32}; break;
    case Kind::Radio: {
        const auto& group = static_cast<TRadioGroup&>(c);
        int widest = 0;
        for (const QString& item : group.Items.Lines())
            widest = std::max(widest, TextWidth(item));
        // Rounds up to whole rows: 7 items in 3 columns give (7 + 2) / 3 = 3 rows, and a height of
        // 3 * 24 + 30 = 102.
        const int rows = (group.Items.Count() + group.Columns() - 1) / std::max(group.Columns(), 1);
        // All columns are as wide as the widest item needs, but the caption must fit as well.
        size = {std::max((widest + 36) * group.Columns() + 16, text + 24), rows * 24 + 30};
        break;
    }
    case Kind::Flow:
    case Kind::Tools: size = FlowSize(*c.AsWindow(), most); break;
    case Kind::Pages:
    case Kind::Box: size = WantedSize(*c.AsWindow(), most); break;
    }
    // Stands after the switch so that a given measure overrides every kind, each direction on its
    // own.
    if (c.Given() & gvWidth)
        size.w = c.Width();
    if (c.Given() & gvHeight)
        size.h = c.Height();
    return size;
}
}
