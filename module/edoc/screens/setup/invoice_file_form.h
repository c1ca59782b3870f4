// "Fatura Yükleme": the envelope and the zip file of documents that come from outside the mailbox. It only asks; the
// caller reads neAd and neDosya after mrOk.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

class TFrmInvoiceImport : public TKorForm {
public:
    explicit TFrmInvoiceImport(TComponent* owner);
    static TFrmInvoiceImport* FormOlustur(TComponent* owner);  // of no program; the caller frees it
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TGroupBox> grpVeritabani{this, "grpVeritabani", {.text = "Veritabanı"}};
    Ctl<TKorEdit> neAd{grpVeritabani, "neAd", {.text = "Zarf ID", .chars = 40, .max = 50}};
    Ctl<TGroupBox> grpDosya{this, "grpDosya", {.text = "Dosya"}};
    Ctl<TKorEdit> neDosya{grpDosya, "neDosya", {.text = "Dosya Adı", .chars = 40, .max = 180, .button = "sbDosya",
        .exit = ON(neDosyaExit)}};
    Ctl<TKorBitButton> btnTamam{this, "btnTamam", {.text = "&Tamam", .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void sbDosyaClick(TComponent*);
    void neDosyaExit(TComponent*);
    void btnTamamClick(TComponent*);
};
