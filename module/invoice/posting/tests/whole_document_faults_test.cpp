// A revision, a resale and the links of waybills are whole or not there at all: whatever call fails, whenever the
// program dies, and when two users do the same at once.
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/conversion/resale.h"
#include "module/invoice/document/links/revisions.h"
#include "module/invoice/document/links/waybill_links.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <barrier>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

static const char *const Order = "S00000000000001", *const Purchase = "P00000000000001",
                         *const Invoice = "F00000000000001", *const Waybill = "I00000000000001";

// Orders and their lines, revisions, the other documents and their lines, goods that left, what the customer owes.
static const char* const Summary =
    "select concat_ws(' ', (select count(*) from tblsipamas), (select count(*) from tblsipatra), "
    "(select count(*) from tblfaturev), (select count(*) from tblfatuirs where ftirsip in ('1','2','3')), "
    "(select count(*) from tblsthar where sthar_ftirsip in ('1','2','3')), "
    "(select trim_scale(sum(top_cikis_mik)) from tblstokph where depo_kodu=1), "
    "(select trim_scale(sum(borc-alacak)) from tblcahar where cari_kod='120001'))";

// The order of the members matters: the session is made before the scope that takes its pointer,
// and on destruction the scope ends first, while the session still exists.
struct TLoggedIn {
    explicit TLoggedIn(const db::Login& login) : session(LogIn({"demo", "demo"}, login)) {}
    const decltype(LogIn({}, {})) session;
    const SessionScope inForce{session.get()};
    const ProgramScope invoices{1, 1};
};

static void Save(TAltFat kind, const char* number, const char* customer = "120001")
{
    TSampleDocument d(kind);
    d.Head(number, customer);
    d.Line("STK-001", 5, 70);
    d.Line("STK-002", 2, 75);  // 500 and 20 % VAT
    CHECK(d.Save() || d.Tell());
}

// Needs a session in force. Waybill and invoice each bring 7 pieces and 600 into the summary,
// hence 14 and 1200; the order and the purchase add nothing to these two sums.
static void Prepare()
{
    WriteSetting("FATURA", "IRSBAGLAVESIL", "E");
    Database().run("update tblsfatuprm set irs_cari='E'");
    RefreshFatParams();
    Save(afSSip, Order);
    Save(afAFat, Purchase, "320001");
    Save(afSIrs, Waybill);
    Save(afSFat, Invoice);
    Expect("at first", Summary, "1 2 0 3 6 14 1200");
}

struct TDeed {
    const char* name;
    TAltFat kind;
    const char* number;
    bool (*work)(TGnlFat& document);
    const char* after;  // each deed starts where the one before it ended
};

static bool Resell(TGnlFat& purchase)
{
    TDocumentCopy copy{.number = "F00000000000002", .customer = "120001"};
    return SatisBelgesiOlustur(purchase, afSFat, copy);
}
static bool Link(TGnlFat& invoice) { return StoreWaybillLinks(invoice, {}, {Waybill}), true; }

// Revision adds a backup order with its two lines and one revision record. Linking takes the
// waybill out of the kinds '1', '2' and '3', so one document, two lines, 7 pieces and 600 drop out
// of the summary, and release brings them back. Resale adds an invoice of two lines, which lifts
// the pieces from 14 to 21.
static const TDeed Deeds[] = {
    {"revision", afSSip, Order, [](TGnlFat& order) { return !MakeRevision(order, 1, "price").isEmpty(); },
        "2 4 1 3 6 14 1200"},
    {"link", afSFat, Invoice, Link, "2 4 1 2 4 7 600"},
    {"release", afSFat, Invoice, [](TGnlFat& invoice) { return StoreWaybillLinks(invoice, {Waybill}, {}), true; },
        "2 4 1 3 6 14 1200"},
    {"resale", afAFat, Purchase, Resell, "2 4 1 4 8 21 1200"}};  // it is owed when its totals are confirmed

// False: the user has been given a reason.
static bool Try(bool (*work)(TGnlFat&), TSampleDocument& d)
{
    // A deed can fail by returning false or by throwing. The text of an exception goes into the
    // document's own error list, so one check afterwards covers both ways.
    try {
        if (work(d.fat))
            return true;
    } catch (const std::exception& error) {
        d.errors.Ekle(false, 0, 0, THataTip::htIkaz, error.what());
    }
    CHECK(!d.errors.HataMesajiGetir().isEmpty());
    return false;
}

// A child must not share a connection with this process, so each has one only while it works.
static int InOwnProgram(const db::Login& login, const std::function<void()>& work)
{
    const pid_t child = fork();
    // The child leaves by _exit, so destructors of objects copied from the parent, such as the
    // test database, don't run twice. That also skips the flushing of stdout, which is therefore
    // done by hand. The exit code carries the failure count.
    if (!child) {
        const TLoggedIn user(login);
        work();
        std::fflush(stdout);
        _exit(failures);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
}

// After a child has died the server may still be busy ending its connection. Reading waits until
// no other client is left, so that an unfinished transaction is not mistaken for the final state.
// The connection made here closes on return, before the next fork.
static std::string SummaryOnceAlone(const db::Login& login)
{
    const auto connection = db::Connect(login);
    const std::string others = "select count(*) from pg_stat_activity where datname=current_database() and "
                               "backend_type='client backend' and pid<>pg_backend_pid()";
    while (*connection->run(others)->text(0, 0) != "0")
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    return std::string(*connection->run(Summary)->text(0, 0));
}

static void ProgramDies(const db::Login& login, const TDeed& deed)
{
    enum { Died = 99 };
    const std::string before = SummaryOnceAlone(login);
    std::string found = before;
    int call = 0;
    // Dies at call 4, 8, 12 and so on, until a child survives or the summary changes. A half-done
    // deed also ends the loop, since it differs from the state before, and is then reported
    // because it differs from deed.after too.
    for (int end = Died; end == Died && found == before; found = SummaryOnceAlone(login)) {
        call += 4;  // each is a login
        end = InOwnProgram(login, [&] {
            TSampleDocument d(deed.kind);
            CHECK(d.Load(deed.number));
            // Set up after the load, so that the calls of the deed are counted and not those of
            // loading. _exit in the middle of a call leaves no chance to roll back; the server has
            // to do it.
            const db::ServerCalls calls(call, [] { _exit(Died); });
            Try(deed.work, d);
        });
    }
    if (found != deed.after || call < 5)
        std::printf("%s dies at call %d: %s instead of %s\n", deed.name, call, found.c_str(), deed.after), failures++;
}

// The same document in hand serves every try, as in a dialog that stays open.
static void CallFails(const TDeed& deed)
{
    const TState before = Tables();
    const QString summary = Value(Summary);
    TSampleDocument d(deed.kind);
    CHECK(d.Load(deed.number));
    int call = 1;
    for (; call < 200; call++) {
        // The counter lives only as long as this if statement, so the queries of the checks below
        // are not made to fail.
        if (const db::ServerCalls calls(call); Try(deed.work, d))
            break;
        CHECK(!Database().inTransaction());
        Expect(qPrintable(QString("%1 fails at call %2").arg(deed.name).arg(call)), Summary, summary);
        if (call % 16 == 0)  // what a try has left behind is still there
            ExpectSame(deed.name, before);
    }
    // At least four calls must have failed before a try went through. If none ever does, the
    // summary below is still the old one and differs from deed.after.
    CHECK(call >= 5);
    Expect(deed.name, Summary, deed.after);
}

// Both have their document on the screen before either confirms. How many succeed?
static int AtOnce(const db::Login& login, TAltFat kind, std::array<const char*, 2> numbers, bool (*work)(TGnlFat&))
{
    // Without the barrier one user could finish before the other has loaded, and the second would
    // then work on the new state instead of a stale one.
    std::barrier loaded(2);
    std::atomic<int> done = 0;
    const auto use = [&](const char* number) {
        const TLoggedIn user(login);
        TSampleDocument d(kind);
        CHECK(d.Load(number));
        loaded.arrive_and_wait();
        done += Try(work, d);
    };
    std::thread other(use, numbers[0]);
    std::thread(use, numbers[1]).join();
    other.join();
    return done;
}

static void TwoUsers(const db::Login& login)
{
    // Both revise the same order, so the later one must be refused with a reason. Two different
    // orders, further down, must not hinder each other.
    CHECK(AtOnce(login, afSSip, {Order, Order}, [](TGnlFat& order) { return !MakeRevision(order, 2, "").isEmpty(); })
        == 1);
    Save(afSSip, "S00000000000002");
    Save(afSSip, "S00000000000003");
    CHECK(AtOnce(login, afSSip, {"S00000000000002", "S00000000000003"}, Deeds[0].work) == 2);
    // One backup comes from CallFails, one from the race for the same order and two from the race
    // just run. Had two users drawn the same number, fewer than 4 distinct ones would be found.
    Expect("a backup each",
        "select count(distinct fatirs_no)||' '||max(fatirs_no) from sipamas where fatirs_no in (select revfatirs_no "
        "from "
        "faturev)",
        "4 REV000000000003");

    Save(afSFat, "F00000000000003");
    CHECK(AtOnce(login, afSFat, {Invoice, "F00000000000003"}, Link) == 1);
    // Both lines of the waybill must name the same invoice: one number, two rows. A link mixed
    // from both users would give 2 numbers.
    Expect("one invoice has the waybill",
        "select count(distinct irsaliye_no)||' '||count(*) from sthar where sthar_ftirsip='A'", "1 2");
}

// The order is loaded twice and saved from one copy with 6 pieces instead of 5. Revising from the
// other copy, which still shows 5, must be refused.
static void SourceChangedMeanwhile()
{
    TSampleDocument shown(afSSip), changed(afSSip);
    CHECK(shown.Load(Order) && changed.Load(Order));
    changed.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK = 6;
    CHECK(changed.Save() || changed.Tell());
    CHECK(!Try([](TGnlFat& order) { return !MakeRevision(order, 3, "").isEmpty(); }, shown));
}

int main()
{
    {
        // This process stays logged out here, because SummaryOnceAlone would wait forever for a
        // connection held by its own program. The tries that need a session in this process get a
        // second, fresh database below.
        const db::TestDatabase database;
        CHECK(InOwnProgram(database.login(), Prepare) == 0);
        for (const TDeed& deed : Deeds)
            ProgramDies(database.login(), deed);
    }
    const db::TestDatabase database;
    const TLoggedIn user(database.login());
    Prepare();
    for (const TDeed& deed : Deeds)
        CallFails(deed);
    TwoUsers(database.login());
    SourceChangedMeanwhile();
    return failures;
}
