// One long job beside a form that stays responsive. The job has the form's session with a connection of its own;
// everything it reports arrives in the thread that started it.
#pragma once
#include "module/core/session/worker_thread.h"
#include "platform/base/component.h"
#include "platform/base/window_messages.h"
#include <atomic>

enum TThreadPriority : uint8_t { tpIdle, tpLowest, tpLower, tpNormal };  // what a user waits for runs normally

class TKorBackgroundWorker : public TComponent {
public:
    explicit TKorBackgroundWorker(TComponent* owner, const char* name = "") : TComponent(owner, name) {}
    void Execute();                                       // raises while a job runs
    void Cancel() { cancellationPending = IsWorking(); }  // asks; the job ends when it next looks
    void WaitFor();                                       // answers only its own messages; returns after OnWorkComplete
    bool IsWorking() const { return window; }
    bool IsCancelled() const { return cancelled; }  // also after an error, until the next start

    static bool JobOfThreadCancelled();  // for long work that does not know whether it runs in a job

    // For the job; from any other thread they raise.
    bool CancellationPending() const { return cancellationPending; }
    void AcceptCancellation();
    void ReportProgress(int percent);
    void ReportProgressWait(int percent);
    void ReportFeedback(int id, int value);
    void ReportFeedbackWait(int id, int value);
    void Synchronize(const std::function<void()>& work);  // runs it in the starting thread and waits

    TThreadPriority Priority = tpNormal;
    TEvent<TKorBackgroundWorker&> OnWork;
    TEvent<TKorBackgroundWorker&, bool> OnWorkComplete;      // cancelled
    TEvent<TKorBackgroundWorker&, int> OnWorkProgress;       // percent
    TEvent<TKorBackgroundWorker&, int, int> OnWorkFeedback;  // id, value
protected:
    ~TKorBackgroundWorker() override;  // cancels and waits
private:
    void Hear(TMessage& message);
    void End(bool tell);
    void CheckThread(const char* operation) const;
    THandle window = 0;
    std::unique_ptr<TCoreThread> thread;
    std::atomic<bool> cancellationPending = false, cancelled = false;
    std::atomic<std::thread::id> worker;  // of the running job
    std::exception_ptr error;             // shown in the starting thread
};
