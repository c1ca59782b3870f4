// Tasks: their JSON and parameters, their times, and runs by two shells, of which one may be killed.
#include "module/core/session/worker_thread.h"
#include "module/core/sql/literals.h"
#include "module/entry/exports.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/mail/send.h"
#include "module/ui/notify/notification.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include "suite/approvals/tests/demo_path.h"
#include "suite/mail/tests/smtp_server.h"
#include "suite/scheduler/recurrence.h"
#include "suite/scheduler/runner.h"
#include "suite/scheduler/task_form.h"
#include "suite/scheduler/task_list.h"
#include <QCoreApplication>
#include <QTemporaryDir>

// Drives the scheduler against a test database at times the tests choose. main logs in, registers
// Receive to collect notifications, and calls each test on emptied task tables. Tests of runs
// store a task, play passes of the runner with RunAt and check the outcome in History, in notices,
// or in askedDays, where the test job notes the dates it was given. duringJob and jobSays steer
// that job; main resets duringJob and notices between tests, but not jobSays.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }
// Text that does not fit the format gives an invalid time, and two invalid times are equal, so a
// test can also expect that there is no run.
static QDateTime At(const char* time) { return QDateTime::fromString(time, "yyyy-MM-dd HH:mm"); }
static TTaskRuns RunAt(const QDateTime& now) { return RunDueTasks(NeededSession().Login(), now); }
// One digit for each run, oldest first: 23 is a success followed by a failure.
static QString History()
{
    return Value("select string_agg(actiontype::text, '' order by id) from tblschedulertasktra");
}

// Runs inside the test job, so a test can raise there or start a second runner in the middle.
static std::function<void()> duringJob;
static QString askedDays, jobSays;
static const TPredefinedJob testJob(
    99, 33111, {1, 1},
    [](const TSchedulerTask& task, const QDateTime&) {
        askedDays = task.SETTINGS.Value("Gun") + ' ' + task.SETTINGS.Value("SonGun");
        if (duringJob)
            duringJob();
        return jobSays;
    },
    TPredefinedJob::DatesMove);

static std::vector<TNotificationMessage> notices;
// Notices about the result of a mail are left out, so that they do not disturb the counts.
static void Receive(TBasisClass&, const TNotificationMessage& message)
{
    if (message.NotifyTYPE != ntMailResult)
        notices.push_back(message);
}

static int SaveJob(TNotificationRecurrenceType type, int code = 99)
{
    TSchedulerTask task = TSchedulerTask::Predefined(code, "İş");
    task.TITLE = "İş";
    task.RECURRENCETYPE = type;
    // The end equals the start, which does not count as an end: Runs expects a daily task saved
    // this way to go on for days.
    task.STARTTIME = task.ENDTIME = At("2026-03-02 08:00");
    return SaveTask(task, task.STARTTIME);
}

static void Json()
{
    TSchedulerTask task{.ID = 7, .RECORDDATE = {}};
    task.AddRecipient(5, "");
    task.AddRecipient(0, "a@b.example");
    task.SETTINGS.CODE = "ğ";
    task.SETTINGS.PARAMS = {
        {.KEY = "Gun", .VALUE = "05.02.2026", .ValueType = valDate}, {.KEY = "Bos", .ValueType = valdatetime}};
    // A date is entered as 05.02.2026 and stored as 2026-02-05 00:00:00. An outside recipient is
    // written with SSOUSERID -1.
    const QString json = task.Serialize();
    CHECK(json.startsWith(R"({"ID":7,"TITLE":"","MESSAGE":"","SSOUSERID":0,"RECURRENCE":1,)"));
    CHECK(json.contains(R"("CODE":"8A==")") && json.contains(R"("VALUE":"2026-02-05 00:00:00")"));
    CHECK(json.endsWith(R"({"SCHEDULETASKID":7,"SSOUSERID":-1,"EMAILADD":"a@b.example"}]})"));
    const TSchedulerTask copy = task.Clone();
    CHECK(copy.ID == -1 && copy.SETTINGS.CODE == "ğ" && copy.RECIPENTS == QList{5} && copy.OUTERRECIPIENTS.size() == 1);
    CHECK(copy.SETTINGS.Value("Gun") == "05.02.2026" && copy.SETTINGS.PARAMS.at(1).VALUE.isEmpty());

    // What reading has to put right: the start in 2001 counts as none, of 9 = 8 + 1 only 1 is
    // kept, the run gets the task's own ID 3 instead of 8, the default parameter is dropped, and
    // the password is not written out again.
    const TSchedulerTask foreign = TSchedulerTask::Deserialize(
        R"({"ID":3,"STARTTIME":"2001-01-01 00:00:00","NOTIFICATIONTYPE":9,"SCHEDULERTASKTRAS":[{"KORSCHEDULERTASK_ID":8}],)"
        R"("TASKSETTINGS":{"KORVANSESSION":{"USERPASSWORD":"gizli"},"PARAMS":[{"IsDefaultParam":true}]}})");
    CHECK(!foreign.STARTTIME.isValid() && foreign.NOTIFICATIONTYPE == 1 && foreign.HISTORY.at(0).TASKID == 3);
    CHECK(foreign.SETTINGS.PARAMS.empty() && !foreign.Serialize().contains("gizli"));
    for (const char* damaged : {"[]", R"({"TASKSETTINGS":{"PARAMS":[{"VALUETYPE":5,"VALUE":"dün"}]}})"})
        CHECK_RAISES(EKorvanWarning, TSchedulerTask::Deserialize(damaged));
}

static void DefaultParams()
{
    const auto of = [](int code) {
        std::vector<TScheduleTaskParam> params;
        TScheduleTaskSettings::SetDefaultParams(code, params);
        return params;
    };
    // The position is the code: code 1 has 14 parameters, code 2 has 25.
    const size_t counts[] = {0, 14, 25, 19, 9, 2, 2, 11, 4, 0, 0, 1, 2, 0, 2, 1, 2, 0, 3, 7, 20, 17, 5, 0, 4, 2, 4, 0,
        0, 17, 11, 19, 13, 18, 13, 13, 10, 0, 12, 13, 9, 1, 1, 0, 0, 12, 15, 0};
    for (int code = 0; const size_t count : counts) {
        const auto params = of(code++);
        CHECK(params.size() == count);
        for (const TScheduleTaskParam& param : params)  // a missing text shows its number
            CHECK(!param.Description.isEmpty() && !param.Description.toInt()
                && (!param.IsDate() || !param.VALUE.isEmpty()));
    }
    CHECK(of(8)[2].KEY == "EBelge.BelgeBoxType" && of(8)[2].Description == "Tip" && !of(8)[2].ENABLED);
    CHECK(of(16)[1].FilterParam == of(16)[0].KEY && !of(20)[0].ENABLED);
    // The defaults depend on the database at each call: with this row the parameter that was
    // disabled above becomes enabled.
    Run("insert into tblurmsubedepo (fabrika_kodu, subedepo, sdkod) values ('00001', 1, 1)");
    CHECK(of(20)[0].ENABLED);
}

static void Times()
{
    // Runs are counted from the start, and the next has to be later than the column after. Every
    // 15 minutes from 08:00 gives 10:30 after 10:20; every 2 weeks from 5 January gives the 19th.
    // A month without the day takes its last one, but the 31st returns: 28 February, then 31
    // March. There is no weekday 8, so nothing follows.
    const struct {
        TNotificationRecurrenceType type;
        int every;
        const char *start, *after, *next, *days = "", *end = "";
    } cases[] = {
        {rtnone, 1, "2026-01-31 08:00", "2026-01-31 08:00", ""},
        {rtminute, 15, "2026-01-31 08:00", "2026-06-01 10:20", "2026-06-01 10:30"},
        {rtDay, 1, "2026-01-31 08:00", "2026-01-01 00:00", "2026-01-31 08:00"},
        {rtDay, 1, "2026-01-31 08:00", "2026-02-07 08:00", "2026-02-08 08:00"},
        {rtDay, 1, "2026-01-31 08:00", "2026-02-07 08:00", "", "", "2026-02-07 23:59"},
        {rtWeek, 2, "2026-01-05 08:00", "2026-01-06 00:00", "2026-01-19 08:00"},
        {rtMonth, 1, "2026-01-31 08:00", "2026-01-31 08:00", "2026-02-28 08:00"},
        {rtMonth, 1, "2026-01-31 08:00", "2026-02-28 08:00", "2026-03-31 08:00"},
        {rtyear, 1, "2024-02-29 08:00", "2027-03-01 00:00", "2028-02-29 08:00"},
        {rtDaysOfTheWeek, 1, "2026-01-05 08:00", "2026-01-09 09:00", "2026-01-12 08:00", "1,5"},
        {rtDaysOfTheMonth, 1, "2026-01-05 08:00", "2026-04-15 08:00", "2026-04-30 08:00", "15,31"},
        {rtDaysOfTheWeek, 1, "2026-01-05 08:00", "2026-01-09 09:00", "", "8"},
    };
    for (const auto& c : cases) {
        const TSchedulerTask task{.ENDTIME = At(c.end),
            .RECURRENCE = c.every,
            .RECURRENCETYPE = c.type,
            .SETTINGS = {.DAYS = c.days},
            .STARTTIME = At(c.start)};
        if (const QDateTime next = NextRunAfter(task, At(c.after)); next != At(c.next))
            std::printf("type %d after %s: %s\n", c.type, c.after, qPrintable(next.toString(Qt::ISODate))), failures++;
    }
}

static void Runs()
{
    // Both are refused when saved and not only at the run: code 12 has no job here, and CanRun
    // does not accept sttSQL.
    CHECK_RAISES(EKorvanWarning, SaveJob(rtDay, 12));
    CHECK_RAISES(EKorvanWarning, SaveTask({.STARTTIME = At("2026-03-02 08:00"), .TITLE = "S", .TASKTYPE = sttSQL}, {}));
    const int task = SaveJob(rtDay);
    CHECK(RunAt(At("2026-03-02 07:59")).Succeeded == 0);
    const QDateTime weekLater = At("2026-03-09 12:00");
    // The second pass has to leave the task alone while the first still runs it. Wait keeps the
    // job from ending before that is settled.
    duringJob = [&] {  // another shell comes meanwhile
        TCoreThread([&] { CHECK(RunAt(weekLater.addDays(1)).Succeeded == 0); }).Wait();
    };
    // Eight due times, 2 to 9 March, give one run, and the next time lies after it: 10 March
    // 08:00.
    CHECK(RunAt(weekLater).Succeeded == 1 && RunAt(weekLater).Succeeded == 0 && History() == "2");
    CHECK(LoadTasks().at(0).NEXTTIME == At("2026-03-10 08:00"));

    duringJob = [] { RaiseWarning("olmadı"); };
    CHECK(RunAt(weekLater.addDays(1)).Failures == QStringList{"İş: olmadı"} && History() == "23");
    CHECK(notices.size() == 1 && notices[0].Msg == "olmadı");

    // As a killed process leaves it: running, and nobody holds its lock.
    Run("update tblschedulertask set status=1; update tblschedulertasktra set actiontype=1 where actiontype=3");
    // The pass turns the open run from 1 into 3 again and does not start it anew, as the next time
    // already lies on 11 March.
    CHECK(RunAt(weekLater.addDays(1)).Failures.isEmpty() && History() == "23");
    CHECK(LoadTasks().at(0).LASTERROR.startsWith("Çalışma yarıda kesildi"));

    {
        // While this block lasts the session is the clerk's, for whom the task of another user is
        // neither listed nor open to change.
        const TAs clerk(kClerk);
        CHECK(LoadTasks().empty());
        CHECK_RAISES(EKorvanWarning, MakeTaskDue(task, weekLater));
        CHECK_RAISES(EKorvanWarning, DeleteTask(task));
    }
    const auto mayEnter = [](const char* right) {
        Run(QString("update tblkullanprogp set kayit='%1' where modul_no=9 and program_no=27").arg(right));
    };
    mayEnter("H");
    {
        const TAs reader(kClerk);
        CHECK_RAISES(EKorvanWarning, SaveJob(rtDay));
    }
    // Given back, since main empties only the task tables between the tests.
    mayEnter("E");
}

// Started on the 2nd to ask for the day before. A run that comes late asks for all days since it was due.
static void DatesOfRuns()
{
    for (const auto& [recurrence, dayLater, weekLater] :
        {std::tuple{rtDay, "02.03.2026 02.03.2026", "03.03.2026 08.03.2026"},
            {rtnone, "01.03.2026 01.03.2026", "01.03.2026 01.03.2026"}}) {
        TSchedulerTask task = TSchedulerTask::Predefined(99, "İş");
        task.TITLE = "İş";
        task.RECURRENCETYPE = recurrence;
        task.STARTTIME = At("2026-03-02 08:00");
        for (const char* day : {"Gun", "SonGun"})
            task.SETTINGS.PARAMS.push_back({.KEY = day, .VALUE = "01.03.2026", .ValueType = valdatetime});
        const int id = SaveTask(task, task.STARTTIME);
        CHECK(RunAt(task.STARTTIME).Succeeded == 1 && askedDays == "01.03.2026 01.03.2026");
        const bool once = recurrence == rtnone;  // it is asked to run again
        if (once)
            MakeTaskDue(id, At("2026-03-03 08:00"));
        CHECK(RunAt(At("2026-03-03 08:00")).Succeeded == 1 && askedDays == dayLater);
        if (once)
            MakeTaskDue(id, At("2026-03-09 07:00"));
        CHECK(RunAt(At("2026-03-09 07:00")).Succeeded == 1 && askedDays == weekLater);
        // MakeTaskDue keeps the earlier time, 9 March 08:00, so the period begins with 08.03 and
        // not with 11.03.
        MakeTaskDue(id, At("2026-03-12 07:00"));
        CHECK(RunAt(At("2026-03-12 07:00")).Succeeded == 1
            && askedDays == (once ? "01.03.2026 01.03.2026" : "08.03.2026 11.03.2026"));  // due since the 9th
        // Else the next round would run this task along with its own.
        DeleteTask(id);
    }
}

// Somebody leaves, and his tasks with him: the administrators hear of it.
static void OfSomebodyWhoHasGone()
{
    {
        const TAs clerk(kClerk);
        SaveJob(rtDay);
    }
    // The task stays stored and due, but its owner's account is closed. The notice goes to DEMO
    // instead of to him.
    Run("update tblkullanp set aktif = 'H' where kullanici_isim = 'MEMUR'");
    const TTaskRuns runs = RunAt(At("2026-03-02 08:00"));
    CHECK(runs.Failures.value(0).contains("kapalı") && notices.size() == 1);
    CHECK(notices.at(0).RecipentList.at(0).SSOUserId
        == Value("select ssouserid::text from tblkullanp where kullanici_isim = 'DEMO' limit 1").toInt());
    Run("update tblkullanp set aktif = 'E' where kullanici_isim = 'MEMUR'");
}

// On working days for the day before: Monday asks for Friday, too. And months are of different lengths.
static void NoDayIsLeftOut()
{
    // In the second case a shift by 31 days would begin the period with 02.10. The day after the
    // last end, 30.09, is 01.10, and the earlier of the two is asked for.
    const struct {
        TNotificationRecurrenceType type;
        const char *days, *start, *first, *last, *then, *asked;
    } cases[] = {{rtDaysOfTheWeek, "1,2,3,4,5", "2026-03-06 08:00", "05.03.2026", "05.03.2026", "2026-03-09 08:00",
                     "06.03.2026 08.03.2026"},
        {rtMonth, "", "2026-10-01 08:00", "01.09.2026", "30.09.2026", "2026-11-01 08:00", "01.10.2026 31.10.2026"}};
    for (const auto& c : cases) {
        TSchedulerTask task = TSchedulerTask::Predefined(99, "İş");
        task.TITLE = "İş";
        task.RECURRENCETYPE = c.type;
        task.SETTINGS.DAYS = c.days;
        task.STARTTIME = At(c.start);
        task.SETTINGS.PARAMS.push_back({.KEY = "Gun", .VALUE = c.first, .ValueType = valdatetime});
        task.SETTINGS.PARAMS.push_back({.KEY = "SonGun", .VALUE = c.last, .ValueType = valdatetime});
        const int id = SaveTask(task, task.STARTTIME);
        CHECK(RunAt(task.STARTTIME).Succeeded == 1 && askedDays == QString("%1 %2").arg(c.first, c.last));
        CHECK(RunAt(At(c.then)).Succeeded == 1 && askedDays == c.asked);
        DeleteTask(id);
    }
}

// Each day for the day before. What a run does not do is done by the next; a result that does not reach everybody is
// no reason to do it again, and every way to them is tried.
static void OpenWork()
{
    Run("update tblparam set smsacik='E'; update tblkullanp set ceptel='yok'");
    // Each SMS fails, which gives a task whose work is done while its result is not delivered.
    RegisterExport<TSendSMS>("Sms", "SendSMS",
        [](TBasisClass&, bool, const QString& number, const QString&, const QString&, const QString&,
            const QString&) -> bool { RaiseWarning(number + " numara değil"); });
    TSchedulerTask task = TSchedulerTask::Predefined(99, "İş");
    task.TITLE = "İş";
    task.RECURRENCETYPE = rtDay;
    task.STARTTIME = At("2026-03-02 08:00");
    task.NOTIFICATIONTYPE = stnSms | stnNotification;
    for (const char* day : {"Gun", "SonGun"})
        task.SETTINGS.PARAMS.push_back({.KEY = day, .VALUE = "01.03.2026", .ValueType = valdatetime});
    task.ID = SaveTask(task, task.STARTTIME);
    // Day 2 is 2 March 08:00. Month and year are cut off, so 01 01 means from 1 March to 1 March.
    const auto asked = [](int day) {
        const TTaskRuns runs = RunAt(At("2026-03-01 08:00").addDays(day - 1));
        return askedDays.remove(".03.2026") + (runs.Succeeded ? "" : " failed");
    };
    CHECK(asked(2) == "01 01");
    duringJob = [] { RaiseWarning("olmadı"); };
    CHECK(asked(3) == "02 02 failed");
    // An int is no std::exception, so handlers for that type do not catch it and the run is left
    // open.
    duringJob = [] { throw 9; };  // as a killed process leaves it
    try {
        asked(4);
    } catch (int) {
    }
    duringJob = {};
    // The run of the 3rd failed and that of the 4th broke off, so the next one asks from 02 on,
    // although the task was saved in between. After that it is one day at a time again.
    CHECK(SaveTask(task, At("2026-03-04 09:00")) == task.ID && asked(5) == "02 04" && asked(6) == "05 05");
    jobSays = "bitti";
    notices.clear();
    // The job succeeds, but the SMS does not: the pass counts a failure, and the result and the
    // failure give a notice each.
    CHECK(asked(7) == "06 06 failed" && notices.size() == 2 && notices[0].Msg == "bitti");
    jobSays.clear();
    // The 6th is not asked for again, and with nothing to tell no SMS is tried.
    CHECK(asked(8) == "07 07");
}

static void OverdueApprovals()
{
    SaveJob(rtHour, 47);
    Run("insert into tblworkflowtra (pathkodu, onaynumarasi, durumu, giriszamani, kullanicino)"
        " values ('SATIS', 5, 'B', '2026-03-01 09:00', 3)");
    // The step was entered on 1 March 09:00. After 23 hours nothing happens, after 25 it is passed
    // on with one notice, so the limit lies between.
    CHECK(RunAt(At("2026-03-02 08:00")).Succeeded == 1 && notices.empty());
    CHECK(RunAt(At("2026-03-02 10:00")).Succeeded == 1 && notices.size() == 1);
    Expect("passed on", "select kullanicino from tblworkflowtra where durumu='B'", "1");
}

static void ShellAndEvents()
{
    const auto tell = [](const char* event) {
        GetModuleDLLProc<void(TBasisClass&)>("Zamanlayici", event)(NeededSession());
    };
    SaveJob(rtOnLogOff);
    tell("OturumAcildi");
    AdvanceTimers(1);
    {
        const db::ServerCalls idle;
        for (int minute = 0; minute < 3; minute++)
            AdvanceTimers(60'000);
        // One server call a minute while nobody works, and the task that waits for the logoff has
        // not run.
        CHECK(idle.texts.size() == 3 && History().isEmpty());
    }
    tell("OturumKapaniyor");
    CHECK(History() == "2");
}

// Sets the global Host for its lifetime, so that scheduling from the report window ends in
// EditTask. The destructor clears it, or Host would point to a dead object.
struct TSchedulingHost : IHost {
    TSchedulingHost() { Host = this; }
    ~TSchedulingHost() override { Host = nullptr; }
    bool Schedule(TForm&, const TSchedulerTask& task) override { return EditTask(task); }
};

static void AReport()
{
    TSampleDocument invoice;
    invoice.First();
    CHECK(invoice.Save());
    TTestSmtpServer server;
    const TAs clerk(kClerk);
    {
        const TSchedulingHost host;
        // Has to stand ready before the click below, which opens the form that this answer fills
        // in and saves.
        const TPreparedAnswers answers({.Form = [](TForm& window) {
            auto& form = dynamic_cast<TGorevFrm&>(window);
            form.Tekrar->UserSelect(3);  // daily
            form.Adresler->SetText("patron@demo.example");
            form.btnKaydet->Click();
            return true;
        }});
        InvoiceModule()->OpenModulProgram(*clerk.session, 1, 25);
        auto& report = dynamic_cast<TOnSorguForm&>(*Screen().ActiveForm());
        report.TaslakIDForRaporCalistir(Value("select min(sirano) from rapfordata").toInt());
        report.Event([&] { report.mniZamanlanmisGorevEkle->Click(); });
    }
    const QDateTime due = LoadTasks().at(0).NEXTTIME;
    TCoreThread([&] { CHECK(RunAt(due).Failures.join(' ') == ""); }).Wait();
    const auto mails = server.Take();
    // PK begins a zip file, and so an .xlsx workbook: the report itself came as an attachment.
    CHECK(mails.size() == 1 && mails.at(0).Parts().value(1).startsWith("PK"));
    CHECK(notices.size() == 1 && notices.at(0).RecipentList.at(0).SSOUserId == kClerk
        && notices[0].AttachmentList.size() == 1);

    // With the right withdrawn the run fails before any mail is sent. The next time still moves on
    // by a day, so after both runs it is two days later than due.
    Run("update tblkullanprogp set sorgu='H' where kullanici_no=2 and modul_no=1 and program_no=25");
    CHECK(RunAt(due.addDays(1)).Failures.size() == 1 && server.Take().empty());
    InvoiceModule()->OpenModulProgram(*clerk.session, 9, 27);
    const auto& list = dynamic_cast<TGorevListesiFrm&>(*Screen().ActiveForm());
    CHECK(list.Tasks.size() == 1 && list.Tasks[0]->NEXTTIME == due.addDays(2) && list.Runs.size() == 2);
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const QTemporaryDir settings;
    qputenv("KORVAN_DATA", settings.path().toUtf8());
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    RegisterExport<TBildirimAl>("Bildirim", "BildirimAl", Receive);
    AddDemoPath();
    CHECK(RunAt(LoadTasks().at(0).NEXTTIME).Succeeded == 1);  // the demo's own task
    for (const auto& test : {Json, DefaultParams, Times, Runs, DatesOfRuns, NoDayIsLeftOut, OfSomebodyWhoHasGone,
             OpenWork, OverdueApprovals, ShellAndEvents, AReport}) {
        Run("truncate tblschedulertask, tblschedulertasktra");
        duringJob = {};
        notices.clear();
        const int before = failures;
        test();
        // Only a test that added failures has the descriptions of its runs printed; they help to
        // see why.
        if (failures > before)
            std::printf("%s\n", qPrintable(Value("select string_agg(description, '; ') from tblschedulertasktra")));
    }
    return failures;
}
