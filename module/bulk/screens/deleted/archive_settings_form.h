// Which deleted documents the company keeps, for how long, and who sees them (1/988).
#pragma once
#include "module/bulk/engine/transfer/archive.h"
#include "module/ui/controls/edits.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"

// Works on its own copy of the settings, read when the form is made. Closing without OK saves
// nothing.
class TSilinenBelgeAyarFrm : public TFormChild {
public:
    explicit TSilinenBelgeAyarFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TKorvanCxGrid> cgBelgeTipleri{this, "cgBelgeTipleri", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TCheckBox> chkSadeceSilen{pnlAlt, "chkSadeceSilen", {.msg = 36031}};
    // Two characters, so 99 years at most.
    Ctl<TKorEdit> edtDegisiklikYili{pnlAlt, "edtDegisiklikYili", {.label = 36060, .chars = 4, .max = 2}};
    Ctl<TKorBitButton> TamamBtn{pnlAlt, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    // clang-format on
private:
    void TamamBtnClick(TComponent*);
    // Knows whether the user changed something since the last Begin; OK saves only in that case.
    TTypedFields* const typed = new TTypedFields(*this);
    // Read while the members are initialised, so it is there when the constructor's body binds the
    // grid and fills the fields.
    TArchiveSettings settings = ReadArchiveSettings();
};
