// Programs 107 and 108: the tax authority's codes that e-documents name, by their list.
#pragma once
#include "module/ui/controls/combos.h"
#include "module/ui/definitions/definition_form.h"

// Kod is tied to no field: KodExit takes its text to the record and ShowRecord brings it back. The
// other two controls are bound to their columns.
class TEfatOzelKodfrm : public TTanimFrm {
public:
    explicit TEfatOzelKodfrm(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> Kod{UstPnl, "Kod", {.label = 1590, .chars = 8, .max = 6, .exit = ON(KodExit)}};
    // Shows a name but stores the number beside it, so a withholding code reads back as the value
    // 4.
    Ctl<TKorComboBox> cmbTip{UstPnl, "cmbTip", {.label = -2478, .chars = 24, .source = TanimDS, .field = "TIP"}};
    Ctl<TDBKEdit> Aciklama{UstPnl, "Aciklama", {.label = 731, .chars = 50, .max = 254, .source = TanimDS,
        .field = "ACIKLAMA"}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return Kod; }
    void ShowRecord() override;
    void Check() override;
private:
    void KodExit(TComponent*);
    void ozelkod_gridWriteData(int row);
};
