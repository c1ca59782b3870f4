/*
 * Runs a long job on the approvals from inside a modal window that shows a message meanwhile.
 * DoStartWfBL chooses the texts, ShowDelegatorForm opens the window, and showing it queues RunJob,
 * which does the work and then closes the window.
 */
#include "module/ui/approval/delegator_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/approval/process.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/modal.h"
#include "platform/system/error_log.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/questions.h"

namespace {
class TfrmDelegator : public TBasisKorForm {
public:
    TfrmDelegator(const QString& message, const QString& caption, WfBLType job)
        : TBasisKorForm(nullptr, "frmDelegator", {.width = 323, .height = 58, .border = bsToolWindow}),
          FProcessType(job)
    {
        SetCaption(caption);
        Position = poScreenCenter;
        CanDoSaveFormLayout = false;
        msgMemo->SetText(message);
        msgMemo->SetReadOnly(true);
        msgMemo->SetEnabled(false);
    }
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TMemo> msgMemo{this, "msgMemo", {.align = alClient}};
protected:
    void DoShow() override
    {
        TBasisKorForm::DoShow();
        // Queued instead of called, because a direct call would do the whole job before DoShow
        // returns.
        CallLater(Method(this, &TfrmDelegator::RunJob));  // once it can be seen
    }
private:
    void RunJob(TComponent*)
    {
        try {
            // Every value other than wfBLRedelegate leads to the upgrade, so a new job type needs
            // a branch of its own here.
            FProcessType == wfBLRedelegate ? WFObjProcess::DelegateExpiredWorks()
                                           : WFObjProcess::UpgradeSystemForObjProcess();
        } catch (const std::exception& error) {
            // The error ends here so that the line that closes the window is still reached.
            ShowMessageDialog(WithoutSecrets(QString::fromUtf8(error.what())), mkError);
        }
        // Set after a failure as well; the caller gets no sign of whether the job succeeded.
        ModalResult = mrOk;
    }
    const WfBLType FProcessType;
};
}

void ShowDelegatorForm(const QString& message, const QString& caption, WfBLType job)
{
    ShowModalForm<TfrmDelegator>(message, caption, job);
}

void DoStartWfBL(WfBLType job)
{
    ShowDelegatorForm(job == wfBLRedelegate ? Msg(38, 206, "Overdue approvals are being passed on.")
                                            : Msg(38, 207, "The approval paths are being brought up to date."),
        Msg(-834, "Please wait"), job);
}
