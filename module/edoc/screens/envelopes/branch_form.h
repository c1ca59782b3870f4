// "Zarf Şube Değişimi": to which branch the chosen envelopes, or e-archive invoices, go.
#pragma once
#include "module/edoc/engine/boxes/branch_change.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

class TZarfSubeDegistir : public TKorForm {
public:
    TZarfSubeDegistir(TComponent* owner, std::vector<int> keys, TMoved what);
    bool NeedsFormNavigator() const override { return false; }
    bool IsUpdateGrid = false;  // they have moved
    // clang-format off
    Ctl<TKorEdit> txtSube{this, "txtSube", {.text = "Değiştirilecek Şube", .chars = 8, .max = 5, .button = "RehberBtn1",
        .lookup = &Branches, .exit = ON(txtSubeExit)}};
    Ctl<TKorBitButton> degitir{this, "degitir", {.text = "Değiştir", .click = ON(degitirClick)}};
    // clang-format on
private:
    static const TPickerDef Branches;
    void txtSubeExit(TComponent*);
    void degitirClick(TComponent*);
    const std::vector<int> keys;
    const TMoved what;
};

// Asks, under the program whose rights and layout it has. True: the list is to be read again.
bool AskNewBranch(TComponent* owner, const std::vector<int>& keys, TMoved what, int program);
