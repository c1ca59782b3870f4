// Two windows that ask for one value and change nothing.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

class TfrmDescription : public TKorForm {
public:
    explicit TfrmDescription(TComponent* owner);
    QString Description;  // is shown; OK changes it
    bool DescriptionRequired = false;
    // clang-format off
    Ctl<TKorEdit> edtDescription{this, "edtDescription", {.label = 509, .chars = 46, .max = 255}};
    Ctl<TButton> btnOk{this, "btnOk", {.msg = 1015, .click = ON(btnOkClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void ShowDescription(TComponent*) { edtDescription->SetText(Description); }
    void btnOkClick(TComponent*);
};

class TOdemeKoduOku : public TKorForm {
public:
    explicit TOdemeKoduOku(TComponent* owner);
    static const TPickerDef Plans;
    QString Code() const { return OdemeKodu->Text().trimmed(); }
    // clang-format off
    Ctl<TKorEdit> OdemeKodu{this, "OdemeKodu", {.label = 23684, .chars = 12, .max = 8, .button = "Odemekodurehbtn", .lookup = &Plans}};
    Ctl<TEdit> golge_text{this, "golge_text", {.chars = -1, .enter = ON(TakeCode)}};
    Ctl<TButton> btnOk{this, "btnOk", {.msg = 1015, .click = ON(TakeCode)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void TakeCode(TComponent*);
};

QString OdemeKoduSor(TComponent* owner);  // the code of a payment plan; empty: none was chosen
