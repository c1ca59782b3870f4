// "Korvan Kullanıcı Bilgilendirme": who of the company's users is to deal with the chosen e-invoices.
#pragma once
#include "module/edoc/engine/documents/hand_over.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"

// Puts up a window in which one user is chosen to deal with a set of e-invoices, and reports by
// its return value whether they were handed over. The user is held as an optional that ShowUser
// takes in, either found or empty. The number field does its work when the user leaves it, and
// turning the branch check box drops to no user. The note takes at most 100 characters.
bool ShowHandOverForm(TComponent* owner, const std::vector<TEDocumentRow>& invoices);  // true: they were handed over

class TKullaniciBilgiVer : public TKorForm {
public:
    TKullaniciBilgiVer(TComponent* owner, const std::vector<TEDocumentRow>& invoices);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TLabel> lblNote{this, "lblNote", {.align = alTop}};
    Ctl<TMemo> lblFatList{this, "lblFatList", {.at = {0, 0, 0, 90}, .align = alTop}};
    Ctl<TPanel> pnlKullanici{this, "pnlKullanici", {.at = {0, 0, 0, 150}, .align = alTop}};
    Ctl<TCheckBox> chkSubelerDahil{pnlKullanici, "chkSubelerDahil", {.msg = 31525, .click = ON(chkSubelerDahilClick)}};
    Ctl<TKorEdit> txtKullaniciNo{pnlKullanici, "txtKullaniciNo", {.label = 31519, .chars = 8, .max = 9, .button = "RehberBtn1", .exit = ON(txtKullaniciNoExit)}};
    Ctl<TKorEdit> txtIsimSoyad{pnlKullanici, "txtIsimSoyad", {.label = 31520, .chars = 34}};
    Ctl<TKorEdit> txtEPosta{pnlKullanici, "txtEPosta", {.label = 31521, .chars = 34, .max = 100}};
    Ctl<TCheckBox> cbEPostaGonder{pnlKullanici, "cbEPostaGonder", {.msg = 31522}};
    Ctl<TGroupBox> grpNot{this, "grpNot", {.msg = 31524, .align = alClient}};
    Ctl<TMemo> memoNotGirisi{grpNot, "memoNotGirisi", {.max = 100, .align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> Button1{pnlAlt, "Button1", {.msg = 31523, .click = ON(Button1Click)}};
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void chkSubelerDahilClick(TComponent*) { ShowUser({}); }
    void txtKullaniciNoExit(TComponent*);
    void RehberBtn1Click(TComponent*);
    void Button1Click(TComponent*);
    void ShowUser(const std::optional<TReceivingUser>& found);
    // A reference, not a copy, so the caller's vector must outlive the form. ForChosen keeps its
    // rows in a local variable until the work returns; the window has to be finished by then.
    const std::vector<TEDocumentRow>& selectedList;
    std::optional<TReceivingUser> user;
};
