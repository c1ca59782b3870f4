// "Kargo İşlemleri": stands while a carrier is being asked, so that the other windows stay alive.
#pragma once
#include "module/ui/controls/background_worker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/edit.h"

// Runs the work in a worker, and raises what it raises. A user who closes the window gives up waiting.
void WhileCargoProgressShows(const std::function<void()>& work);

class TFrmCargoProgress : public TBasisKorForm {
public:
    explicit TFrmCargoProgress(const std::function<void()>& work);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;

    // clang-format off
    Ctl<TGroupBox> grpMesaj{this, "grpMesaj", {.text = "Mesaj", .align = alClient}};
    Ctl<TMemo> mMesaj{grpMesaj, "mMesaj", {.align = alClient}};
    Ctl<TPanel> pnlKapat{this, "pnlKapat", {.align = alBottom}};
    Ctl<TButton> btnClose{pnlKapat, "btnClose", {.text = "Kapat", .click = ON(btnCloseClick)}};
    Ctl<TProgressBar> Animate1{this, "Animate1", {.at = {.h = 8}, .align = alBottom}};
    // clang-format on
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
protected:
    void DoShow() override;
private:
    void btnCloseClick(TComponent*) { Close(); }
    void Work(TKorBackgroundWorker&) { work(); }
    void Done(TKorBackgroundWorker&, bool cancelled);
    const std::function<void()> work;
};
