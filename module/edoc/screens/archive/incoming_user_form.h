// "E-Arşiv Gelen Kutusu Parametre": who the branch is at the service of received e-archive invoices.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/edit.h"

class TEArsivGelenParametreForm : public TKorForm {
public:
    explicit TEArsivGelenParametreForm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TEdit> dbEdtMukellefVKN{this, "dbEdtMukellefVKN", {.label = 5919, .chars = 14, .max = 10}};
    Ctl<TEdit> dbEdtMukellefTCKN{this, "dbEdtMukellefTCKN", {.label = 5935, .chars = 14, .max = 11}};
    Ctl<TEdit> dbEdtMukellefKulKodu{this, "dbEdtMukellefKulKodu", {.label = 5920, .chars = 24, .max = 100}};
    Ctl<TEdit> dbEdtMukellefSifre{this, "dbEdtMukellefSifre", {.label = 5921, .chars = 24, .max = 100}};
    Ctl<TKorBitButton> btnSave{this, "btnSave", {.msg = -363, .click = ON(btnSaveClick)}};
    // clang-format on
private:
    void btnSaveClick(TComponent*);
    QString password;  // as it is stored; the field never shows it
};
