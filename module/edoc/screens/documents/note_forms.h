// The notes of an answer to an e-invoice: the one that the user gives, and the one that was given.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"

std::optional<QString> AskAnswerNote(TComponent* owner, const QString& caption);  // none: he gave up
void ShowAppResponseNote(const QString& uuid);                                    // of the document that was answered

class TfrmRedKabulAcik : public TKorForm {
public:
    TfrmRedKabulAcik(TComponent* owner, const QString& caption, const QString& note);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TMemo> memAcik{this, "memAcik", {.max = 4000, .align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btntamam{pnlAlt, "btntamam", {.msg = 1015}};
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = 1029}};
    Ctl<TKorBitButton> btnVazgec{pnlAlt, "btnVazgec", {.msg = -365}};
    // clang-format on
};

class TfrmAppRespInfo : public TKorForm {
public:
    TfrmAppRespInfo(TComponent* owner, const QString& uuid);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TMemo> AciklamaMemo{this, "AciklamaMemo", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = 1015}};
    // clang-format on
};
