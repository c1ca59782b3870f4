// Where each decision leads, what is overdue, two users at once, and the statements for Oracle.
#include "module/core/session/tests/as_program.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/approval/delegator_form.h"
#include "module/ui/approval/document_exports.h"
#include "module/ui/approval/policies.h"
#include "module/ui/approval/process.h"
#include "module/core/sql/literals.h"
#include "module/ui/scripting/core_script.h"
#include "module/ui/scripting/query_objects.h"
#include "platform/database/recorder.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include "suite/approvals/tests/demo_path.h"
#include <QCoreApplication>
#include <latch>

using namespace WFObjProcess;
static void Run(const QString& sql) { Database().run(sql.toStdString()); }
// Begin stamps its approvals with this fixed time, so the deadlines in the tests can be worked out
// by hand.
static const QDateTime kMonday(QDate(2026, 3, 2), QTime(9, 0));

// "1:2 2:3": user 2 at step 1, user 3 at step 2.
static void MakePath(const QString& members)
{
    // The old members go first, so a test has exactly the path it names.
    Run("delete from tblworkpathtra");
    for (const QString& member : members.split(' '))
        Run(Sql("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', %1, %2)",
            member.section(':', 0, 0).toInt(), member.section(':', 1).toInt()));
}

// Opens an approval in the user's name and then a cash record that carries its number. The
// approval comes first because the record needs that number.
static int Begin(int user, const char* tables = "TblKasa, TblSSatirAc,", int module = 6)
{
    TWorkFlowTra approval{.PATHKODU = "P",
        .MODULNO = module,
        .DURUMU = wfDBeklemede,
        .GIRISZAMANI = kMonday,
        .KULLANICINO = user,
        .WFONTABLES = tables,
        .WFPROCESSTYPE = wfProInsert};
    approval.ExecMainProcess(wfProNone);
    Run(Sql("insert into tblkasa (onaytipi, onaynum) values ('I', %1)", approval.Number()));
    return approval.Number();
}

// The record's letter, then each row as user and state.
static QString State(int approval)
{
    // "I 2O 3B 4B" is a record not yet approved, on which user 2 has agreed while 3 and 4 wait.
    // The rows stand in the order in which they were opened.
    return Value(Sql("select (select onaytipi from tblkasa where onaynum=%1)||' '||string_agg(kullanicino||durumu, ' '"
                     " order by inckeyno) from tblworkflowtra where onaynumarasi=%1",
        approval));
}

static TWaitingApproval RowOf(int user, int approval)
{
    for (const TWaitingApproval& row : WaitingRowsOf(user))
        if (row.ONAYNUMARASI == approval)
            return row;
    // This is no EKorvanWarning, so Decisions does not take it for a refusal; a case that lets the
    // wrong user decide ends the program.
    throw std::logic_error("nothing waits for user " + std::to_string(user));
}

static void Decisions()
{
    // User 2 begins, 3 and 4 share the second step, and 1 is the last.
    constexpr const char* three = "1:2 2:3 2:4 3:1";
    const struct {
        const char *name, *path, *decisions, *rows;
        const char* refusal = "";      // of the last decision
        int delegation = -1, to = -1;  // stored for the approvals of user 2
        bool skipsManager = false;
    } cases[] = {
        {"two at a step", three, "2O", "I 2O 3B 4B"},
        {"to the end", three, "2O 4O 1O", "A 2O 3O 4O 1O"},
        {"signed", three, "2I", "I 2O 3B 4B"},
        {"a gap", "1:2 7:3", "2O", "I 2O 3B"},
        {"the manager follows", "1:2 255:1", "2O", "I 2O 1B"},
        {"or does not", "1:2 255:1", "2O", "A 2O", "", -1, -1, true},
        {"a middle step refuses to the first", "1:2 2:3 3:4 4:1", "2O 3O 4R", "I 2O 3O 4R 2B"},
        {"the last to who sent it", three, "2O 4O 1R", "I 2O 3O 4O 1R 4B"},
        {"the first cannot", three, "2R", "I 2B", "önceki bir adım yok"},
        {"a starter from outside", three, "9O", "I 9O 2B"},
        {"sent back from the first step", three, "2M", "I 2B", "geri gönderilemiyor"},
        {"an overdue last step", three, "2O 3G 1G", "A 2O 3G 4G 1G"},
        {"straight to the last", three, "2O", "I 2O 1B", "", 1},
        {"to a named step", three, "2O", "I 2O 1B", "", 2, 3},
        {"which does not exist", three, "2O", "I 2B", "4 numaralı adım yok", 2, 4},
        {"an unknown code", three, "2O", "I 2O 3B 4B", "", 7},
    };
    // Each case begins an approval as the user of its first decision, plays the decisions in order
    // and compares the rows at the end.
    for (const auto& c : cases) {
        MakePath(c.path);
        TOperationalBehavior{.MasPathCode = "P", .MasUsercode = 2, .Status = 'O', .DelegatedUser = c.to}
            .WriteObjectToDB();
        // The number is written by SQL, so a case can also store a code such as 7, for which an
        // approval goes on to the next step as usual.
        Run(Sql("update tblworkpathoperator set delegationtype=%1", c.delegation));
        // The setting is written or removed for each case, so that none inherits it from the one
        // before.
        c.skipsManager ? WriteSetting("ISAKIS", "YONETICI_ONAYA_DUSMESIN", "E")
                       : RemoveSetting("ISAKIS", "YONETICI_ONAYA_DUSMESIN");
        const int approval = Begin(c.decisions[0] - '0');
        QString refusal;
        try {
            for (const QString& decision : QString(c.decisions).split(' ')) {
                TWaitingApproval row = RowOf(decision[0].digitValue(), approval);
                // The letter's place in the text is the number of the state: 'O' gives 1 and 'M'
                // gives 7. The text must therefore keep the order of TWFDurum.
                const bool approved = ObjProcess(TWFDurum(QString("BORGSNIM").indexOf(decision[1])), row);
                CHECK(approved == State(approval).startsWith('A'));
            }
        } catch (const EKorvanWarning& error) {
            refusal = error.what();
        }
        // A refusal must come exactly when the case names one, and must contain its words. A
        // mismatch prints the name of the case, which a plain CHECK would not show.
        if (State(approval) != c.rows || refusal.isEmpty() != !*c.refusal || !refusal.contains(c.refusal))
            std::printf("%s: %s %s\n", c.name, qPrintable(State(approval)), qPrintable(refusal)), failures++;
    }
}

static void Refusals()
{
    MakePath("1:2 2:3");
    for (const char* tables : {"TblKasa set x=1 --", "TblYok"})
        CHECK_RAISES(EKorvanWarning, Begin(2, tables));
    const int approval = Begin(2);
    // The copy claims the row for user 3, for whom nothing waits yet, and has to be refused.
    TWaitingApproval row = RowOf(2, approval), foreign = row;
    foreign.KULLANICINO = 3;
    CHECK_RAISES(EKorvanWarning, ObjProcess(wfDOnaylanmis, foreign));
    // The same row is used for each attempt. Wherever the failure strikes, the decision must leave
    // no trace in the database.
    for (int call = 1; call <= 3; call++) {  // reading, writing, commit
        const db::ServerCalls failing(call);
        CHECK_RAISES(std::exception, ObjProcess(wfDOnaylanmis, row));
    }
    CHECK(State(approval) == "I 2B");
    // Deleting the record closes its waiting row as 'S', so the row read earlier comes too late.
    TWorkFlowTra::DeleteCondition(0, {approval});
    CHECK_RAISES(EApprovalDecided, ObjProcess(wfDOnaylanmis, row));
    CHECK(State(approval) == "I 2S");
    Expect("note", Sql("select aciklama from tblworkflowtra where onaynumarasi=%1", approval),
        "Kayıt \"DEMO\" isimli kullanıcı tarafından silindi.");
}

static void Overdue()
{
    MakePath("1:2 1:5 2:3 3:4");
    Run("update tblworkpathtra set sure=90, takvimebakilsin='E' where kullanicino in (2,5)");
    Run("update tblworkpathtra set sure=1, overduetipi='Y' where kullanicino=3");
    Run("update tblworkpathtra set sure=1, c_yedek1='E' where kullanicino=4");
    const int toManager = Begin(3), late = Begin(2), never = Begin(4);
    // 09:00 and 90 minutes make 10:30, and a deadline that equals now is not over. The row of user
    // 3 has been due since 09:01, but it has no manager to go to, so it is not counted either.
    CHECK(PassOnOverdue(kMonday.addSecs(90 * 60)).PassedOn == 0);
    Run("insert into takvimtra (tarih) values ('2026-03-02'), ('2026-03-03')");
    // With Monday and Tuesday as holidays the deadline is Wednesday 00:00: not over at that
    // moment, but over one second later.
    const QDateTime wednesday = kMonday.date().addDays(2).startOfDay();
    CHECK(PassOnOverdue(wednesday).PassedOn == 0);
    const TOverdueResult result = PassOnOverdue(wednesday.addSecs(1));  // the first has no manager to go to
    CHECK(result.PassedOn == 1 && result.Failures.size() == 1 && result.Failures[0].contains("255"));
    CHECK(State(toManager) == "I 3B" && State(late) == "I 2G 3B" && State(never) == "I 4B");

    QString told;
    const TPreparedAnswers answers({.Form = [](TForm&) { return ProcessMessages(), true; },
        .Question = [&](const QString& text, int) { return told = text, mrOk; }});
    // The row of user 3 is still due and still has no manager, so there is a failure to tell.
    DoStartWfBL(wfBLRedelegate);
    CHECK(told.startsWith("Süresi geçen onaylar aktarılamadı"));
    Run("insert into tblworkpathtra (pathkodu, sira, kullanicino) values ('P', 255, 1)");
    DoStartWfBL(wfBLRedelegate);
    CHECK(State(toManager) == "I 3G 1B" && State(never) == "I 4B");
    // Without the table of holidays the job fails before it reaches a row. The name is put back
    // because later tests read the table too.
    RunAsProgram("alter table takvimtra rename to gone");  // the window closes after an error too
    DoStartWfBL(wfBLRedelegate);
    CHECK(told.contains("takvimtra"));
    RunAsProgram("alter table gone rename to takvimtra");
}

// Nobody decided in time, and nobody is left: the document is approved, and its customer hears what waited for that.
static void ApprovedByTime()
{
    // Static, so that the lambda can set it without capturing anything.
    static int told = 0;
    RegisterExport<approval_documents::SendMailFromWorkFlowObject>(
        approval_documents::Library, "SendMailFromWorkFlowObject", [](TBasisClass&, int approval) { told = approval; });
    Run("update tblparam set smsacik='E'");
    NeededSession().ParamDoldur();
    MakePath("1:2 2:3");
    Run("update tblworkpathtra set sure=1");
    const int approval = Begin(2, "TblKasa, TblSSatirAc,", 1);
    // Passing on from user 2 to 3 does not approve the record yet, so the customer hears nothing.
    CHECK(PassOnOverdue(kMonday.addDays(1)).PassedOn == 1 && State(approval) == "I 2G 3B" && !told);
    // A year ahead of the real clock, so that the new row of user 3 is overdue as well.
    CHECK(PassOnOverdue(QDateTime::currentDateTime().addYears(1)).PassedOn == 1 && State(approval) == "A 2G 3G");
    CHECK(told == approval);
    Run("update tblparam set smsacik='H'");
    NeededSession().ParamDoldur();
}

static void AnotherPath()
{
    MakePath("1:5 2:2 3:3 3:4");
    const int approval = Begin(2);
    TWaitingApproval row = RowOf(2, approval);
    ObjProcess(wfDOnaylanmis, row);
    int first = 0;
    QString path;
    // The path's first user is 5, although user 2 began this approval at step 2.
    CHECK(PrepareUserWorkPath(approval, first, path) && first == 5 && path == "P");
    // An approval's number is the key of its first row, and that row opened the one of user 4.
    CHECK(PreviusInckeyno(RowOf(4, approval).INCKEYNO) == approval);
    CHECK(!CheckAndUpdatePath("", approval, "P", 2) && CheckAndUpdatePath("Q", approval, "", 2));
    // The approval returns to user 2, who began it, and not to 5 at step 1. Moving the row of 3
    // closes that of 4 too, and the new row of 2 then takes the path Q.
    CHECK(!CheckAndUpdatePath("Q", approval, "P", 2) && State(approval) == "I 2O 3M 4M 2B");
    CHECK(RowOf(2, approval).PATHKODU == "Q");
}

static void Upgrade()
{
    MakePath("1:2 2:3");
    // The value 1 means mail from the last step only.
    Run("insert into tblworkpath (pathkodu, gonderimsekli, c_yedek1) values ('P', 1, 'E')");
    UpgradeSystemForObjProcess();
    Run("update tblworkpath set gonderimsekli=0");
    // The table is filled by now, so the changed setting must not reach it; otherwise user 2 would
    // have mail switched on.
    UpgradeSystemForObjProcess();
    Expect("operators",
        "select string_agg(masusercode||status||email||emailtype, ' ' order by inckeyno) from tblworkpathoperator",
        "-1OE3 -1RE3 2OH1 2RH1 3OE3 3RE3");
}

static void TwoAtOnce()
{
    MakePath("1:2 2:3 2:4 3:1");
    // A clash depends on timing, so it is given ten chances.
    for (int round = 0; round < 10; round++) {
        const int approval = Begin(2);
        TWaitingApproval first = RowOf(2, approval);
        ObjProcess(wfDOnaylanmis, first);
        std::latch ready(2);
        std::atomic<int> told = 0;
        const auto decide = [&](int user) {
            TWaitingApproval row = RowOf(user, approval);
            // Both users have read their waiting rows before either decides.
            ready.arrive_and_wait();
            try {
                ObjProcess(wfDOnaylanmis, row);
            } catch (const EApprovalDecided&) {
                told++;
            }
        };
        TCoreThread other([&] { decide(4); });
        decide(3);
        other.Wait();
        // One decision wins and closes both rows of the step; the other is told. User 1 must get
        // one row, not two.
        CHECK(told == 1 && State(approval) == "I 2O 3O 4O 1B");
    }
}

// A script's row and its approval are stored together.
static void ScriptRow()
{
    MakePath("1:1");
    Run("insert into tblworkpathprg (pathkodu, modulno, programno) values ('P', 6, 2); update tblparam set "
        "deskhubvarmi='E'");
    NeededSession().ParamDoldur();
    const auto script = std::make_shared<TKorComQuery>();
    TXQuery& row = script->Query();
    row.TableName = "KASA";
    row.RecSQL("Select * From KASA Where 1=2");
    // The condition matches nothing: the query supplies the columns for the new row and no data.
    row.Insert();
    script->DoDeskhubBeforePost("Not", 6, 2);
    row.Post();
    // Post leaves the transaction open, so the row and its approval become visible together in
    // DoDeskhubAfterPost.
    CHECK(Database().inTransaction());
    script->DoDeskhubAfterPost();
    TWaitingApproval waiting = WaitingRowsOf(1).at(0);
    CHECK(!Database().inTransaction() && waiting.ILKACIKLAMA == "Not" && State(waiting.ONAYNUMARASI) == "I 1B");
    CHECK(ObjProcess(wfDOnaylanmis, waiting) && State(waiting.ONAYNUMARASI) == "A 1O");

    // A script that does not get as far as DoDeskhubAfterPost
    KorvanCoreScript host;
    host.AddObject("Q", TScriptValue(new TKorComQuery(row)));
    // The script fails before Post, fails after it, or ends without closing the job. Each must
    // raise a warning and leave nothing behind.
    for (const char* rest : {"x = 1 / 0", "Q.Post : x = 1 / 0", "Q.Post"}) {
        row.RecSQL("Select * From KASA Where ONAYTIPI = 'A'");
        row.Edit();
        CHECK_RAISES(
            EKorvanWarning, host.ExecuteStatement(QString("Q.DoDeskhubBeforePost \"Not\", 6, 2 : %1").arg(rest)));
        CHECK(!Database().inTransaction() && !row.KorTransac && WaitingRowsOf(1).empty());
        // If the row is still being edited, its field must again hold the letter it had before the
        // script.
        CHECK(row.State() < dsEdit || row.FieldByName("OnayTipi").AsString() == "A");
    }
    host.ExecuteStatement("Q.Edit : Q.DoDeskhubBeforePost \"Not\", 6, 2 : Q.Post : Q.DoDeskhubAfterPost");
    CHECK(!Database().inTransaction());
}

static void Policies()
{
    // The test database is not Oracle, so the first table already raises.
    CHECK_RAISES(EKorvanWarning, PolicyProcess(wfPlcAdd, Database()));
    db::Recorder oracle(dtOracle);
    PolicyProcess(wfPlcAdd, oracle, TModulKind::Personnel);
    PolicyProcess(wfPlcDrop, oracle);
    // Personnel has no tables and sends nothing. The 39 statements are the lookups for the
    // commerce tables, STOKFIAT counted twice; none finds a policy, so no drop follows.
    CHECK(oracle.statements.size() == 39);
    oracle.statements.clear();
    oracle.answer("USER_POLICIES", {{.name = "POLICY_NAME"}}, {{"WFPLC_DEMIRMAS"}});
    PolicyProcess(wfPlcAdd, oracle, TModulKind::FixedAssets);
    // The lookup finds the prepared policy, so it is dropped and then added again: three
    // statements.
    CHECK(oracle.statements.size() == 3 && oracle.statements[1].find("DROP_POLICY") != std::string::npos
        && oracle.statements[2].find("'DEMIRMAS', 'WFPLC_DEMIRMAS'") != std::string::npos);
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto& test :
        {Decisions, Refusals, Overdue, ApprovedByTime, AnotherPath, Upgrade, TwoAtOnce, ScriptRow, Policies}) {
        // Approvals and operators are emptied before each test. The cash records stay, since State
        // finds its record by the approval's number.
        Run("truncate tblworkflowtra, tblworkpathoperator");
        test();
    }
    // The count of failures is the exit code, so zero means that the tests passed.
    return failures;
}
