/*
 * Gives the toolkit's widgets one flat look. A few drawing functions share the colours, and Style,
 * a proxy over Fusion, calls them when Qt asks for a panel, mark, arrow or scroll bar; what it
 * doesn't handle goes on to the base style. Its metrics and rectangles have to agree with what the
 * functions draw, since Qt uses the same rectangles for placing and for hit tests. Install puts
 * style, font, palette and icon theme into the application and needs a QApplication that already
 * exists.
 */
#include "platform/desktop/style.h"
#include <QApplication>
#include <QFontDatabase>
#include <QIcon>
#include <QLineEdit>
#include <QPainter>
#include <QPainterPath>
#include <QProxyStyle>
#include <QStandardPaths>
#include <QStyleFactory>
#include <QStyleOption>
#include <QToolButton>

namespace look {

// An invalid colour leaves out the line or the fill, so {} can be passed for either. The half
// pixel inset puts a line of one pixel on pixel centres, which keeps it sharp: a box from 0 to 10
// is stroked from 0.5 to 9.5. On return antialiasing is off, whatever it was before, and pen and
// brush are changed.
void Box(QPainter& painter, const QRect& area, const QColor& line, const QColor& fill, double radius)
{
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(line.isValid() ? QPen(line) : QPen(Qt::NoPen));
    painter.setBrush(fill.isValid() ? QBrush(fill) : QBrush(Qt::NoBrush));
    painter.drawRoundedRect(QRectF(area).adjusted(.5, .5, -.5, -.5), radius, radius);
    painter.setRenderHint(QPainter::Antialiasing, false);
}

void Field(QPainter& painter, const QRect& area, QStyle::State state, const QColor& fill)
{
    const bool enabled = state & QStyle::State_Enabled;
    // The focus is a line two pixels thick, made of two boxes; the inner one has no fill and a
    // radius smaller by 1 so that the curves fit. A disabled field shows neither focus nor hover.
    if (enabled && state & QStyle::State_HasFocus) {
        Box(painter, area, Accent, fill);
        Box(painter, area.adjusted(1, 1, -1, -1), Accent, {}, 2);
    } else {
        Box(painter, area, !enabled ? Line : state & QStyle::State_MouseOver ? FieldHover : FieldLine, fill);
    }
}

void Button(QPainter& painter, const QRect& area, QStyle::State state, bool main)
{
    const bool enabled = state & QStyle::State_Enabled, down = state & (QStyle::State_Sunken | QStyle::State_On);
    const bool hover = state & QStyle::State_MouseOver;
    // A disabled main button falls through to the ordinary colours. There, being pressed outranks
    // hover in the fill, while the line of an enabled button follows hover alone.
    if (main && enabled)
        Box(painter, area, AccentDark, down || hover ? AccentDark : Accent);
    else
        Box(painter, area,
            !enabled    ? Line
                : hover ? FieldHover
                        : FieldLine,
            !enabled    ? Locked
                : down  ? Line
                : hover ? Title
                        : Surface);
    // On the accent fill a ring in Accent would not be seen, so the main button gets a light one.
    if (enabled && state & QStyle::State_HasFocus)
        Box(painter, area.adjusted(1, 1, -1, -1), main ? Surface : Accent, {}, 2);
}

void Check(QPainter& painter, const QRect& area, QStyle::State state, TMark mark, bool round)
{
    const bool enabled = state & QStyle::State_Enabled, on = mark != Off;
    Box(painter, area,
        !enabled                              ? Line
            : on                              ? AccentDark
            : state & QStyle::State_HasFocus  ? Accent
            : state & QStyle::State_MouseOver ? FieldHover
                                              : FieldLine,
        !enabled ? Locked
            : on ? Accent
                 : Surface,
        round ? area.width() / 2. : 3);
    if (!on)
        return;
    painter.save();
    // Needed again, because Box leaves antialiasing off.
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(area.topLeft());
    const QColor colour = enabled ? Surface : Quiet;
    if (round) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(colour);
        // 4.5 pixels stay free on each side, so a box of 15 gets a dot of 6. Half looks like On
        // here.
        painter.drawEllipse(QRectF(4.5, 4.5, area.width() - 9, area.height() - 9));
    } else {
        // These marks have fixed coordinates for a box of 15 pixels, the size that pixelMetric
        // gives: the tick runs from 3.75 to 11.25, centred on 7.5. Another size would need other
        // points.
        painter.setPen(QPen(colour, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        painter.setBrush(Qt::NoBrush);
        if (mark == Half)
            painter.drawLine(QPointF(4, 7.5), QPointF(11, 7.5));
        else
            painter.drawPolyline(QPolygonF{{3.75, 7.75}, {6.5, 10.5}, {11.25, 4.75}});
    }
    painter.restore();
}

void Arrow(QPainter& painter, const QRect& area, Qt::ArrowType type, const QColor& colour)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(colour, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(Qt::NoBrush);
    // The centre is taken from a QRectF because QRect rounds it to whole pixels. The shape points
    // down around the origin, and rotate turns clockwise, so 90 degrees make it point left.
    painter.translate(QRectF(area).center());
    painter.rotate(type == Qt::DownArrow ? 0 : type == Qt::UpArrow ? 180 : type == Qt::LeftArrow ? 90 : 270);
    painter.drawPolyline(QPolygonF{{-3.5, -1.75}, {0, 1.75}, {3.5, -1.75}});
    painter.restore();
}

void Lens(QPainter& painter, QPointF middle, const QColor& colour)
{
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(colour, 1.5, Qt::SolidLine, Qt::RoundCap));
    painter.setBrush(Qt::NoBrush);
    // The ring reaches 4.5 to the left of and above the middle and the handle 4.5 to the right and
    // below, so the sign stays centred.
    painter.drawEllipse(middle - QPointF(1, 1), 3.5, 3.5);
    painter.drawLine(middle + QPointF(1.8, 1.8), middle + QPointF(4.5, 4.5));
    painter.restore();
}

void Bar(QPainter& painter, const QRect& slider, bool active)
{
    // In a bar 12 pixels wide the slider shrinks to 8, and the radius of 4 then makes its ends
    // round.
    Box(painter, slider.adjusted(2, 2, -2, -2), {}, active ? Faint : FieldLine, 4);
}

// The result has one entry more than the text, and an empty text gives just 0. With digits 8 wide
// and a comma 4 wide, "1,5" gives 0, 8, 12 and 20.
std::vector<double> Figures(const QFont& font, const QString& text)
{
    const QFontMetricsF metrics(font);
    const double digit = metrics.horizontalAdvance('0');
    std::vector<double> places{0};
    for (QChar letter : text)
        places.push_back(places.back() + (letter.isDigit() ? digit : metrics.horizontalAdvance(letter)));
    return places;
}

// Expects the places that Figures made for the same text, in the font the painter has now; a
// shorter list would be read past its end. A narrow digit is centred in its room: a 1 that is 6
// wide in a room of 8 moves by 1.
void DrawFigures(QPainter& painter, QPointF baseline, const QString& text, const std::vector<double>& places)
{
    const QFontMetricsF metrics(painter.font());
    for (qsizetype i = 0; i < text.size(); i++) {
        const double room = places[size_t(i) + 1] - places[size_t(i)];
        painter.drawText(
            baseline + QPointF(places[size_t(i)] + (room - metrics.horizontalAdvance(text[i])) / 2, 0), text.mid(i, 1));
    }
}

QIcon Icon(const QString& name) { return name.isEmpty() ? QIcon() : QIcon::fromTheme(name); }

// Dialogs of the toolkit (files, printers, calendar) look like the rest.
namespace {

class Style : public QProxyStyle {
public:
    Style() : QProxyStyle(QStyleFactory::create("Fusion")) {}

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override
    {
        switch (metric) {
        case PM_ScrollBarExtent: return 12;
        case PM_ScrollBarSliderMin: return 28;
        // Check draws its tick for this size, so the two change together.
        case PM_IndicatorWidth:
        case PM_IndicatorHeight:
        case PM_ExclusiveIndicatorWidth:
        case PM_ExclusiveIndicatorHeight: return 15;
        case PM_CheckBoxLabelSpacing:
        case PM_RadioButtonLabelSpacing: return 6;
        case PM_ButtonShiftHorizontal:
        case PM_ButtonShiftVertical: return 0;
        case PM_SmallIconSize:
        case PM_ButtonIconSize: return 16;
        case PM_MenuPanelWidth: return 1;
        case PM_MenuVMargin: return 4;
        default: return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }

    int styleHint(
        StyleHint hint, const QStyleOption* option, const QWidget* widget, QStyleHintReturn* data) const override
    {
        switch (hint) {
        case SH_ComboBox_Popup: return 0;
        case SH_UnderlineShortcut: return 1;
        case SH_DialogButtonBox_ButtonsHaveIcons: return 0;
        case SH_ScrollBar_Transient: return 0;
        case SH_MessageBox_CenterButtons: return 0;
        case SH_ToolTip_WakeUpDelay: return 500;
        default: return QProxyStyle::styleHint(hint, option, widget, data);
        }
    }

    void drawPrimitive(
        PrimitiveElement element, const QStyleOption* option, QPainter* p, const QWidget* widget) const override
    {
        const auto state = option->state;
        const bool enabled = state & State_Enabled;
        const QRect& r = option->rect;
        switch (element) {
        case PE_PanelLineEdit: {
            auto* panel = qstyleoption_cast<const QStyleOptionFrame*>(option);
            if (panel && !panel->lineWidth)  // the field inside a combo box
                return;
            // A read-only field looks locked even though it is enabled.
            return Field(
                *p, r, state, enabled && !(state & State_ReadOnly) ? option->palette.color(QPalette::Base) : Locked);
        }
        // The panel above has already drawn the line around the field.
        case PE_FrameLineEdit: return;
        // A plain frame does not react to the mouse, and without a fill it leaves its contents as
        // they are.
        case PE_Frame: return Field(*p, r, state & ~State_MouseOver, {});
        case PE_PanelButtonCommand: {
            auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
            return Button(*p, r, state, button && button->features & QStyleOptionButton::DefaultButton);
        }
        case PE_PanelButtonTool: {
            const bool down = state & (State_Sunken | State_On), hover = enabled && state & State_MouseOver;
            // An auto-raise button at rest gets no box, so its icon or text stands alone.
            if (!down && !hover && state & State_AutoRaise)
                return;
            return Box(*p, r,
                !enabled    ? Line
                    : hover ? FieldHover
                            : FieldLine,
                !enabled    ? Locked
                    : down  ? AccentPale
                    : hover ? Title
                            : Surface);
        }
        case PE_IndicatorCheckBox:
        case PE_IndicatorRadioButton:
            return Check(*p, r, state,
                state & State_On             ? On
                    : state & State_NoChange ? Half
                                             : Off,
                element == PE_IndicatorRadioButton);
        case PE_FrameFocusRect: {
            // The dotted line appears after a move by keyboard, and on buttons however they got
            // the focus. Without a widget it is drawn as well.
            if (widget && !(state & State_KeyboardFocusChange) && !qobject_cast<const QAbstractButton*>(widget))
                return;
            p->save();
            p->setPen(QPen(Accent, 1, Qt::DotLine));
            // drawRect with a pen covers one pixel more to the right and below, hence the smaller
            // rectangle.
            p->drawRect(r.adjusted(0, 0, -1, -1));
            p->restore();
            return;
        }
        case PE_IndicatorArrowDown: return Arrow(*p, r, Qt::DownArrow, enabled ? Quiet : Faint);
        case PE_IndicatorArrowUp: return Arrow(*p, r, Qt::UpArrow, enabled ? Quiet : Faint);
        case PE_IndicatorArrowLeft: return Arrow(*p, r, Qt::LeftArrow, enabled ? Quiet : Faint);
        case PE_IndicatorArrowRight: return Arrow(*p, r, Qt::RightArrow, enabled ? Quiet : Faint);
        case PE_FrameMenu:
            p->setPen(FieldLine);
            p->drawRect(r.adjusted(0, 0, -1, -1));
            return;
        default: QProxyStyle::drawPrimitive(element, option, p, widget);
        }
    }

    void drawControl(
        ControlElement element, const QStyleOption* option, QPainter* p, const QWidget* widget) const override
    {
        switch (element) {
        case CE_PushButtonLabel:
            if (auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
                button && button->features & QStyleOptionButton::DefaultButton) {
                // The option is const, so a copy carries the light text that the accent fill
                // needs. A disabled default button keeps its own text colour, as Button draws it
                // plain, and the focus is taken out because Button shows it itself.
                QStyleOptionButton white = *button;
                if (white.state & State_Enabled)
                    white.palette.setColor(QPalette::ButtonText, Surface);
                white.state &= ~State_HasFocus;
                return QProxyStyle::drawControl(element, &white, p, widget);
            }
            break;
        case CE_TabBarTabShape:
            if (auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option)) {
                const bool selected = tab->state & State_Selected,
                           hover = tab->state & State_MouseOver && tab->state & State_Enabled;
                if (hover && !selected)
                    p->fillRect(tab->rect.adjusted(0, 2, 0, -1), Title);
                // The selected tab is marked by a strip over its last three rows: bottom() is the
                // last row itself, so with 29 the strip covers 27 to 29.
                if (selected)
                    p->fillRect(QRect(tab->rect.left() + 2, tab->rect.bottom() - 2, tab->rect.width() - 4, 3), Accent);
                return;
            }
            break;
        case CE_TabBarTabLabel:
            if (auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option)) {
                const bool selected = tab->state & State_Selected;
                p->setPen(!(tab->state & State_Enabled) ? Faint : selected ? AccentDark : Quiet);
                p->drawText(tab->rect, Qt::AlignCenter | Qt::TextShowMnemonic, tab->text);
                return;
            }
            break;
        case CE_MenuBarItem:
            if (auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
                const bool open = item->state & State_Selected && item->state & State_Sunken,
                           hover = item->state & State_Selected;
                p->fillRect(item->rect, Surface);
                if (open || hover)
                    Box(*p, item->rect.adjusted(1, 2, -1, -2), {}, AccentPale);
                p->setPen(item->state & State_Enabled ? Text : Faint);
                p->drawText(item->rect, Qt::AlignCenter | Qt::TextShowMnemonic | Qt::TextSingleLine, item->text);
                return;
            }
            break;
        case CE_MenuBarEmptyArea: p->fillRect(option->rect, Surface); return;
        default: break;
        }
        QProxyStyle::drawControl(element, option, p, widget);
    }

    void drawComplexControl(
        ComplexControl control, const QStyleOptionComplex* option, QPainter* p, const QWidget* widget) const override
    {
        if (control == CC_ComboBox)
            if (auto* box = qstyleoption_cast<const QStyleOptionComboBox*>(option)) {
                const bool enabled = box->state & State_Enabled;
                Field(*p, box->rect, box->state, enabled ? box->palette.color(QPalette::Base) : Locked);
                // The arrow goes where subControlRect puts it, so what is seen and what is clicked
                // agree.
                return Arrow(*p, subControlRect(control, option, SC_ComboBoxArrow, widget), Qt::DownArrow,
                    enabled ? Quiet : Faint);
            }
        if (control == CC_ScrollBar)
            if (auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option)) {
                p->fillRect(bar->rect, Stripe);
                if (bar->maximum > bar->minimum)
                    Bar(*p, subControlRect(control, option, SC_ScrollBarSlider, widget),
                        bar->activeSubControls & SC_ScrollBarSlider);
                return;
            }
        QProxyStyle::drawComplexControl(control, option, p, widget);
    }

    QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
        const QWidget* widget) const override
    {
        const QRect& r = option->rect;
        // Arrow and text field meet without overlap: in a box 100 wide right() is 99, the arrow
        // begins at 80 and the field ends at 79.
        if (control == CC_ComboBox && part == SC_ComboBoxArrow)
            return {r.right() - 19, r.top(), 18, r.height()};
        if (control == CC_ComboBox && part == SC_ComboBoxEditField)
            return r.adjusted(3, 1, -20, -1);
        if (control == CC_ScrollBar)  // no arrow buttons: the whole bar is the way
            if (auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option)) {
                const bool flat = bar->orientation == Qt::Horizontal;
                const int length = flat ? r.width() : r.height();
                // The slider takes the share of the bar that a page has of the whole: length 600,
                // range 400 and page step 600 give 600 * 600 / 1000 = 360. 64 bits keep the
                // difference and the product from overflowing.
                const qint64 range = qint64(bar->maximum) - bar->minimum;
                // qMin keeps the lower bound from exceeding a very short bar. Without a range the
                // slider fills the bar, which also avoids a division by zero when the page step is
                // 0.
                const int slider = range
                    ? qBound(qMin(28, length), int(qint64(bar->pageStep) * length / (range + bar->pageStep)), length)
                    : length;
                // The slider travels the rest of the bar: with 240 left, a position of 200 in 400
                // puts it at 120.
                const int at = sliderPositionFromValue(
                    bar->minimum, bar->maximum, bar->sliderPosition, length - slider, bar->upsideDown);
                auto piece = [&](int from, int size) {
                    return flat ? QRect(r.x() + from, r.y(), size, r.height())
                                : QRect(r.x(), r.y() + from, r.width(), size);
                };
                // The pieces before, on and after the slider fill the bar: 120 + 360 + 120 = 600.
                // The arrow buttons get an empty rectangle, so no click reaches them.
                switch (part) {
                case SC_ScrollBarSlider: return piece(at, slider);
                case SC_ScrollBarGroove: return r;
                case SC_ScrollBarSubPage: return piece(0, at);
                case SC_ScrollBarAddPage: return piece(at + slider, length - at - slider);
                default: return {};
                }
            }
        return QProxyStyle::subControlRect(control, option, part, widget);
    }
};

}

void Install()
{
    // The application takes ownership of the style.
    QApplication::setStyle(new Style);
    QFont font(QFontDatabase::families().contains("Inter") ? "Inter" : "DejaVu Sans");
    font.setPixelSize(13);
    font.setStyleStrategy(QFont::PreferNoShaping);  // "4x40" stays "4x40"; widths are the sums that the layout knows
    font.setKerning(false);
    QApplication::setFont(font);

    QPalette palette;
    for (auto [role, colour] : std::initializer_list<std::pair<QPalette::ColorRole, QColor>>{{QPalette::Window, Window},
             {QPalette::WindowText, Text}, {QPalette::Base, Surface}, {QPalette::AlternateBase, Stripe},
             {QPalette::Text, Text}, {QPalette::Button, Surface}, {QPalette::ButtonText, Text},
             {QPalette::Highlight, Accent}, {QPalette::HighlightedText, Surface}, {QPalette::PlaceholderText, Faint},
             {QPalette::Link, Accent}, {QPalette::Light, Surface}, {QPalette::Midlight, Stripe},
             {QPalette::Mid, FieldLine}, {QPalette::Dark, FieldHover}, {QPalette::ToolTipBase, Text},
             {QPalette::ToolTipText, Surface}})
        palette.setColor(role, colour);
    // setColor without a group has set the disabled colours too, so these exceptions must come
    // after the loop.
    for (auto role : {QPalette::WindowText, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role, Faint);
    palette.setColor(QPalette::Disabled, QPalette::Text, Quiet);  // what a locked field holds stays easy to read
    palette.setColor(QPalette::Disabled, QPalette::Base, Locked);
    palette.setColor(QPalette::Disabled, QPalette::Highlight, Line);
    QApplication::setPalette(palette);

    QStringList folders = QIcon::themeSearchPaths();  // not every platform of the toolkit knows them
    // Folders already known keep their place and come first; the others are added behind them.
    for (const QString& data : QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation))
        if (!folders.contains(data + "/icons"))
            folders += data + "/icons";
    QIcon::setThemeSearchPaths(folders);
    QIcon::setThemeName("breeze");
    QIcon::setFallbackThemeName("breeze");
}

}
