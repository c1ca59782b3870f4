// At night the tasks of all companies run, also where another one fails.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "suite/scheduler/task_store.h"
#include <QCoreApplication>
#include <QTemporaryDir>

// Checks that one pass over several companies goes on when the task of the first one throws. The
// job notes in ran the company of the session it runs in; main gives both companies a due task and
// calls the library's export twice.
static QStringList ran;
static const TPredefinedJob job(99, 33111, {1, 1}, [](const TSchedulerTask&, const QDateTime&) {
    ran += NeededSession().State().DatabaseName;
    // Only the first call fails, so DEMO's task throws and ORTAK's has to run all the same.
    if (ran.size() == 1)
        throw std::runtime_error("olmadı");
    return QString();
});

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database(db::Companies::DemoAndPartner);
    const QTemporaryDir settings;
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    for (const char* company : {"DEMO", "ORTAK"}) {
        const auto session = LogIn({.user = "DEMO", .password = "demo", .company = company}, database.login());
        const SessionScope inForce(session.get());
        TSchedulerTask task = TSchedulerTask::Predefined(99, "İş");
        task.TITLE = "İş";
        task.RECURRENCETYPE = rtDay;
        task.STARTTIME = QDateTime::currentDateTime().addDays(-1);
        MakeTaskDue(SaveTask(task, task.STARTTIME), task.STARTTIME);
    }
    const auto run = GetModuleDLLProc<int(const db::Login&)>("Zamanlayici", "GorevleriCalistir");
    CHECK(run(database.login()) == 1 && ran == QStringList({"DEMO", "ORTAK"}));
    // The second pass finds nothing due: the failed task is not tried again at once, either.
    CHECK(run(database.login()) == 0 && ran.size() == 2);
    return failures;
}
