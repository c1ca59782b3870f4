// The shipments of documents, and where they are. The button asks the marketplace.
#pragma once
#include "module/logistics/engine/marketplace/cargo_status.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/tool_bar.h"

// Owns the documents, the list made from them and the job that asks about them. The list is filled
// during creation, so ShowsAny can be asked before the window is shown.
class TfrmKargoDurum : public TKorForm {
public:
    TfrmKargoDurum(TComponent* AOwner, std::vector<marketplace::TShippedDocument> documents);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;
    bool ShowsAny() const { return !fListStatus.empty(); }

    Ctl<TToolBar> tbMain{this, "tbMain", {.align = alTop}};
    Ctl<TToolButton> btnGetCargoStatus{tbMain, "btnGetCargoStatus", {.msg = 5619, .click = ON(btnGetCargoStatusClick)}};
    Ctl<TKorvanCxGrid> grdStatusView{this, "grdStatusView", {.align = alClient}};
    Ctl<TProgressBar> pbMain{this, "pbMain", {.at = {0, 0, 200, 14}, .align = alBottom}};
    Ctl<TStatusBar> sbMain{this, "sbMain", {.align = alBottom}};
    // Members are destroyed in reverse order, so the list and errorMsg below go before the worker
    // does. The job must therefore have ended by then, which Stop sees to in BeforeDestruction.
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
protected:
    void FormCreate(TComponent* sender) override;
    void DoClose(TCloseAction& action) override;
    void BeforeDestruction() override;
private:
    void FillList();
    void Stop();
    void btnGetCargoStatusClick(TComponent*);
    void bgWorkerWork(TKorBackgroundWorker& worker);
    void bgWorkerWorkFeedback(TKorBackgroundWorker&, int row, int);
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool cancelled);

    std::vector<marketplace::TShippedDocument> fDocuments;
    marketplace::TCargoInfoList fListStatus;  // the job reads it while it runs
    // Written by the job and read at its completion; empty means there is nothing to complain
    // about.
    QString errorMsg;
    // Set by Stop and not taken back: a form that has begun to close starts no new life.
    bool stopping = false;
};

// False: none of the documents has been shipped, and no window was shown.
bool ShowCargoStatus(TComponent* owner, std::vector<marketplace::TShippedDocument> documents);
