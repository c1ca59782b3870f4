// "Birim ve Döviz Eşleştirme": which code of e-documents each of the company's units and currencies has.
#pragma once
#include "module/edoc/rules/codes/code_lists.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/string_grid.h"

// The current grid row is the only record of what is selected: matching, deleting and the state of
// the buttons all start from it.
class TBirimEslestirmeForm : public TKorForm {
public:
    explicit TBirimEslestirmeForm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TRadioGroup> rgListe{this, "rgListe", {.msg = 31011, .align = alTop, .click = ON(rgListeClick)}};
    // The click handler also runs from ShowMatches, so it must not rely on a real click.
    Ctl<TStringGrid> grdKodlar{this, "grdKodlar", {.align = alClient, .click = ON(grdKodlarClick)}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TComboBox> cbKod{pnlAlt, "cbKod", {.label = 31014, .chars = 40}};
    Ctl<TKorBitButton> btnEslestir{pnlAlt, "btnEslestir", {.msg = 31015, .click = ON(btnEslestirClick)}};
    Ctl<TKorBitButton> btnSil{pnlAlt, "btnSil", {.msg = 31016, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnKapat{pnlAlt, "btnKapat", {.msg = -9540, .click = ON(btnKapatClick)}};
    // clang-format on

private:
    void rgListeClick(TComponent*);
    void grdKodlarClick(TComponent*);
    void btnEslestirClick(TComponent*);
    void btnSilClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }
    // To be called after each change to the list, as the grid holds copies of its texts.
    void ShowMatches();
    // Empty when the grid has only its blank row, and btnEslestir is then disabled.
    QString ChosenOwnCode() const { return grdKodlar->Cells(0, grdKodlar->Row()); }

    // Optional because it has no value until rgListeClick assigns one. The other handlers use it
    // without a test, so the constructor has to load it.
    std::optional<TCodeList> list;  // the one that is shown
};
