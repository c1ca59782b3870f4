/*
 * Runs the data transfer on a background worker and shows its outcome in the memo. The click
 * starts the worker and locks both buttons; the completion handler unlocks them, whether the run
 * succeeded or not.
 */
#include "module/edoc/screens/transfer/transfer_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/programs.h"

static const TPrograms transferProgram(
    310, {{1, 959, "Islemler_Mi", "EBelgeVeriAktarimi__1__959", 31400, OpenProgram<TEBelgeAktarimForm>}});

TEBelgeAktarimForm::TEBelgeAktarimForm(TComponent* owner)
    : TFormChild(owner, "EBelgeAktarimForm", {.tag = 31400, .width = 820, .height = 420})
{
    memSonuc->SetReadOnly(true);
    btnKapat->Cancel = true;
    SetActiveControl(btnAktar);
    bgWorker->OnWork = Method(this, &TEBelgeAktarimForm::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TEBelgeAktarimForm::bgWorkerWorkComplete);
}

void TEBelgeAktarimForm::btnAktarClick(TComponent*)
{
    bgWorker->Execute();
    btnAktar->SetEnabled(false);
    btnKapat->SetEnabled(false);
    memSonuc->SetText(Msg(31403, "The transfer is running ..."));
}

void TEBelgeAktarimForm::bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed)
{
    btnAktar->SetEnabled(true);
    btnKapat->SetEnabled(true);
    // A failed run has not assigned result, which may still hold the counts of an earlier one, so
    // it is not shown.
    if (failed)
        return memSonuc->SetText(Msg(31405, "The transfer was cut short. The next one goes on from there."));
    // The counts come first, then one line for each problem.
    memSonuc->SetText((QStringList{result.Counts()} + result.Problems).join('\n'));
}
