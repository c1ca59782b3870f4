// A save or a cancellation is whole or not there at all: whatever call fails, whenever the program dies, however many
// save at once.
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/stock/serials/serial_records.h"
#include "platform/database/test_database.h"
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Saves, corrects and cancels an invoice while each server call in turn is made to fail or to kill
// the program, then lets several threads save at once. Each deed is judged by this one line of
// numbers: headers, lines, line details, account movements, journal rows and the customer's
// balance. It must equal the state before the deed or the state after it, never a mixture. The
// deeds build on each other, since a correction or a cancellation needs the invoice that a save
// has left.
static const char* const kLive =
    "select (select count(*) from tblfatuirs)||' '||(select count(*) from tblsthar)||' "
    "'||(select count(*) from tblkalemdetay)||' '||(select count(*) from tblcahar)||' '||"
    "(select count(*) from tblmuhagec where kayittipi in (1,2))||' '||(select "
    "trim_scale(cm_borct-cm_alact) from tblcasabit where cari_kod='120001')";

enum class Deed { Save, Correct, Cancel, Receive };  // of the first invoice; the last buys goods with serial numbers

// Works on a document of its own, so errors end up there and not in the one handed to Work. The
// two serial numbers of quantity 1 make up the line's quantity of 2.
static bool Receive()
{
    TSampleDocument purchase(afAFat);
    purchase.Head("P00000000000001", "320001");
    purchase.Line("TKP-001", 2, 100);
    purchase.fat.FGnlKalemler.GetKalem(0)->Seriler = std::make_shared<TSeriListesi>(
        TSeriListesi{{.SeriNo = "S1", .Miktar = 1}, {.SeriNo = "S2", .Miktar = 1}});
    return purchase.Save() || purchase.Tell();
}

// Correct and Cancel load the invoice first, so they return false when no Save has gone before.
static bool Work(TSampleDocument& d, Deed deed)
{
    if (deed == Deed::Receive)
        return Receive();
    if (deed == Deed::Save) {
        d.First();
        return d.Save();
    }
    if (!d.Load("A00000000000001"))
        return false;
    if (deed == Deed::Cancel)
        return d.fat.Iptal(nullptr, true, false, true, fiDefault);
    // Touches all three ways a line can change: the first is altered, the second deleted, a new
    // one added. The document has three lines again afterwards, which FailingServer relies on.
    d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 20;
    d.fat.FGnlKalemler.KalemSil(1);
    d.Line("STK-005", 1, 10);
    return d.Save();
}

static void Clear()
{
    TSampleDocument d;
    CHECK((d.Load("A00000000000001") && d.fat.Iptal(nullptr, true, false, true, fiDefault)) || d.Tell());
}

// The program dies before its n-th call to the server. The child must not share the connection of this process, so each
// has one only while it works.
static void KilledProgram(const db::TestDatabase& database, Deed deed, const char* after, const char* state = kLive)
{
    const auto look = [&] {
        const auto connection = db::Connect(database.login());
        // Counts only client connections other than its own; background processes of the server
        // never go away and would keep the loop waiting.
        const std::string others = "select count(*) from pg_stat_activity where datname=current_database() and "
                                   "backend_type='client backend' and pid<>pg_backend_pid()";
        // the server needs a moment to see that the program is gone
        while (*connection->run(others)->text(0, 0) != "0")
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return std::string(*connection->run(state)->text(0, 0));
    };
    const std::string before = look();
    // The state is left as the deed made it, so the next call of this function starts from there.
    for (int n = 1; n <= 200; n++) {
        const pid_t child = fork();
        if (!child) {
            const auto session = LogIn({"demo", "demo"}, database.login());
            const SessionScope inForce(session.get());
            const ProgramScope invoices(1, 1);
            TSampleDocument d;
            // Made after the login and the document, so n counts the calls of the deed alone.
            // _exit runs no destructors: the child neither rolls back nor says goodbye to the
            // server.
            const db::ServerCalls calls(n, [] { _exit(1); });
            _exit(Work(d, deed) ? 0 : 2);
        }
        int status = 0;
        waitpid(child, &status, 0);
        const std::string found = look();
        // Exit code 1 is a killed child, 0 a finished deed, 2 a deed that returned false. Only a
        // killed child that changed nothing leads to the next n.
        if (found == before && WEXITSTATUS(status) == 1)
            continue;
        // An end before the tenth call counts as a failure too, because then hardly any place
        // would have been tried.
        if (found != after || n < 10 || WEXITSTATUS(status) == 2)
            std::printf(
                "killed at call %d (%d): %s instead of %s or %s\n", n, status, found.c_str(), before.c_str(), after),
                failures++;
        return;  // it died after the commit
    }
    // A string literal is never null, so this check fails whenever it is reached.
    CHECK(!"the save never ended");
}

// The n-th call fails once: the user is told, nothing is half written, the next try succeeds.
static void FailingServer(Deed deed)
{
    int failed = 0;
    for (int n = 1; n <= 200; n++) {
        const QString before = Value(kLive);
        TSampleDocument d;
        bool saved = false, whole = false;
        {
            // The block ends the counting before the state is read, so the queries of the test
            // itself cannot be the ones that fail.
            const db::ServerCalls calls(n);
            try {
                saved = Work(d, deed);
            } catch (const std::exception& error) {  // while the document was filled
                d.errors.Ekle(false, 0, 0, THataTip::htIkaz, error.what());
            }
            // Fewer than n calls were made, so the fault never struck and every place has been
            // tried.
            whole = int(calls.texts.size()) < n;
        }
        CHECK(!CurrentConnection()->inTransaction());
        // A deed may succeed although one of its calls failed; then the loop goes on with the next
        // n.
        if (saved) {
            CHECK(Value(kLive) != before);
            if (whole) {
                CHECK(failed > 8);
                return;
            }
        } else {
            failed++;
            if (Value(kLive) != before || d.errors.HataMesajiGetir().isEmpty())
                std::printf("call %d failed: %s instead of %s\n", n, qPrintable(Value(kLive)), qPrintable(before)),
                    failures++;
            // Three lines mean that the document was filled before the fault, so the same object
            // can be saved again. A cancellation is repeated from loading onwards.
            if (d.fat.FGnlKalemler.KalemAdedi() == 3 && !(deed == Deed::Cancel ? Work(d, deed) : d.Save()))
                std::printf("after call %d failed the next try: ", n), failures += !d.Tell();
        }
        // Brings back the state from before this round: nothing for Save, the first invoice as
        // saved for Correct and Cancel. Otherwise the next n would start from another document.
        if (Value(kLive) != before) {
            if (deed != Deed::Cancel)
                Clear();
            if (deed != Deed::Save) {
                TSampleDocument again;
                CHECK(Work(again, Deed::Save) || again.Tell());
            }
        }
    }
    CHECK(!"the save never ended");
}

// Eight users save at once: no number twice, none left out, and every total counts.
static void ManyUsers(const db::Login& login)
{
    enum { Users = 8, Documents = 5 };
    std::vector<std::thread> users;
    for (int user = 0; user < Users; user++)
        users.emplace_back([&] {
            const auto session = LogIn({"demo", "demo"}, login);
            const SessionScope inForce(session.get());
            const ProgramScope invoices(1, 1);
            for (int i = 0; i < Documents; i++) {
                TSampleDocument d;
                // All threads ask for the same number; the save has to hand out the following
                // ones.
                d.First("M00000000000001");
                CHECK(d.Save() || d.Tell());
            }
        });
    for (std::thread& user : users)
        user.join();
    // 40 different numbers between 1 and 40 leave no room for a gap.
    Expect("numbers",
        "select count(distinct fatirs_no)||' '||min(fatirs_no)||' '||max(fatirs_no) from fatuirs where fatirs_no like "
        "'M%'",
        "40 M00000000000001 M00000000000040");
    Expect("customer", "select trim_scale(cm_borct-cm_alact)::text from tblcasabit where cari_kod='120001'",
        QString::number(40 * 2584));
    // 10 pieces in each of 40 invoices; a lost update of the running total would show as less. The
    // journal has 4 rows for each invoice, so 160.
    Expect("stock",
        "select trim_scale(top_cikis_mik)::text from tblstokph where stok_kodu='STK-001' and depo_kodu=1 and "
        "sube_kodu=0",
        "400");
    Expect("journal", "select count(*)||' '||trim_scale(sum(tutar)) from muhagec where kayittipi in (1,2)", "160 0");
}

// Corrections that move the same stocks in another order wait for each other, none of them fails.
static void CrossedCorrections(const db::Login& login)
{
    std::vector<std::thread> users;
    // The user's number is captured by value, because the loop changes it while the threads run.
    for (int user = 0; user < 4; user++)
        users.emplace_back([&, user] {
            const auto session = LogIn({"demo", "demo"}, login);
            const SessionScope inForce(session.get());
            const ProgramScope invoices(1, 1);
            TSampleDocument d;
            d.Head(("X0000000000000" + std::to_string(user)).c_str());
            // Odd users take the stocks as 1, 2, 3, 4, 5, even users as 5, 4, 3, 2, 1, each twice.
            // Locks taken in the order of the lines would deadlock.
            for (int i = 0; i < 10; i++)
                d.Line(("STK-00" + std::to_string((user % 2 ? i : 9 - i) % 5 + 1)).c_str(), 1, 10);
            CHECK(d.Save() || d.Tell());
            for (int round = 2; round < 12; round++) {
                for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
                    line->STra_GCMIK = round;
                CHECK(d.Save() || d.Tell());
            }
            CHECK(d.fat.Iptal(nullptr, false, false, true, fiDefault) || d.Tell());
        });
    for (std::thread& user : users)
        user.join();
}

// The caller's transaction decides: what it takes back can be saved again.
static void CallersTransaction()
{
    const QString before = Value(kLive);
    TSampleDocument d;
    d.First("Y00000000000001");
    d.fat.ToplamOlustur();
    CHECK(BeginTransaction() && d.fat.HesaplaraOtoIsle(false));
    CHECK(Value(kLive) != before);
    // The rollback must also reset the keys in memory: a line that kept its key would pass for a
    // stored one at the next try.
    RollbackTransaction();
    CHECK(Value(kLive) == before && d.fat.FGnlKalemler.GetKalem(0)->IncKeyNo == 0);
    CHECK(BeginTransaction() && (d.fat.HesaplaraOtoIsle(false) || d.Tell()));
    CommitTransaction();
    CHECK(d.fat.FGnlKalemler.GetKalem(0)->IncKeyNo > 0
        && (d.fat.Iptal(nullptr, false, false, true, fiDefault) || d.Tell()));
    CHECK(Value(kLive) == before);
}

// Both load the same state before either saves, so the second is out of date and may neither save
// nor cancel. It needs the invoice M00000000000001 that ManyUsers leaves behind.
static void TwoCorrections()
{
    TSampleDocument first, second;
    CHECK(first.Load("M00000000000001") && second.Load("M00000000000001"));
    first.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 1;
    second.fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = 1;
    CHECK(first.Save() || first.Tell());
    CHECK(!second.Save() && second.errors.HataMesajiGetir().contains("başka bir kullanıcı"));
    CHECK(!second.fat.Iptal(nullptr, true, false, true, fiDefault)
        && second.errors.HataMesajiGetir().contains("başka bir kullanıcı"));
    Expect("both lines",
        "select string_agg(trim_scale(sthar_gcmik)::text,' ' order by sira) from sthar where fisno='M00000000000001'",
        "1 4 5");
}

int main()
{
    // A database of its own, which lives until the call returns, so the purchase does not disturb
    // the numbers of the invoice below.
    KilledProgram(db::TestDatabase(), Deed::Receive, "1 2",
        "select (select count(*) from tblsthar)||' '||(select count(*) from tblseritra)");
    const db::TestDatabase database;
    KilledProgram(database, Deed::Save, "1 3 3 1 4 2584");
    KilledProgram(database, Deed::Correct, "1 3 3 1 5 2479.6");
    KilledProgram(database, Deed::Cancel, "0 0 0 0 0 0");
    // Only now may this process log in: KilledProgram waits until no other client is connected and
    // would wait for this session forever.
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    FailingServer(Deed::Save);
    FailingServer(Deed::Correct);
    FailingServer(Deed::Cancel);
    // Comes after the cancellation, since its expected totals are those of 40 invoices and nothing
    // else.
    ManyUsers(database.login());
    TwoCorrections();
    CallersTransaction();
    CrossedCorrections(database.login());
    return failures;
}
