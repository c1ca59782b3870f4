// What is pressed, and the labels beside fields.
#include "platform/desktop/menus.h"
#include "platform/desktop/view.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/tag_editor.h"
#include "platform/ui/controls/tool_bar.h"
#include <QApplication>

namespace {

// Picture and caption in the middle of an area.
void Label(QPainter& painter, const QRect& area, const QString& icon, const QString& caption, bool enabled,
    const QColor& colour)
{
    const QIcon picture = look::Icon(icon);
    // Measured with TextShowMnemonic, just as it is drawn below, so the & before a shortcut letter
    // adds no width and the caption stays centred.
    const int text = caption.isEmpty() ? 0 : painter.fontMetrics().size(Qt::TextShowMnemonic, caption).width();
    // The gap of 6 counts only when picture and caption both show. With a caption 40 wide, whole
    // is 16 + 40 + 6 = 62, and in an area 100 wide the drawing starts 19 from the left.
    const int whole = (picture.isNull() ? 0 : 16) + text + (picture.isNull() || !text ? 0 : 6);
    // When the content is wider than the area the centred offset turns negative; the minimum of 4
    // keeps the start in view and lets the right end be cut off.
    int x = area.left() + qMax(4, (area.width() - whole) / 2);
    if (!picture.isNull()) {
        // Asked for at the device's pixel ratio, so the picture stays sharp on a scaled screen
        // while covering 16 by 16 logical pixels.
        QPixmap drawn = picture.pixmap(
            QSize(16, 16), painter.device()->devicePixelRatio(), enabled ? QIcon::Normal : QIcon::Disabled);
        if (colour == look::Surface) {  // a light picture on a dark button
            // SourceIn keeps the alpha of the picture and replaces its colours, so the shape stays
            // and only turns light. This painter must end before drawn is painted elsewhere, which
            // the block sees to.
            QPainter tint(&drawn);
            tint.setCompositionMode(QPainter::CompositionMode_SourceIn);
            tint.fillRect(drawn.rect(), colour);
        }
        painter.drawPixmap(x, area.top() + (area.height() - 16) / 2, drawn);
        // The picture's 16 plus the gap of 6, the same figures that went into whole.
        x += 22;
    }
    painter.setPen(colour);
    if (text)
        painter.drawText(QRect(x, area.top(), area.right() - x, area.height()),
            Qt::AlignVCenter | Qt::TextShowMnemonic | Qt::TextSingleLine, caption);
}

// ButtonView, SpeedView and ToolView combine held with underMouse() when they paint, so dragging
// off the button raises it again although the mouse is still down.
class PressedView : public View {  // lies down while the mouse holds it
public:
    using View::View;
protected:
    void Press(QPoint, unsigned) override { held = true; }
    void Lift(QPoint at) override
    {
        // Cleared before View::Lift, so whatever that call sets off finds the view no longer held.
        held = false;
        View::Lift(at);
    }
    // a fast second click counts
    void DoublePress(QPoint at, unsigned shift) override
    {
        Press(at, shift);
        // Press and release are done in one go here. The qualified call reaches View::Lift itself
        // and passes by a Lift overridden further down.
        View::Lift(at);
        held = false;
    }
    bool held = false;
};

class ButtonView : public PressedView {
public:
    ButtonView(TButton& button, QWidget* parent) : PressedView(button, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const auto& button = As<TButton>();
        // Only a TBitBtn is asked for a glyph; for other buttons the cast gives null and Label
        // gets an empty icon name.
        const auto* bit = dynamic_cast<const TBitBtn*>(&button);
        look::Button(painter, rect(), State() | (held && underMouse() ? QStyle::State_Sunken : QStyle::State_None),
            button.Default);
        // The order of the tests matters: a disabled button is Faint even when it is the default
        // one. An enabled default button gets Surface, the very colour that makes Label tint the
        // picture.
        Label(painter, rect(), bit ? bit->Glyph() : QString(), button.Caption(), Lit(),
            !Lit()               ? look::Faint
                : button.Default ? look::Surface
                                 : ColorOf(button.Font().Color, look::Text));
    }
};

class TagsView : public View {
public:
    TagsView(TTagEditor& tags, QWidget* parent) : View(tags, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const auto& tags = As<TTagEditor>();
        look::Field(painter, rect(), State(), look::Surface);
        // Places() and Tags are read with the same index, so the editor has to keep both in the
        // same order.
        for (size_t i = 0; i < tags.Places().size(); i++) {
            const auto& [box, cross] = tags.Places()[i];
            const QRect area(box.x, box.y, box.w, box.h),
                text = area.adjusted(TTagEditor::Spacing, 0, -TTagEditor::Spacing, 0);
            look::Box(painter, area, look::Chosen, ColorOf(tags.TagColor, look::AccentPale));
            painter.setPen(Lit() ? ColorOf(tags.TextColor, look::AccentDark) : look::Faint);
            // cross is the x where the × starts, and 0 means that the tag has none. With cross at
            // 80 the text may run up to x 77, and a longer tag is elided to fit.
            const QRect room = cross ? QRect(text.topLeft(), QPoint(cross - 3, text.bottom())) : text;
            painter.drawText(room, Qt::AlignVCenter | Qt::TextSingleLine,
                painter.fontMetrics().elidedText(tags.Tags[int(i)], Qt::ElideRight, room.width() + 1));
            if (cross)
                painter.drawText(QRect(cross, area.top(), area.right() - cross, area.height()), Qt::AlignVCenter, "×");
        }
    }
};

// Keeps the mouse handling of ButtonView but paints no frame, so being held does not show. The
// constructor takes any TButton, yet Paint needs a TLinkButton; MakeButton makes sure of that.
class LinkView : public ButtonView {
public:
    using ButtonView::ButtonView;
protected:
    void Paint(QPainter& painter) override
    {
        const auto& button = As<TLinkButton>();
        const QPixmap picture =
            look::Icon(button.Glyph())
                .pixmap(QSize(16, 16), devicePixelRatioF(), Lit() ? QIcon::Normal : QIcon::Disabled);
        if (!picture.isNull())
            painter.drawPixmap(2, (height() - 16) / 2, picture);
        QFont font = painter.font();
        font.setUnderline(underMouse() || Active());
        painter.setFont(font);
        painter.setPen(Lit() ? look::Accent : look::Faint);
        painter.drawText(rect().adjusted(picture.isNull() ? 2 : 22, 0, 0, 0),
            Qt::AlignVCenter | Qt::TextShowMnemonic | Qt::TextSingleLine, button.Caption());
    }
};

class SpeedView : public PressedView {
public:
    SpeedView(TSpeedButton& button, QWidget* parent) : PressedView(button, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const auto& button = As<TSpeedButton>();
        const QStyle::State state = State();
        // Down() is the control's own state and held the passing one of the mouse; either of them
        // draws the button sunken.
        const bool down = button.Down() || (held && underMouse()),
                   plain = button.Caption().isEmpty() && button.Glyph().isEmpty();
        const QRect area = plain ? rect().adjusted(2, 0, 0, 0) : rect();  // one beside a field keeps a gap
        // A flat button has no frame at rest and gets one only while it is down or the mouse is
        // over it.
        if (!button.Flat() || down || state & QStyle::State_MouseOver)
            look::Button(painter, area, state | (down ? QStyle::State_Sunken : QStyle::State_None), false);
        const QColor colour = !Lit() ? look::Faint : ColorOf(button.Font().Color, look::Quiet);
        if (!plain)
            return Label(painter, rect(), button.Glyph(), button.Caption(), Lit(), colour);
        painter.setRenderHint(QPainter::Antialiasing);  // "…": there is more to choose from
        painter.setPen(Qt::NoPen);
        painter.setBrush(colour);
        // The dots lie 4.5 left of the middle, on it and 4.5 right of it. The middle is that of
        // area, so they move along with the gap.
        for (int i = -1; i <= 1; i++)
            painter.drawEllipse(QRectF(area).center() + QPointF(4.5 * i, 0), 1.3, 1.3);
    }
};

class ToolView : public PressedView {
public:
    ToolView(TToolButton& button, QWidget* parent) : PressedView(button, parent) {}
protected:
    // Separators and dividers are tool buttons by type but mere lines here: Paint draws a line for
    // them and Lift passes no click on.
    bool Line() const { return As<TToolButton>().Style() == tbsSeparator || As<TToolButton>().Style() == tbsDivider; }
    void Paint(QPainter& painter) override
    {
        const auto& button = As<TToolButton>();
        if (Line()) {
            painter.fillRect(width() / 2, 4, 1, height() - 8, look::Line);
            return;
        }
        // Null when the button's parent is not a tool bar; there is no image list then and the
        // caption is drawn instead.
        const auto* bar = dynamic_cast<const TToolBar*>(button.Parent());
        const QStyle::State state = State();
        const bool down = button.Down() || (held && underMouse());
        if (Lit() && (down || state & QStyle::State_MouseOver))
            look::Box(painter, rect().adjusted(1, 1, -1, -1), down ? look::Accent : look::Line,
                down ? look::AccentPale : look::Title);
        const QString icon = bar && bar->Images() ? bar->Images()->Icon(button.ImageIndex()) : QString();
        const bool drops = button.Style() == tbsDropDown;
        // The caption shows if the bar wants captions or there is no icon name, so a button
        // without a picture can still be told apart. A drop-down gives up 14 pixels at the right
        // for its arrow.
        Label(painter, rect().adjusted(0, 0, drops ? -14 : 0, 0), icon,
            icon.isEmpty() || (bar && bar->ShowCaptions()) ? button.Caption() : QString(), Lit(),
            Lit() ? look::Text : look::Faint);
        if (drops)
            look::Arrow(painter, {width() - 16, 0, 12, height()}, Qt::DownArrow, Lit() ? look::Quiet : look::Faint);
    }
    void Lift(QPoint at) override
    {
        // This replaces PressedView::Lift, so held has to be cleared here too, or the button would
        // go on looking pressed under the mouse.
        held = false;
        auto& button = As<TToolButton>();
        // In a button 60 wide, a release at x 43 to 59 opens the menu and one further left is a
        // plain click. Without a menu the arrow part clicks like the rest.
        if (button.Style() == tbsDropDown && button.DropdownMenu && at.x() > width() - 18 && rect().contains(at)) {
            const QPoint below = mapToGlobal(QPoint(0, height()));
            // Set before Popup, so that code run from the menu can tell which button opened it.
            button.DropdownMenu->PopupComponent = TRef<TComponent>(&button);
            button.DropdownMenu->Popup(below.x(), below.y());
        } else if (!Line()) {
            View::Lift(at);
        }
    }
};

class CheckView : public PressedView {
public:
    CheckView(TWinControl& box, QWidget* parent) : PressedView(box, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        // One of the two casts must succeed, as radio is used unchecked when check is null.
        // MakeButton creates this view for these two types only.
        const auto* check = dynamic_cast<const TCheckBox*>(&As());
        const auto* radio = dynamic_cast<const TRadioButton*>(&As());
        // The != swaps sides in a right-to-left layout: a check box with taLeftJustify has its box
        // at the right, but at the left once the layout is mirrored. A radio button counts as not
        // left-justified.
        const bool boxRight = (check && check->Alignment() == taLeftJustify) != QApplication::isRightToLeft();
        const QRect box(boxRight ? width() - 17 : 1, (height() - 15) / 2, 15, 15);
        const QStyle::State state = State();
        look::Check(painter, box, state,
            check                  ? (check->State() == cbChecked ? look::On
                                     : check->State() == cbGrayed ? look::Half
                                                                  : look::Off)
                : radio->Checked() ? look::On
                                   : look::Off,
            radio);
        const QRect text = boxRight ? rect().adjusted(0, 0, -22, 0) : rect().adjusted(22, 0, 0, 0);
        const int size = painter.fontMetrics().size(Qt::TextShowMnemonic, As().Caption()).width();
        // Wrapping needs both a caption too wide for one line and room for two lines; otherwise it
        // stays on one line and is cut.
        const bool wraps = size > text.width() && height() >= 2 * painter.fontMetrics().height();
        // The focus line runs 9 below the middle, but never past the bottom: at height 30 it is at
        // 24, at height 20 at 18. Wrapped text has it at the very bottom.
        if (state & QStyle::State_HasFocus)
            painter.fillRect(text.left(), wraps ? height() - 2 : qMin(height() - 2, height() / 2 + 9),
                qMin(size, text.width()), 2, look::Accent);
        painter.setPen(Lit() ? ColorOf(As().Font().Color, look::Text) : look::Faint);
        painter.drawText(text,
            Qt::AlignVCenter | Qt::TextShowMnemonic | (wraps ? Qt::TextWordWrap : Qt::TextSingleLine), As().Caption());
    }
};

class LabelView : public View {
public:
    LabelView(TLabel& label, QWidget* parent) : View(label, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const auto& label = As<TLabel>();
        const TWinControl* field = label.FocusControl;
        const bool focused = Active(field);
        // With the parent's colour in use the fallback is an invalid QColor, so nothing is filled
        // and the background shows through.
        if (const QColor fill = ColorOf(label.ParentColor() ? TColor(clDefault) : label.Color(), {}); fill.isValid())
            painter.fillRect(rect(), fill);
        // Disabled wins over focused, and focused over the label's own font colour, so a label
        // lights up together with its field.
        painter.setPen(!Lit() ? look::Faint
                : focused     ? look::Accent
                              : ColorOf(label.Font().Color, field ? look::Quiet : look::Text));
        const int flags = (label.Alignment() == taRightJustify    ? Qt::AlignRight
                                  : label.Alignment() == taCenter ? Qt::AlignHCenter
                                                                  : Qt::AlignLeft)
            | (label.Layout() == tlCenter        ? Qt::AlignVCenter
                    : label.Layout() == tlBottom ? Qt::AlignBottom
                                                 : Qt::AlignTop)
            | Qt::TextShowMnemonic | (label.WordWrap() ? Qt::TextWordWrap : Qt::TextSingleLine);
        painter.drawText(rect(), flags, label.Caption());
    }
    // A label takes no click of its own: pressing it moves the focus to its field through the
    // form, and without a field nothing happens.
    void Press(QPoint, unsigned) override
    {
        if (TWinControl* field = As<TLabel>().FocusControl)
            field->Form()->FocusControl(field);
    }
};

}

// The first matching type wins, so derived types must be tested before their bases: TLinkButton is
// a TButton and would otherwise get a ButtonView.
View* MakeButton(TControl& control, QWidget* parent)
{
    if (auto* label = dynamic_cast<TLabel*>(&control))
        return new LabelView(*label, parent);
    if (auto* button = dynamic_cast<TSpeedButton*>(&control))
        return new SpeedView(*button, parent);
    if (auto* button = dynamic_cast<TLinkButton*>(&control))
        return new LinkView(*button, parent);
    if (auto* button = dynamic_cast<TButton*>(&control))
        return new ButtonView(*button, parent);
    if (dynamic_cast<TCheckBox*>(&control) || dynamic_cast<TRadioButton*>(&control))
        return new CheckView(*control.AsWindow(), parent);
    if (auto* button = dynamic_cast<TToolButton*>(&control))
        return new ToolView(*button, parent);
    if (auto* tags = dynamic_cast<TTagEditor*>(&control))
        return new TagsView(*tags, parent);
    // Null tells the caller that the control is none of the kinds made here.
    return nullptr;
}
