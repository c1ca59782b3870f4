// "E-Arşiv Gelen Kutusu" (1/175): e-archive invoices that others issued to the company. The head office asks the
// service for new ones first.
#pragma once
#include "module/edoc/engine/archive/incoming_manager.h"
#include "module/edoc/screens/archive/working_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/tool_bar.h"

// Stacks a date range with a branch checkbox, a toolbar and the invoice grid, over a bottom panel
// that holds two more grids and a memo. The members are constructed in the order in which they are
// declared, and each control takes its parent in its initialiser, so a parent has to stand above
// its children: panelUst before dtEarBegin, pnlAlt before pnlDetay. The criteria of the background
// work sit in a member, because the work handler is given nothing but the worker.
class TEArsivBazliListeleme : public TWorkingForm {
public:
    explicit TEArsivBazliListeleme(TComponent* owner);
    // clang-format off
    Ctl<TPanel> panelUst{this, "panelUst", {.align = alTop}};
    Ctl<TDateTimePicker> dtEarBegin{panelUst, "dtEarBegin", {.text = "E-Arşiv Baş. Tarihi"}};
    Ctl<TDateTimePicker> dtEarEnd{panelUst, "dtEarEnd", {.text = "E-Arşiv Bitiş Tarihi"}};
    Ctl<TCheckBox> chbTumSubeler{panelUst, "chbTumSubeler", {.msg = 1262}};
    Ctl<TToolBar> tbIslem{this, "tbIslem", {.align = alTop}};
    Ctl<TToolButton> btnSorgula{tbIslem, "btnSorgula", {.msg = -2211, .click = ON(btnSorgulaClick)}};
    Ctl<TToolButton> btnExcel{tbIslem, "btnExcel", {.msg = -5420, .click = ON(btnExcelClick)}};
    Ctl<TToolButton> btnParametre{tbIslem, "btnParametre", {.msg = 30428, .click = ON(btnParametreClick)}};
    Ctl<TGroupBox> gbEarsiv{this, "gbEarsiv", {.msg = 2787, .align = alClient}};
    Ctl<TKorvanGrid2> grdIncomingEArchive{gbEarsiv, "grdIncomingEArchive", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TPanel> pnlDetay{pnlAlt, "pnlDetay", {.align = alClient}};
    Ctl<TGroupBox> gbEArsivler{pnlDetay, "gbEArsivler", {.msg = -5125, .align = alClient}};
    Ctl<TKorvanGrid2> grdKalemListesi{gbEArsivler, "grdKalemListesi", {.align = alClient}};
    Ctl<TGroupBox> gbTax{pnlDetay, "gbTax", {.msg = 4332, .align = alRight}};
    Ctl<TKorvanGrid2> lvVergiler{gbTax, "lvVergiler", {.align = alClient}};
    Ctl<TGroupBox> grpResponse{pnlAlt, "grpResponse", {.msg = 4333, .align = alBottom}};
    Ctl<TMemo> InvoiceLog{grpResponse, "InvoiceLog", {.align = alClient}};
    Ctl<TProgressBar> pbMain{this, "pbMain", {.at = {0, 0, 100, 6}, .align = alBottom}};
    Own<TPopupMenu> popupMenuExcel{this, "popupMenuExcel"};
    MenuItem KalemBilgileriileAktar{popupMenuExcel, "KalemBilgileriileAktar", {.msg = 5471, .click = ON(KalemBilgileriileAktarClick)}};
    // clang-format on
    void ReportProgress(const QString& message);  // a sentence, or "3|#|12"

private:
    void AddColumns();
    TArsivKisit Filter() const;
    bool PrepareManager();  // false: there is nobody to ask
    void LoadList() override;
    void SetControlsEnabled(bool on);
    void btnSorgulaClick(TComponent*);
    // Leaves the export to the grid; the form itself runs no query and applies no filter first.
    void btnExcelClick(TComponent*) { grdIncomingEArchive->SendToExcel(); }
    void btnParametreClick(TComponent*);
    void KalemBilgileriileAktarClick(TComponent*);
    void bgWorkerWork(TKorBackgroundWorker&);
    // The bool says whether the work failed, as the same handler of the objection form names it.
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool);
    void grdIncomingEArchiveFocused(TComponent*);
    // The record is a row index. The outbox form's handler of the same shape turns away a negative
    // one before it reads a cell.
    void grdIncomingEArchiveDblClick(TComponent*, int record, TGridCol*);
    // Empty until a manager is put in, so it has to be filled before it is dereferenced.
    std::optional<TGelenEArsivManager> fGelenEArsivManager;
    TArsivKisit asked;  // the worker's, while it runs
};
