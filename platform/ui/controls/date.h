// A date or a time, typed part by part or picked from a calendar.
#pragma once
#include "platform/ui/control.h"
#include <QDateTime>

enum TDateTimeKind : uint8_t { dtkDate, dtkTime };
class TDateTimePicker : public TWinControl {
public:
    explicit TDateTimePicker(TComponent* owner, const char* name = "");
    bool IsField() const override { return true; }
    QDateTime DateTime() const { return value; }
    void SetDateTime(const QDateTime& newValue);  // runs no event; kept between MinDate and MaxDate
    QDate Date() const { return value.date(); }
    void SetDate(QDate date) { SetDateTime(QDateTime(date, value.time())); }
    QTime Time() const { return value.time(); }
    void SetTime(QTime time) { SetDateTime(QDateTime(value.date(), time)); }
    QString Text() const override;               // by the format
    QString DisplayText() const;                 // the text in the user's calendar: what is painted
    void SetText(const QString& text) override;  // a date in the same format; anything else is left alone
    TDateTimeKind Kind() const { return kind; }
    void SetKind(TDateTimeKind k)
    {
        kind = k;
        Changed(TChange::Look);
    }
    const QString& Format() const { return format; }  // dd.MM.yyyy and HH:mm where it is empty
    void SetFormat(const QString& f)
    {
        format = f;
        Changed(TChange::Text);
    }
    QString EffectiveFormat() const;
    bool ShowCheckbox() const { return showCheckbox; }
    void SetShowCheckbox(bool on)
    {
        showCheckbox = on;
        Changed(TChange::Look);
    }
    bool Checked() const { return checked; }  // false: no date is meant
    void SetChecked(bool on)
    {
        checked = on;
        Changed(TChange::Checked);
    }

    virtual void UserPick(const QDateTime& newValue);  // from the calendar or the keys: OnChange when it differs
    void PickDate(QDate date) { UserPick(QDateTime(date, value.time())); }
    bool DroppedDown() const { return droppedDown; }
    void SetDroppedDown(bool on);
    int PartStart() const;  // the part of the text that keys change: day, month, year, hour, minute
    int PartLength() const;
    // The first click since the cursor came begins with the day, as Tab does; the next ones choose the part at this
    // place of the text.
    void ClickPart(int position);
    void AwaitFirstClick() { clicked = false; }
    bool PopupKey(uint16_t key, unsigned shift) override;  // Esc closes the calendar
    bool KeyAction(uint16_t key, unsigned shift) override;
    void CharAction(char16_t key) override;
    void DoEnter() override;
    void DoExit() override;
    const TPropTable& PropTable() const override;
    QDate MinDate, MaxDate;  // invalid: no limit
    TNotifyEvent OnChange, OnDropDown, OnCloseUp;
private:
    void Step(int by);
    void FinishTyping();
    QDateTime value;
    QString format, typed;
    int part = 0, typedDay = 0;  // a month that has no such day means its last one, until the next month is typed
    TDateTimeKind kind = dtkDate;
    bool showCheckbox = false, checked = true, droppedDown = false, clicked = false;
};
