// The data transfer of the branch: sends what waits, asks for states, and downloads what has come.
#pragma once
#include "module/edoc/engine/exchange/facade.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/edit.h"

class TEBelgeAktarimForm : public TFormChild {
public:
    explicit TEBelgeAktarimForm(TComponent* owner);
    Ctl<TLabel> lblAciklama{this, "lblAciklama", {.msg = 31401}};
    Ctl<TMemo> memSonuc{this, "memSonuc"};
    Ctl<TKorBitButton> btnAktar{this, "btnAktar", {.msg = 31402, .click = ON(btnAktarClick)}};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = 31406, .click = ON(btnKapatClick)}};
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
    bool CloseQuery() override { return !bgWorker->IsWorking() && TFormChild::CloseQuery(); }
private:
    void btnAktarClick(TComponent*);
    void btnKapatClick(TComponent*) { Close(); }
    void bgWorkerWork(TKorBackgroundWorker&) { result = RunEDocumentDataTransfer(); }
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed);
    TExchangeResult result;
};
