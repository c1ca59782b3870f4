/*
 * Finds and works the controls of a form from outside: its confirming button, its grid, the picker
 * beside a field, the text of the control in use. Texts chosen elsewhere enter through FillField,
 * which checks that the field accepts input, and then SetControlText, which writes to the bound
 * data field or else to the control. The remaining functions turn caption codes into texts, decide
 * what a last value keeps, and question dates that look mistyped. Apart from a cached pattern and
 * one declared setting they keep no state between calls.
 */
#include "module/ui/framework/form_services.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/data/dataset/shown_field.h"
#include "module/ui/controls/picker.h"
#include "platform/base/dataset.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/form.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <QRegularExpression>

QString ResolveCaptionCodes(const QString& text, bool withoutMarks)
{
    // The whole trimmed text has to be a code: "#-20010" gives -20010, while "#12 kg" is treated
    // as ordinary text and goes through InLanguage.
    static const QRegularExpression code("^#(-?\\d+)$");
    const auto match = code.match(text.trimmed());
    if (!match.hasMatch())
        return InLanguage(text);
    QString message = InvoiceText(match.captured(1).toInt());
    // Only a catalogue message loses its marks; ordinary text has returned above with any & it
    // contains.
    return withoutMarks ? message.remove('&') : message;
}

static TButton* ButtonNamed(const TForm& form, const QStringList& words)
{
    // The tab order decides, not the order of the words: where both OK and Save are usable, the
    // one reached first is returned. The & is removed on both sides, so a different access key
    // does not prevent a match.
    for (TWinControl* control : form.TabOrderList())
        if (auto* button = dynamic_cast<TButton*>(control); button && button->Showing() && button->CanFocus()
            && std::ranges::any_of(
                words, [&](QString word) { return word.remove('&') == QString(button->Caption()).remove('&'); }))
            return button;
    return nullptr;
}

TButton* SaveButton(const TForm& form) { return ButtonNamed(form, {Msg(9710, "&Save")}); }

TButton* ConfirmButton(const TForm& form)
{
    TButton* const confirm = ButtonNamed(form, {Msg(1015, "&OK"), Msg(9710, "&Save")});
    return confirm ? confirm : ButtonNamed(form, {Msg(34512, "&Next")});
}

QString GetActiveControlText()
{
    const TForm* form = Screen().ActiveForm();
    return form && form->ActiveControl() ? form->ActiveControl()->Text().trimmed() : QString();
}

void SetControlText(TWinControl* control, const QString& text)
{
    if (!control || text.isEmpty() || !control->Usable() || !control->Visible())
        return;
    if (control->CanFocus())
        control->SetFocus();
    TFieldDataLink* link = control->DataLink();
    // The text goes to the data field rather than the control, so the dataset has the value
    // without waiting for the user to leave the control.
    if (link && link->Field())
        AsShown(*link->Field()).Set(text);
    else
        control->SetTextFromOutside(text);
}

void FillField(TWinControl* field, const QString& text)
{
    const auto* edit = dynamic_cast<const TTextControl*>(field);
    // A text control is judged by ReadOnly alone; any other has to be a field or a grid. A null
    // field fails both casts and ends as false.
    if (edit ? !edit->ReadOnly() : field && (field->IsField() || field->InheritsFrom("TCustomGrid")))
        SetControlText(field, text);
}

template <class T> static T* FindIn(const TWinControl& parent)
{
    for (TWinControl* child : parent.TabList()) {
        // A child is tested before its own children, and one that cannot take the focus is still
        // searched through.
        if (auto* found = dynamic_cast<T*>(child); found && found->CanFocus())
            return found;
        if (T* found = FindIn<T>(*child))
            return found;
    }
    return nullptr;
}

bool SelectGridComponent(TForm& form)
{
    auto* grid = FindIn<TCustomGrid>(form);
    return grid && grid->SetFocus();
}

bool TriggerSpeedButton(TForm& form)
{
    TWinControl* field = form.ActiveControl();
    if (!field || !field->Parent())
        return false;
    // The picker is a sibling of the field and is known by LUCustomEdit, not by its position.
    // Returning right after Choose avoids walking on through a list that the picker may have
    // changed.
    for (TControl* control : field->Parent()->Controls())
        if (auto* button = dynamic_cast<TRehberBtn*>(control);
            button && button->LUCustomEdit == field && button->Visible() && button->Enabled()) {
            button->Choose();
            return true;
        }
    return false;
}

TStatusPanel* StatusPanelAt(TStatusBar& bar, int index)
{
    return index >= 0 && index < bar.PanelCount() ? &bar.Panels(index) : nullptr;
}

static const TSpecialParam emptyIsLastValue{
    "SONDEGER", "BOSGEC", 44513, "A field that was left empty is remembered as its last value too."};

void AssignUnlessEmpty(QString& lastValue, const QString& text)
{
    // Blanks count as empty for the test, but what is stored is the untrimmed text.
    if (!text.trimmed().isEmpty() || emptyIsLastValue.IsOn())
        lastValue = text;
}

bool ConfirmDateBelow1900(QDateTime& date)
{
    const QDate day = date.date();
    // Only the years 1 to 1899 are asked about. False therefore also covers an ordinary date that
    // needed no change.
    if (!date.isValid() || day.year() < 1 || day.year() >= 1900
        || ShowMessageDialog(GetModuleMessageText(-2746), mkYesNo) != mrYes)
        return false;
    // The year is cut to two digits and parsed again as if typed: 5 March of year 24 becomes
    // "5.3.24", year 5 becomes "05". If parsing fails, the date stays as it was and the result is
    // false.
    const auto meant = ParseDate(
        QString("%1.%2.%3").arg(day.day()).arg(day.month()).arg(day.year() % 100, 2, 10, QChar('0')));
    date = meant.value_or(date);
    return meant.has_value();
}

bool ConfirmDistantDate(const QDateTime& date)
{
    // In January "28.12" is completed to the end of the year that has begun.
    const qint64 ahead = NeededSession().WorkDate().daysTo(date);
    // Both limits pass without a question: 366 days back, a full leap year, and 31 days ahead.
    // With the work date 10 January 2024, 28 December 2024 lies 353 days ahead and is asked about.
    return (ahead >= -366 && ahead <= 31)
        || ShowMessageDialog((ahead > 0 ? Msg(22368, "The document's date %1 lies ahead")
                                        : Msg(22343, "The document's date %1 is more than a year"))
                                 .arg(DateText(date)),
               mkYesNoLoss)
        == mrYes;
}
