// After the save of a document: with which options it becomes an e-invoice, an e-waybill or an e-archive invoice. It
// is built and sent in the background, and then printed.
#pragma once
#include "module/edoc/engine/instant/instant_sending.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

class TAnlikEBelgeForm : public TKorForm {
public:
    TAnlikEBelgeForm(TComponent* owner, const TGnlFat& saved);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override { return !bgWorker->IsWorking() && TKorForm::CloseQuery(); }

    // A box that the kind of document has not is null.
    enum TBox {
        Currency,
        NoLineDiscounts,
        Attach,
        Orders,
        Prices,
        Merge,
        DeliveryCustomer,
        Tobacco,
        ByMail,
        DraftOnly,
        Print,
        PrintSetup,
        BoxCount
    };
    std::array<TCheckBox*, BoxCount> Boxes{};
    TKorEdit* Design = nullptr;
    Ctl<TGroupBox> grpOptions{this, "grpOptions"};
    Ctl<TKorBitButton> btnOk{this, "btnOk", {.msg = 1015, .click = ON(btnOkClick)}};
    Ctl<TKorBitButton> btnCancel{this, "btnCancel", {.msg = 1029}};
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
    QStringList Done;  // what became of the document, in a sentence each
private:
    void AddControls();
    void SetStartStates();
    bool Ticked(TBox box) const { return Boxes[box] && Boxes[box]->Checked(); }
    bool ShowsCurrency() const;
    TInstantWish Wish() const;
    void PrintClick(TComponent*) { Boxes[PrintSetup]->SetEnabled(Ticked(Print)); }
    void DesignExit(TComponent*);
    QString ChosenAlias();
    void btnOkClick(TComponent*);
    void bgWorkerWork(TKorBackgroundWorker&) { result = SendAtOnce(wish); }
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed);
    bool PrintResult();

    const TGnlFat& FGnlFat;
    const TEBelge kind;  // of the three
    const TEDocDesignType designType;
    TInstantWish wish;  // these two are the worker's while it runs
    TInstantResult result;
};
