/*
 * Fills the list of scheduled tasks and turns its buttons into calls of the task store. Load
 * rebuilds Tasks from the database and then calls ShowHistory, which also runs when the focus
 * moves and refills Runs for the focused task. A handler that needs a task gets it from Chosen.
 * After a change the list is loaded again, since its rows are mere copies of what is stored.
 */
#include "suite/scheduler/task_list.h"
#include "module/core/session/server_time.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/rights/program_rights.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include "suite/scheduler/runner.h"
#include "suite/scheduler/task_form.h"
#include "suite/scheduler/task_work.h"

GRID_FIELDS(TTaskListRow, GRID_FIELD(TITLE, .msg = 33112, .width = 250), GRID_FIELD(Kind, .msg = 33111, .width = 210),
    GRID_FIELD(USERNAME, .msg = -1318, .width = 100), GRID_FIELD(Repeats, .msg = 33120, .width = 140),
    GRID_FIELD(ACTIVE, .msg = 33115, .width = 65), GRID_FIELD(Next, .msg = 33146, .width = 135),
    GRID_FIELD(Last, .msg = 33147, .width = 135), GRID_FIELD(State, .msg = 33078, .width = 100))
GRID_FIELDS(TTaskRunRow, GRID_FIELD(Time, .msg = 33116, .width = 135), GRID_FIELD(State, .msg = 33078, .width = 100),
    GRID_FIELD(Seconds, .msg = 33148, .width = 120), GRID_FIELD(Text, .msg = 33027, .width = 800))

static QString RepeatsText(const TSchedulerTask& task)
{
    // An interval above 1 goes before the days: weekly with 2 shows (2), weekdays 1 and 5 with
    // interval 1 show (1,5), and with neither there are no brackets.
    const QString detail = task.RECURRENCE > 1 ? QString::number(task.RECURRENCE) : task.SETTINGS.DAYS;
    return RecurrenceText(task.RECURRENCETYPE) + (detail.isEmpty() ? QString() : " (" + detail + ')');
}

TGorevListesiFrm::TGorevListesiFrm(TComponent* owner)
    : TFormChild(owner, "GorevListesiFrm", {.tag = 33110, .width = 1180, .height = 600, .catalogue = 1})
{
    btnKapat->Cancel = true;
    pnlAlt->SetHeight(280);
    grdGorevler->BindToList(Tasks);
    grdGecmis->BindToList(Runs);
    // These cells hold text, which would otherwise be sorted by its characters and not by time.
    for (const char* time : {"Next", "Last"})
        grdGorevler->GetColumnByPropName(time)->SortAs = saDate;
    grdGecmis->GetColumnByPropName("Time")->SortAs = saDate;
    grdGorevler->OnFocusedChanged = Method(this, &TGorevListesiFrm::ShowHistory);
    Load();
}

void TGorevListesiFrm::Load()
{
    const int place = grdGorevler->FocusedRow();
    // Read before the old rows go, so that the list stays as it was when the query raises.
    const std::vector<TStoredTask> stored = LoadTasks();
    Tasks.clear();
    for (const TStoredTask& task : stored)
        Tasks.push_back(std::make_unique<TTaskListRow>(task, TaskKindText(task), RepeatsText(task),
            DateTimeText(task.NEXTTIME), DateTimeText(task.LASTEXECUTIONDATE), task.STATUSDESC()));
    grdGorevler->ApplyChanges();
    // The old place is cut to the rows that are left: place 4, the last of 5 rows, becomes 3 when
    // one is gone. An empty list gives -1, which is raised to 0.
    grdGorevler->FocusRow(std::max(std::min(place, grdGorevler->View().RowCount() - 1), 0));
    ShowHistory(nullptr);
}

void TGorevListesiFrm::ShowHistory(TComponent*)
{
    // A record is the index into Tasks, while Load restores a row of the view; sorting can make
    // the two differ.
    const int record = grdGorevler->FocusedRecord();
    const bool any = record >= 0 && size_t(record) < Tasks.size();
    for (TKorBitButton* button : {btnDuzelt.get(), btnKopyala.get(), btnSil.get(), btnCalistir.get()})
        button->SetEnabled(any);
    Runs.clear();
    if (any)
        for (const TSchedulerTaskHistory& run : LoadTaskHistory(Chosen().ID))
            Runs.push_back(std::make_unique<TTaskRunRow>(DateTimeText(run.ACTIONDATE),
                TaskStatusText(TScheduleTaskStatus(run.ACTIONTYPE)),
                FormatAmount(run.EXECUTIONTIME / 1000.0, {.decimals = 1}), run.DESCRIPTION.simplified()));
    grdGecmis->ApplyChanges();
}

// The reference is into Tasks and lasts until Load clears them.
const TTaskListRow& TGorevListesiFrm::Chosen() const
{
    const int record = grdGorevler->FocusedRecord();
    if (record < 0)
        RaiseWarning(Msg(33063, "Choose a row first."));
    return *Tasks.at(size_t(record));
}

// task may be a row of Tasks itself, so it must not be read after Load.
void TGorevListesiFrm::Edit(const TSchedulerTask& task)
{
    if (EditTask(task))
        Load();
}

// Reports are added from their own pre-query.
void TGorevListesiFrm::btnYeniClick(TComponent*)
{
    constexpr int notification = 0;
    TPickerRequest kinds{.columns = {{"KOD", "#33149"}, {"GOREV", "#33111"}},
        .caption = Msg(33137, "Scheduled task"),
        .rows = {{QString::number(notification), Msg(33108, "Notification")}}};
    // Only jobs whose program the user may view are offered. RunJobTask checks the same right
    // again at each run.
    for (const auto& [code, job] : TPredefinedJob::All())
        if (CheckDateLockForDate(job.Program, poView))
            kinds.rows.push_back({QString::number(code), InvoiceText(job.Caption).remove('&')});
    const auto picked = ShowTablePicker(kinds);
    if (!picked)
        return;
    const int code = picked->Key().toInt();
    TSchedulerTask task = code == notification
        ? TSchedulerTask::OfUser(sttNotification, NotificationExecute, picked->Value(1))
        : TSchedulerTask::Predefined(code, picked->Value(1));
    TScheduleTaskSettings::SetDefaultParams(code, task.SETTINGS.PARAMS);
    Edit(task);
}

void TGorevListesiFrm::btnSilClick(TComponent*)
{
    if (ShowMessageDialog(Msg(33150, "Delete the task %1 with its history?").arg(Chosen().TITLE), mkYesNoLoss) != mrYes)
        return;
    DeleteTask(Chosen().ID);
    Load();
}

void TGorevListesiFrm::btnCalistirClick(TComponent*)
{
    // MakeTaskDue only moves the stored time; the search that follows can then find the task due.
    // The time is the database server's, so a wrong clock on this computer has no effect on it.
    MakeTaskDue(Chosen().ID, ServerTime(Database()));
    LookForDueTasks();
    Load();
}
