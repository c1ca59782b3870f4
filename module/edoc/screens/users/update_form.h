// "Cari Güncelleme": the registered users of e-invoices (1/85) and of e-waybills (1/138) are brought up to date. Both
// programs renew both lists.
#pragma once
#include "module/edoc/engine/users/user_lists.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/tool_bar.h"

// Base of the two update windows, which pass their name, texts and list to the protected
// constructor. The worker hands its result over through found: the work handler writes it, and the
// completion handler reads it once the work is done. There is no lock around it, so nothing else
// should touch it while the worker runs.
class TUserUpdateForm : public TFormChild {
public:
    bool NeedsFormNavigator() const override { return false; }
    bool isSchedulerForm() const override { return true; }
    // While the worker runs, closing is refused at once and the base class is not even asked.
    bool CloseQuery() override { return !bgwCariGuncelleme->IsWorking() && TFormChild::CloseQuery(); }
    // clang-format off
    Own<TPopupMenu> PopupMenu1{this, "PopupMenu1"};
    MenuItem mniGorevekle{PopupMenu1, "mniGorevekle", {.msg = -6302, .click = ON(mniGorevekleClick)}};
    Ctl<TToolBar> tbInt{this, "tbInt", {.align = alTop}};
    Ctl<TToolButton> btnInt{tbInt, "btnInt", {.click = ON(btnIntClick)}};
    Ctl<TPanel> pnlDurum{this, "pnlDurum", {.align = alClient}};
    Ctl<TLabel> lblAciklama{pnlDurum, "lblAciklama", {.at = {12, 8, 456, 40}}};
    Ctl<TLabel> lblLutfenBekleyiniz{pnlDurum, "lblLutfenBekleyiniz", {.at = {12, 52, 456, 20}}};
    Ctl<TProgressBar> pbCariGuncelleme{this, "pbCariGuncelleme", {.at = {0, 0, 100, 12}, .align = alBottom}};
    // clang-format on
    Own<TKorBackgroundWorker> bgwCariGuncelleme{this, "bgwCariGuncelleme"};

protected:
    TUserUpdateForm(TComponent* owner, const char* name, int caption, int button, bool waybills);
    void BeforeDestruction() override;

private:
    void btnIntClick(TComponent*);
    void mniGorevekleClick(TComponent*);
    void bgwCariGuncellemeWork(TKorBackgroundWorker&);
    void bgwCariGuncellemeWorkComplete(TKorBackgroundWorker&, bool failed);
    // Chooses only the list that is counted: true for e-waybills, false for e-invoices. The
    // renewal takes no such choice.
    const bool ofWaybills;
    // Declared after the worker and so destroyed before it; BeforeDestruction has to wait for the
    // worker before any member goes.
    TRegisteredUsers found;
};

class TfrmEFatCari : public TUserUpdateForm {
public:
    explicit TfrmEFatCari(TComponent* owner) : TUserUpdateForm(owner, "frmEFatCari", 30403, 30434, false) {}
};
class TfrmEIrsCari : public TUserUpdateForm {
public:
    explicit TfrmEIrsCari(TComponent* owner) : TUserUpdateForm(owner, "frmEIrsCari", 4981, 4982, true) {}
};
