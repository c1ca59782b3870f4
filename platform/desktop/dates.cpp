// Dates: the calendar that opens below a field, and the fields that have one.
#include "platform/desktop/drop_down.h"
#include "platform/desktop/fields.h"
#include "platform/desktop/lists.h"
#include "platform/desktop/menus.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/people_calendar.h"
#include <QCalendarWidget>
#include <QHBoxLayout>
#include <QPointer>
#include <QTextCharFormat>

namespace {

// The strip at the right edge that belongs to the arrow. Text is laid out short of it, and a press
// inside it opens or closes the calendar.
constexpr int ButtonWidth = 18;

QDate DateIn(const TDateTimePicker& picker) { return picker.Date(); }
// A half-filled mask or an impossible day such as 31.02.2024 gives an invalid date, on which the
// calendar starts from today.
QDate DateIn(const TCustomMaskEdit& edit) { return QDate::fromString(edit.Text(), "dd.MM.yyyy"); }

// Arrows, PgUp, PgDn and Enter choose a day, as a click does.
class Calendar : public DropDown {
public:
    // The handler given to DropDown tells the field that it is closed however the popup went away,
    // so the field's own state stays the one that Follow goes by.
    template <class Field> Calendar(View& from, Field& field)
        : DropDown(from, field, [&field] { field.SetDroppedDown(false); })
    {
        const SessionScope inForce(field.Form()->session);  // widgets follow outside of its events
        auto* days = new QCalendarWidget(this);
        days->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
        days->setGridVisible(false);
        days->setLocale(Speech());
        // Set after the locale, because a change of locale sets the first day back to the one
        // usual there.
        days->setFirstDayOfWeek(Qt::Monday);  // in every language
        days->setCalendar(UserCalendar(field));
        QTextCharFormat weekend;
        weekend.setForeground(look::Quiet);
        days->setWeekdayTextFormat(Qt::Saturday, weekend);
        days->setWeekdayTextFormat(Qt::Sunday, weekend);
        // Only a field type that has MinDate gets limits. An invalid bound means open on that
        // side, so the widget keeps its own limit there. The range has to stand before the
        // selected date, which the widget moves into it.
        if constexpr (requires { field.MinDate; })
            days->setDateRange(field.MinDate.isValid() ? field.MinDate : days->minimumDate(),
                field.MaxDate.isValid() ? field.MaxDate : days->maximumDate());
        days->setSelectedDate(DateIn(field).isValid() ? DateIn(field) : QDate::currentDate());
        auto* layout = new QHBoxLayout(this);
        layout->setContentsMargins(1, 1, 1, 1);
        layout->addWidget(days);
        // The field is captured by plain reference, so control is tested before it is touched. The
        // popup is closed before the date is handed over, both inside one Guard.
        const auto choose = [this, &field](QDate date) {
            if (control)
                field.Form()->Guard([&] {
                    field.SetDroppedDown(false);
                    field.PickDate(date);
                });
        };
        // clicked comes from the mouse and activated from Enter, so both ways run the same steps.
        QObject::connect(days, &QCalendarWidget::clicked, this, choose);
        QObject::connect(days, &QCalendarWidget::activated, this, choose);
        // The size hint comes from the layout, so the calendar has to be in it by now.
        Open(sizeHint());
        // Keys go straight to the calendar; those it does not use come up to keyPressEvent of this
        // popup.
        days->setFocus();
    }
protected:
    // Takes the place of the handler in DropDown, which would pass the keys to the form. Escape
    // closes, and so does Alt together with another key, such as Alt+Down; Alt pressed alone does
    // not.
    void keyPressEvent(QKeyEvent* event) override
    {
        if (event->key() == Qt::Key_Escape || (event->modifiers() & Qt::AltModifier && event->key() != Qt::Key_Alt))
            close();
    }
    // The layout's margin of one pixel keeps the frame drawn here from being covered by the
    // calendar.
    void paintEvent(QPaintEvent*) override
    {
        look::Box(*std::make_unique<QPainter>(this), rect(), look::FieldHover, look::Surface, 0);
    }
};

// Follows what the field says of it.
template <class Field> void Follow(QPointer<Calendar>& calendar, View& view, Field& field)
{
    // Acts only where popup and field disagree. The calendar may still be inside its own signal
    // when the field closes, hence deleteLater and not delete.
    if (calendar && !field.DroppedDown())
        calendar->deleteLater();
    else if (!calendar && field.DroppedDown())
        calendar = new Calendar(view, field);
}

// The arrow gets 14 pixels and leaves 4 to the edge: in a view 200 wide it stands from 182 to 196.
void PaintButton(QPainter& painter, const QWidget& view, bool lit)
{
    look::Arrow(painter, {view.width() - 18, 0, 14, view.height()}, Qt::DownArrow, lit ? look::Quiet : look::Faint);
}

// Has no text cursor: one part of the date is current at a time and is painted as marked, and a
// click tells the picker which letter was hit.
class DateView : public View {
public:
    DateView(TDateTimePicker& picker, QWidget* parent) : View(picker, parent) {}
    // Deleted here and not left to QWidget, which removes its children only after the members and
    // the View part are gone, while the calendar still refers to this view.
    ~DateView() override { delete calendar; }
protected:
    // The check box covers 6 to 21, so text beside it starts at 26.
    int TextLeft() const { return As<TDateTimePicker>().ShowCheckbox() ? 26 : 6; }
    void Take(TChanges changes) override
    {
        View::Take(changes);
        Follow(calendar, *this, As<TDateTimePicker>());
    }
    void Paint(QPainter& painter) override
    {
        const auto& picker = As<TDateTimePicker>();
        look::Field(painter, rect(), State(), ColorOf(picker.Color(), Lit() ? look::Surface : look::Locked));
        if (picker.ShowCheckbox())
            look::Check(painter, {6, (height() - 15) / 2, 15, 15}, Lit() ? QStyle::State_Enabled : QStyle::State_None,
                picker.Checked() ? look::On : look::Off);
        const QString text = picker.DisplayText();
        const QFontMetrics metrics = painter.fontMetrics();
        const QRect area(TextLeft(), 0, width() - TextLeft() - ButtonWidth, height());
        // With the box unchecked the date does not count: it is drawn faint and no part of it is
        // marked.
        const bool meant = !picker.ShowCheckbox() || picker.Checked();
        if (Active() && meant) {
            // For "05.03.2024" with the part at 3 and 2 long, the width of "05." gives the left
            // edge and that of "03" the size; one pixel is added on either side.
            const int from = metrics.horizontalAdvance(text.left(picker.PartStart()));
            const int size = metrics.horizontalAdvance(text.mid(picker.PartStart(), picker.PartLength()));
            painter.fillRect(
                area.left() + from - 1, (height() - metrics.height()) / 2, size + 2, metrics.height(), look::Chosen);
        }
        painter.setPen(meant ? ColorOf(picker.Font().Color, look::Text) : look::Faint);
        painter.drawText(area, Qt::AlignVCenter, text);
        if (picker.Kind() == dtkDate)
            PaintButton(painter, *this, Lit());
    }
    void Press(QPoint at, unsigned) override
    {
        auto& picker = As<TDateTimePicker>();
        // The border at 24 lies between the end of the box and the start of the text.
        if (picker.ShowCheckbox() && at.x() < 24)
            return picker.SetChecked(!picker.Checked());
        if (picker.Kind() == dtkDate && at.x() > width() - ButtonWidth)
            return picker.SetDroppedDown(!picker.DroppedDown());
        const QString text = picker.DisplayText();
        const QFontMetrics metrics(FontOf(picker));
        int place = 0;
        // Counts the letters that end left of the click. With letters 7 wide and a click 20 into
        // the text, 7 and 14 pass and 21 does not, so place is 2, the letter under the mouse.
        while (place < text.size() && metrics.horizontalAdvance(text.left(place + 1)) < at.x() - TextLeft())
            place++;
        picker.ClickPart(place);
    }
    bool Wheel(int, bool) override { return false; }
    void focusInEvent(QFocusEvent* event) override
    {
        if (event->reason() == Qt::ActiveWindowFocusReason && Alive())  // back from another window
            As<TDateTimePicker>().AwaitFirstClick();
    }
private:
    // Becomes null by itself once the calendar is destroyed, which lets Follow see that a new one
    // has to be made.
    QPointer<Calendar> calendar;
};

// Any text that follows a mask: with that of a date it has a calendar, and its button where there is room beside the
// text, as there is not in every cell.
class MaskView : public EditView {
public:
    MaskView(TCustomMaskEdit& edit, QWidget* parent) : EditView(edit, parent) {}
    ~MaskView() override { delete calendar; }
protected:
    // Measured with a full date and not with the present text, so the button does not come and go
    // while one types. A text 70 wide needs a view of at least 88 plus Padding.
    bool HasButton() const
    {
        const auto& edit = As<TCustomMaskEdit>();
        return edit.IsDateMask()
            && QFontMetrics(FontOf(edit)).horizontalAdvance("00.00.0000") <= width() - Padding - ButtonWidth;
    }
    // EditView draws, scrolls and finds clicks within this area, so narrowing it keeps text and
    // caret from running under the arrow.
    QRect TextArea() const override { return rect().adjusted(Padding, 1, HasButton() ? -ButtonWidth : -Padding, -1); }
    void Take(TChanges changes) override
    {
        EditView::Take(changes);
        Follow(calendar, *this, As<TCustomMaskEdit>());
    }
    void Paint(QPainter& painter) override
    {
        EditView::Paint(painter);
        // EditView leaves the painter clipped to the text area, where the arrow would be cut away.
        painter.setClipping(false);
        if (HasButton())
            PaintButton(painter, *this, Lit() && !As<TCustomMaskEdit>().ReadOnly());
    }
    void Press(QPoint at, unsigned shift) override
    {
        auto& edit = As<TCustomMaskEdit>();
        // A press on the arrow goes no further, so caret and selection stay as they were.
        if (HasButton() && at.x() > width() - ButtonWidth)
            edit.SetDroppedDown(!edit.DroppedDown());
        else
            EditView::Press(at, shift);
    }
private:
    QPointer<Calendar> calendar;
};

}

View* MakeMask(TCustomMaskEdit& edit, QWidget* parent) { return new MaskView(edit, parent); }
View* MakeDate(TDateTimePicker& picker, QWidget* parent) { return new DateView(picker, parent); }
