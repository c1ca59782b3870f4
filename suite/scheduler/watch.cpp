// What the shell calls: it watches for due tasks while it is open, and takes the tasks that screens hand over.
#include "module/core/session/server_time.h"
#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/ui/framework/programs.h"
#include "platform/base/timer.h"
#include "platform/database/companies.h"
#include "platform/database/schema.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include "suite/scheduler/runner.h"
#include "suite/scheduler/task_form.h"
#include "suite/scheduler/task_list.h"
#include <cstdio>

namespace {
// Nobody has asked for this work: what goes wrong, as a database that is away, is logged and tried again later.
void Unattended(const std::function<void()>& work)
{
    try {
        work();
    } catch (const std::exception& error) {
        LogError("scheduler", QString::fromUtf8(error.what()));
    }
}

// Looks on the thread of the timer, but runs the tasks on a worker, so that a long task does not
// hold up the shell. At most one worker runs at a time.
class TTaskWatch : public TComponent {
public:
    static inline const QString Slot = "TaskWatch";

    TTaskWatch() : TComponent(nullptr, "TaskWatch")
    {
        timer->SetInterval(60'000);
        timer->OnTimer = Method(this, &TTaskWatch::Look);
    }

    void Look(TComponent* = nullptr)
    {
        // A running worker must not be replaced, and the look must not take part in a transaction
        // that somebody else has open. Nothing is lost by leaving: the timer comes again after
        // 60'000 ms, one minute.
        if ((worker && !worker->Finished()) || Database().inTransaction())
            return;
        Unattended([this] {
            // The inner Unattended is needed because an exception on the worker's thread cannot
            // reach the outer one, which covers only the look and the start of the thread.
            if (!DueTasks(Database()).isEmpty())
                worker.emplace([] { Unattended([] { RunDueTasks(NeededSession().Login()); }); });
        });
    }

    void Wait()
    {
        if (worker)
            worker->Wait();
    }
private:
    Own<TTimer> timer{this, "Timer"};
    std::optional<TCoreThread> worker;
};

void SessionBegins(TBasisClass& session)
{
    const std::shared_ptr<TTaskWatch> watch(new TTaskWatch, [](TTaskWatch* ended) { ended->Free(); });
    session.RegisterInternalObject(TTaskWatch::Slot, watch);
    // Comes before Look, so that the first look already finds the logon tasks instead of leaving
    // them to the timer a minute later.
    Unattended([] { MakeEventTasksDue(rtOnLogOn, ServerTime(Database())); });
    watch->Look();
}

// The task that is running ends first.
void SessionEnds(TBasisClass& session)
{
    const auto watch = session.GetInternalObject<TTaskWatch>(TTaskWatch::Slot);
    if (!watch)
        return;
    // The slot is emptied first, while the local pointer keeps the watch alive until this function
    // ends.
    session.RegisterInternalObject<TTaskWatch>(TTaskWatch::Slot, nullptr);
    Unattended([&] {
        if (!MakeEventTasksDue(rtOnLogOff, ServerTime(Database())))
            return;
        // Look does nothing while a worker is busy, so the first Wait clears the way for the
        // logoff tasks. The second one holds back the end of the session until they are done.
        watch->Wait();
        watch->Look();
        watch->Wait();
    });
}

// For cron: all companies of the database, one after the other. Silent, and 0, unless a task or a company fails.
int RunFromCommandLine(const db::Login& database)
{
    int result = 0;
    for (const std::string& name : db::CompaniesIn(*ConnectionFor(database))) {
        const auto tell = [&](const QString& failure) {
            std::fprintf(stderr, "%s: %s\n", name.c_str(), qUtf8Printable(failure));
            result = 1;
        };
        // Stands inside the loop: a company that throws is reported and sets the result to 1, and
        // the next one still gets its turn.
        try {
            db::Login company = database;
            company.company = QString::fromStdString(name).toLower().toStdString();
            db::BringUpToDate(company);
            for (const QString& failure : RunDueTasks(company).Failures)
                tell(failure);
        } catch (const std::exception& error) {
            tell(WithoutSecrets(QString::fromUtf8(error.what())));
        }
    }
    return result;
}

bool AddTask(TBasisClass&, const TSchedulerTask& task) { return EditTask(task); }

const bool schedulerOffered = [] {
    RegisterExport("Zamanlayici", "OturumAcildi", SessionBegins);
    RegisterExport("Zamanlayici", "OturumKapaniyor", SessionEnds);
    RegisterExport("Zamanlayici", "GorevleriCalistir", RunFromCommandLine);
    RegisterExport("Zamanlayici", "GorevEkle", AddTask);
    return true;
}();

const TPrograms schedulerPrograms(
    275, {{9, 27, "Islemler_Mi", "ZamanlanmisGorevler__9__27", 33110, OpenProgram<TGorevListesiFrm>}});
}

// With a watch the tasks run in the background. Without one they run here, and the caller waits
// and receives what is thrown.
void LookForDueTasks()
{
    if (const auto watch = NeededSession().GetInternalObject<TTaskWatch>(TTaskWatch::Slot))
        watch->Look();
    else
        RunDueTasks(NeededSession().Login());
}
