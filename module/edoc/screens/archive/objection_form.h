// "E-Arşiv İtiraz Kaydı": how the buyer's objection to a sent invoice came. Ends with mrOk when the service has it.
#pragma once
#include "module/edoc/engine/records/archive_records.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list.h"

class TfrmEArsivItirazKaydi : public TKorForm {
public:
    TfrmEArsivItirazKaydi(TComponent* owner, TEArsivItem item);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override { return !bgWorker->IsWorking() && TKorForm::CloseQuery(); }
    // clang-format off
    Ctl<TEdit> edtDocDate{this, "edtDocDate", {.label = 5453, .chars = 11}};
    Ctl<TEdit> edtGibFatirsNo{this, "edtGibFatirsNo", {.label = 30425, .chars = 18}};
    Ctl<TComboBox> ObjectionMethod{this, "ObjectionMethod", {.label = 5454, .chars = 20}};
    Ctl<TMemo> Description{this, "Description", {.label = 509, .chars = 40, .max = 1000}};
    Ctl<TKorBitButton> btnOk{this, "btnOk", {.msg = 1015, .click = ON(btnOkClick)}};
    // clang-format on
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
private:
    void btnOkClick(TComponent*);
    void bgWorkerWork(TKorBackgroundWorker&);
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool);
    const TEArsivItem fEArsiv;
    QString method, description, errorMsg;  // the worker's, while it runs
};
