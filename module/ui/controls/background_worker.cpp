/*
 * Runs a job in a thread of its own and brings its reports back to the thread that called Execute,
 * with a window as mailbox. The job posts or sends messages to it, Hear turns them into events,
 * and the last one, Ended, leads to End, which joins the thread and tells the owner. A job counts
 * as running as long as that window exists, so the starting thread must keep handling messages.
 */
#include "module/ui/controls/background_worker.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/base/errors.h"
#include <sys/resource.h>
#include <unistd.h>

static thread_local const TKorBackgroundWorker* jobOfThread = nullptr;

bool TKorBackgroundWorker::JobOfThreadCancelled() { return jobOfThread && jobOfThread->CancellationPending(); }

void TKorBackgroundWorker::Execute()
{
    if (IsWorking())
        throw std::logic_error("The background worker named '" + Name().toStdString() + "' is already running");
    cancellationPending = cancelled = false;
    error = nullptr;
    // Made before the thread and by the caller, so that its messages are handled in the caller's
    // thread.
    window = AllocateHWnd(
        [this](TMessage& message) { Hear(message); }, CurrentSession(), Owner() ? Owner()->WindowHandle() : 0);
    thread = std::make_unique<TCoreThread>([this, to = window] {
        worker = std::this_thread::get_id();
        jobOfThread = this;
        // Indexed by Priority: tpIdle gets 19, tpNormal 0. On Linux a thread id in setpriority
        // changes this thread alone.
        static constexpr int nice[] = {19, 10, 5, 0};
        setpriority(PRIO_PROCESS, id_t(gettid()), nice[Priority]);
        try {
            OnWork(*this);
        } catch (const EAbort&) {
            AcceptCancellation();
        } catch (...) {
            error = std::current_exception();
            AcceptCancellation();
        }
        worker = std::thread::id();
        // Posted, not sent: End joins this thread, and with a send each would wait for the other.
        PostMessage(to, ToWorker::Ended);
    });
}

void TKorBackgroundWorker::CheckThread(const char* operation) const
{
    if (worker != std::this_thread::get_id())
        throw std::logic_error(
            "You must call '" + Name().toStdString() + '.' + operation + "' only inside the OnWork event handler");
}

void TKorBackgroundWorker::AcceptCancellation()
{
    CheckThread("AcceptCancellation");
    cancelled = true;
    cancellationPending = false;
}

void TKorBackgroundWorker::ReportProgress(int percent)
{
    CheckThread("ReportProgress");
    PostMessage(window, ToWorker::Progress, percent);
}
void TKorBackgroundWorker::ReportProgressWait(int percent)
{
    CheckThread("ReportProgressWait");
    SendMessage(window, ToWorker::Progress, percent);
}
void TKorBackgroundWorker::ReportFeedback(int id, int value)
{
    CheckThread("ReportFeedback");
    PostMessage(window, ToWorker::Feedback, id, value);
}
void TKorBackgroundWorker::ReportFeedbackWait(int id, int value)
{
    CheckThread("ReportFeedbackWait");
    SendMessage(window, ToWorker::Feedback, id, value);
}
// The pointer to work stays valid because SendMessage returns only after Hear has called it; a
// post would not wait.
void TKorBackgroundWorker::Synchronize(const std::function<void()>& work)
{
    CheckThread("Synchronize");
    ::SendMessage(window, ToWorker::RunMethod, 0, reinterpret_cast<intptr_t>(&work));
}

void TKorBackgroundWorker::Hear(TMessage& message)
{
    switch (message.Msg) {
    case ToWorker::Progress: return OnWorkProgress(*this, int(message.WParam));
    case ToWorker::Feedback: return OnWorkFeedback(*this, int(message.WParam), int(message.LParam));
    case ToWorker::RunMethod: return (*reinterpret_cast<const std::function<void()>*>(message.LParam))();
    case ToWorker::Ended: return End(true);
    default: return;
    }
}

void TKorBackgroundWorker::End(bool tell)
{
    thread.reset();  // waits until it has really ended
    // Cleared before OnWorkComplete, so that IsWorking is already false there and the handler may
    // call Execute.
    DeallocateHWnd(std::exchange(window, 0));
    if (!tell)
        return;
    // Taken out first, as the handler may free this worker.
    const std::exception_ptr failed = std::exchange(error, nullptr);
    OnWorkComplete(*this, cancelled);  // may start the next job, or free this worker
    if (failed)
        std::rethrow_exception(failed);  // the thread's error handler shows it
}

void TKorBackgroundWorker::WaitFor()
{
    while (IsWorking())
        if (!ProcessMessages(window))
            WaitMessage(100, window);
}

// What the job still reports goes nowhere; a job that waits for an answer gets one.
TKorBackgroundWorker::~TKorBackgroundWorker()
{
    if (!IsWorking())
        return;
    // Emptied before the wait, so that no handler meets a worker half destroyed or starts another
    // job.
    OnWorkProgress = {};
    OnWorkFeedback = {};
    OnWorkComplete = {};
    Cancel();
    try {
        // An error of the job comes out here through End and must not leave a destructor.
        WaitFor();
    } catch (const std::exception&) {
    }
}
