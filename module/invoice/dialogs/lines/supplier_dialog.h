// Asks whose stocks are to be listed.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"

class TfrmGridKisit : public TKorForm {
public:
    TfrmGridKisit(TComponent* owner, const QString& proposed);
    static QString Ask(TComponent* owner, const QString& proposed);  // the supplier's code; empty: no answer

    // clang-format off
    Ctl<TEdit> edtUretKod{this, "edtUretKod", {.text = "Cari/S Kodu", .chars = 22, .max = 15,
        .button = "CariRehberBtn", .exit = ON(edtUretKodExit)}};
    Ctl<TEdit> edtUretAd{this, "edtUretAd", {.label = 1122, .text = "Cari İsmi", .chars = 36}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.text = "&Tamam", .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
private:
    bool ShowName();   // false: nobody has the code
    bool CodeKnown();  // says why not
    void edtUretKodExit(TComponent*);
    void btnTamamClick(TComponent*);
};
