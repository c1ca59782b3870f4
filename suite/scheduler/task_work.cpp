/*
 * Decides whether a task can run here, runs it and tells its recipients. DoTask checks the task
 * first, because the functions behind it use the report library and the job without testing for
 * them again, and then branches by kind. Each branch sets workDone when the work itself is
 * finished and before anyone is told. An error raised later then means a result that was not
 * delivered, and the caller can tell this from work that still has to be done.
 */
#include "suite/scheduler/task_work.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/data/cards/users_directory.h"
#include "module/ui/mail/send.h"
#include "module/ui/notify/notification.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/prequery/draft_run.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include "suite/scheduler/recurrence.h"
#include <QDir>
#include <QScopeGuard>

static TProgramNo ReportOf(const TSchedulerTask& task)
{
    return {task.SETTINGS.Value("ModulNo").toInt(), task.SETTINGS.Value("ProgramNo").toInt()};
}

// Null when the function cannot be had; CanRun tests for that before RunReportTask calls it.
static auto* ReportRunner()
{
    return GetModuleDLLProc<void(TBasisClass&, int, int, int, int, const QString&)>("Fatura", "RaporCalistir");
}

static bool CanRun(const TSchedulerTask& task)
{
    switch (task.TASKTYPE) {
    case sttNotification: return true;
    case sttPreDefined: return TPredefinedJob::Find(task.SETTINGS.PREDEFINEDTASKTYPE);
    case sttRunReport:
        return ReportRunner() && task.SETTINGS.Value("TaslakNo").toInt() > 0
            && !TReportExectionList::IsInExectionList(ReportOf(task).module, ReportOf(task).program);
    default: return false;
    }
}

// Called when a task is saved and again at each run, since a job or library may be gone by then.
void CheckRunnable(const TSchedulerTask& task)
{
    if (!CanRun(task))
        RaiseWarning(Msg(33107, "This installation cannot run such a task")
                         .arg(int(task.TASKTYPE))
                         .arg(task.SETTINGS.PREDEFINEDTASKTYPE));
    // Other schedulers know these. They are refused, so that nobody relies on them.
    if (task.BEFORETASKID > 0 || task.AFTERTASKID > 0 || task.SETTINGS.TIMEOUT > 0 || task.SETTINGS.DYNAMICDATE != 0)
        RaiseWarning(Msg(33152, "Tasks cannot be chained here"));
}

QString TaskKindText(const TSchedulerTask& task)
{
    // A code may also be set in a task of another kind, hence the test of both. A job that is not
    // found shows its DESCRIPTION, as a report does.
    if (const TPredefinedJob* job = TPredefinedJob::Find(task.SETTINGS.PREDEFINEDTASKTYPE);
        job && task.TASKTYPE == sttPreDefined)
        return InvoiceText(job->Caption).remove('&');
    return task.TASKTYPE == sttNotification ? Msg(33108, "Notification") : task.DESCRIPTION;
}

static void NeedRightOf(TProgramNo program)
{
    // Checked at each run, as the right may have been withdrawn since the task was entered.
    if (const Verdict right = CheckDateLockForDate(program, poView); !right)
        RaiseWarning(right.reason);
}

static void NotifyOfTask(const QList<int>& users, const QString& title, const QString& text, const QString& file)
{
    if (!HasSuiteLibrary("Bildirim"))
        RaiseWarning(Msg(33151, "Notifications are not installed"));
    TNotificationMessage message = TNotificationMessage::NewMessage();
    message.Title = title;
    message.Msg = text.isEmpty() ? title : text;
    for (const int user : users)
        message.AddNewRecipient(user);
    if (!file.isEmpty())
        message.AddNewAttacment().InsertFile(file, TNotificationAttachmentType::Binaryfile);
    message.DoSend();
}

// Every way is tried before one that failed is reported.
static void TellRecipients(const TSchedulerTask& task, const QString& result, const QString& file = {})
{
    const QString text = (task.MESSAGE + '\n' + result).trimmed();
    const TKullanPEngine users({.everyBranch = true});
    // OUTERRECIPIENTS get mail whatever NOTIFICATIONTYPE says; its bits decide only about the
    // users.
    QStringList addresses = task.OUTERRECIPIENTS, numbers, failed;
    for (const int recipient : task.RECIPENTS) {
        const TKullanP* user = users.FindUserBySSOUserId(recipient);
        // place chooses the field, EMAIL or CEPTEL. A user without an entry there is noted in
        // failed instead of raising at once, so the others are still told.
        const auto add = [&](TScheduleTaskNotificationType way, QStringList& list, QString TKullanP::*place) {
            if (!user || !(task.NOTIFICATIONTYPE & way))
                return;
            if ((user->*place).isEmpty())
                failed += user->KULLANICI_ISIM;
            else
                list += user->*place;
        };
        add(stnMail, addresses, &TKullanP::EMAIL);
        add(stnSms, numbers, &TKullanP::CEPTEL);
    }
    const TMailBatch quiet(false);
    const TEPosta mail{
        .To = addresses.join(';'), .Subject = task.TITLE, .Files = file, .Body = text, .HtmlSupport = false};
    if (!addresses.isEmpty() && !SendEPosta(mail))
        failed += addresses;
    if (!numbers.isEmpty() && !SendSmsByLibrary({.Numbers = numbers.join(';'), .Message = task.TITLE + ": " + text}))
        failed += numbers;
    if (task.NOTIFICATIONTYPE & stnNotification && !task.RECIPENTS.isEmpty())
        NotifyOfTask(task.RECIPENTS, task.TITLE, text, file);
    if (!failed.isEmpty())
        RaiseWarning(Msg(33109, "The task is done, but its result did not reach:") + ' ' + failed.join(", "));
}

static QString RunReportTask(const TSchedulerTask& task, const QDateTime& now, bool& workDone)
{
    const TProgramNo report = ReportOf(task);
    NeedRightOf(report);
    const int output = task.SETTINGS.Value("CiktiTipi").toInt();
    const char* ending = output == rctPdf ? ".pdf" : output == rctWebReport ? ".json" : ".xlsx";
    const QString file = NewAttachmentPath(task.TITLE.left(60) + now.toString(" yyyy-MM-dd") + ending);
    // Removes the file on each way out, also after an exception, but not before TellRecipients has
    // returned.
    const auto remove = qScopeGuard([&] { QFile::remove(file); });
    ReportRunner()(
        NeededSession(), report.module, report.program, task.SETTINGS.Value("TaslakNo").toInt(), output, file);
    // The report is made; a failed delivery after this is no reason to run it again.
    workDone = true;
    const QString name = QFileInfo(file).fileName();
    TellRecipients(task, name, file);
    return name;
}

// The dates are those of the first run, and go on with the days. A period begins no later than behind that of the run
// before it, and ends with the day on which this one comes: neither a weekend nor a night without a running program
// leaves out anything.
static TSchedulerTask WithDatesOfRun(TSchedulerTask task, const QDateTime& now)
{
    // A task without recurrence keeps its dates as entered, also when somebody makes it due once
    // more.
    if (task.RECURRENCETYPE == rtnone)
        return task;
    // Pointers into the PARAMS of this copy, which must not grow meanwhile. The first date is
    // taken as the beginning and the second as the end, so the order of the parameters counts.
    std::vector<std::pair<QString*, QDateTime>> dates;
    for (TScheduleTaskParam& param : task.SETTINGS.PARAMS)
        if (const auto date = param.IsDate() ? ParseDate(param.VALUE) : std::nullopt; date && date->isValid())
            dates.emplace_back(&param.VALUE, *date);
    // Shifts by the days from the start to the run, never backwards. Start 2 March, value 01.03,
    // run on 9 March: seven days on, 08.03.
    const auto at = [&](const QDateTime& date, const QDateTime& run) {
        return date.addDays(std::max<qint64>(task.STARTTIME.date().daysTo(run.date()), 0));
    };
    for (size_t i = 0; i < dates.size(); i++) {
        // The beginning goes by the time the run was due, the others by the time it comes. With a
        // start on 2 March and 01.03 for both dates, a run due on the 4th that comes on the 9th
        // asks for 03.03 to 08.03.
        QDateTime day = at(dates[i].second, i ? now : task.NEXTTIME);
        // The shift by days alone would leave gaps. Start Friday 6 March, both dates 05.03:
        // Monday's run would begin with 08.03, but the period of the run before ended with 05.03,
        // so it begins with 06.03. The first run has none before it and is not touched.
        if (const QDateTime before = RunBefore(task, task.NEXTTIME); !i && dates.size() > 1 && before.isValid())
            day = std::min(day, at(dates[1].second, before).addDays(1));
        *dates[i].first = TaskDateText(day);
    }
    return task;
}

static QString RunJobTask(const TSchedulerTask& task, const QDateTime& now, bool& workDone)
{
    // Not null: DoTask has had CheckRunnable find the job.
    const TPredefinedJob& job = *TPredefinedJob::Find(task.SETTINGS.PREDEFINEDTASKTYPE);
    NeedRightOf(job.Program);
    const ProgramScope program(job.Program);
    const QString result = job.Run(job.Dates == job.DatesMove ? WithDatesOfRun(task, now) : task, now);
    workDone = true;
    if (!result.isEmpty())  // nobody wants to hear every hour that there was nothing to do
        TellRecipients(task, result);
    return result;
}

QString DoTask(const TSchedulerTask& task, const QDateTime& now, bool& workDone)
{
    CheckRunnable(task);
    if (task.TASKTYPE == sttRunReport)
        return RunReportTask(task, now, workDone);
    if (task.TASKTYPE == sttPreDefined)
        return RunJobTask(task, now, workDone);
    workDone = true;  // there is none but telling
    TellRecipients(task, {});
    return {};
}

void TellOfFailure(const TSchedulerTask& task, const QList<int>& users, const QString& reason)
{
    // The run has failed already, so an error while telling of it is logged and goes no further.
    try {
        NotifyOfTask(users, task.TITLE + ": " + TaskStatusText(stsFailed), reason, {});
    } catch (const std::exception& error) {  // the history has the reason
        LogError("scheduled task", QString::fromUtf8(error.what()));
    }
}
