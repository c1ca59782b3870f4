// A run of material planning on a real database: a table of three levels, worked out by hand, and what happens when the
// run is stopped, or is not alone.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/mrp/engine/run/mrp_process.h"
#include "module/mrp/engine/run/tests/planned_table.h"
#include "module/mrp/rules/capacity/options.h"
#include "module/mrp/rules/params/backups.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <QScopeGuard>
#include <latch>
#include <thread>

static void Check(const char* name, const std::string& found, const std::string& expected)
{
    if (found != expected) {
        std::printf("%s:\n%sinstead of\n%s", name, found.c_str(), expected.c_str());
        failures++;
    }
}

// Without an end date the run takes the last day of the plan. The switches let stocks, orders,
// work orders and requests count.
static TMRPProcessOptions Options()
{
    TMRPProcessOptions options;
    options.BasTar = QDate(2030, 3, 1);
    options.MamKont = options.BakKont = options.SipKont = options.IsEmKontrolCB = options.TalepKontrol = true;
    return options;
}

// Rows puts "select" in front. Later tests compare this text before and after a run to see whether
// the results were replaced.
static const char* const Days = "stok_kodu, tarih::date, uret_mik, devstok, devsip, devisem, devtalep, net_gerek,"
                                " bugunsipgiris, bugunisemgiris, bugun_bakiye from mrp order by tarih, stok_kodu";

static void ThreeLevels()
{
    TMRPProcessOptions options = Options();
    options.DetayliRapor = true;
    TMRP1Process process(options);
    // Each of the three messages of a run counts as one step.
    int steps = 0;
    QString planned;
    process.OnWriteStatusBarInfo = [&](const QString&) { steps++; };
    process.OnMrpPlanItem = [&](const QString& product, const QString&, const QString& order, int line) {
        planned += product + ' ' + order + ' ' + QString::number(line);
    };
    CHECK(process.Calistir() && process.Uyarilar().empty() && steps == 3 && planned == "MASA S1 2");

    // Of 10 tables 4 are in stock, so 6 are made. They need 6 * 4 / 2 = 12 legs two days earlier,
    // of which 5 are on their way, and 30 screws. The 12 legs take 36 screws a day before: 10 in
    // stock and 8 ordered leave 18, bought as 20. Of these 2 remain, and with 2 requested the 30
    // screws lack 26, bought as 30.
    Check("days", Rows(Days),
        "VIDA 2030-03-17 36 10 8 0 0 18 20 0 2\n"
        "AYAK 2030-03-18 12 0 0 5 0 7 0 12 0\n"
        "VIDA 2030-03-18 30 2 0 0 2 26 30 0 4\n"
        "MASA 2030-03-20 10 4 0 0 0 6 0 6 0\n");
    // Screws for the 17th are loaded on the 16th and ordered 16 days before, on the 28th of
    // February. That is before the start of the plan, hence the 'E' for late; the second order
    // falls on the 1st of March, just in time.
    Check("proposals",
        Rows("stok_kodu, sip_isemri, sipmik, satici_kodu, tarih::date, testar::date, habertar::date, habergec, tepemam"
             " from mrpsip order by siptar, stok_kodu"),
        "VIDA S 20 320001 2030-03-16 2030-03-17 2030-02-28 E VIDA\n"
        "AYAK I 7 - 2030-03-18 2030-03-18 2030-03-17 H AYAK\n"
        "VIDA S 30 320001 2030-03-17 2030-03-18 2030-03-01 H VIDA\n"
        "MASA I 6 - 2030-03-20 2030-03-20 2030-03-18 H MASA\n");
    Check("what it is needed for",
        Rows("hamkod, hamtar::date, hammik, mamkod, tepemam, tepesipno, tepesipkont from mrp_detail order by 2, 1"),
        "VIDA 2030-03-17 36 AYAK MASA S1 2\n"
        "AYAK 2030-03-18 12 MASA MASA S1 2\n"
        "VIDA 2030-03-18 30 MASA MASA S1 2\n"
        "MASA 2030-03-20 10 MASA MASA S1 2\n");
    Check("header",
        Rows("bckno, bastarih::date, bittarih, c_yedek1, minstokbak, mrpcalisti, satsipolusturuldu,"
             " calismabitiszamani >= calismazamani from mgpmas"),
        "000000000000001 2030-03-01 - E H E H t\n");
}

// It still counts, and the user reads that: its goods may be here.
static void AnOrderThatIsLate()
{
    Run("update tblsipatra set sthar_testar = current_date - 3 where fisno in ('A1', 'A2')");  // the second is closed
    TMRP1Process process(Options());
    // Both orders are past their day, but only A1 is still open, so exactly one warning names it
    // and not A2.
    CHECK(process.Calistir() && process.Uyarilar().size() == 1 && process.Uyarilar()[0].contains("A1 (")
        && !process.Uyarilar()[0].contains("A2"));
    // Puts the day back, as the later runs count on these orders again.
    Run("update tblsipatra set sthar_testar = '2030-03-15' where fisno in ('A1', 'A2')");
}

// Once documents were made of a run and its number is gone, the next one gets a new number.
static void NumberOfTheNextRun()
{
    // The run replaces the header and resets the mark, but keeps the number that the header has.
    Run("update tblmgpmas set satsipolusturuldu = 'E'");
    CHECK(TMRP1Process(Options()).Calistir());
    Check("same number", Rows("bckno, satsipolusturuldu from mgpmas"), "000000000000001 H\n");
    // With number 1 in the backup and none in the header, the next run has to take 2.
    Run("insert into tblbck_mgpmas (bckno) values ('000000000000001')");
    Run("update tblmgpmas set satsipolusturuldu = 'E', bckno = null");
    CHECK(TMRP1Process(Options()).Calistir());
    Check("new number", Rows("bckno, satsipolusturuldu from mgpmas"), "000000000000002 H\n");
}

// The header tells how capacity was planned, and the last movement of stocks that was counted.
static void HeaderWithCapacity()
{
    Run("delete from tbluretvardiyaplanitaslak");
    Run("insert into tbluretvardiyaplanitaslak (inckeyno, varsayilan) values (41, 'H'), (42, 'E')");
    // Makes the run store the number of the last stock movement; it is removed at the end, so that
    // the runs after this one go without.
    WriteSetting("MRP", "DENGELEMESIPBAKIYE", "E");
    TCapacityOptions capacity;
    capacity.fKapasitePlanKaynakVeri = kpkCizelge;
    capacity.fKapasiteBolmePol = kbpFarkliMakine;
    capacity.fPeriodType = ptWeek;
    TMRPProcessOptions options = Options();
    // The options hold only a pointer, so capacity has to live until the run is over.
    options.CapacityOptions = &capacity;
    options.IsEmNo__2 = "IE1";
    CHECK(TMRP1Process(options).Calistir());
    // Expects 42, the draft of shifts that is marked as the default, and not the lower 41.
    Check("capacity",
        Rows("kapasitekontrol, kapasiteihtiyacbol, period, vardiyaplanitaslak_id, isemno1, isemno2,"
             " sonstharinckeyno = (select max(inckeyno) from tblsthar) from mgpmas"),
        "E M 3 42 - IE1 t\n");
    RemoveSetting("MRP", "DENGELEMESIPBAKIYE");
}

// Another user, with a connection of his own, does something meanwhile.
static void Meanwhile(const auto& work, const auto& here)
{
    // The first latch lets here() start only when the other session holds what it took; the second
    // makes it hold on until here() is done. What work() returns is destroyed in its thread, while
    // the session is still in force there.
    const auto other = NeededSession().ForWorker();
    std::latch ready(1), done(1);
    std::thread thread([&] {
        const SessionScope inForce(other.get());
        const auto held = work();
        ready.count_down();
        done.wait();
    });
    ready.wait();
    here();
    done.count_down();
    thread.join();
}

static void NotAlone()
{
    const std::string before = Rows(Days);
    // With 20 tables a run that got through would change the days, so equal results prove that it
    // did not. The new quantity stays for the next test.
    Run("update tblmrpplan set miktar = 20");
    Meanwhile([] { return std::make_unique<TPlanningLock>(TMRPPlants::Load(), ""); },
        [] { CHECK_RAISES(EKorvanWarning, TMRP1Process(Options()).Calistir()); });
    Check("results of the run before", Rows(Days), before);
}

// The run waits for the proposals, which somebody else has locked, when it is stopped.
static void Stopped()
{
    const std::string before = Rows(Days);
    std::stop_source stop;
    Meanwhile(
        [] {
            // The lock on the table lasts as long as its transaction, so the transaction itself is
            // handed back and kept.
            auto held = std::make_unique<db::Transaction>(Database());
            Run("lock table tblmrpsip in exclusive mode");
            return held;
        },
        [&] {
            const auto watching = NeededSession().ForWorker();
            std::jthread watcher([&] {
                const SessionScope inForce(watching.get());
                // Asks the server until somebody waits for the table, so the stop surely meets a
                // run that is blocked inside a statement. Checks between the steps alone would
                // never end it.
                while (Rows("count(*) from pg_locks where not granted and relation = 'tblmrpsip'::regclass") == "0\n")
                    std::this_thread::yield();
                stop.request_stop();
            });
            CHECK_RAISES(EAbort, TMRP1Process(Options()).Calistir(stop.get_token()));
        });
    Check("results after the stop", Rows(Days), before);
    // A token that was stopped beforehand has to end the run as well. The run after it has no
    // stop, and its days differ because it is the first to plan the 20 tables.
    TMRP1Process late(Options());
    CHECK_RAISES(EAbort, late.Calistir(stop.get_token()));
    CHECK(TMRP1Process(Options()).Calistir() && Rows(Days) != before);
}

// The server fails at one statement after the other.
static void FailureAtEachStatement()
{
    const std::string before = Rows(Days), header = Rows("* from mgpmas");
    // Makes the result of a successful run differ from the former one, so that each comparison
    // below means something.
    Run("update tblmrpplan set miktar = miktar + 1");
    for (int failing = 1; failing < 100; failing++) {
        std::vector<std::string> texts;
        bool written = false;
        try {
            const db::ServerCalls calls(failing);
            // Declared after calls and so destroyed before it: the texts are copied while they
            // still exist, also when an exception leaves the block.
            const QScopeGuard keep([&] { texts = calls.texts; });
            written = TMRP1Process(Options()).Calistir();
        } catch (const std::exception&) {
        }
        // The failing number now lies beyond the last statement, so every one has had its turn.
        if (written)
            break;
        // Days and header are compared together, for a failure between the two could leave one of
        // them new and the other old.
        if (Rows(Days) != before || Rows("* from mgpmas") != header) {
            std::printf("half done after statement %d: %s\n", failing, texts.back().c_str());
            failures++;
            break;
        }
    }
    // Also fails when no attempt within the 99 got through.
    CHECK(Rows(Days) != before);
}

static void OtherFactories()
{
    // Both factories have plan rows and former results, but only F1 is planned: ESKI1 has to go,
    // while ESKI2 and the header X of the other factory stay. F1 has no header left and gets
    // number 2, as number 1 is still in the backup from NumberOfTheNextRun.
    Run("insert into tblurmsubedepo (fabrika_kodu, subedepo, sdkod) values ('F1', 0, 0), ('F2', 0, 7)");
    Run("update tblmrpplan set fabrika_kodu = 'F1'");
    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar, fabrika_kodu) values ('2030-03-20', 'VIDA', 1, 'F2')");
    Run("delete from tblmrp; delete from tblmrpsip; delete from tblmgpmas");
    Run("insert into tblmrp (stok_kodu, fabrika_kodu) values ('ESKI1', 'F1'), ('ESKI2', 'F2')");
    Run("insert into tblmgpmas (bckno, fabrika_kodu) values ('X', 'F2')");
    TMRPProcessOptions options = Options();
    options.PlantCode = "F1";
    CHECK(TMRP1Process(options).Calistir());
    Check("factories", Rows("fabrika_kodu, string_agg(distinct stok_kodu, ',') from mrp group by 1 order by 1"),
        "F1 AYAK,MASA,VIDA\nF2 ESKI2\n");
    Check("headers", Rows("fabrika_kodu, bckno, mrpcalisti from mgpmas order by 1"), "F1 000000000000002 E\nF2 X -\n");
}

static void EmptyPlan()
{
    // The plan of F2 still has a row, so this also shows that the run looks only at its own
    // factory. The single F2 that remains is the row of ESKI2; days and proposals of F1 are gone.
    Run("delete from tblmrpplan where fabrika_kodu = 'F1'");
    TMRPProcessOptions options = Options();
    options.PlantCode = "F1";
    TMRP1Process process(options);
    CHECK(!process.Calistir() && process.Uyarilar().size() == 1);
    Check("nothing planned", Rows("fabrika_kodu from mrp union all select fabrika_kodu from mrpsip"), "F2\n");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The order matters, as each test goes on with the tables that the one before has left:
    // Stopped needs the 20 tables from NotAlone, and EmptyPlan the rows from OtherFactories.
    PrepareTable();
    ThreeLevels();
    AnOrderThatIsLate();
    NumberOfTheNextRun();
    HeaderWithCapacity();
    NotAlone();
    Stopped();
    FailureAtEachStatement();
    OtherFactories();
    EmptyPlan();
    return failures;
}
