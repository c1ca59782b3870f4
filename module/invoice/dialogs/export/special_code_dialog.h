// Asks for the special (exemption) code of an e-document. A sale that is registered for export is of one of four kinds.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"
class TGnlFat;

class TfrmEfatOzelKod : public TKorForm {
public:
    TfrmEfatOzelKod(TComponent* owner, const TGnlFat* document);  // none: as for a sale registered for export
    static const TPickerDef Codes;
    int EfatOzelKod = 0;  // after OK; below 1: none
    // clang-format off
    Ctl<TKorEdit> edtOzelKod{this, "edtOzelKod", {.label = 23682, .chars = 10, .max = 7, .button = "rhbrEfatKod", .lookup = &Codes}};
    Ctl<TComboBox> cmbIhrTip{this, "cmbIhrTip", {.label = 23682, .chars = 76}};
    Ctl<TButton> Tamam{this, "Tamam", {.msg = 1015, .click = ON(TamamClick)}};
    Ctl<TButton> Iptal{this, "Iptal", {.msg = 1029}};
    // clang-format on
private:
    void TamamClick(TComponent*);
    const bool forExport;
};
