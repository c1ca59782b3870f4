// Asks for the delivery terms of an import or export, and for its reference.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/list.h"

QStringList ExportTypeTexts();  // item i stands for the TIhrIthTip i + 1

class TIhrTipSecimi : public TKorForm {
public:
    TIhrTipSecimi(TComponent* owner, bool referenceNeeded);

    // clang-format off
    Ctl<TComboBox> IhtTipi{this, "IhtTipi", {.text = "İhr/İth Tipi", .chars = 28}};
    Ctl<TKorEdit> edtExportRefNo{this, "edtExportRefNo", {.text = "Export Ref. No", .chars = 28, .max = 20}};
    Ctl<TButton> OKBtn{this, "OKBtn", {.text = "&Tamam", .click = ON(OKBtnClick)}};
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.text = "İ&ptal"}};
    // clang-format on
private:
    void OKBtnClick(TComponent*);

    const bool fPrmExportRef;
};
