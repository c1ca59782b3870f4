/*
 * Runs the due tasks of a company one after another and records how each went. DueTasks only lists
 * candidates; whether a task really runs is decided in TaskRun, first by an advisory lock and then
 * by reading its row again in Claim. AsOwner then does the work in a session of the task's owner,
 * and Finish stores the outcome. The order matters: a row that says it is running while its lock
 * is free belongs to a process that has died.
 */
#include "suite/scheduler/runner.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/login.h"
#include "module/core/session/server_time.h"
#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "suite/scheduler/recurrence.h"
#include "suite/scheduler/task_store.h"
#include "suite/scheduler/task_work.h"
#include <QElapsedTimer>

namespace {
// Held for the length of a run. The server lets go of it when the process dies, which is how a killed run is known.
class RunLock {
public:
    RunLock(TKorvanBaseDbConnection& owner, int task) : connection(owner), id(std::to_string(task)) {}
    ~RunLock()
    {
        try {
            if (held)
                Call("pg_advisory_unlock");
        } catch (const std::exception&) {  // the connection is gone, and the lock with it
        }
    }
    // Does not wait: if another process has the task, it is simply left to it. The destructor
    // unlocks only what was taken here.
    bool Take() { return held = Call("pg_try_advisory_lock"); }
private:
    bool Call(const std::string& function) const
    {
        // Both functions return a boolean, so used as the condition they give one row for true and
        // none for false. The lock belongs to the database session and not to a transaction, so
        // the commits and rollbacks of a run do not release it.
        return connection.run("Select 1 Where " + function + "('tblschedulertask'::regclass::int, $1::int)", {id})
            ->rows();
    }
    TKorvanBaseDbConnection& connection;
    const std::string id;
    bool held = false;
};

class TaskRun {
public:
    TaskRun(const db::Login& login, int task, const QDateTime& time) : company(login), id(task), now(time) {}

    void Run(TTaskRuns& runs)
    {
        RunLock lock(*connection, id);
        if (!lock.Take())
            return;
        QElapsedTimer clock;
        clock.start();
        // The number stands in for the title when the row cannot be read.
        QString title = QString::number(id);
        try {
            const std::optional<CachedRows> row = Claim();
            if (!row)
                return;
            TStoredTask task = TStoredTask::FromRow(*row);
            // The row was read before Claim changed it, so OPENSINCE is null unless an earlier run
            // left its work undone. If the run of 1 May failed, the one of 2 May works with 1 May
            // as its time.
            if (!row->IsNull("OPENSINCE"))  // it makes up for the runs that failed
                task.NEXTTIME = row->Date("OPENSINCE");
            title = task.TITLE;
            Finish(stsSucceeded, AsOwner(task), clock.elapsed());
            runs.Succeeded++;
        } catch (const std::exception& error) {
            const QString reason = WithoutSecrets(QString::fromUtf8(error.what()));
            Finish(stsFailed, reason, clock.elapsed());
            runs.Failures += title + ": " + reason;
        }
    }
private:
    CachedRows Execute(const QString& sql) const { return CachedRows(connection->run(sql.toStdString())); }
    static SqlPiece Moment(const QDateTime& time) { return {DateTimeToLocalStr(time)}; }

    // Nothing: somebody else has run it meanwhile. Its next time is stored before it runs, so a task that ends its
    // process is not tried again and again.
    std::optional<CachedRows> Claim() const
    {
        db::Transaction transaction(*connection);
        // The row is locked until the commit, so a change made elsewhere cannot slip in between
        // the reading and the update.
        CachedRows row = Execute(Sql("Select * From TBLSCHEDULERTASK Where ID = %1 For Update", id));
        // The old run is closed first, as its history row is found by the running state; the task
        // may then start again in the same transaction.
        if (row.Integer("STATUS") == stsRunning)  // and nobody held its lock
            Finish(stsFailed, Msg(33106, "The run was interrupted"), 0);
        // Checked again because the list of due tasks may be old by now: whoever ran the task in
        // between has moved NEXTTIME on or cleared it.
        const bool due = !row.IsNull("NEXTTIME") && row.Date("NEXTTIME") <= now;
        if (due) {
            // The next time is counted from now and not from the old NEXTTIME, so several missed
            // times end in one run. Coalesce keeps the oldest time that is still open.
            Execute(Sql("Update TBLSCHEDULERTASK Set STATUS = %1, NEXTTIME = %2, LASTEXECUTIONDATE = %3,"
                        " OPENSINCE = Coalesce(OPENSINCE, NEXTTIME) Where ID = %4",
                int(stsRunning), Moment(NextTime(row)), Moment(now), id));
            Execute(Sql("Insert Into TBLSCHEDULERTASKTRA (TASKID, ACTIONDATE, ACTIONTYPE) Values (%1, %2, %3)", id,
                Moment(now), int(stsRunning)));
        }
        transaction.commit();
        return due ? std::optional(std::move(row)) : std::nullopt;
    }

    QDateTime NextTime(const CachedRows& row) const
    {
        try {
            return NextRunAfter(TStoredTask::FromRow(row), now);
        } catch (const EKorvanWarning&) {  // it cannot be read: this run fails with the reason, and is its last
            return {};
        }
    }

    QString AsOwner(const TStoredTask& task)
    {
        std::unique_ptr<TBasisClass> owner;
        try {
            owner = LogInAs(task.Owner, task.BRANCHCODE, company)->ForWorker();
        } catch (const EKorvanWarning& gone) {  // he has left, or was switched off: nobody else would hear of it
            TellAdministrators(task, QString::fromUtf8(gone.what()));
            throw;
        }
        const SessionScope inForce(owner.get());
        try {
            return DoTask(task, now, workDone);
        } catch (const std::exception& error) {
            // PostgreSQL refuses further statements in a transaction that has failed, and Finish
            // still has to write over this connection.
            connection->rollback();  // whatever the job left open
            TellOfFailure(task, {task.SSOUSERID}, WithoutSecrets(QString::fromUtf8(error.what())));
            throw;
        }
    }

    void TellAdministrators(const TStoredTask& task, const QString& reason) const
    {
        // A user may have several rows, so they are grouped to one. An empty AKTIF counts as
        // active. The message goes to all of them, but is sent in the session of the first.
        const CachedRows administrators = Execute(
            "Select KULLANICI_NO, Max(SSOUSERID) SSOUSERID From TBLKULLANP Where"
            " ADMINMI = 'E' And AKTIF Is Distinct From 'H' Group By 1 Order By 1");
        if (!administrators.Found())
            return;
        const auto first = LogInAs(administrators.Integer("KULLANICI_NO"), task.BRANCHCODE, company);
        const SessionScope inForce(first.get());
        QList<int> all;
        for (int i = 0; i < administrators.RowCount(); i++)
            all += administrators.Integer("SSOUSERID", i);
        TellOfFailure(task, all, reason);
    }

    // The text becomes LASTERROR only after a failure, but goes into the history either way.
    // OPENSINCE is passed as a piece of SQL, not as a quoted value: it is cleared when the work
    // was done and otherwise set to itself.
    void Finish(TScheduleTaskStatus state, const QString& text, qint64 milliseconds) const
    {
        const std::string statements[] = {
            Sql("Update TBLSCHEDULERTASK Set STATUS = %1, LASTDURATION = %2, LASTERROR = NullIf(%3, ''),"
                " OPENSINCE = %4 Where ID = %5",
                int(state), milliseconds, state == stsFailed ? text : QString(),
                SqlPiece{workDone ? "Null" : "OPENSINCE"}, id)
                .toStdString(),
            Sql("Update TBLSCHEDULERTASKTRA Set ACTIONTYPE = %1, EXECUTIONTIME = %2, DESCRIPTION = NullIf(%3, '')"
                " Where TASKID = %4 And ACTIONTYPE = %5",
                int(state), milliseconds, text, id, int(stsRunning))
                .toStdString()};
        connection->runMany(statements);
    }

    const db::Login& company;
    const std::shared_ptr<TKorvanBaseDbConnection> connection = ConnectionFor(company);
    const int id;
    const QDateTime now;
    // Nothing in this class sets it; it is handed to DoTask. A run can therefore fail after its
    // work was done, and the next one then has nothing to make up for.
    bool workDone = false;
};
}

// Takes the time as a piece of SQL, so that the server's own clock or a written moment can be
// compared. Tasks marked as running are listed even when their process is alive; the lock sorts
// those out.
static QList<int> DueTasks(TKorvanBaseDbConnection& connection, const SqlPiece& now)
{
    const CachedRows rows(
        connection.run(Sql("Select ID From TBLSCHEDULERTASK Where NEXTTIME <= %1 Or STATUS = %2 Order By NEXTTIME, ID",
            now, int(stsRunning))
                           .toStdString()));
    QList<int> tasks;
    for (int i = 0; i < rows.RowCount(); i++)
        tasks += rows.Integer("ID", i);
    return tasks;
}

QList<int> DueTasks(TKorvanBaseDbConnection& connection) { return DueTasks(connection, SqlPiece{ServerNow()}); }

TTaskRuns RunDueTasks(const db::Login& company) { return RunDueTasks(company, ServerTime(*ConnectionFor(company))); }

TTaskRuns RunDueTasks(const db::Login& company, const QDateTime& now)
{
    TTaskRuns runs;
    for (const int task : DueTasks(*ConnectionFor(company), SqlPiece{DateTimeToLocalStr(now)}))
        if (!StopRequested())
            TaskRun(company, task, now).Run(runs);
    return runs;
}
