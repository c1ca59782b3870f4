// The code that the tax authority sends to the taxpayer's telephone: a box for each digit, and the time that it holds.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/timer.h"
#include "platform/ui/controls/edit.h"
#include <optional>

class TTwoFactorAuthPasswordInput : public TKorForm {
public:
    explicit TTwoFactorAuthPasswordInput(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    int CountDown = 180;  // seconds
    int NumberofEdits = 6;
    std::function<void()> ResendCode;  // none: the button is hidden
    QString Result;                    // once it has closed with mrOk; may be incomplete

    // clang-format off
    Ctl<TLabel> lblCountDown{this, "lblCountDown", {.at = {0, 16, 294, 24}}};
    Ctl<TPanel> pnlInput{this, "pnlInput", {.at = {0, 48, 294, 42}}};
    Ctl<TKorBitButton> btnResend{this, "btnResend", {.msg = 31809, .at = {72, 94, 150, 26}, .click = ON(btnResendClick)}};
    Ctl<TKorBitButton> btnOk{this, "btnOk", {.msg = 1015, .at = {52, 128, 90, 26}, .click = ON(btnOkClick)}};
    Ctl<TKorBitButton> btnCancel{this, "btnCancel", {.msg = 1029, .at = {152, 128, 90, 26}}};
    // clang-format on
    Own<TTimer> Timer{this, "Timer"};
protected:
    void DoShow() override;
private:
    void ShowTime();
    void TimerTimer(TComponent*);
    void CodeBoxChange(TComponent* box);
    void btnResendClick(TComponent*);
    void btnOkClick(TComponent*);
    int count = 0;
    std::vector<TEdit*> boxes;
};

// Nothing: the user gave up. The first code is on its way already; `resend` sends another one.
std::optional<QString> AskVerificationCode(TComponent* owner, const std::function<void()>& resend);
