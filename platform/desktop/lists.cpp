/*
 * Draws combo boxes and list boxes and passes mouse choices on to their controls. The controls own
 * the items, the selection and whether a list is dropped down; the views read these afresh when
 * they paint. A combo's press just changes the control's dropped-down state, and ComboView::Take
 * then creates, refreshes or deletes the ComboList to match it. In a list box the control also
 * owns the top line, which the scroll bar sets and Take copies back.
 */
#include "platform/desktop/lists.h"
#include "platform/desktop/drop_down.h"
#include "platform/desktop/fields.h"
#include "platform/ui/controls/list.h"
#include <QPointer>
#include <QScrollBar>

namespace {

// Painting and hit testing both divide by this height, in drop-down lists and list boxes alike, so
// a line drawn at another height would be hit in the wrong place.
constexpr int LineHeight = 24;

class ComboList : public DropDown {
public:
    ComboList(View& from, TComboBox& box)
        : DropDown(from, box, [&box] { box.SetDroppedDown(false); }), combo(box), bar(Qt::Vertical, this)
    {
        setMouseTracking(true);
        QObject::connect(&bar, &QScrollBar::valueChanged, this, [this] { update(); });
        // An empty combo still opens one blank line high. With 30 items and a DropDownCount of 8,
        // 8 lines are shown, the bar runs from 0 to 22 and the list is 8 * 24 + 2 = 194 high.
        const int lines = qMax(1, combo.Items.Count()), shown = qMin(lines, qMax(1, combo.DropDownCount));
        int width = field.width();
        for (const QString& line : combo.Items.Lines())
            width = qMax(width, fontMetrics().horizontalAdvance(line) + 24);
        bar.setRange(0, lines - shown);
        bar.setPageStep(shown);
        bar.setVisible(lines > shown);
        // This needs the bar's range and page step from above to bring the marked line into view
        // before the list opens.
        Follow();
        Open({qMin(width + (lines > shown ? 12 : 0), 600), shown * LineHeight + 2});
    }
    void Follow()  // the keys moved the marked line
    {
        const int line = combo.Highlighted();
        if (line >= 0)
            bar.setValue(qBound(line - bar.pageStep() + 1, bar.value(), line));
        // The mark may move without the bar moving, and then the bar's signal would not repaint.
        update();
    }
protected:
    void resizeEvent(QResizeEvent*) override { bar.setGeometry(width() - 13, 1, 12, height() - 2); }
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), look::Surface);
        painter.setPen(look::FieldHover);
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
        for (int i = bar.value(), y = 1; i < combo.Items.Count() && y < height(); i++, y += LineHeight) {
            const QRect line(1, y, width() - 2 - (bar.isVisible() ? 12 : 0), LineHeight);
            const bool marked = i == combo.Highlighted();
            if (marked)
                painter.fillRect(line, look::AccentPale);
            painter.setPen(marked ? look::AccentDark : look::Text);
            painter.drawText(line.adjusted(6, 0, -6, 0), Qt::AlignVCenter | Qt::TextSingleLine, combo.Items[i]);
        }
    }
    // Takes off the 1 pixel of frame that paintEvent leaves above the first line: with the bar at
    // 5, y 50 gives 5 + 49 / 24 = 7. The result can lie past the last item, so callers compare it
    // with the count.
    int LineAt(QPoint at) const { return bar.value() + (at.y() - 1) / LineHeight; }
    void mouseMoveEvent(QMouseEvent* event) override
    {
        // combo is a plain reference, so control is tested before combo is touched.
        if (control && rect().contains(event->position().toPoint())
            && LineAt(event->position().toPoint()) < combo.Items.Count())
            combo.Highlight(LineAt(event->position().toPoint()));
    }
    void mouseReleaseEvent(QMouseEvent* event) override
    {
        const QPoint at = event->position().toPoint();
        // The line under the pointer at release is chosen, wherever the button went down; a
        // release outside the list or below its last item chooses nothing.
        if (control && rect().contains(at) && LineAt(at) < combo.Items.Count())
            combo.Form()->Guard([&] { combo.UserSelect(LineAt(at)); });
    }
    void wheelEvent(QWheelEvent* event) override { bar.setValue(bar.value() - event->angleDelta().y() * 3 / 120); }
private:
    TComboBox& combo;
    QScrollBar bar;
};

class ComboView : public EditView {
public:
    ComboView(TComboBox& combo, QWidget* parent) : EditView(combo, parent) {}
    ~ComboView() override { delete list; }
protected:
    // The 20 pixels on the right belong to the arrow. Press and DoublePress use the same 20 to
    // tell the arrow from the text.
    QRect TextArea() const override { return rect().adjusted(Padding, 1, -20, -1); }
    void Take(TChanges changes) override
    {
        EditView::Take(changes);
        auto& combo = As<TComboBox>();
        setCursor(combo.Editable() ? Qt::IBeamCursor : Qt::ArrowCursor);
        // Deleting the list also empties the QPointer, so a later Take can open a new one.
        if (list && !combo.DroppedDown())
            delete list;
        else if (!list && combo.DroppedDown())
            list = new ComboList(*this, combo);
        else if (list)
            list->Follow();
    }
    void Paint(QPainter& painter) override
    {
        if (As<TComboBox>().Editable()) {
            EditView::Paint(painter);
            // The arrow lies outside the text area, so no clip may remain from the painting of the
            // text.
            painter.setClipping(false);
        } else {
            look::Field(painter, rect(), State(),
                ColorOf(As().Color(), Lit() && !As<TComboBox>().ReadOnly() ? look::Surface : look::Locked));
            painter.setPen(ColorOf(As().Font().Color, look::Text));
            painter.drawText(TextArea(), Qt::AlignVCenter,
                painter.fontMetrics().elidedText(As<TComboBox>().DisplayText(), Qt::ElideRight, TextArea().width()));
        }
        look::Arrow(painter, {width() - 18, 0, 14, height()}, Qt::DownArrow, Lit() ? look::Quiet : look::Faint);
    }
    void Press(QPoint at, unsigned shift) override
    {
        auto& combo = As<TComboBox>();
        if (combo.Editable() && at.x() < width() - 20)
            return EditView::Press(at, shift);
        // Reached from the arrow, or from anywhere in a combo that is not editable: a press opens
        // a closed list and closes an open one.
        combo.SetDroppedDown(!combo.DroppedDown());
    }
    void Drag(QPoint at) override
    {
        // While the list is open, a drag must not mark text in the field.
        if (As<TComboBox>().Editable() && !As<TComboBox>().DroppedDown())
            EditView::Drag(at);
    }
    void Lift(QPoint) override {}  // OnClick belongs to a choice
    void DoublePress(QPoint at, unsigned shift) override
    {
        // Outside the editable text a double press counts as one more press, so it toggles the
        // list again.
        As<TComboBox>().Editable() && at.x() < width() - 20 ? EditView::DoublePress(at, shift) : Press(at, shift);
    }
private:
    QPointer<ComboList> list;
};

// --- list boxes

class ListBoxView : public View {
public:
    ListBoxView(TListBox& list, QWidget* parent) : View(list, parent), bar(Qt::Vertical, this)
    {
        QObject::connect(&bar, &QScrollBar::valueChanged, this, [this](int top) {
            // The bar may signal when the control is gone, so that is checked first.
            if (Alive())
                As<TListBox>().SetTopIndex(top);
        });
    }
protected:
    // Whole lines only, and at least 1: a height of 130 leaves 128 inside the frame, which is 5
    // lines.
    int Shown() const { return qMax(1, (height() - 2) / LineHeight); }
    void resizeEvent(QResizeEvent*) override { bar.setGeometry(width() - 13, 1, 12, height() - 2); }
    void Take(TChanges changes) override
    {
        View::Take(changes);
        auto& list = As<TListBox>();
        const QSignalBlocker quiet(&bar);
        bar.setPageStep(Shown());
        bar.setRange(0, qMax(0, list.Items.Count() - Shown()));
        // The chosen line is pulled into view just for this kind of change and with focus, so that
        // other updates leave a scrolled list where it is. With 5 lines shown from 0, item 7 moves
        // the top to 3.
        if (changes.contains(TChange::Checked) && list.ItemIndex() >= 0 && list.Focused())
            list.SetTopIndex(qBound(list.ItemIndex() - Shown() + 1, list.TopIndex(), list.ItemIndex()));
        bar.setValue(list.TopIndex());
        bar.setVisible(list.Items.Count() > Shown());
    }
    void Paint(QPainter& painter) override
    {
        auto& list = As<TListBox>();
        auto* ticks = dynamic_cast<TCheckListBox*>(&list);
        look::Field(painter, rect(), State(), ColorOf(list.Color(), Lit() ? look::Surface : look::Locked));
        // The last line may be cut off by the bottom edge; the clip keeps it from painting over
        // the frame.
        painter.setClipRect(rect().adjusted(2, 2, -2, -2));
        for (int i = list.TopIndex(), y = 2; i < list.Items.Count() && y < height(); i++, y += LineHeight) {
            const QRect line(2, y, width() - 4, LineHeight);
            if (list.Selected(i))
                painter.fillRect(line, Active() ? look::AccentPale : look::Dim);
            if (ticks)
                look::Check(painter, {8, y + 4, 15, 15},
                    Lit() && ticks->ItemEnabled(i) ? QStyle::State_Enabled : QStyle::State_None,
                    ticks->State(i) == cbChecked      ? look::On
                        : ticks->State(i) == cbGrayed ? look::Half
                                                      : look::Off);
            painter.setPen(ticks && !ticks->ItemEnabled(i) ? look::Faint : ColorOf(list.Font().Color, look::Text));
            painter.drawText(
                line.adjusted(ticks ? 27 : 6, 0, -6, 0), Qt::AlignVCenter | Qt::TextSingleLine, list.Items[i]);
        }
    }
    int LineAt(QPoint at) const { return As<TListBox>().TopIndex() + (at.y() - 2) / LineHeight; }
    void Press(QPoint at, unsigned shift) override
    {
        auto& list = As<TListBox>();
        const int line = LineAt(at);
        if (line >= list.Items.Count())
            return;
        // UserSelect can run the form's code, which may destroy the list. The reference is then
        // empty, the cast gives null and no tick is attempted.
        const TRef<TListBox> alive(&list);
        list.UserSelect(line, shift);
        // The tick box spans x 8 to 22. A press left of 26 on an enabled item therefore chooses
        // the line and ticks it too.
        if (auto* ticks = dynamic_cast<TCheckListBox*>(alive.get()); ticks && at.x() < 26 && ticks->ItemEnabled(line))
            ticks->UserCheck(line);
    }
    void Lift(QPoint) override {}  // the choice ran OnClick
    bool Wheel(int angle, bool sideways) override
    {
        // False leaves the wheel unused when there is nothing to scroll; otherwise 120 units of
        // angle move 3 lines.
        if (sideways || !bar.isVisible())
            return false;
        bar.setValue(bar.value() - angle * 3 / 120);
        return true;
    }
private:
    QScrollBar bar;
};

}

View* MakeCombo(TComboBox& combo, QWidget* parent) { return new ComboView(combo, parent); }

View* MakeList(TControl& control, QWidget* parent)
{
    auto* list = dynamic_cast<TListBox*>(&control);
    return list ? new ListBoxView(*list, parent) : nullptr;
}
