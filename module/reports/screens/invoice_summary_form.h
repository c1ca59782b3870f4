// The summary of invoices and waybills: program 25 with every discount and cost, program 35 with both folded.
#pragma once
#include "module/ui/reports/prequery/invoice_prequery_form.h"

// Prequery form of both summaries; ozet is fixed in FOzet at construction and decides the title
// and which columns the report gets. SecenekGrp adds ranges of identity and tax numbers, a tax
// office and two switches to the choices of the base form. Leaving a number edit checks its
// length, turning to TabSheet1 reloads the tax offices, and a change of document type can disable
// and clear chkBedelsiz.
class TFatura_irsaliye_icmali : public TFaturaRap_OnSorguForm {
public:
    explicit TFatura_irsaliye_icmali(TComponent* owner, bool ozet = false);
    const bool FOzet;
    // clang-format off
    Ctl<TGroupBox> SecenekGrp{TabSheet1, "SecenekGrp", {.msg = 27578}};
    Ctl<TKorEdit> txtTCNo__1{SecenekGrp, "txtTCNo__1", {.label = 4904, .chars = 14, .exit = ON(txtTCNoExit)}};
    Ctl<TKorEdit> txtTCNo__2{SecenekGrp, "txtTCNo__2", {.chars = 14, .exit = ON(txtTCNoExit)}};
    Ctl<TKorEdit> txtVKN__1{SecenekGrp, "txtVKN__1", {.label = 4884, .chars = 14, .exit = ON(txtVKNExit)}};
    Ctl<TKorEdit> txtVKN__2{SecenekGrp, "txtVKN__2", {.chars = 14, .exit = ON(txtVKNExit)}};
    Ctl<TComboBox> txtVergiDairesi{SecenekGrp, "txtVergiDairesi", {.label = 1107, .chars = 30}};
    Ctl<TCheckBox> chk_doviz_basilsin{SecenekGrp, "chk_doviz_basilsin", {.msg = 1989}};
    Ctl<TCheckBox> chkBedelsiz{SecenekGrp, "chkBedelsiz", {.msg = 5024}};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
    void OnSorguPContChange(TComponent* sender) override;
    void xBelgeTipiChange(TComponent*) override;
private:
    void txtTCNoExit(TComponent* edit);
    void txtVKNExit(TComponent* edit);
};
