// What holds other controls, and what only shows something.
#include "platform/desktop/view.h"
#include "platform/ui/controls/track_bar.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/picture.h"
#include "platform/ui/controls/tool_bar.h"
#include "platform/ui/drawing/canvas.h"
#include <QBasicTimer>
#include <QScrollBar>
#include <QTimerEvent>

namespace {

// The control's own font colour comes first; colour is what ColorOf falls back on. alignment holds
// only the horizontal flag, since the vertical one is fixed here.
void Caption(QPainter& painter, const QRect& area, const TControl& control, int alignment, const QColor& colour)
{
    painter.setPen(ColorOf(control.Font().Color, colour));
    painter.drawText(area, Qt::AlignVCenter | Qt::TextShowMnemonic | alignment, control.Caption());
}

// Anything that is neither right nor centred counts as left.
int Side(TAlignment alignment)
{
    return alignment == taRightJustify ? Qt::AlignRight : alignment == taCenter ? Qt::AlignHCenter : Qt::AlignLeft;
}

class PanelView : public View {
public:
    PanelView(TCustomPanel& panel, QWidget* parent) : View(panel, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const auto& panel = As<TCustomPanel>();
        // An invalid colour stands for "no fill of its own", which the branches below test with
        // isValid().
        const QColor fill = panel.ParentColor() ? QColor() : ColorOf(panel.Color(), {});
        // A bevelled panel is always filled, with Window if it has no colour. One without a bevel
        // and without a colour paints no background, so what lies behind it stays visible.
        if (panel.BevelOuter() != bvNone)
            look::Box(painter, rect(), look::Line, fill.isValid() ? fill : look::Window, 3);
        else if (fill.isValid())
            painter.fillRect(rect(), fill);
        if (!panel.Caption().isEmpty())
            Caption(painter, rect().adjusted(6, 0, -6, 0), panel, Side(panel.Alignment()), look::Text);
    }
};

class GroupView : public View {  // a card; its title stands in it at the top
public:
    GroupView(TGroupBox& group, QWidget* parent) : View(group, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const auto& group = As<TGroupBox>();
        // Without a frame the title is left out as well, not just the card.
        if (!group.Framed())
            return;
        look::Box(painter, rect(), look::Line,
            group.ParentColor() ? look::Surface : ColorOf(group.Color(), look::Surface), 4);
        if (group.Caption().isEmpty())
            return;
        QFont font = painter.font();
        // One pixel smaller than the normal font but at least 9, so 13 becomes 12. The font stays
        // set on the painter, which matters to a derived Paint that draws on.
        font.setPixelSize(qMax(font.pixelSize() - 1, 9));
        font.setWeight(QFont::DemiBold);
        painter.setFont(font);
        Caption(painter, {16, 5, width() - 32, 18}, group, Qt::AlignLeft, Lit() ? look::Quiet : look::Faint);
    }
};

class RadioGroupView : public GroupView {
public:
    RadioGroupView(TRadioGroup& group, QWidget* parent) : GroupView(group, parent) {}
protected:
    // Paint and Press both take their rectangles from here, so a click lands on the item that is
    // seen there.
    QRect Place(int i) const  // down the columns, as wide as they are
    {
        const auto& group = As<TRadioGroup>();
        const TBounds room = group.ClientRect();
        // Rounds up, so that a partly filled last column fits: 5 items in 2 columns make (5 + 1) /
        // 2 = 3 lines. The minimum of 1 guards the divisions against no columns and no items.
        const int count = group.Items.Count(), columns = qMax(1, group.Columns()),
                  lines = qMax(1, (count + columns - 1) / columns);
        // i / lines is the column and i % lines the line. With 3 lines, 2 columns and a room 212
        // wide, item 3 starts column 1 at room.x + 12 + 100 and is 92 wide. Multiplying before
        // dividing keeps rounding errors from adding up.
        return {room.x + 12 + i / lines * (room.w - 12) / columns, room.y + i % lines * room.h / lines,
            (room.w - 12) / columns - 8, room.h / lines};
    }
    void Paint(QPainter& painter) override
    {
        GroupView::Paint(painter);
        const auto& group = As<TRadioGroup>();
        // GroupView::Paint may have left its small bold title font on the painter, so the group's
        // own font is set again for the items.
        painter.setFont(FontOf(group));
        for (int i = 0; i < group.Items.Count(); i++) {
            const QRect place = Place(i);
            const bool chosen = i == group.ItemIndex();
            // State() describes the whole group; left in, hover and focus would show on every
            // circle at once.
            QStyle::State state = State() & ~(QStyle::State_MouseOver | QStyle::State_HasFocus);
            look::Check(painter, {place.left(), place.top() + (place.height() - 15) / 2, 15, 15}, state,
                chosen ? look::On : look::Off, true);
            const QRect text = place.adjusted(21, 0, 0, 0);
            painter.setPen(Lit() ? ColorOf(group.Font().Color, look::Text) : look::Faint);
            painter.drawText(text, Qt::AlignVCenter | Qt::TextShowMnemonic, group.Items[i]);
            // The focus line marks the chosen item, or the first one when nothing is chosen yet,
            // so the focus can be seen in either case.
            if (Active() && (chosen || (group.ItemIndex() < 0 && !i)))
                painter.fillRect(text.left(), text.center().y() + 9,
                    qMin(text.width(), painter.fontMetrics().horizontalAdvance(group.Items[i])), 2, look::Accent);
        }
    }
    // Selection happens on the press already. A press on the title or between the items hits no
    // place and changes nothing.
    void Press(QPoint at, unsigned) override
    {
        auto& group = As<TRadioGroup>();
        for (int i = 0; i < group.Items.Count(); i++)
            if (Place(i).contains(at))
                return group.UserSelect(i);
    }
    // Left empty because Press has done the work; the release must not reach View::Lift as well.
    void Lift(QPoint) override {}
};

// --- pages

class PagesView : public View {
public:
    // Without mouse tracking Qt sends moves only while a button is down, and the tab under the
    // mouse would not light up.
    PagesView(TPageControl& pages, QWidget* parent) : View(pages, parent) { setMouseTracking(true); }
protected:
    struct Tab {
        TTabSheet* page;
        QRect place;
    };
    // Worked out afresh for each Paint and each Press, so no stored places can go stale when pages
    // are shown, hidden or renamed. No tab row gives an empty list.
    std::vector<Tab> Tabs() const  // squeezed when the row is too short for them
    {
        const auto& control = As<TPageControl>();
        std::vector<Tab> tabs;
        if (!control.HasTabRow())
            return tabs;
        // TabsAtLeft() is a width as well as a yes or no: 0 means the tabs lie in a row at the
        // top.
        if (control.TabsAtLeft()) {
            for (int i = 0, y = 6; i < control.PageCount(); i++)
                if (control.Pages(i)->TabVisible()) {
                    tabs.push_back({control.Pages(i), {6, y, control.TabsAtLeft() - 12, 30}});
                    // 30 for the tab and 2 between tabs. This runs for visible pages only, so a
                    // hidden page leaves no hole.
                    y += 32;
                }
            return tabs;
        }
        const QFontMetrics metrics(FontOf(control));
        int whole = 0;
        for (int i = 0; i < control.PageCount(); i++)
            if (TTabSheet* page = control.Pages(i); page->TabVisible()) {
                // The caption's width without its & marks, plus 28 for space around it.
                const int size = metrics.size(Qt::TextShowMnemonic, page->Caption()).width() + 28;
                tabs.push_back({page, {whole, 0, size, control.ClientRect().y - 1}});
                whole += size;
            }
        if (whole > width())
            for (Tab& tab : tabs) {
                // Edges are scaled, not widths, so neighbours still meet and the last tab ends
                // exactly at width(). Three tabs of 100 in a width of 200 get the edges 0, 66, 133
                // and 200. The + 1 is there because QRect::right() is the last pixel inside.
                const int left = tab.place.left() * width() / whole, right = (tab.place.right() + 1) * width() / whole;
                tab.place.setRect(left, 0, right - left, tab.place.height());
            }
        return tabs;
    }
    void Paint(QPainter& painter) override
    {
        const auto& control = As<TPageControl>();
        const QPoint mouse = mapFromGlobal(QCursor::pos());
        const auto tabs = Tabs();
        // Has to come before front() below, which needs at least one tab.
        if (tabs.empty())
            return;
        const bool atLeft = control.TabsAtLeft();
        const int base = tabs.front().place.bottom() + 1;
        if (atLeft)
            painter.fillRect(control.TabsAtLeft() - 1, 0, 1, height(), look::Line);
        else
            painter.fillRect(0, base, width(), 1, look::Line);
        for (const Tab& tab : tabs) {
            const bool active = tab.page == control.ActivePage(), lit = Lit() && tab.page->Enabled();
            // At the left the active tab has a background too; at the top only the one under the
            // mouse gets it, as the active one is marked by its line. Disabled tabs get none.
            if (lit && ((active && atLeft) || (!active && underMouse() && tab.place.contains(mouse))))
                look::Box(painter, atLeft ? tab.place : tab.place.adjusted(1, 3, -1, -3), {}, look::Title);
            if (active && atLeft)
                painter.fillRect(tab.place.left(), tab.place.top() + 6, 3, tab.place.height() - 12, look::Accent);
            else if (active)
                painter.fillRect(tab.place.left() + 4, base - 2, tab.place.width() - 8, 3, look::Accent);
            QFont font = FontOf(control);
            font.setWeight(active ? QFont::Medium : QFont::Normal);
            painter.setFont(font);
            const QRect text = tab.place.adjusted(atLeft ? 12 : 4, 0, -4, -1);
            // A caption too wide for its squeezed tab is set to the left, so that its beginning
            // stays readable; centred, it would lose both ends.
            Caption(painter, text, *tab.page,
                atLeft || painter.fontMetrics().size(Qt::TextShowMnemonic, tab.page->Caption()).width() > text.width()
                    ? Qt::AlignLeft
                    : Qt::AlignHCenter,
                !lit         ? look::Faint
                    : active ? look::AccentDark
                             : look::Quiet);
            if (active && Active())
                look::Box(painter, tab.place.adjusted(2, 3, -2, -4), look::Accent, {});
        }
    }
    void Press(QPoint at, unsigned) override
    {
        // Disabled pages are passed over, so pressing their tabs does nothing.
        for (const Tab& tab : Tabs())
            if (tab.place.contains(at) && tab.page->Enabled()) {
                As<TPageControl>().SelectPage(tab.page);
                return;
            }
    }
    // The page was chosen on the press, so the release has nothing left to do.
    void Lift(QPoint) override {}
    void mouseMoveEvent(QMouseEvent* event) override
    {
        const TBounds pages = As<TPageControl>().ClientRect();
        // Only the strip with the tabs is repainted, not the pages. If the client area starts at x
        // 120, that is the left 120 pixels at full height; if it starts at x 0, it is the part
        // above the pages.
        update(0, 0, pages.x ? pages.x : width(), pages.x ? height() : pages.y);
        View::mouseMoveEvent(event);
    }
};

// --- scrolling and sizes

class ScrollView : public View {
public:
    ScrollView(TScrollBox& box, QWidget* parent)
        : View(box, parent), down(Qt::Vertical, this), across(Qt::Horizontal, this)
    {
        // Both bars report here and both values are passed on together. Alive() is asked first
        // because a bar may signal when the control is no longer there.
        const auto follow = [this] {
            if (Alive())
                As<TScrollBox>().ScrollTo(across.value(), down.value());
        };
        QObject::connect(&down, &QScrollBar::valueChanged, this, follow);
        QObject::connect(&across, &QScrollBar::valueChanged, this, follow);
    }
protected:
    // Scrolling shifts the children the other way: with ScrollLeft at 30, a child whose Left is 50
    // stands at x 20.
    QPoint Origin() const override { return {-As<TScrollBox>().ScrollLeft(), -As<TScrollBox>().ScrollTop()}; }
    void Take(TChanges changes) override
    {
        View::Take(changes);
        auto& box = As<TScrollBox>();
        const TBounds content = box.Content();
        // Content is measured from the box's corner to its far edges, so an empty margin before
        // the first control counts too.
        const int wide = content.x + content.w, high = content.y + content.h;
        // The down bar is settled first, because its 12 pixels are taken from the width that
        // decides on the other bar.
        const bool needDown = box.AutoScroll && high > height(),
                   needAcross = box.AutoScroll && wide > width() - (needDown ? 12 : 0);
        for (auto [bar, needed, size, page, value] :
            {std::tuple(&down, needDown, high, height() - (needAcross ? 12 : 0), box.ScrollTop()),
                std::tuple(&across, needAcross, wide, width() - (needDown ? 12 : 0), box.ScrollLeft())}) {
            // setRange and setValue would emit valueChanged and call ScrollTo in the middle of the
            // update, with one bar still holding its old value. The blocker ends with each pass of
            // the loop.
            const QSignalBlocker quiet(bar);
            // The largest value is what does not fit: content 500 high in a page of 300 gives 0 to
            // 200, and content that fits gives 0 to 0.
            bar->setRange(0, qMax(0, size - page));
            bar->setPageStep(page);
            bar->setSingleStep(24);
            bar->setValue(value);
            bar->setVisible(needed);
            // Child views made later would lie on top of the bar, so it is brought to the front
            // each time.
            bar->raise();
        }
        down.setGeometry(width() - 12, 0, 12, height() - (needAcross ? 12 : 0));
        across.setGeometry(0, height() - 12, width() - (needDown ? 12 : 0), 12);
        // Children keep their Left and Top when the box scrolls; only their views move. A child
        // without a view is skipped.
        if (changes.contains(TChange::Scroll))
            for (TControl* child : box.Controls())
                if (View* view = View::Of(child))
                    view->move(child->Left() + Origin().x(), child->Top() + Origin().y());
    }
    void Paint(QPainter& painter) override
    {
        if (!As().ParentColor())
            painter.fillRect(rect(), ColorOf(As().Color(), look::Window));
    }
    bool Wheel(int angle, bool sideways) override
    {
        QScrollBar& bar = sideways ? across : down;
        if (!bar.isVisible())
            return false;
        // A usual wheel notch of 120 moves 72 pixels; turning away from the user gives a positive
        // angle and a smaller value. setValue keeps to the range and, through follow, scrolls the
        // box.
        bar.setValue(bar.value() - angle * 72 / 120);
        return true;
    }
private:
    // The bars are members and children of this widget at once. They are destroyed before the
    // QWidget base and leave their parent as they go, so they are not deleted twice.
    QScrollBar down, across;
};

class PageView : public ScrollView {
public:
    PageView(TTabSheet& page, QWidget* parent) : ScrollView(page, parent) {}
protected:
    void Take(TChanges changes) override
    {
        ScrollView::Take(changes);
        // The page's caption and its enabled look are drawn in the tab, which belongs to the
        // parent's view, so that one has to be repainted.
        if (changes.contains(TChange::Caption) || changes.contains(TChange::Enabled))
            parentWidget()->update();
    }
};

class SplitterView : public View {
public:
    SplitterView(TSplitter& splitter, QWidget* parent) : View(splitter, parent) {}
protected:
    // Aligned left or right, the splitter stands upright and changes widths; otherwise it lies
    // flat and changes heights.
    bool Upright() const { return As().Align() == alLeft || As().Align() == alRight; }
    void Take(TChanges changes) override
    {
        View::Take(changes);
        // Set on every change, since a new Align can turn the splitter round.
        setCursor(Upright() ? Qt::SplitHCursor : Qt::SplitVCursor);
    }
    void Paint(QPainter& painter) override
    {
        const QPoint middle = rect().center();
        const QRect grip =
            Upright() ? QRect(middle.x(), middle.y() - 12, 2, 24) : QRect(middle.x() - 12, middle.y(), 24, 2);
        painter.fillRect(grip, underMouse() ? look::Accent : look::FieldLine);
    }
    // Kept in screen coordinates: the splitter moves under the mouse while it is dragged, so
    // positions within it would shift with it.
    void Press(QPoint at, unsigned) override { from = mapToGlobal(at); }
    void Drag(QPoint at) override
    {
        const QPoint way = mapToGlobal(at) - from;
        // Moved along with each step, so Drag gets the distance since the last call and not since
        // the press.
        from = mapToGlobal(at);
        As<TSplitter>().Drag(Upright() ? way.x() : way.y());
    }
private:
    QPoint from;
};

// --- lines at the edges of a form

class StatusView : public View {
public:
    StatusView(TStatusBar& bar, QWidget* parent) : View(bar, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        auto& bar = As<TStatusBar>();
        painter.fillRect(0, 0, width(), 1, look::Line);
        painter.setPen(ColorOf(bar.Font().Color, look::Quiet));
        if (bar.SimplePanel()) {
            painter.drawText(rect().adjusted(8, 1, -8, 0), Qt::AlignVCenter, bar.SimpleText());
            return;
        }
        for (int i = 0, x = 0; i < bar.PanelCount(); i++) {
            const TStatusPanel& panel = bar.Panels(i);
            // A panel of width 0 counts as hidden: it takes no room and draws no divider.
            if (!panel.Width())
                continue;
            // The last panel takes what is left, whatever its own width: panels of 100 and 50 in a
            // bar 300 wide get 100 and 200.
            const int size = i + 1 == bar.PanelCount() ? width() - x : panel.Width();
            const QRect text(x + 8, 1, size - 14, height() - 1);
            painter.drawText(text, Qt::AlignVCenter | Side(panel.Alignment()),
                painter.fontMetrics().elidedText(panel.Text(), Qt::ElideRight, text.width()));
            x += size;
            if (i + 1 < bar.PanelCount())
                painter.fillRect(x, 5, 1, height() - 9, look::Line);
        }
    }
};

class ProgressView : public View {
public:
    ProgressView(TProgressBar& bar, QWidget* parent) : View(bar, parent) {}
protected:
    void Take(TChanges changes) override
    {
        View::Take(changes);
        // The timer runs only for the marquee style. start() on a running timer begins its 40
        // milliseconds again, and stop() on an idle one does nothing.
        As<TProgressBar>().Style() == pbstMarquee ? step.start(40, this) : step.stop();
    }
    void timerEvent(QTimerEvent* event) override
    {
        if (event->timerId() != step.timerId())
            return View::timerEvent(event);
        // The block is a third of the width and is drawn ending at place. At width 300, place
        // wraps at 400, so the block slides in from the left edge and out at the right. The
        // minimum of 1 avoids a remainder by zero.
        place = (place + 6) % qMax(width() + width() / 3, 1);
        update();
    }
    void Paint(QPainter& painter) override
    {
        const auto& bar = As<TProgressBar>();
        // Leaves a strip about 10 high in the middle: at height 30, 10 are taken off above and
        // below. A bar lower than 10 is used in full.
        const QRect way = rect().adjusted(0, qMax(0, height() / 2 - 5), 0, -qMax(0, height() / 2 - 5));
        look::Box(painter, way, look::Line, look::Title);
        const QRect inner = way.adjusted(1, 1, -1, -1);
        // Cutting with inner keeps the block within the frame while it enters and leaves.
        if (bar.Style() == pbstMarquee)
            look::Box(painter, QRect(place - width() / 3, inner.top(), width() / 3, inner.height()) & inner, {},
                look::Accent, 2);
        else if (bar.Position() > bar.Min() && bar.Max() > bar.Min())
            look::Box(painter,
                {inner.left(), inner.top(),
                    int(qint64(inner.width()) * (bar.Position() - bar.Min()) / (bar.Max() - bar.Min())),
                    inner.height()},
                {}, bar.ParentColor() ? look::Accent : ColorOf(bar.Color(), look::Accent), 2);
    }
private:
    QBasicTimer step;
    int place = 0;
};

class TrackView : public ProgressView {
public:
    TrackView(TTrackBar& bar, QWidget* parent) : ProgressView(bar, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        ProgressView::Paint(painter);
        const auto& bar = As<TTrackBar>();
        // The knob's left edge travels over width() - Knob, so it stays inside at both ends. At
        // width 210, position 25 of 0 to 100 puts it at 200 * 25 / 100 = 50. An empty range
        // divides by 1.
        const int x = (width() - Knob) * (bar.Position() - bar.Min()) / std::max(bar.Max() - bar.Min(), 1);
        look::Box(painter, {x, height() / 2 - 8, Knob, 16}, Active() ? look::Accent : look::FieldLine, look::Window);
    }
    // A press counts as a drag to that point, so the knob jumps to the mouse at once.
    void Press(QPoint at, unsigned) override { Drag(at); }
    void Drag(QPoint at) override
    {
        auto& bar = As<TTrackBar>();
        Run([&] {
            // The reverse of the sum in Paint, with half the knob taken off so that its middle
            // follows the mouse: at width 210, x 105 gives 100 * 100 / 200 = 50 in a range of 0 to
            // 100.
            bar.Slide(bar.Min() + (bar.Max() - bar.Min()) * (at.x() - Knob / 2) / std::max(width() - Knob, 1));
        });
    }
private:
    static constexpr int Knob = 10;
};

// --- pictures

class ImageView : public View {
public:
    ImageView(TImage& image, QWidget* parent) : View(image, parent) {}
protected:
    void Take(TChanges changes) override
    {
        // Decoding is costly next to painting, so it is done only when the look has changed and
        // the result is kept in picture.
        if (changes.contains(TChange::Look)) {
            const QByteArray& data = As<TImage>().Picture();
            // Data that does not load as an image but is shorter than 100 bytes is taken as the
            // name of an icon, drawn at the view's present size. Longer data leaves the picture
            // empty.
            if (!picture.loadFromData(data))
                picture = data.size() < 100 ? look::Icon(QString::fromUtf8(data)).pixmap(size()).toImage() : QImage();
        }
        View::Take(changes);
    }
    void Paint(QPainter& painter) override
    {
        if (picture.isNull())
            return;
        const auto& image = As<TImage>();
        QSize size = picture.size();
        // Without Stretch, Proportional only shrinks: a picture of 400 by 200 in a view of 100 by
        // 100 becomes 100 by 50, while one that fits keeps its size.
        if (image.Proportional() && (image.Stretch() || size.width() > width() || size.height() > height()))
            size.scale(this->size(), Qt::KeepAspectRatio);
        else if (image.Stretch())
            size = this->size();
        // Starts at the top left corner and stays there unless Center is set.
        QRect place(QPoint(), size);
        if (image.Center())
            place.moveCenter(rect().center());
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(place, picture);
    }
private:
    QImage picture;
};

class PaintBoxView : public View {
public:
    PaintBoxView(TPaintBox& box, QWidget* parent) : View(box, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const TCanvas& canvas = As<TPaintBox>().Canvas;
        const TBounds all = canvas.ClipRect();
        QImage picture(all.w, all.h, QImage::Format_RGBX8888);
        // The format wants 255 in the fourth byte, which the mask puts in. Four bytes a pixel
        // leave no padding between rows, so the pixels can be written in one run; there must be
        // just all.w * all.h of them.
        std::ranges::transform(canvas.Pixels(), reinterpret_cast<uint32_t*>(picture.bits()),
            [](TColor pixel) { return pixel | 0xFF000000; });
        painter.drawImage(0, 0, picture);
    }
};

class ShapeView : public View {
public:
    ShapeView(TShape& shape, QWidget* parent) : View(shape, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        const TShapeType shape = As<TShape>().Shape();
        QRect area = rect();
        // These three keep equal sides: in a view of 100 by 60 the area is 60 by 60, starting at x
        // 20.
        if (shape == stSquare || shape == stRoundSquare || shape == stCircle) {
            const int side = qMin(width(), height());
            area = {(width() - side) / 2, (height() - side) / 2, side, side};
        }
        const bool round = shape == stEllipse || shape == stCircle;
        // Half the side makes a circle of a square area; the rounded rectangles have a fixed
        // corner of 6.
        const double radius = round ? qMin(area.width(), area.height()) / 2.
            : shape == stRoundRect || shape == stRoundSquare
            ? 6
            : 0;
        look::Box(painter, area, look::FieldHover, ColorOf(As().Color(), look::Surface), radius);
    }
};

class BevelView : public View {
public:
    BevelView(TBevel& bevel, QWidget* parent) : View(bevel, parent) {}
protected:
    void Paint(QPainter& painter) override
    {
        switch (As<TBevel>().Shape()) {
        case bsTopLine: return painter.fillRect(0, 0, width(), 1, look::Line);
        case bsBottomLine: return painter.fillRect(0, height() - 1, width(), 1, look::Line);
        case bsLeftLine: return painter.fillRect(0, 0, 1, height(), look::Line);
        case bsRightLine: return painter.fillRect(width() - 1, 0, 1, height(), look::Line);
        // A spacer only takes up room, so nothing is drawn; shapes without a case of their own get
        // a whole frame.
        case bsSpacer: return;
        default: return look::Box(painter, rect(), look::Line, {});
        }
    }
};

// Makes a V if the control is a T and gives null if not. Each pair of types becomes a function of
// the same signature, which lets MakeContainer keep them in one list.
template <class T, class V> View* If(TControl& control, QWidget* parent)
{
    auto* found = dynamic_cast<T*>(&control);
    return found ? new V(*found, parent) : nullptr;
}

}

View* MakeContainer(TControl& control, QWidget* parent)
{
    // Tried in order until one fits, so derived types stand before their bases: TTabSheet before
    // TScrollBox, TRadioGroup before TGroupBox and TTrackBar before TProgressBar. The other way
    // round, a track bar would get a view without a knob.
    for (TViewMaker make : {If<TTabSheet, PageView>, If<TRadioGroup, RadioGroupView>, If<TGroupBox, GroupView>,
             If<TCustomPanel, PanelView>, If<TPageControl, PagesView>, If<TStatusBar, StatusView>,
             If<TScrollBox, ScrollView>, If<TSplitter, SplitterView>, If<TTrackBar, TrackView>,
             If<TProgressBar, ProgressView>, If<TImage, ImageView>, If<TPaintBox, PaintBoxView>, If<TShape, ShapeView>,
             If<TBevel, BevelView>})
        if (View* view = make(control, parent))
            return view;
    return nullptr;
}
