/*
 * Asks for a verification code, one character to a box, while a countdown runs.
 * AskVerificationCode creates the window, sets the resend callback and judges the result; DoShow
 * builds the boxes and starts the timer. The countdown only informs: at zero it stops, and the
 * window stays open.
 */
#include "module/edoc/dialogs/instant/code_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/modal.h"

TTwoFactorAuthPasswordInput::TTwoFactorAuthPasswordInput(TComponent* owner)
    : TKorForm(owner, "TwoFactorAuthPasswordInput",
        {.tag = 31810, .width = 294, .height = 164, .border = bsDialog, .catalogue = 1})
{
    Position = poMainFormCenter;
    BorderIcons = {};
    btnOk->Default = true;
    btnResend->TabStop = false;
    MakeCancelButton(*btnCancel);
    Timer->SetEnabled(false);
    Timer->OnTimer = Method(this, &TTwoFactorAuthPasswordInput::TimerTimer);
}

// The boxes are made here and not in the constructor, because the caller sets the public members
// between construction and showing.
void TTwoFactorAuthPasswordInput::DoShow()
{
    // Centres boxes 25 wide at steps of 30. At a width of 294, six boxes start at (294 - 180) / 2
    // - 1 = 56 and end at 231.
    const int left = qRound((Width() - 30 * NumberofEdits) / 2.0 - 1);
    for (int i = 0; i < NumberofEdits; i++) {
        TEdit* const box = new TEdit(this, qPrintable(QString("edtCode%1").arg(i + 1)));
        box->SetParent(pnlInput);
        box->SetBounds(left + 30 * i, 8, 25, 25);
        box->SetAlignment(taCenter);
        box->MaxLength = 1;
        box->TabStop = true;
        box->OnChange = Method(this, &TTwoFactorAuthPasswordInput::CodeBoxChange);
        boxes.push_back(box);
    }
    TFont large = lblCountDown->Font();
    large.SetSize(13);
    lblCountDown->SetFont(large);
    lblCountDown->SetAlignment(taCenter);
    btnResend->SetVisible(bool(ResendCode));
    count = CountDown;
    ShowTime();
    Timer->SetEnabled(true);
    TKorForm::DoShow();
    FocusLater(boxes.empty() ? btnOk : static_cast<TWinControl*>(boxes.front()));
}

void TTwoFactorAuthPasswordInput::ShowTime()
{
    // Padded to two digits: 180 seconds read 03:00, 65 read 01:05.
    lblCountDown->SetCaption(Msg(-7011, "Time left:")
        + QString(" %1:%2").arg(count / 60, 2, 10, QChar('0')).arg(count % 60, 2, 10, QChar('0')));
}

// A code that is late may still be entered: the authority decides.
void TTwoFactorAuthPasswordInput::TimerTimer(TComponent*)
{
    count--;
    ShowTime();
    Timer->SetEnabled(count > 0);
}

void TTwoFactorAuthPasswordInput::CodeBoxChange(TComponent* box)
{
    // Clearing a box is a change too, and must not move the focus on.
    if (!static_cast<TEdit*>(box)->Text().isEmpty())
        SelectNext();
}

void TTwoFactorAuthPasswordInput::btnResendClick(TComponent*)
{
    // Calling an empty std::function throws; DoShow hides the button when there is none.
    ResendCode();
    count = CountDown;
    ShowTime();
    Timer->SetEnabled(true);
}

void TTwoFactorAuthPasswordInput::btnOkClick(TComponent*)
{
    // An empty box adds nothing, so a missing digit shows in the length.
    Result.clear();
    for (const TEdit* box : boxes)
        Result += box->Text();
    ModalResult = mrOk;
}

std::optional<QString> AskVerificationCode(TComponent* owner, const std::function<void()>& resend)
{
    const auto dialog = NewDialog<TTwoFactorAuthPasswordInput>(owner);
    dialog->ResendCode = resend;
    // OK with five of six digits counts as giving up, just like cancel.
    const bool complete = dialog->ShowModal() == mrOk && dialog->Result.size() == dialog->NumberofEdits;
    return complete ? std::optional(dialog->Result) : std::nullopt;
}
