// What an approval adds to a save, what a decision costs, and 1,000 approvals of three steps by eight connections.
#include "bench/bench_database.h"
#include "module/core/session/worker_thread.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "suite/approvals/approval_list.h"
#include "suite/approvals/paths.h"
#include "suite/approvals/tests/demo_path.h"
#include <QCoreApplication>
#include <list>

// Measures approvals in two ways. RoundTrips counts the calls to the server for a save with and
// without approvals and for two decisions on it. Then main times 1,000 whole approvals on eight
// threads, written by plain statements in Plain and by the workflow classes in ByTheEngine, and
// finally looks in the tables for steps opened twice and records left unapproved. The demo path
// has to be there before either part starts.
constexpr int kApprovals = 1000, kConnections = 8;

// Saves an invoice of so many lines as the clerk and returns the calls that the save made.
// Counting starts after the lines are entered, so what entering them reads is left out.
static int TripsOfSave(const char* number, int lines)
{
    const TAs clerk(kClerk);
    const ProgramScope program(KindProgram(afSFat));
    TSampleDocument invoice;
    invoice.Head(number);
    for (int i = 0; i < lines; i++)
        invoice.Line("STK-001", 1, 100);
    const db::ServerCalls calls;
    CHECK(invoice.Save());
    return int(calls.texts.size());
}

// Returns 1 for a miss, so that callers can add the results up to an exit code.
static int Count(const char* what, int trips, int limit)
{
    std::printf("%-50s %d round trips (limit %d)\n", what, trips, limit);
    return trips > limit;
}

static int RoundTrips()
{
    TripsOfSave("A00000000000001", 200);  // the first one reads what is then known
    const int without = TripsOfSave("A00000000000002", 200);
    // From here on saves open approvals. The third save takes up what is read once because of
    // that, and the fourth is compared with the second.
    TApprovalSwitches{.On = true}.Save();
    TripsOfSave("A00000000000003", 200);
    // The path, its first step, the sender's own decision, and a message to each of the two who decide next.
    int missed = Count("a save under a path, more than without", TripsOfSave("A00000000000004", 200) - without, 12);
    for (const int user : {kChief, kAdmin}) {  // who saves has approved it
        const TAs as(user);
        const db::ServerCalls calls;
        // The waiting row is looked up inside the counted stretch, so its reading belongs to the
        // 10. With no row waiting, at(0) throws.
        DecideApproval(WFObjProcess::WaitingRowsOf(user).at(0), wfDOnaylanmis, {});
        missed += Count("a decision, with the reading of its row", int(calls.texts.size()), 10);
    }
    return missed;
}

static void ByAllConnections(const std::function<void()>& approval)
{
    // A list builds its workers in place and doesn't move them as it grows. They hold a reference
    // to approval, so the function must wait for them before it returns.
    std::list<TCoreThread> workers;
    for (int i = 0; i < kConnections; i++)
        workers.emplace_back([&] {
            // 1000 / 8 = 125 approvals for each worker. Another number of connections has to
            // divide kApprovals, or the remainder is dropped.
            for (int n = 0; n < kApprovals / kConnections; n++)
                approval();
        });
    for (TCoreThread& worker : workers)
        worker.Wait();
}

static CachedRows Rows(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }
static void AddRecord(int approval) { Rows(Sql("insert into tblkasa (onaytipi, onaynum) values ('I', %1)", approval)); }
static int RowOf(int user, int approval)
{
    return Rows(Sql("select inckeyno from tblworkflowtra where onaynumarasi=%1 and kullanicino=%2", approval, user))
        .Integer("INCKEYNO");
}

// One approval in plain statements: three decisions, each in its own transaction that closes the
// open step and opens the next. It leaves four rows: one for the first user, two for (3),(4) and
// one for (1).
static void Plain()
{
    const int approval = Rows("insert into tblworkflowtra (pathkodu, durumu, kullanicino) values ('DUZ', 'B', 2)"
                              " returning inckeyno")
                             .Integer("INCKEYNO");
    // The first row's own key becomes the number of the approval, which the later rows and the
    // tblkasa record share.
    Rows(Sql("update tblworkflowtra set onaynumarasi=inckeyno where inckeyno=%1", approval));
    AddRecord(approval);
    for (const auto& [user, next] : {std::pair{kClerk, "(3),(4)"}, {kChief, "(1)"}, {kAdmin, ""}}) {
        // The result isn't needed; ByTheEngine makes the same query before its decisions, so both
        // sides pay for it.
        RowOf(user, approval);
        db::Transaction transaction(Database());
        // Closes whatever is open in the approval. At the second step that is two rows, so one
        // decision is enough for both users.
        Rows(Sql(
            "update tblworkflowtra set durumu='O', cikiszamani=now() where onaynumarasi=%1 and durumu='B'", approval));
        // While there are next users, a row is opened for each; after the last decision the
        // tblkasa record is marked approved instead.
        Rows(*next ? Sql("insert into tblworkflowtra (pathkodu, onaynumarasi, durumu, kullanicino)"
                         " select 'DUZ', %1, 'B', no from (values %2) as next (no)",
                 approval, SqlPiece{next})
                   : Sql("update tblkasa set onaytipi='A' where onaynum=%1", approval));
        transaction.commit();
    }
}

static void ByTheEngine()
{
    TWorkFlowTra row{.PATHKODU = "SATIS",
        .DURUMU = wfDBeklemede,
        .KULLANICINO = kClerk,
        .WFONTABLES = "TblKasa",
        .WFPROCESSTYPE = wfProInsert};
    row.ExecMainProcess(wfProNone);
    // The number is known only once the row is written, and the record must carry it before the
    // decisions start.
    AddRecord(row.ONAYNUMARASI = row.Number());
    for (const int user : {kClerk, kChief, kAdmin}) {
        row.KULLANICINO = row.KAPKULLANICINO = user;
        // The same object serves for all three decisions, so it must be pointed at the row of the
        // user who decides now.
        row.INCKEYNO = RowOf(user, row.ONAYNUMARASI);
        WFObjProcess::ObjProcess(wfDOnaylanmis, row);
    }
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddDemoPath();
    int missed = RoundTrips();
    missed += Compare(
        "1,000 approvals of three steps, eight connections", 3, 3, [] { ByAllConnections(Plain); },
        [] { ByAllConnections(ByTheEngine); });
    // An approval has four rows when its steps were opened once, so a fifth shows that two
    // connections opened the same step.
    Expect("opened twice",
        "select count(*) from (select 1 from tblworkflowtra group by onaynumarasi having count(*) > 4) wrong", "0");
    Expect("not approved", "select count(*) from tblkasa where onaytipi <> 'A'", "0");
    return missed + failures;
}
