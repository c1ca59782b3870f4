/*
 * Holds one date and time and lets the user change it part by part, a part being a run of equal
 * format letters. Digits gather in typed until FinishTyping turns them into a value for the
 * current part. FinishTyping, Step and PickDate go through UserPick, which lets SetDateTime apply
 * the limits and runs OnChange if the value moved. Clicks, steps and arrow keys finish the typing
 * first, because the digits belong to the part where they were typed.
 */
#include "platform/ui/controls/date.h"
#include "platform/base/property_table.h"
#include "platform/ui/form.h"
#include "platform/ui/people_calendar.h"

PUBLISH(TDateTimePicker, TWinControl, PAIR(TDateTimePicker, DateTime), PAIR(TDateTimePicker, Date),
    PAIR(TDateTimePicker, Time), PAIR(TDateTimePicker, Kind), PAIR(TDateTimePicker, Format),
    PAIR(TDateTimePicker, ShowCheckbox), PAIR(TDateTimePicker, Checked), FIELD(TDateTimePicker, MinDate),
    FIELD(TDateTimePicker, MaxDate), FIELD(TDateTimePicker, OnChange))

TDateTimePicker::TDateTimePicker(TComponent* owner, const char* name)
    : TWinControl(owner, name), value(QDate::currentDate(), QTime(0, 0))
{
    parentColor = false;
}

QString TDateTimePicker::EffectiveFormat() const
{
    return !format.isEmpty() ? format : kind == dtkDate ? u"dd.MM.yyyy"_qs : u"HH:mm"_qs;
}
QString TDateTimePicker::Text() const { return value.toString(EffectiveFormat()); }
QString TDateTimePicker::DisplayText() const
{
    QString text = value.toString(EffectiveFormat(), UserCalendar(*this));
    // While the month is too short for the typed day, the typed one is painted: 31 typed in April
    // is kept as 30.04.2025 but shows 31.04.2025. The place is taken from the format, so whatever
    // stands before the day must be as wide as its letters.
    if (typedDay)
        text.replace(EffectiveFormat().indexOf('d'), 2, QString::number(typedDay).rightJustified(2, '0'));
    return text;
}

void TDateTimePicker::SetText(const QString& text)
{
    QDateTime read = QDateTime::fromString(text, EffectiveFormat());
    if (!read.isValid())
        return;
    // A time's text names no date, and QDateTime would fill in a default one.
    if (kind == dtkTime)
        read.setDate(value.date());
    SetDateTime(read);
}

void TDateTimePicker::SetDateTime(const QDateTime& newValue)
{
    QDateTime to = newValue;
    // Only the date is compared and replaced; the time of day stays. An invalid value passes
    // unchanged.
    if (to.isValid() && MinDate.isValid() && to.date() < MinDate)
        to.setDate(MinDate);
    if (to.isValid() && MaxDate.isValid() && to.date() > MaxDate)
        to.setDate(MaxDate);
    // Done before the comparison, so that half-typed digits go even when the value stays the same.
    typed.clear();
    typedDay = 0;
    if (to == value)
        return;
    value = to;
    Changed(TChange::Text);
}

void TDateTimePicker::UserPick(const QDateTime& newValue)
{
    const QDateTime old = value;
    SetDateTime(newValue);
    // Compares what was kept, not what was asked for: a pick beyond MaxDate while MaxDate is
    // already set runs no event.
    if (value != old)
        OnChange(this);
}

void TDateTimePicker::SetDroppedDown(bool on)
{
    // A control that is no longer usable can still be closed.
    if (on == droppedDown || kind == dtkTime || (on && !Usable()))
        return;
    if (on)
        OnDropDown(this);
    droppedDown = on;
    Changed(TChange::Dropped);
    if (!on)
        OnCloseUp(this);
}

// ---- typing: the format's letters part the text

static std::vector<std::pair<int, int>> PartsOf(const QString& format)  // start and length
{
    std::vector<std::pair<int, int>> parts;
    // "dd.MM.yyyy" gives {0,2}, {3,2}, {6,4}; the dots are runs too, but no parts.
    for (int i = 0; i < format.size();) {
        int end = i;
        while (end < format.size() && format[end] == format[i])
            end++;
        if (QStringView(u"dMyHhms").contains(format[i]))
            parts.push_back({i, end - i});
        i = end;
    }
    return parts;
}

int TDateTimePicker::PartStart() const { return PartsOf(EffectiveFormat()).at(size_t(part)).first; }
int TDateTimePicker::PartLength() const { return PartsOf(EffectiveFormat()).at(size_t(part)).second; }

void TDateTimePicker::ClickPart(int position)
{
    FinishTyping();
    const auto parts = PartsOf(EffectiveFormat());
    part = 0;
    // A separator belongs to the part before it: in "dd.MM.yyyy" places 3 to 5 choose the month,
    // place 2 still the day.
    while (clicked && size_t(part) + 1 < parts.size() && position >= parts[size_t(part) + 1].first)
        part++;
    clicked = true;
    Changed(TChange::Caret);
}

void TDateTimePicker::FinishTyping()
{
    if (typed.isEmpty())
        return;
    const int number = typed.toInt();
    // Cleared here because digits that make no valid date, such as month 13, do not get as far as
    // SetDateTime.
    typed.clear();
    const QChar letter = EffectiveFormat()[PartStart()];
    QDate date = value.date();
    QTime time = value.time();
    const QCalendar theirs = UserCalendar(*this);
    const auto [year, month, shownDay] = theirs.partsFromDate(date);
    const int day = letter == 'd' ? number : typedDay;
    // Cuts the day to the month's length, taking the typed day where there is one, else the day
    // now shown. A month that does not exist gives an invalid date.
    auto dayIn = [&, shown = shownDay](int y, int m) {
        return theirs.isDateValid(y, m, 1)
            ? theirs.dateFromParts(y, m, std::min(day ? day : shown, theirs.daysInMonth(m, y)))
            : QDate();
    };
    // A year below 100 stays in the present century: with 2025 held, 30 becomes 2025 / 100 * 100 +
    // 30 = 2030.
    if (letter == 'd')
        date = dayIn(year, month);
    else if (letter == 'M')
        date = dayIn(year, number);
    else if (letter == 'y')
        date = dayIn(number < 100 ? year / 100 * 100 + number : number, month);
    else if (letter == 'm')
        time = QTime(time.hour(), number, time.second());
    else if (letter == 's')
        time = QTime(time.hour(), time.minute(), number);
    else
        time = QTime(number, time.minute(), time.second());
    const QDateTime picked(date, time);
    if (picked.isValid())
        UserPick(picked);
    // Must follow UserPick, since SetDateTime sets typedDay to 0. If a limit or a handler made the
    // value another one, the typed day is not kept.
    if (value == picked)
        typedDay = day;
    Changed(TChange::Text);
}

void TDateTimePicker::Step(int by)
{
    FinishTyping();
    const QChar letter = EffectiveFormat()[PartStart()];
    const QCalendar theirs = UserCalendar(*this);
    // Steps carry over into the larger parts: a minute after 10:59 is 11:00, a day after 31.12 is
    // 01.01 of the next year.
    UserPick(letter == 'd'  ? value.addDays(by)
            : letter == 'M' ? QDateTime(value.date().addMonths(by, theirs), value.time())
            : letter == 'y'
            ? QDateTime(value.date().addYears(by, theirs), value.time())
            : value.addSecs(by
                * (letter == 's'        ? 1
                        : letter == 'm' ? 60
                                        : 3600)));
}

bool TDateTimePicker::PopupKey(uint16_t key, unsigned)
{
    if (!droppedDown || key != VK_ESCAPE)
        return false;
    SetDroppedDown(false);
    return true;
}

bool TDateTimePicker::KeyAction(uint16_t key, unsigned shift)
{
    // Stands before the test of Usable, so that the keys can close the calendar of a control that
    // has become unusable.
    if ((key == VK_F4 && !shift) || (key == VK_DOWN && shift == ssAlt))
        return SetDroppedDown(!droppedDown), true;
    if (shift || !Usable())
        return false;
    if (key == VK_SPACE && showCheckbox)
        return SetChecked(!checked), OnChange(this), true;
    if (key == VK_UP || key == VK_DOWN)
        return Step(key == VK_UP ? 1 : -1), true;
    if (key == VK_LEFT || key == VK_RIGHT) {
        FinishTyping();
        part = std::clamp(part + (key == VK_RIGHT ? 1 : -1), 0, int(PartsOf(EffectiveFormat()).size()) - 1);
        Changed(TChange::Caret);
        return true;
    }
    return false;
}

void TDateTimePicker::CharAction(char16_t key)
{
    if (key >= u'0' && key <= u'9') {
        typed += QChar(key);
        if (typed.size() >= PartLength()) {
            FinishTyping();
            KeyAction(VK_RIGHT, 0);
        }
    } else if (QChar::isPunct(key)) {
        // After "05" the month is already current, so a dot typed then must not skip it. After a
        // single "5" the dot ends the day and moves on.
        if (!typed.isEmpty())
            KeyAction(VK_RIGHT, 0);
    }
}

void TDateTimePicker::DoEnter()
{
    part = 0;
    clicked = false;
    Changed(TChange::Caret);
    TWinControl::DoEnter();
}

void TDateTimePicker::DoExit()
{
    // Has to come before typedDay is reset, because it may set it again.
    FinishTyping();
    typedDay = 0;
    SetDroppedDown(false);
    TWinControl::DoExit();
}
