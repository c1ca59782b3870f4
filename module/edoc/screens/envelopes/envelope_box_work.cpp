// What a box does in the background. Its controls are closed meanwhile, and come back however the work ends.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/screens/envelopes/envelope_box_form.h"
#include "module/invoice/document/links/year_transfer.h"
#include "module/ui/schedule/task.h"
#include "platform/database/errors.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

void TEnvelopeBoxForm::SetControlsEnabled(bool on)
{
    for (TControl* part : std::initializer_list<TControl*>{
             btnSorgula, btnOfflineProcess, btnInvoice, btnReSend, pnlUst, grpZarf, grpIcerik, grpYanit})
        part->SetEnabled(on);
    // Has a condition of its own, so it must not simply open with the rest.
    chbTumSubeler->SetEnabled(on && NeededSession().Company().MerkezMi);
    pnlIslem->SetVisible(!on);
}

bool TEnvelopeBoxForm::CloseQuery()
{
    // The worker uses members of this form, so it must have ended before the form may close.
    // Deletion and repeated sending notice the cancellation before their next envelope, while an
    // exchange returns first, because it does not look at the flag.
    if (bgWorker->IsWorking()) {
        if (ShowMessageDialog(Msg(-6823, "The work is still running. Stop it and close?"), mkYesNo) != mrYes)
            return false;
        bgWorker->Cancel();
        bgWorker->WaitFor();
    }
    return TFormChild::CloseQuery();
}

void TEnvelopeBoxForm::WarnOfYear()
{
    if (const QString warning = YilDevirKontrol().UyariMesaji(); !warning.isEmpty())
        ShowMessageDialog(warning, mkNotice);
}

void TEnvelopeBoxForm::btnSorgulaClick(TComponent*)
{
    WarnOfYear();
    Start(wtCheckAndDownload);
}

void TEnvelopeBoxForm::Sadecendir1Click(TComponent*)
{
    WarnOfYear();
    Start(wtDownload);
}

void TEnvelopeBoxForm::Start(TWorkType type)
{
    // The row is chosen by Rules.Waybills and the column by the type: wtCheck is 1, so a check of
    // waybills shows 5754.
    static constexpr int texts[2][5] = {{5737, 5738, 5739, 31122, 31123}, {5753, 5754, 5755, 31122, 31123}};
    // The type is cast to TWhat by its number below, and this keeps the last value they share in
    // place.
    static_assert(int(wtCheckAndDownload) == int(TBoxQuery::CheckAndDownload));
    // Stands before the assignments, which would otherwise change what the running worker is
    // using.
    if (bgWorker->IsWorking())
        return;
    workType = type;
    query = {TBoxQuery::TWhat(type), dtBaslangic->DateTime(), dtBitis->DateTime(), chbTumSubeler->Checked()};
    result = {};
    doneCount = 0;
    lblIslem->SetCaption(InvoiceText(texts[Rules.Waybills][type]));
    // An exchange reports no steps, so its bar only shows movement. The other work fills the bar
    // by one for each envelope.
    pbMain->SetStyle(type <= wtCheckAndDownload ? pbstMarquee : pbstNormal);
    pbMain->SetMax(int(worked.size()));
    pbMain->SetPosition(0);
    SetControlsEnabled(false);
    // Comes last, when all that the worker reads has been set.
    bgWorker->Execute();
}

void TEnvelopeBoxForm::bgWorkerWork(TKorBackgroundWorker& worker)
{
    // An exchange is a single call that brings its own result, and worked plays no part in it.
    if (workType <= wtCheckAndDownload) {
        result = Rules.Query(query);
        return;
    }
    int seen = 0;
    for (const TListedEnvelope& envelope : worked) {
        // Looked at between envelopes, so one already begun is finished.
        if (worker.CancellationPending())
            return worker.AcceptCancellation();
        try {
            // The return value is added up, so an envelope can also count for nothing without
            // leaving a problem behind.
            doneCount += workType == wtDeleteEnvelopes ? Rules.Delete(envelope) : Rules.Resend(envelope);
        } catch (const EConnectionError&) {
            // Without this branch a lost connection would be noted as a problem of one envelope
            // after another. Thrown on, it ends the whole work.
            throw;
        } catch (const std::runtime_error& error) {  // the others go on
            result.Problems << envelope.Id + ": " + error.what();
        }
        worker.ReportProgress(++seen);
    }
}

// An error that broke the work off is shown after this.
void TEnvelopeBoxForm::bgWorkerWorkComplete(TKorBackgroundWorker&, bool brokenOff)
{
    // The group around the grid must be open again before the grid can take the focus.
    SetControlsEnabled(true);
    SetActiveControl(cxZarf);
    // Work that was broken off gives no totals, since envelopes not yet reached would be counted
    // as kept.
    if (workType == wtDeleteEnvelopes && !brokenOff)
        ShowDeletionResult();
    if (workType == wtResendEnvelopes && !brokenOff)
        ShowMessageDialog(QString::number(doneCount) + ' ' + Msg(4583, "envelopes were sent again."), mkNotice);
    if (workType != wtDownload)
        ListEnvelopes();
    // Comes after the new list, so the user reads the problems with the current states behind
    // them.
    ShowProblems();
}

void TEnvelopeBoxForm::ShowDeletionResult()
{
    // Of 5 envelopes, 5 done gives the first text, 0 done the second with 5 kept, and 3 done the
    // third with 3 deleted and 2 kept.
    const int chosen = int(worked.size()), kept = chosen - doneCount;
    const QString text = !kept ? Msg(5819, "Of %1 envelopes %2 were deleted.").arg(chosen).arg(doneCount)
        : !doneCount           ? Msg(5820, "Of %1 envelopes %2 were not deleted.").arg(chosen).arg(kept)
                     : Msg(5818, "Of %1 envelopes %2 were deleted and %3").arg(chosen).arg(doneCount).arg(kept);
    ShowMessageDialog(text, mkNotice);
}

void TEnvelopeBoxForm::ShowProblems()
{
    constexpr qsizetype most = 15;
    if (result.Problems.isEmpty())
        return;
    // Keeps the message short enough to read. Of 20 problems 15 are shown and a last line counts
    // the other 5, while with 15 or fewer that line is left out.
    QStringList shown = result.Problems.first(std::min(most, result.Problems.size()));
    if (const qsizetype rest = result.Problems.size() - shown.size(); rest > 0)
        shown << Msg(31124, "and %1 more, which the log tells").arg(rest);
    ShowMessageDialog(shown.join('\n'), mkError);
}

void TEnvelopeBoxForm::ZarfSil1Click(TComponent*)
{
    worked = Chosen();
    if (worked.empty() || ShowMessageDialog(Msg(4574, "Delete the envelope with what it holds?"), mkYesNoLoss) != mrYes)
        return;
    QStringList states;
    for (const TListedEnvelope& envelope : worked)
        states << QString::number(envelope.Status);
    const bool several = worked.size() > 1;
    // A single rejected envelope goes after one question. Several bring the second question
    // whatever their states are: 1300 and 1210 are shown as 1300,1210.
    if (several || !IsRejectedStatus(worked[0].Status)) {
        const QString which =
            several ? Msg(5817, "States of the chosen envelopes:") : Msg(4575, "State of the envelope:");
        const QString question = which + ' ' + states.join(',') + ' ' + Msg(4576, "- Delete it all the same?");
        if (ShowMessageDialog(question, mkYesNo) != mrYes)
            return;
    }
    Start(wtDeleteEnvelopes);
}

void TEnvelopeBoxForm::ZarfTekrar1Click(TComponent*)
{
    const std::optional<TListedEnvelope> envelope = Focused();
    if (!envelope || ShowMessageDialog(Msg(4577, "Send the envelope again?"), mkYesNo) != mrYes)
        return;
    // One envelope goes the same way as many, so progress, problems and the closing message need
    // no case of their own.
    worked = {*envelope};
    Start(wtResendEnvelopes);
}

// All that the list shows, as it is filtered.
void TEnvelopeBoxForm::btnReSendClick(TComponent*)
{
    // The grid may have read only its first rows so far, and envelopes further down would be left
    // out without this.
    cxZarf->View().ReadAll();
    worked.clear();
    for (const int record : cxZarf->View().Records())
        if (const TListedEnvelope envelope = EnvelopeAt(record); IsResendableStatus(envelope.Status))
            worked.push_back(envelope);
    if (!worked.empty())
        Start(wtResendEnvelopes);
}

void TEnvelopeBoxForm::ZamanlanmGrev1Click(TComponent*)
{
    TSchedulerTask task = TSchedulerTask::Predefined(Rules.Waybills ? 26 : 8, Caption());
    // The defaults must be there first, as the loop only overwrites parameters it finds and adds
    // none.
    TScheduleTaskSettings::SetDefaultParams(task.SETTINGS.PREDEFINEDTASKTYPE, task.SETTINGS.PARAMS);
    // Carries over the dates and the choice of branches as they stand now. Customer codes and
    // status are not passed on.
    for (TScheduleTaskParam& param : task.SETTINGS.PARAMS)
        if (param.KEY == "EBelge.BasTarih")
            param.VALUE = DateText(dtBaslangic->DateTime());
        else if (param.KEY == "EBelge.BitTarih")
            param.VALUE = DateText(dtBitis->DateTime());
        else if (param.KEY == "EBelge.TumSubeler")
            param.VALUE = chbTumSubeler->Checked() ? "true" : "false";
    GenerateSchedulerTask(task);
}
