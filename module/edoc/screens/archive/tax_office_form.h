// "İnteraktif Vergi Dairesi E-Arşiv Gelen Kutusu" (1/157): the e-archive invoices that the tax office knows to be
// issued to the company.
#pragma once
#include "module/edoc/screens/archive/working_form.h"
#include "module/ui/grids/korvan_grid2.h"

class TfrmRecievedIVDEArchive : public TWorkingForm {
public:
    explicit TfrmRecievedIVDEArchive(TComponent* owner);
    // clang-format off
    Ctl<TPanel> pnlTop{this, "pnlTop", {.align = alTop}};
    Ctl<TDateTimePicker> dtStart{pnlTop, "dtStart", {.label = 3834}};
    Ctl<TDateTimePicker> dtEnd{pnlTop, "dtEnd", {.label = 3835}};
    Ctl<TKorBitButton> btnGetFromDB{pnlTop, "btnGetFromDB", {.msg = 5433, .click = ON(btnGetFromDBClick)}};
    Ctl<TKorBitButton> btnExportToExcel{pnlTop, "btnExportToExcel", {.msg = -5420, .click = ON(btnExportToExcelClick)}};
    Ctl<TKorBitButton> btnGetFromService{pnlTop, "btnGetFromService", {.msg = -2211, .click = ON(btnGetFromServiceClick)}};
    Ctl<TKorvanGrid2> grdDocs{this, "grdDocs", {.align = alClient}};
    Ctl<TStatusBar> sbMain{this, "sbMain"};
    Ctl<TProgressBar> pbMain{this, "pbMain", {.at = {0, 0, 100, 6}, .align = alBottom}};
    // clang-format on
private:
    void SetControlsEnabled(bool on);
    void LoadList() override;
    void btnGetFromDBClick(TComponent*) { LoadList(); }
    void btnGetFromServiceClick(TComponent*);
    void btnExportToExcelClick(TComponent*) { grdDocs->SendToExcel(); }
    void bgWorkerWork(TKorBackgroundWorker&);
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed);
    QDate first, last;  // the worker's, while it runs
};
