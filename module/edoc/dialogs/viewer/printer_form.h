// Before e-documents are printed: choose the printer, or set the page and take the usual one.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"

class TPrinterAyarForm : public TKorForm {  // closes with mrOk, mrCancel or mrAbort
public:
    enum TCopies { WithoutCopies, WithCopies };
    enum TChoice { ChoosePrinter, SetUpPage };
    TPrinterAyarForm(TComponent* owner, TCopies copies);
    bool NeedsFormNavigator() const override { return false; }

    TChoice PrinterDeger = ChoosePrinter;
    int NushaSayisi = 1;
    bool Harmanla = false;

    // clang-format off
    Ctl<TRadioGroup> rgSecim{this, "rgSecim", {.msg = 31467, .click = ON(rgSecimClick)}};
    Ctl<TGroupBox> grpNusha{this, "grpNusha", {.msg = 31478}};
    Ctl<TKorEdit> edtNusha{grpNusha, "edtNusha", {.label = 31468, .chars = 4, .max = 3}};
    Ctl<TCheckBox> chkHarmanla{grpNusha, "chkHarmanla", {.msg = 31469}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    Ctl<TButton> btnVazgec{this, "btnVazgec", {.msg = 31470}};
    // clang-format on
private:
    void rgSecimClick(TComponent*);
    void btnTamamClick(TComponent*);
};
