/*
 * Runs the long work of a planning screen on a thread of its own while the form stays alive. Run
 * keeps the work and what follows it, starts the worker and locks the pages; Work executes on that
 * thread, and WorkEnded unlocks the pages in the form and calls the follow-up. Cancelling takes
 * three ways at once: the flag of the worker, the stop token for calculations, and a timer that
 * cancels the running statement until the work has ended. Options are kept per program number.
 */
#include "module/mrp/screens/planning_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"
#include "platform/database/cancel.h"
#include "platform/database/errors.h"
#include "platform/ui/questions.h"

TPlanningForm::TPlanningForm(TComponent* owner, const char* name, const TFormDef& def) : TFormChild(owner, name, def)
{
    pbRun->SetStyle(pbstMarquee);
    pbRun->SetVisible(false);
    btnVazgec->SetEnabled(false);
    btnVazgec->SetAnchors({akTop, akRight});
    cancelling->SetEnabled(false);
    cancelling->SetInterval(50);
    cancelling->OnTimer = Method(this, &TPlanningForm::CancelStatement);
    worker->OnWork = Method(this, &TPlanningForm::Work);
    worker->OnWorkComplete = Method(this, &TPlanningForm::WorkEnded);
}

void TPlanningForm::BeforeDestruction()
{
    // Both callbacks are dropped before the wait, or the end of the work would call into a form
    // that is going away.
    finished = {};
    if (IsRunning()) {
        worker->OnWorkComplete = {};
        Cancel();
        worker->WaitFor();  // it works on members of the form
    }
    TFormChild::BeforeDestruction();
}

bool TPlanningForm::CloseQuery()
{
    if (!IsRunning())
        return TFormChild::CloseQuery();
    // Asked twice, as the work may end while the question is open. `closing` keeps a second
    // attempt from asking again.
    if (!closing && ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) == mrYes && IsRunning()) {
        closing = true;  // once the work has ended
        Cancel();
    }
    return false;
}

void TPlanningForm::Run(const QString& what, std::function<void()> newWork, std::function<void()> then)
{
    work = std::move(newWork);
    finished = std::move(then);
    stop = {};
    thread = std::thread::id();  // the former one's may be somebody else's now
    Tell(what);
    worker->Execute();
    // Noted before the pages are disabled, which takes the focus from the control.
    focused = TRef<TWinControl>(ActiveControl());
    pcMain->SetEnabled(false);
    pbRun->SetVisible(true);
    btnVazgec->SetEnabled(true);
}

void TPlanningForm::Work(TKorBackgroundWorker& running)
{
    thread = std::this_thread::get_id();
    try {
        work();
    } catch (const EKorDataBaseError&) {
        // A cancelled statement comes back as a database error. Abort ends the work silently
        // instead of showing it; other errors pass on.
        if (running.CancellationPending())
            Abort();
        throw;
    }
}

void TPlanningForm::ShowStep(const QString& step)
{
    // Called on the thread of the work, while controls belong to that of the form.
    worker->Synchronize([&] {
        Tell(step);
        if (!steps)
            steps = New<TfrmScheduleProgress>(this);
        steps->ShowStep({.StepInfo = step});
        steps->Show();
    });
}

void TPlanningForm::Cancel()
{
    worker->Cancel();
    stop.request_stop();
    btnVazgec->SetEnabled(false);
    cancelling->SetEnabled(true);
    CancelStatement(nullptr);
}

void TPlanningForm::CancelStatement(TComponent*) { db::CancelStatementOf(thread); }

void TPlanningForm::WorkEnded(TKorBackgroundWorker&, bool cancelled)
{
    Event([&] {
        cancelling->SetEnabled(false);
        if (steps)
            steps->Free();
        pcMain->SetEnabled(true);
        pbRun->SetVisible(false);
        btnVazgec->SetEnabled(false);
        Tell(cancelled ? Msg(39700, "Nothing has changed.") : QString());
        // A form about to close needs neither its focus nor the follow-up.
        if (std::exchange(closing, false))
            return Close();
        if (focused)
            FocusLater(focused);
        if (!cancelled && finished)
            finished();
    });
}

void TPlanningForm::NeedRight(TProgramOperation operation) const
{
    if (const Verdict may = CheckDateLockForDate({KorMdlNo, KorPrgNo}, operation); !may)
        RaiseWarning(may.reason);
}

static const QString OptionsKey = "Planlama";

void TPlanningForm::RememberOptions(const QString& json) const
{
    TUserValues::Write(OptionsKey, QString::number(KorPrgNo), json);
}

QString TPlanningForm::RememberedOptions() const { return TUserValues::Read(OptionsKey, QString::number(KorPrgNo)); }
