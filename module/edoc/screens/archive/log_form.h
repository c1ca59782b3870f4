// "E-Arşiv Log Kayıtları" (1/118): what happened to e-archive invoices.
#pragma once
#include "module/edoc/screens/archive/working_form.h"
#include "module/ui/grids/korvan_grid2.h"

// The log screen: a panel with two days, a checkbox and a button above one grid. LoadList
// overrides the hook of the base form and also serves the form's own controls.
class TEArsivLogKayitlariForm : public TWorkingForm {
public:
    explicit TEArsivLogKayitlariForm(TComponent* owner);
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TDateTimePicker> dtBaslangic{pnlUst, "dtBaslangic", {.label = -2677}};
    Ctl<TDateTimePicker> dtBitis{pnlUst, "dtBitis", {.label = -2208}};
    // Shares the button's handler, so ticking or clearing it reads the list again at once.
    Ctl<TCheckBox> chbSubeler{pnlUst, "chbSubeler", {.msg = 1262, .click = ON(btnSorgulaClick)}};
    Ctl<TKorBitButton> btnSorgula{pnlUst, "btnSorgula", {.msg = -2211, .click = ON(btnSorgulaClick)}};
    Ctl<TKorvanGrid2> cxEArsivLog{this, "cxEArsivLog", {.align = alClient}};
    // clang-format on
private:
    void btnSorgulaClick(TComponent*) { LoadList(); }
    void LoadList() override;
};
