// Asks for the delivery terms of an import or export, and for its reference.
#pragma once
#include "module/invoice/document/export_types.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/list.h"

// The choice and the reference stay in the public controls, where they can be read after mrOk.
class TIhrTipSecimi : public TKorForm {
public:
    TIhrTipSecimi(TComponent* owner, bool referenceNeeded);

    // clang-format off
    Ctl<TComboBox> IhtTipi{this, "IhtTipi", {.label = 1883, .chars = 28}};
    Ctl<TKorEdit> edtExportRefNo{this, "edtExportRefNo", {.label = 1871, .chars = 28, .max = 20, .exit = ON(edtExportRefNoExit)}};
    Ctl<TButton> OKBtn{this, "OKBtn", {.msg = 1015, .click = ON(OKBtnClick)}};
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    // Spaces alone count as missing. If no reference is demanded, this is false whatever the field
    // holds.
    bool LacksReference() const { return fPrmExportRef && edtExportRefNo->Text().trimmed().isEmpty(); }
    void edtExportRefNoExit(TComponent*);
    void OKBtnClick(TComponent*);

    // Fixed for the life of the window; it switches both the exit check and the OK check.
    const bool fPrmExportRef;
};
