// Long work on e-documents beside the form that shows it. It runs in the background, or in the form's own thread where
// the company has its designs asked for. Lines and steps wait for nobody; dialogs are shown by the form's thread.
//
//     run->OnLine = Method(this, &TMyForm::AddLine);
//     run->Start([=, this] { ... run->Tell("..."); run->Step(); }, [this] { RefreshList(); });
//
// The work owns copies of what it works on: the form's controls are the form's.
#pragma once
#include "module/ui/controls/background_worker.h"
#include "platform/ui/form.h"
#include <mutex>

class TEDocRun : public TComponent {
public:
    explicit TEDocRun(TComponent* ownerForm, const char* name = "");
    // `finished` runs in the form's thread, however the work ended; an error is shown after it.
    void Start(std::function<void()> work, std::function<void()> finished);
    bool IsWorking() const { return inOwnThread || worker->IsWorking(); }
    // Of a form that wants to close: not while the work waits for a dialog, else when the user agrees. Then the step in
    // hand is done, the rest is left, and `finished` has run.
    bool MayClose();
    void GiveUp();  // of a form that is freed without being closed: the step in hand is done, and nothing follows
    bool GivenUp() const { return givenUp; }

    // For the work
    void Tell(const QString& line);
    void Step();
    // Waits for it. Its error comes back; EAbort when the form is closing.
    void InForm(const std::function<void()>& dialog);

    TEvent<const QString&> OnLine;
    TNotifyEvent OnStep;
protected:
    void BeforeDestruction() override { GiveUp(); }
private:
    void Work(TKorBackgroundWorker&) { work(); }
    void Deliver(TKorBackgroundWorker&, int, int);
    void Ended(TKorBackgroundWorker&, bool);
    TForm& form;
    Own<TKorBackgroundWorker> worker{this, "worker"};
    std::function<void()> work, finished;
    std::atomic<bool> givenUp = false;
    bool inOwnThread = false, inDialog = false;
    std::mutex lock;
    QStringList lines;  // these two wait to be delivered
    int steps = 0;
};
