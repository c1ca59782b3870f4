// The data transfer of the branch: sends what waits, asks for states, and downloads what has come.
#pragma once
#include "module/edoc/engine/exchange/facade.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"

// The worker fills result, and the completion handler turns it into text for the user.
class TEBelgeAktarimForm : public TFormChild {
public:
    explicit TEBelgeAktarimForm(TComponent* owner);
    // Members are built in the order of declaration, so each panel must stand before the controls
    // placed on it.
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TLabel> lblAciklama{pnlUst, "lblAciklama", {.msg = 31401}};
    Ctl<TMemo> memSonuc{this, "memSonuc", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnAktar{pnlAlt, "btnAktar", {.msg = 31402, .click = ON(btnAktarClick)}};
    Ctl<TKorBitButton> btnKapat{pnlAlt, "btnKapat", {.msg = 31406, .click = ON(btnKapatClick)}};
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
    // Refused during a run, because the worker writes into a member of this form.
    bool CloseQuery() override { return !bgWorker->IsWorking() && TFormChild::CloseQuery(); }
private:
    void btnAktarClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }
    // Touches no control; it only leaves the result for the completion handler.
    void bgWorkerWork(TKorBackgroundWorker&) { result = RunEDocumentDataTransfer(); }
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed);
    // Read only after the worker has reported its end; the next successful run overwrites it.
    TExchangeResult result;
};
