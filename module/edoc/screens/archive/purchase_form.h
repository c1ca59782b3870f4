// "E-Arşivden Alış Faturası Oluşturma" (1/151): received e-archive invoices, from files or from the service, become
// purchase invoices.
#pragma once
#include "module/edoc/screens/archive/working_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/tool_bar.h"

struct TImportGridData {  // a stored invoice that has no purchase yet
    bool Secim = false;
    QString Detay;  // a button
    QString GIBDocNumber, CurrentCode, Sender;
    QDateTime Date, RecordDate;
    // The key of the stored invoice, as in the column inckeyno of tblearsiv. It has no column in
    // the grid, yet it ties the row to its record: the test builds a row from this key and the
    // mark alone.
    int InckeyNo = 0;
};
// Only the mark and the customer code can be edited; the other columns show what was stored.
GRID_FIELDS(TImportGridData, GRID_FIELD(Secim, .msg = -6815, .width = 56, .editable = true),
    GRID_FIELD(Detay, .msg = 4621, .width = 110, .as = gcButton), GRID_FIELD(GIBDocNumber, .msg = 3739, .width = 160),
    GRID_FIELD(CurrentCode, .msg = 5321, .width = 190, .editable = true, .as = gcButtonEdit),
    GRID_FIELD(Sender, .msg = 1122, .width = 240), GRID_FIELD(Date, .msg = 503, .width = 100),
    GRID_FIELD(RecordDate, .msg = -1551, .width = 120))

struct TInvoiceGridData {  // a purchase that this form has made
    QString Git;           // a button
    QString DocNumber, CurrentCode, CurrentName, Status;
    QDateTime Date;
    double Total = 0;
    bool Booked = false;
};
// No column here is editable, and Booked has none, so the grid does not show that flag as a
// column.
GRID_FIELDS(TInvoiceGridData, GRID_FIELD(Git, .msg = -6816, .width = 110, .as = gcButton),
    GRID_FIELD(DocNumber, .msg = 523, .width = 150), GRID_FIELD(Date, .msg = 503, .width = 100),
    GRID_FIELD(CurrentCode, .msg = 943, .width = 110), GRID_FIELD(CurrentName, .msg = 1122, .width = 240),
    GRID_FIELD(Total, .msg = 824, .width = 120, .nds = ndstTutar), GRID_FIELD(Status, .msg = -1665, .width = 420))

class TfrmEArs2Afat : public TWorkingForm {
public:
    // Opening fills the first list: the test finds one invoice in importedList before it presses a
    // button.
    explicit TfrmEArs2Afat(TComponent* owner);
    // The list owns its rows through pointers, so a row keeps its address when the vector grows.
    // Whoever changes the vector from outside calls ApplyChanges on the grid afterwards, as the
    // test does.
    std::vector<std::unique_ptr<TImportGridData>> importedList;
    std::vector<std::unique_ptr<TInvoiceGridData>> invoiceList;
    // clang-format off
    Ctl<TPageControl> pcMain{this, "pcMain", {.align = alClient}};
    Ctl<TTabSheet> tsImported{pcMain, "tsImported", {.msg = 4469}};
    Ctl<TToolBar> tbMain{tsImported, "tbMain", {.align = alTop}};
    Ctl<TToolButton> tbChooseFiles{tbMain, "tbChooseFiles", {.msg = -6359, .click = ON(tbChooseFilesClick)}};
    Ctl<TToolButton> tbSelectAll{tbMain, "tbSelectAll", {.msg = 4163, .click = ON(tbSelectAllClick)}};
    Ctl<TToolButton> tbUnselectAll{tbMain, "tbUnselectAll", {.msg = 4276, .click = ON(tbSelectAllClick)}};
    Ctl<TToolButton> tbDeleteRecord{tbMain, "tbDeleteRecord", {.msg = -6609, .click = ON(tbDeleteRecordClick)}};
    Ctl<TToolButton> tbCreateInvoice{tbMain, "tbCreateInvoice", {.msg = 5340, .click = ON(tbCreateInvoiceClick)}};
    Ctl<TMarkingGrid> grdImported{tsImported, "grdImported", {.align = alClient}};
    // This page comes to the front once purchases are made; the test expects it to be the active
    // one then.
    Ctl<TTabSheet> tsInvoices{pcMain, "tsInvoices", {.msg = 4371}};
    Ctl<TKorvanCxGrid> grdInvoices{tsInvoices, "grdInvoices", {.align = alClient}};
    Ctl<TStatusBar> sbMain{this, "sbMain"};
    // clang-format on
private:
    void ShowImported();
    void SetControlsEnabled(bool on);
    void tbChooseFilesClick(TComponent*);
    // Serves both buttons and tells them apart by the sender: tbSelectAll gives true and marks the
    // rows, tbUnselectAll gives false and clears them.
    void tbSelectAllClick(TComponent* button) { grdImported->MarkAll(button == tbSelectAll); }
    void tbDeleteRecordClick(TComponent*);
    void tbCreateInvoiceClick(TComponent*);
    void MakePurchase(class TEfaturaManager& manager, const TImportGridData& record);
    void korWorkerWork(TKorBackgroundWorker&);
    void korWorkerComplete(TKorBackgroundWorker&, bool);
    void grdImportedButton(TComponent*, int record, TGridCol* column);
    // The code comes by reference, so a check can replace what was typed.
    void CheckCustomer(TComponent*, int record, TGridCol* column, QVariant& code);
    void StoreCustomer(int record, const QString& code);
    void grdInvoicesButton(TComponent*, int record, TGridCol*);

    // The worker's, while it runs.
    QStringList files, problems;
    // Counted apart from the chosen files, since a file may be no invoice: with one invoice and
    // one picture the test reads 2 chosen and 1 stored.
    int stored = 0;
};
