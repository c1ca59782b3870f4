/*
 * Runs work on a background worker or in the calling thread, and brings its lines, steps and
 * dialogs to the form. From the worker, Tell and Step queue under a lock and report feedback, upon
 * which Deliver empties the queue. InForm instead blocks the work until the form's thread has run
 * the dialog.
 */
#include "module/edoc/dialogs/run/background_run.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "platform/base/errors.h"
#include <QScopeGuard>

TEDocRun::TEDocRun(TComponent* ownerForm, const char* name)
    : TComponent(ownerForm, name), form(*static_cast<TForm*>(ownerForm))
{
    worker->OnWork = Method(this, &TEDocRun::Work);
    worker->OnWorkFeedback = Method(this, &TEDocRun::Deliver);
    worker->OnWorkComplete = Method(this, &TEDocRun::Ended);
}

void TEDocRun::GiveUp()
{
    // Set before the wait, so that a dialog still on its way aborts. The callbacks are emptied
    // first too, as the form is going away.
    givenUp = true;
    finished = {};
    OnLine = {};
    OnStep = {};
    worker->Cancel();
    worker->WaitFor();
}

void TEDocRun::Start(std::function<void()> newWork, std::function<void()> then)
{
    work = std::move(newWork);
    finished = std::move(then);
    if (CreateEDocumentsInThread())
        return worker->Execute();
    inOwnThread = true;
    // Runs even when the work throws. The flag falls first, so IsWorking() is already false inside
    // `finished`.
    const auto done = qScopeGuard([this] {
        inOwnThread = false;
        finished();
    });
    work();
}

void TEDocRun::Tell(const QString& line)
{
    if (inOwnThread)
        return OnLine(line);
    {
        const std::scoped_lock guard(lock);
        lines += line;
    }
    worker->ReportFeedback(0, 0);
}

void TEDocRun::Step()
{
    if (inOwnThread)
        return OnStep(this);
    {
        const std::scoped_lock guard(lock);
        steps++;
    }
    worker->ReportFeedback(0, 0);
}

// One message may bring what several stood for; the others then find nothing.
void TEDocRun::Deliver(TKorBackgroundWorker&, int, int)
{
    QStringList told;
    int done = 0;
    {
        const std::scoped_lock guard(lock);
        told.swap(lines);
        std::swap(done, steps);
    }
    // Called outside the lock, so a slow handler does not hold up the work's next Tell.
    for (const QString& line : told)
        OnLine(line);
    for (; done; done--)
        OnStep(this);
}

void TEDocRun::Ended(TKorBackgroundWorker& from, bool)
{
    // Lines still queued are shown before `finished` runs.
    Deliver(from, 0, 0);
    if (finished)
        finished();
}

void TEDocRun::InForm(const std::function<void()>& dialog)
{
    if (inOwnThread)
        return dialog();
    std::exception_ptr error;
    worker->Synchronize([&] {
        try {
            if (givenUp)
                Abort();
            const auto back = qScopeGuard([this, before = std::exchange(inDialog, true)] { inDialog = before; });
            form.Event(dialog);
        } catch (...) {
            // An exception is carried by hand from the form's thread to the work, which gets it
            // from InForm.
            error = std::current_exception();
        }
    });
    if (error)
        std::rethrow_exception(error);
}

bool TEDocRun::MayClose()
{
    if (!IsWorking())
        return true;
    // In the form's own thread, or under an open dialog, closing is refused without a question.
    if (inOwnThread || inDialog || ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) != mrYes)
        return false;
    givenUp = true;
    worker->Cancel();
    worker->WaitFor();
    return true;
}
