/*
 * Shows a modal box that asks for one value or a range, and a box that asks the user to wait. A
 * request goes into TfrmInputBox, which builds its fields from it; the OK button reads them back,
 * has the answer validated and stores it, and ShowInputBox returns it. ShowIntegrationDate is
 * built on that. Wait dialogs form a chain for each thread through innermost and outer, which the
 * static calls use to find the latest one.
 */
#include "module/ui/framework/small_windows.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_services.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

namespace {
QDateTime InitialMoment(const QVariant& initial)  // a date or a time, as such or as users write it; else today
{
    const QString text = initial.toString();
    if (const std::optional<QDateTime> date = ParseDate(text))
        return *date;
    // "09:30" becomes today at half past nine. A text that is no time either gives an invalid
    // QTime, which QDateTime turns into midnight.
    return QDateTime(Today().date(), QTime::fromString(text, Qt::ISODateWithMs));
}

// Refers to the caller's request instead of copying it, so the request must outlive the form;
// ShowInputBox sees to that by freeing the form before it returns.
class TfrmInputBox : public TKorForm {
public:
    explicit TfrmInputBox(const TInputRequest& r)
        : TKorForm(nullptr, "frmInputBox", {.width = 380, .border = bsDialog}), request(r)
    {
        CanDoSaveFormLayout = false;
        SetCaption(request.caption);
        Position = poMainFormCenter;
        lblUyari->SetCaption(request.warning);
        lblUyari->SetVisible(!request.warning.isEmpty());
        // Without a range fields[1] stays null, so whoever reads it must check request.range
        // first.
        for (int i = 0; i < (request.range ? 2 : 1); i++)
            fields[i] = Field(i);
        btnTamam->Default = true;
        btnIptal->Cancel = true;
        btnIptal->ModalResult = mrCancel;
    }
    // Set once validation has passed; until then it is an empty QVariant.
    QVariant value;
private:
    Ctl<TLabel> lblUyari{this, "lblUyari"};
    Ctl<TPanel> pnlAlanlar{this, "pnlAlanlar"};
    TWinControl* Field(int i)
    {
        const QByteArray name = "edt" + QByteArray::number(i + 1);
        TDef def{.label = !request.range ? 0 : i ? -9132 : -9131, .chars = 30, .max = short(request.maxLength)};
        // The definition keeps just a pointer to these bytes, so they need a variable that lives
        // past SetupControl.
        const QByteArray button = name + "_R";
        // With pick alone the button is still asked for, but without a lookup; its click is
        // attached further down.
        if (request.picker || request.pick) {
            def.button = button.constData();
            def.lookup = request.picker;
        }
        // Attached only when there is a handler, which is why FieldExit calls it without a check.
        if (request.exit)
            def.exit = ON(FieldExit);
        TWinControl* field = nullptr;
        if (request.type == iCombo) {
            auto* combo = new TComboBox(this, name);
            combo->Items.AddStrings(request.choices);
            combo->SetStyle(csDropDownList);
            // The first choice stands ready, so Enter alone answers with place 0.
            combo->SetItemIndex(0);
            field = combo;
        } else if (request.type == iDate || request.type == iDateTime || request.type == iTime) {
            auto* date = new TDateTimePicker(this, name);
            date->SetKind(request.type == iTime ? dtkTime : dtkDate);
            if (request.type == iDateTime)
                date->SetFormat("dd.MM.yyyy HH:mm");
            date->SetDateTime(InitialMoment(request.initial));
            field = date;
        } else {
            auto* edit = new TKorEdit(this, name);
            edit->TypeOfField = request.type == iInteger ? taInteger : request.type == iFloat ? taDouble : taString;
            edit->Comma = request.type == iFloat;
            field = edit;
        }
        SetupControl(field, pnlAlanlar, def, nullptr);
        // Must follow SetupControl, because the button is looked up by the name given to it there.
        // If both picker and pick are set, this handler is the one assigned last.
        if (request.pick)
            static_cast<TRehberBtn*>(FindComponent(QString::fromLatin1(button)))->OnClick = Method(
                this, &TfrmInputBox::PickClick);
        // An integer field takes the initial value only if it is whole: "5" is shown, "1.5" leaves
        // the field empty. Dates took theirs above, and a choice ignores it.
        bool whole = false;
        request.initial.toString().toInt(&whole);
        if (request.type == iString || (request.type == iInteger && whole))
            field->SetText(request.initial.toString());
        return field;
    }
    void FieldExit(TComponent* sender) { request.exit(static_cast<TWinControl&>(*sender)); }
    void PickClick(TComponent* sender)
    {
        SetControlText(static_cast<TRehberBtn*>(sender)->LUCustomEdit, request.pick());
    }
    QVariant ValueOf(TWinControl* field) const
    {
        // The casts hold because Field made the controls by the same request.type.
        switch (request.type) {
        case iInteger: return LocalStrToInt(field->Text());
        case iFloat: return TextToFloat(field->Text());
        case iCombo: return QVariantList{static_cast<TComboBox*>(field)->ItemIndex(), field->Text()};
        case iDate: return static_cast<TDateTimePicker*>(field)->Date().startOfDay();
        case iDateTime: return static_cast<TDateTimePicker*>(field)->DateTime();
        case iTime: return static_cast<TDateTimePicker*>(field)->Time();
        default: return field->Text();
        }
    }
    void btnTamamClick(TComponent*)
    {
        QVariant answer = ValueOf(fields[0]);
        // A choice already answers with a list, so two of them are joined flat as place, text,
        // place, text. Other types are put in a list of two.
        if (request.range && request.type == iCombo)
            answer = answer.toList() + ValueOf(fields[1]).toList();
        else if (request.range)
            answer = QVariantList{answer, ValueOf(fields[1])};
        // Leaving without a ModalResult keeps the window open with what was typed.
        if (request.validate && !request.validate(answer))
            return;
        value = answer;
        ModalResult = mrOk;
    }
    const TInputRequest& request;
    TWinControl* fields[2] = {};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.msg = -44, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -25}};
};

class TfrmBekle : public TForm {
public:
    TfrmBekle(const QString& caption, const QString& message, bool closeAuto)
        : TForm(nullptr, "frmBekle"), stepsAside(closeAuto)
    {
        BorderStyle = bsNone;
        Position = poMainFormCenter;
        SetBounds(0, 0, 300, 72);
        SetColor(clBlack);
        SetAlphaBlendValue(155);
        for (TLabel* label : {lblHeader.get(), lblMessage.get()}) {
            label->SetFontColor(clWhite);
            label->SetAlignment(taCenter);
            label->SetLayout(tlCenter);
            label->SetAutoSize(false);
        }
        lblHeader->SetHeight(36);
        lblHeader->SetCaption(caption);
        lblHeader->SetFontStyle({fsBold});
        SetMessage(message);
    }
    void SetMessage(const QString& message)  // it grows with the text, and never shrinks
    {
        lblMessage->SetCaption(message);
        // A text 400 wide makes the box 440; a later one of 100 would need 140, and 440 stays.
        SetWidth(std::max(Width(), TextWidth(message) + 40));
    }
    void WndProc(TMessage& message) override
    {
        // WParam 1 hides the box and other values show it again. With closeAuto off the message
        // goes to TForm like the rest.
        if (message.Msg == ToWaitDialog::ShowOrHide && stepsAside)
            SetVisible(message.WParam != 1);
        else
            TForm::WndProc(message);
    }
private:
    Ctl<TLabel> lblHeader{this, "lblHeader", {.align = alTop}};
    Ctl<TLabel> lblMessage{this, "lblMessage", {.align = alClient}};
    const bool stepsAside;
};
thread_local TWaitDialog* innermost = nullptr;
}

QVariant ShowInputBox(const TInputRequest& request)
{
    auto* form = TForm::New<TfrmInputBox>(request);
    // Frees the form on every way out, also when ShowModal throws. The result is built before
    // that, so the value can still be read.
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(form, [](TForm* f) { f->Free(); });
    return form->ShowModal() == mrOk ? form->value : QVariant();
}

void ShowIntegrationDate()
{
    TBasisClass& session = NeededSession();
    const QDateTime date = ShowInputBox(
        {.caption = GetModuleMessageText(-9771),
            .type = iDate,
            .warning = GetModuleMessageText(-9772),
            .initial = session.WorkDate()})
                               .toDateTime();
    // A box left without an answer gives an empty QVariant and so an invalid date; the working
    // date then stays as it was.
    if (!date.isValid())
        return;
    session.SetWorkDate(date == Today() ? QDateTime() : date);  // none: it goes on with the calendar
    if (Host)
        Host->Notify(GetModuleMessageText(-9771) + ": " + DateText(date));
}

void ShowHintWindow(const QString& text)
{
    if (Desktop)
        InDisplayThread([&] { Desktop->Hint(text); });
}

// Joins the chain before the body can return, so a dialog without a window is innermost too and
// its destructor has something to undo.
TWaitDialog::TWaitDialog(const QString& message, const QString& caption, bool closeAuto)
    : outer(std::exchange(innermost, this))
{
    // The window is made only in the display's own thread; elsewhere form stays empty, which the
    // other methods check for.
    if (!Desktop || Desktop->Thread != std::this_thread::get_id())
        return;
    form = TForm::New<TfrmBekle>(caption.isEmpty() ? GetModuleMessageText(-5412) : caption, message, closeAuto);
    form->Show();
    // Lets the box be painted now, since the caller's work may keep the thread from handling
    // messages.
    Application().ProcessMessages();
}

TWaitDialog::~TWaitDialog()
{
    // Puts back the one before, which is right as long as nested dialogs end in reverse order, as
    // blocks do.
    innermost = outer;
    // The reference turns empty when its form is freed, so a box taken away by CloseAndFree is not
    // freed twice.
    if (form)
        form->Free();
}

void TWaitDialog::SetWaitMessage(const QString& message)
{
    if (!form)
        return;
    static_cast<TfrmBekle&>(*form).SetMessage(message);
    Application().ProcessMessages();
}

void TWaitDialog::UpdateWaitMessage(const QString& message)
{
    // If the innermost dialog has no window nothing is shown; the outer ones are not tried.
    if (innermost)
        innermost->SetWaitMessage(message);
}

void TWaitDialog::CloseAndFree()
{
    // Only the window goes. The object stays in the chain until its block ends.
    if (innermost && innermost->form)
        innermost->form->Free();
}
