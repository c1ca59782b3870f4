/*
 * Sends one objection to the service from a modal dialog. The constructor shows the invoice
 * read-only, btnOkClick copies the input into members and starts the worker, and the completion
 * handler reports an error and ends the form. The worker reads those copies, not the controls.
 */
#include "module/edoc/screens/archive/objection_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/rows.h"

// Left is the text shown, right the value sent. The combo box is filled in this order, and
// btnOkClick uses its index to look the value up here.
static constexpr std::pair<const char*, const char*> kObjectionMethods[] = {
    {"KEP", "KEP"}, {"Noter", "NOTER"}, {"Telgraf", "TELGRAF"}, {"Taahhütlü Mektup", "TAAHHUTLU_MEKTUP"}};

TfrmEArsivItirazKaydi::TfrmEArsivItirazKaydi(TComponent* owner, TEArsivItem item)
    : TKorForm(owner, "frmEArsivItirazKaydi", {.tag = 30426, .border = bsDialog, .catalogue = 1}),
      fEArsiv(std::move(item))
{
    Position = poMainFormCenter;
    edtDocDate->SetText(DateText(fEArsiv.fBelgeTarih));
    edtGibFatirsNo->SetText(fEArsiv.fGibFatirsNo);
    for (TEdit* shown : {edtDocDate.get(), edtGibFatirsNo.get()}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    ObjectionMethod->SetStyle(csDropDownList);
    for (const auto& [shown, value] : kObjectionMethods)
        ObjectionMethod->Items.Add(shown);
    ObjectionMethod->SetItemIndex(0);
    btnOk->Default = true;
    bgWorker->OnWork = Method(this, &TfrmEArsivItirazKaydi::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TfrmEArsivItirazKaydi::bgWorkerWorkComplete);
}

void TfrmEArsivItirazKaydi::btnOkClick(TComponent*)
{
    errorMsg.clear();
    method = kObjectionMethods[ObjectionMethod->ItemIndex()].second;
    description = Description->Text();
    // Disabled before the start, so that a second click cannot start the work again.
    btnOk->SetEnabled(false);
    bgWorker->Execute();
}

void TfrmEArsivItirazKaydi::bgWorkerWork(TKorBackgroundWorker&)
{
    try {
        GetEArsivFacade().CreateEArchiveObjection(fEArsiv.fInckeyNo, method, description, edoc::UserName());
    } catch (const std::runtime_error& error) {
        errorMsg = error.what();
    }
}

void TfrmEArsivItirazKaydi::bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed)
{
    Event([&] {  // a modal form ends only with an event of its own
        btnOk->SetEnabled(true);
        if (!errorMsg.isEmpty())
            ShowMessageDialog(errorMsg, mkWarning);
        // A failure ends the form as well, with mrCancel; failed covers what the work handler did
        // not catch as a runtime_error.
        ModalResult = errorMsg.isEmpty() && !failed ? mrOk : mrCancel;
    });
}
