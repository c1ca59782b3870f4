// What the screens of planning have in common: pages above, and below them a line that tells what is going on. What
// takes long runs beside the form, can be cancelled, and keeps the pages closed meanwhile.
//
//     Run(Msg(39713, "The schedule is planned"), [this, wish] { planned = Plan(wish); }, [this] { ShowLines(); });
//
// The options of a screen are remembered for its user.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/mrp/dialogs/progress/schedule_progress.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/base/timer.h"
#include "platform/ui/controls/container.h"
#include <stop_token>

class TPlanningForm : public TFormChild {
public:
    TPlanningForm(TComponent* owner, const char* name, const TFormDef& def);
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;
    bool IsRunning() const { return worker->IsWorking(); }

    // clang-format off
    Ctl<TPageControl> pcMain{this, "pcMain", {.align = alClient}};
    Ctl<TPanel> pnlRun{this, "pnlRun", {.at = {0, 0, 1180, 36}, .align = alBottom}};
    Ctl<TLabel> lblRun{pnlRun, "lblRun", {.at = {12, 9, 560, 18}}};
    Ctl<TProgressBar> pbRun{pnlRun, "pbRun", {.at = {584, 13, 180, 10}}};
    Ctl<TKorBitButton> btnVazgec{pnlRun, "btnVazgec", {.msg = -365, .at = {1080, 4, 88, 28}, .click = ON(btnVazgecClick)}};
    // clang-format on

protected:
    void BeforeDestruction() override;
    void Tell(const QString& text) { lblRun->SetCaption(text); }

    // The work has a connection of its own and owns copies of what it works on. `finished` follows in the form, unless
    // the work failed, which the user is told, or was cancelled.
    void Run(const QString& what, std::function<void()> work, std::function<void()> finished);
    // For the work, where it calculates for long: a statement that runs is cancelled by itself.
    std::stop_token Stopping() const { return stop.get_token(); }
    void ShowStep(const QString& step);  // for the work: a window tells which step has begun, and when

    void NeedRight(TProgramOperation operation) const;  // raises a warning when the user may not do so here

    void RememberOptions(const QString& json) const;
    QString RememberedOptions() const;  // empty: the user opens the screen for the first time

private:
    void Work(TKorBackgroundWorker&);
    void WorkEnded(TKorBackgroundWorker&, bool cancelled);
    void Cancel();
    void CancelStatement(TComponent*);
    void btnVazgecClick(TComponent*) { Cancel(); }

    std::function<void()> work, finished;
    std::stop_source stop;
    std::atomic<std::thread::id> thread;  // of the work
    TRef<TWinControl> focused;            // before it began
    TRef<TfrmScheduleProgress> steps;     // while it runs
    bool closing = false;
    Own<TTimer> cancelling{this, "cancelling"};  // the work may be between two statements just now
    Own<TKorBackgroundWorker> worker{this, "worker"};
};
