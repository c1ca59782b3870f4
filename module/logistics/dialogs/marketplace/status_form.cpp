/*
 * Shows the shipments of the given documents and refreshes their status in a background job.
 * FormCreate adds the waybills of invoices, fills the list and binds it to the grid. The button
 * starts the job, which reports each row as it goes; its completion then rebuilds the list.
 * Closing or destroying the form goes through Stop, which ends the job before the list it reads
 * can disappear.
 */
#include "module/logistics/dialogs/marketplace/status_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/questions.h"

namespace marketplace {
GRID_FIELDS(TCargoInfo, GRID_FIELD(DocType, .msg = 1257, .width = 140), GRID_FIELD(DocNo, .msg = 1114, .width = 140),
    GRID_FIELD(CustomerCode, .msg = 1121, .width = 130), GRID_FIELD(TrackingNumber, .msg = 5620, .width = 150),
    GRID_FIELD(LastStatus, .msg = -2597, .width = 300))
}

TfrmKargoDurum::TfrmKargoDurum(TComponent* AOwner, std::vector<marketplace::TShippedDocument> documents)
    : TKorForm(AOwner, "frmKargoDurum", {.tag = 5618, .width = 900, .height = 420, .catalogue = 1}),
      fDocuments(std::move(documents))
{
    Position = poMainFormCenter;
}

void TfrmKargoDurum::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    tbMain->SetShowCaptions(true);
    bgWorker->OnWork = Method(this, &TfrmKargoDurum::bgWorkerWork);
    bgWorker->OnWorkFeedback = Method(this, &TfrmKargoDurum::bgWorkerWorkFeedback);
    bgWorker->OnWorkComplete = Method(this, &TfrmKargoDurum::bgWorkerWorkComplete);
    // Has to come before FillList, which looks for shipments of just the documents that are in
    // fDocuments by then.
    marketplace::AddWaybillsOfInvoices(fDocuments);
    FillList();
    grdStatusView->BindToList(fListStatus);
}

void TfrmKargoDurum::FillList()
{
    // Replaces the whole list, so it must not run while the job is reading it: the calls are in
    // FormCreate, before any job, and after a job has ended.
    fListStatus = marketplace::ShipmentsOf(fDocuments);
    grdStatusView->ApplyChanges();
}

void TfrmKargoDurum::btnGetCargoStatusClick(TComponent*)
{
    // Stays disabled until the job completes, so a second job cannot be started from here over the
    // same list.
    btnGetCargoStatus->SetEnabled(false);
    pbMain->SetMax(int(fListStatus.size()));
    pbMain->SetPosition(0);
    bgWorker->Execute();
}

void TfrmKargoDurum::bgWorkerWork(TKorBackgroundWorker& worker)
{
    // Cleared on its own first: if the call below throws, the message of an earlier run does not
    // remain.
    errorMsg.clear();
    errorMsg = marketplace::AskForCargoStatus(fListStatus, [&](size_t row) { worker.ReportFeedback(int(row), 0); });
}

void TfrmKargoDurum::bgWorkerWorkFeedback(TKorBackgroundWorker&, int row, int)
{
    pbMain->StepBy(1);
    sbMain->SetPanel(0, Msg(5617, "Asking about document") + ' ' + fListStatus.at(size_t(row))->DocNo);
}

void TfrmKargoDurum::bgWorkerWorkComplete(TKorBackgroundWorker&, bool cancelled)
{
    // Stop is waiting for the job because the form is going away, so neither the controls nor a
    // message box may be touched.
    if (stopping)
        return;
    Event([this, cancelled] {
        btnGetCargoStatus->SetEnabled(true);
        FillList();
        sbMain->SetPanel(0, cancelled || !errorMsg.isEmpty() ? QString() : Msg(1893, "Done."));
        if (!errorMsg.isEmpty())
            ShowMessageDialog(errorMsg, mkNotice);
    });
}

bool TfrmKargoDurum::CloseQuery()
{
    // A yes merely lets the window close; the job itself is ended later, by DoClose.
    if (bgWorker->IsWorking())
        return ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) == mrYes;
    return TKorForm::CloseQuery();
}

void TfrmKargoDurum::Stop()
{
    // Set before the wait, so that a completion arriving during it already sees the flag.
    stopping = true;
    if (!bgWorker->IsWorking())
        return;
    bgWorker->Cancel();
    bgWorker->WaitFor();
}

void TfrmKargoDurum::DoClose(TCloseAction& action)
{
    Stop();
    TKorForm::DoClose(action);
}

void TfrmKargoDurum::BeforeDestruction()
{
    // Covers a form that is destroyed without being closed. After DoClose the worker is idle, and
    // Stop returns at once.
    Stop();
    TKorForm::BeforeDestruction();
}

bool ShowCargoStatus(TComponent* owner, std::vector<marketplace::TShippedDocument> documents)
{
    const auto form = NewDialog<TfrmKargoDurum>(owner, std::move(documents));
    // The list was filled while the dialog was created, so an empty one is known before anything
    // is shown.
    if (form->ShowsAny())
        form->ShowModal();
    return form->ShowsAny();
}
