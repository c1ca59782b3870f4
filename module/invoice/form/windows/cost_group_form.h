// Asks for the cost group of a line; where costs are kept in detail, also for the work order that it is planned for.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/pickers/lookup_button.h"

class TMaliGrupForm : public TKorForm {
public:
    // False: the user gave up, and both stay as they are.
    static bool Ask(TComponent* owner, QChar stockKind, QString& group, QString& workOrder);
    TMaliGrupForm(TComponent* owner, QChar stockKind);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TEdit> txtMGrup{this, "txtMGrup", {.label = 1976, .chars = 16, .max = 8, .button = "rbMGrup"}};
    Ctl<TEdit> txtIsemri{this, "txtIsemri", {.text = "İş Emri No", .chars = 16}};
    Ctl<TKorLookupEx> rbIsemrino{this, "rbIsemrino", {.click = ON(rbIsemrinoClick)}};
    Ctl<TEdit> golge{this, "golge", {.chars = -1, .enter = ON(btnTamamClick)}};  // beyond the last field
    Ctl<TButton> btnTamam{this, "btnTamam", {.text = "&Tamam", .click = ON(btnTamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
private:
    void rbIsemrinoClick(TComponent*);
    void btnTamamClick(TComponent*);
};
