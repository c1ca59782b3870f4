/*
 * Reads and writes the scheduled tasks, each a table row that holds the task as JSON beside the
 * columns that SQL works with. To change a stored task, SaveTask, DeleteTask and MakeTaskDue check
 * the right, open a transaction and lock the row through LockedTask, which also refuses the tasks
 * of others. That order matters, because the statements after it go by ID alone. Nothing is run
 * here: a task is made due by moving its NEXTTIME, on request or when its event comes.
 */
#include "suite/scheduler/task_store.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/demand_right.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/ui/services/service_call.h"
#include "platform/base/errors.h"
#include "suite/scheduler/recurrence.h"
#include "suite/scheduler/task_work.h"
#include <QRegularExpression>

static CachedRows TaskRows(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

// The result is a complete condition, so it can stand behind Where or And; for an administrator it
// holds for each row.
static SqlPiece TasksInReach()
{
    const TBasisClass& session = NeededSession();
    return {session.State().AdminKullanici ? QString("1 = 1") : Sql("KULLANICINO = %1", session.User())};
}

// For Update holds the row until the transaction ends, so the caller must have opened one. Else
// another session could change or delete the task between this check and the write.
static TStoredTask LockedTask(int id)
{
    const CachedRows row = TaskRows(
        Sql("Select * From TBLSCHEDULERTASK Where ID = %1 And %2 For Update", id, TasksInReach()));
    if (!row.Found())
        RaiseWarning(Msg(33102, "The task has been deleted, or is somebody else's."));
    return TStoredTask::FromRow(row);
}

TStoredTask TStoredTask::FromRow(const CachedRows& rows, int row)
{
    TStoredTask task{Deserialize(rows.Text("TASKJSON", row)), rows.Integer("KULLANICINO", row)};
    task.ID = rows.Integer("ID", row);
    task.BRANCHCODE = rows.Integer("SUBE_KODU", row);
    task.USERNAME = task.SETTINGS.KORVANSESSION.USERNAME;
    task.NEXTTIME = rows.Date("NEXTTIME", row);
    task.STATUS = TScheduleTaskStatus(rows.Integer("STATUS", row));
    task.LASTEXECUTIONDATE = rows.Date("LASTEXECUTIONDATE", row);
    task.LASTEXECUTENDURATION = rows.Integer("LASTDURATION", row);
    task.LASTERROR = rows.Text("LASTERROR", row);
    // An active task with neither a time nor an event will not start again by itself. One that
    // waits for a logoff may have no time either, but its EVENT keeps it from counting as
    // completed.
    task.COMPLETED = task.ACTIVE && !task.NEXTTIME.isValid() && rows.IsNull("EVENT", row);
    return task;
}

std::vector<TStoredTask> LoadTasks()
{
    const CachedRows rows = TaskRows(Sql("Select * From TBLSCHEDULERTASK Where %1 Order By ID", TasksInReach()));
    std::vector<TStoredTask> tasks;
    for (int i = 0; i < rows.RowCount(); i++)
        tasks.push_back(TStoredTask::FromRow(rows, i));
    return tasks;
}

std::vector<TSchedulerTaskHistory> LoadTaskHistory(int task)
{
    const CachedRows rows = TaskRows(
        Sql("Select * From TBLSCHEDULERTASKTRA Where TASKID = %1 Order By ID Desc Limit 200", task));
    std::vector<TSchedulerTaskHistory> runs;
    for (int i = 0; i < rows.RowCount(); i++) {
        const int state = rows.Integer("ACTIONTYPE", i);
        runs.push_back({rows.Integer("ID", i), task, rows.Text("DESCRIPTION", i), rows.Date("ACTIONDATE", i),
            int8_t(state), state == stsSucceeded, rows.Integer("EXECUTIONTIME", i)});
    }
    return runs;
}

void CheckMayWrite(const TSchedulerTask& task)
{
    // An ID above 0 means a stored task; a new or cloned one needs the right to add instead.
    DemandRight(kSchedulerProgram, task.ID > 0 ? poChange : poRecord);
    CheckRunnable(task);
}

static void CheckTask(const TSchedulerTask& task)
{
    // The whole text must be one address: it needs exactly one @ and may hold no blank and no
    // semicolon, which TellRecipients uses to join addresses.
    static const QRegularExpression address(R"(\A[^\s@;]+@[^\s@;]+\z)");
    CheckMayWrite(task);
    if (task.TITLE.isEmpty() || !task.STARTTIME.isValid() || task.RECURRENCE < 1)
        RaiseWarning(Msg(33103, "A task needs a title, a start and an interval of at least 1."));
    const bool byDays = task.RECURRENCETYPE == rtDaysOfTheWeek || task.RECURRENCETYPE == rtDaysOfTheMonth;
    if (byDays && DaysOfTask(task).isEmpty())
        RaiseWarning(Msg(33104, "Enter the days with commas"));
    for (const QString& outside : task.OUTERRECIPIENTS)
        if (!outside.contains(address))
            RaiseWarning(Msg(33105, "This is no e-mail address: %1").arg(outside));
    for (const TScheduleTaskParam& param : task.SETTINGS.PARAMS)
        if (param.IsDate() && !param.VALUE.isEmpty() && !ParseDate(param.VALUE))
            RaiseWarning(Msg(33100, "The value of parameter %1 is no date").arg(param.Description, param.VALUE));
}

// A new task belongs to the session, whatever it says itself.
static TStoredTask NewTask()
{
    const TBasisClass& session = NeededSession();
    const TSessionState& state = session.State();
    TStoredTask task;
    task.SETTINGS.KORVANSESSION = {
        session.Branch(), state.DatabaseName, state.DBType, state.DBUser, state.KorvanUserName, GetSSOUserId()};
    // The row is inserted bare to get its ID, which has to stand in the JSON. SaveTask fills it in
    // the same transaction, so others do not see it half done.
    task.ID = TaskRows(Sql("Insert Into TBLSCHEDULERTASK (SUBE_KODU, KULLANICINO) Values (%1, %2) Returning ID",
                           session.Branch(), session.User()))
                  .Integer("ID");
    return task;
}

int SaveTask(TSchedulerTask task, const QDateTime& now)
{
    CheckTask(task);
    db::Transaction transaction(Database());
    const TStoredTask stored = task.ID > 0 ? LockedTask(task.ID) : NewTask();
    // The stored session replaces whatever the caller's task holds, so a task changed by an
    // administrator still belongs to its user. owner refers into task, hence the fields below
    // agree with it.
    const TKorSessionInfo& owner = task.SETTINGS.KORVANSESSION = stored.SETTINGS.KORVANSESSION;
    task.ID = stored.ID;
    task.SSOUSERID = owner.SSOUSERID;
    task.BRANCHCODE = owner.BRANCHCODE;
    task.COMPANYNAME = owner.COMPANYNAME;
    task.LASTEXECUTIONDATE = stored.LASTEXECUTIONDATE;
    task.HISTORY.clear();
    // An inactive task gets no EVENT, so MakeEventTasksDue, which does not look at ACTIVE, cannot
    // find it.
    const bool byEvent = task.ACTIVE && (task.RECURRENCETYPE == rtOnLogOn || task.RECURRENCETYPE == rtOnLogOff);
    const auto moment = [](const QDateTime& time) { return TextCell(time.toString("yyyy-MM-dd HH:mm:ss")); };
    // The right sides read the row as it was before, so NEXTTIME in the Case is the old time.
    // Saving at 09:00 what was due at 08:00 puts 08:00 into OPENSINCE, and a value already there
    // stays. Otherwise the new NEXTTIME would hide that a run is still owed.
    Database().run("Update TBLSCHEDULERTASK Set TASKJSON = $1, NEXTTIME = $2, EVENT = $3,"
                   " OPENSINCE = Coalesce(OPENSINCE, Case When NEXTTIME < $5 Then NEXTTIME End) Where ID = $4",
        {task.Serialize().toStdString(), moment(PlannedRun(task, now)),
            byEvent ? WholeCell(task.RECURRENCETYPE) : db::Cell(), WholeCell(task.ID), moment(now)});
    transaction.commit();
    return task.ID;
}

void DeleteTask(int task)
{
    DemandRight(kSchedulerProgram, poDelete);
    db::Transaction transaction(Database());
    LockedTask(task);
    TaskRows(Sql("Delete From TBLSCHEDULERTASKTRA Where TASKID = %1", task));
    TaskRows(Sql("Delete From TBLSCHEDULERTASK Where ID = %1", task));
    transaction.commit();
}

static void SetDue(int task, const QDateTime& now)  // one that is overdue stays so
{
    // Least keeps the earlier time: due at 08:00 and asked for at 10:00, it stays 08:00.
    // PostgreSQL's Least skips null, so a task without a time gets now.
    TaskRows(Sql("Update TBLSCHEDULERTASK Set NEXTTIME = Least(NEXTTIME, %1) Where ID = %2",
        SqlPiece{DateTimeToLocalStr(now)}, task));
}

void MakeTaskDue(int task, const QDateTime& now)
{
    DemandRight(kSchedulerProgram, poRecord);  // who may enter one that runs now may as well run this
    db::Transaction transaction(Database());
    LockedTask(task);
    SetDue(task, now);
    transaction.commit();
}

bool MakeEventTasksDue(TNotificationRecurrenceType event, const QDateTime& now)
{
    // Only the user's own tasks, also for an administrator: his logon is not that of the others.
    const CachedRows rows = TaskRows(Sql(
        "Select * From TBLSCHEDULERTASK Where KULLANICINO = %1 And EVENT = %2", NeededSession().User(), int(event)));
    bool any = false;
    // Before its start and after its end an event leaves the task alone, and it does not count for
    // the result.
    for (int i = 0; i < rows.RowCount(); i++)
        if (const TStoredTask task = TStoredTask::FromRow(rows, i); task.STARTTIME <= now && !task.HasEnded(now)) {
            SetDue(task.ID, now);
            any = true;
        }
    return any;
}
