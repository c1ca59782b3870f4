// A price difference and a refunded return are whole or not there, and happen once: whatever call fails, whenever the
// program dies, however many users try.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/engine/price_difference/price_dif.h"
#include "module/invoice/engine/returns/return_matching.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <QRegularExpression>
#include <barrier>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

static const char* const kPurchase = "P00000000000001";
static const char* const kReturn = "R00000000000001";

// Headers, marks, links with their details, matches, refunds, what the card's statements were paid, the supplier.
static const char* const kState =
    "select concat_ws(' ', (select count(*)||' '||count(*) filter (where ftirsip='2' and kod2='F') from tblfatuirs),"
    " (select count(*) from tblfiyfarkmas), (select count(*) from tblfiyfarktra),"
    " (select count(*) from tblfatiadeesleme), (select coalesce(sum(iadetutari),0)::float from tblfirmakkiade),"
    " (select coalesce(sum(odenentutar),0)::float from tblkartodemetra),"
    " (select (cm_borct-cm_alact)::float from tblcasabit where cari_kod='320001'))";
// Eight numbers in the order of kState: documents, marked purchases, links, details, matches,
// refunded, paid on card statements, balance of the supplier.
static const char* const kBought = "1 0 0 0 0 0 0 0";
// One more document, a mark, a link and a detail; 20 with VAT leaves the supplier owing 24.
static const char* const kBilled = "2 1 1 1 0 0 0 24";
// Two matches refund 240 + 540 = 780, of which 200 is on the card. The return is refunded in full,
// so the balance stays 0.
static const char* const kRefunded = "2 0 0 0 2 780 200 0";

// The order of the members counts: the scope needs the session, and as members are destroyed in
// reverse, it ends before the session does.
struct TUser {
    explicit TUser(const db::Login& login) : session(LogIn({"demo", "demo"}, login)) {}
    const std::unique_ptr<TBasisClass> session;
    const SessionScope inForce{session.get()};
    const ProgramScope invoices{1, 1};
};

static bool Load(TSampleDocument& d, const char* number, const char* account = "320001")
{
    return d.fat.BulVeGetir(d.fat.FAltFat, number, account, true, false, false) && d.fat.KalemleriGetir(false);
}

static void Cancel(const char* number, const char* account = "320001")
{
    TSampleDocument d;
    CHECK((Load(d, number, account) && d.fat.Iptal(nullptr, true, false, true, fiDefault)) || d.Tell());
}

// 10 * 100 + 5 * 200 and VAT make 2400, which 300 by card and 2100 in cash pay in full. That is
// why the balance starts at 0.
static void Buy()  // 300 of it by card
{
    Database().run("update tblafatuprm set hizliodeme='E'");
    Database().run("update tblsfatuprm set alisiadedet='E'");
    RefreshFatParams();
    TSampleDocument d(afAFat);
    d.Head(kPurchase, "320001");
    d.fat.Ust.Tipi = ftKapali;
    d.Line("STK-001", 10, 100);
    d.Line("STK-002", 5, 200);
    TKartListe paid{
        .Satirlar = {{.SozKodu = "FKART", .TaksitSay = 1, .Tutar = 300, .TahTipi = ttKrediKarti}, {.Tutar = 2100}}};
    CHECK(d.Save(nullptr, &paid) || d.Tell());
}

// The constructor does what filling the window does, and Save only the saving. The tests need the
// two apart, to break the one or to let two users meet between them.
struct TBilling {  // 20 of the first line
    explicit TBilling(const char* number = kReturn)
    {
        CHECK(Load(source, kPurchase));
        engine.FarkList = {{20, source.fat.FGnlKalemler.IlkKalem()->IncKeyNo}};
        engine.Faturano = QString(number);
        engine.Tarih = Today();
    }
    bool Save() { return engine.SaveInvoice(); }
    QString Told() { return engine.HataFrm.HataMesajiGetir(); }
    // Must stay above the engine, which is built on this document.
    TSampleDocument source{afAFat};
    TPriceDif engine{source.fat, afSFat};
};

// 200 * 1.2 = 240, and 5 * 100 less 10 % with VAT = 540.
struct TReturning {  // a chair for 240, 200 of it to the card; five lamps less a tenth for 540 in cash
    explicit TReturning(const char* number = kReturn)
    {
        back.Head(number, "320001");
        back.fat.Ust.Tipi = ftIade;
        back.Line("STK-002", 1, 200);
        back.Line("STK-001", 5, 100, 10);
        // The matching takes its amounts from the computed lines, so the totals come first.
        back.fat.ToplamOlustur();
        TReturnMatching matching(back.fat);
        CHECK(matching.Rows[0].amount == 240 && matching.Rows[1].amount == 540);
        for (TReturnRow& row : matching.Rows)
            row.source = kPurchase;
        matching.Rows[0].refunds = {
            {.SozKodu = "FKART", .TaksitSay = 1, .Tutar = 200, .TahTipi = ttKrediKarti}, {.Tutar = 40}};
        matching.Rows[1].refunds = {{.Tutar = 540}};
        // The card paid 300, and the first row takes 200 of it, so 100 is left for the second row.
        leftOnCard = matching.CardsOf(matching.Rows[1]).at(0).paid;
        refunds = matching.GetOdemeIadeList();
    }
    bool Save()
    {
        TFaturaDocNumber number(&back.errors);
        return back.fat.HesaplaraIsle(&number, {.refunded = &refunds});
    }
    QString Told() { return back.errors.HataMesajiGetir(); }
    TSampleDocument back;
    TKartListe refunds;
    double leftOnCard = 0;
};

// The child must not share a connection of this process, so that has one only while it works.
template <class TDeed> static void KilledProgram(const db::Login& login, const char* after)
{
    const auto look = [&] {
        const auto connection = db::Connect(login);
        const std::string others = "select count(*) from pg_stat_activity where datname=current_database() and "
                                   "backend_type='client backend' and pid<>pg_backend_pid()";
        // The server may still be busy with the session of the killed child. The state is read
        // only when no other client is connected any more.
        while (*connection->run(others)->text(0, 0) != "0")
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return std::string(*connection->run(kState)->text(0, 0));
    };
    int n = 0;
    std::string found;
    do {
        n += 4;  // what was committed too early shows at every later call
        const pid_t child = fork();
        if (!child) {
            const TUser user(login);
            TDeed deed;
            // At the n-th call the child ends on the spot, without destructors or a rollback of
            // its own, as a crash would end it.
            const db::ServerCalls calls(n, [] { _exit(1); });
            _exit(!deed.Save());
        }
        // Goes on as long as a kill leaves nothing behind. The first state that differs must be
        // the complete one; 200 keeps a save that never gets through from looping for ever.
        waitpid(child, nullptr, 0);
    } while ((found = look()) == kBought && n < 200);
    // n > 10 proves that earlier kills did hit the save and left the purchase as it was.
    CHECK((found == after && n > 10) || !std::printf("killed at call %d: %s\n", n, found.c_str()));
}

// The n-th call fails once: the user is told, nothing is half written, the next try succeeds.
template <class TDeed> static void FailingServer(const char* after)
{
    // The failure moves on by one call in each round, and each round starts from the bare purchase
    // with a new deed.
    for (int n = 1; n <= 200; n++) {
        TDeed deed;
        bool saved = false, whole = false;
        QString told;
        {
            // The failure is armed only inside this block; the checks and the second try below run
            // undisturbed.
            const db::ServerCalls calls(n);
            try {
                saved = deed.Save();
            } catch (const std::exception& error) {  // before the transaction
                told = error.what();
            }
            // Fewer calls than n means that the failure was never reached, so each call of the
            // save has had its turn.
            whole = int(calls.texts.size()) < n;
        }
        CHECK(!CurrentConnection()->inTransaction());
        if (!saved) {
            CHECK(!(told + deed.Told()).isEmpty());
            Expect("failed", kState, kBought);
            // The same object saves again: a failed save must not leave it unusable.
            CHECK(deed.Save() || !std::printf("after call %d: %s\n", n, qPrintable(deed.Told())));
        }
        Expect("saved", kState, after);
        Cancel(kReturn);
        // A failed check ends the rounds too, as the following ones would only repeat it.
        if (whole || failures) {
            CHECK(n > 10);
            return;
        }
    }
    // A negated text is false, so this fails and shows the text. It is reached only if 200 rounds
    // were not enough.
    CHECK(!"the save never ended");
}

// Both have filled their windows before either saves.
template <class TDeed> static void TwoUsers(const db::Login& login, const char* after)
{
    std::barrier ready(2);
    std::atomic<const char*> winner = nullptr;
    const auto work = [&](const char* number) {
        const TUser user(login);
        TDeed deed(number);
        // Neither thread goes on before both have built their deed, so both start from the same
        // unbilled and unreturned purchase.
        ready.arrive_and_wait();
        if (deed.Save())
            CHECK(!winner.exchange(number));
        else
            CHECK(deed.Told().contains(QRegularExpression("başka bir kullanıcı|ödediğinden fazlası")));
    };
    {
        // Both threads are joined at the end of this block, before the state is read.
        const std::jthread first(work, "A00000000000001"), second(work, "B00000000000001");
    }
    Expect("once", kState, after);
    // Takes back the one deed that was saved, so that the next test finds the bare purchase.
    if (winner)
        Cancel(winner);
}

static void MatchesFollowTheirLines()
{
    // If a refund's i_yedek1 no longer agrees with the line number, the join gives null, the
    // joined text is null too, and string_agg leaves it out. A lost refund is thus missing from
    // the result.
    const char* const refunded =
        "select string_agg(h.stok_kodu||' '||r.iadetutari::float,',' order by h.sira, r.inckeyno) from firmakkiade r"
        " join fatiadeesleme e on e.inckeyno=r.iadeeslemeinckey"
        " left join sthar h on h.fisno=e.fatno and h.sira=e.fatsirano and h.sira=r.i_yedek1";
    TReturning first;
    TGnlKalemler& lines = first.back.fat.FGnlKalemler;
    // Done after the matching was filled, so STK-001 moves ahead of STK-002 and the refunds have
    // to follow their lines.
    lines.KalemleriSirala(stParametre, lines.YedKlmList(), 'I', false, true);  // by stock, as a save may
    CHECK(first.leftOnCard == 100 && first.Save());
    Expect("sorted", refunded, "STK-001 540,STK-002 200,STK-002 40");
    // Only built, not saved: 300 less the 200 of the stored return less its own 200.
    CHECK(TReturning("R00000000000002").leftOnCard == -100);

    TSampleDocument corrected;
    CHECK(Load(corrected, kReturn));
    corrected.fat.FGnlKalemler.KalemSil(0);
    corrected.fat.FGnlKalemler.IlkKalem()->Sira = 1;
    CHECK(TReturnMatching(corrected.fat).Rows[0].refunds.size() == 2);
    CHECK(corrected.Save() || corrected.Tell());
    Expect("the first line is deleted", refunded, "STK-002 200,STK-002 40");
    Expect("with its refund", kState, "2 0 0 0 1 240 200 0");
    corrected.fat.Ust.Tipi = ftAcik;
    CHECK(corrected.Save() || corrected.Tell());
    // The refunds are gone, so the 240 of the return stand open on the account.
    Expect("no return any more", kState, "2 0 0 0 0 0 0 240");
    Expect("nor its cash", "select count(*) from kasa where fisno like 'R%' and gecerli is distinct from 'H'", "0");
    Cancel(kReturn);
}

static void Renumber(TAltFat kind, const char* number, const char* another)
{
    TSampleDocument d(kind);
    TKeyChange change{.number = QString(another)};
    CHECK((Load(d, number) && ChangeDocumentKey(d.fat, change)) || d.Tell());
}

static void LinksFollowTheirDocuments()
{
    CHECK(TBilling("F00000000000001").Save() && TReturning().Save());
    // A packaging record of the purchase, so that the query below can see it renumbered as well.
    Database().run(
        std::string("insert into tblgekapbelgeler (tip,belgeno,cari_kodu) values (1,'") + kPurchase + "','320001')");
    Renumber(afAFat, kPurchase, "P00000000000002");
    Renumber(afSFat, kReturn, "R00000000000002");
    Renumber(afSFat, "F00000000000001", "F00000000000002");
    Expect("renumbered", kState, "3 1 1 1 2 780 200 24");
    // A single number comes out only if all three tables have followed the purchase.
    Expect("the purchase",
        "select string_agg(distinct number,' ') from (select iadefatno number from fatiadeesleme union all select"
        " iadebelgeno from firmakkiade union all select belgeno from gekapbelgeler) named",
        "P00000000000002");
    Cancel("R00000000000002");
    Cancel("F00000000000002");
    // The purchase keeps its new number, so a test that looks for kPurchase cannot follow on this
    // database.
    Expect("cancelled", kState, kBought);
}

static void Reassign(TAltFat kind, const char* number, const char* from, const char* to)
{
    TSampleDocument d(kind);
    TKeyChange change{.customer = QString(to)};
    CHECK((Load(d, number, from) && ChangeDocumentKey(d.fat, change)) || d.Tell());
}

static void LinksFollowTheirAccounts()
{
    const char* const difference = "F00000000000001";
    CHECK(TBilling(difference).Save() && TReturning().Save());
    Reassign(afAFat, kPurchase, "320001", "120002");
    TSampleDocument corrected;
    CHECK(Load(corrected, kReturn));
    const TReturnMatching matching(corrected.fat);
    // The card still has 300 - 200 = 100 left, although the purchase now belongs to another
    // account.
    CHECK(matching.CardsOf(matching.Rows[1]).at(0).paid == 100);
    CHECK(corrected.Save() || corrected.Tell());
    // The balance of 320001 is still 24: the purchase was paid in full, so moving it takes no debt
    // along.
    Expect("the purchase is another's", kState, "3 1 1 1 2 780 200 24");

    Reassign(afSFat, difference, "320001", "120001");
    Reassign(afSFat, kReturn, "320001", "120001");
    // The 24 has moved to 120001 with the price difference.
    Expect("so are the others", kState, "3 1 1 1 2 780 200 0");
    Cancel(kReturn, "120001");
    Cancel(difference, "120001");
    Expect("cancelled", kState, kBought);
    // Gives the purchase back, since LinksFollowTheirDocuments loads it under the old account.
    Reassign(afAFat, kPurchase, "120002", "320001");
}

static void WithPurchase(const std::function<void(const db::Login&)>& test)
{
    const db::TestDatabase database;
    // KilledProgram forks and waits until no other client is connected, so this process must not
    // keep a connection from the purchase.
    const pid_t buyer = fork();  // his connection ends with him
    if (!buyer) {
        const TUser user(database.login());
        Buy();
        // Leaves without destructors, because the database object belongs to the parent, which
        // goes on using it.
        _exit(0);
    }
    waitpid(buyer, nullptr, 0);
    test(database.login());
}

int main()
{
    // Unbuffered, so that what a child prints is not lost at _exit and no pending output is
    // doubled by a fork.
    std::setbuf(stdout, nullptr);
    // Each of the two kill tests ends with its deed saved and does not cancel it, so each gets a
    // database of its own.
    WithPurchase([](const db::Login& login) { KilledProgram<TBilling>(login, kBilled); });
    WithPurchase([](const db::Login& login) { KilledProgram<TReturning>(login, kRefunded); });
    WithPurchase([](const db::Login& login) {
        const TUser user(login);
        MatchesFollowTheirLines();
        FailingServer<TBilling>(kBilled);
        FailingServer<TReturning>(kRefunded);
        TwoUsers<TBilling>(login, kBilled);
        TwoUsers<TReturning>(login, kRefunded);
        LinksFollowTheirAccounts();
        // Stays last, because it leaves the purchase renumbered.
        LinksFollowTheirDocuments();
    });
    return failures;
}
