// The VAT summary, program 26.
#pragma once
#include "module/ui/controls/project_range.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

// Asks for a period, a project range and three switches, and starts the VAT summary from them. The
// controls sit in SecenekGrp on TabSheet1 of the base form, and RaporBtn1Click reads them when the
// report is ordered. KolayKisitlar is overridden to do nothing.
class TKDV_icmali : public TFaturaRap_OnSorguForm {
public:
    explicit TKDV_icmali(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> SecenekGrp{TabSheet1, "SecenekGrp", {.msg = 5023}};
    Ctl<TKorMaskEdit> Trh__1{SecenekGrp, "Trh__1", {.label = 1242, .chars = 12}};
    Ctl<TKorMaskEdit> Trh__2{SecenekGrp, "Trh__2", {.chars = 12}};
    Ctl<TCheckBox> SifirKdvDok{SecenekGrp, "SifirKdvDok", {.msg = 3226}};
    Ctl<TCheckBox> chkAllSube{SecenekGrp, "chkAllSube", {.msg = 4408}};
    Ctl<TCheckBox> chkTevkifatDetayli{SecenekGrp, "chkTevkifatDetayli", {.msg = 5723}};
    Ctl<TProjeRehber> PrjReh{SecenekGrp, "PrjReh"};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void KolayKisitlar() override {}
    void RaporBtn1Click(TComponent*) override;
};
