// Posting 1,000 invoices of 20 lines, then correcting and cancelling them, beside the same rows as plain statements:
// one after another and with eight connections; at last eight connections that do all three at once, on the same few
// stocks and customers. Rows for the ledger, then vouchers at once.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/param_rows.h"
#include <barrier>
#include <random>

// Measures how many invoices a second the program can post, correct and cancel, against plain SQL
// doing the same. TWork is the common face of both sides: TOwnWork goes through the program's
// documents, TPlainWork sends prepared texts over its own connection. Speed starts the threads,
// lets them prepare their work and times each phase between two meetings at a barrier. main
// repeats this for three ways of keeping the ledger, and finally looks for deadlocks and vouchers
// that do not balance.
static constexpr int Invoices = 1000, Lines = 20, Connections = 8;
static int stocks = 5000, customers = 500;  // to choose from
static QString Any(char kind, int of)
{
    // Each thread has its own generator, so no lock is needed. The result runs from 1 to the given
    // number, such as S1 to S5000, which matches the codes that MakeCards inserts.
    thread_local std::mt19937 random(std::random_device{}());
    return QChar(kind) + QString::number(1 + random() % unsigned(of));
}

// As a wholesaler has them: invoices that go out at the same moment seldom share a customer or a stock.
static void MakeCards()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("insert into tblstsabit select (jsonb_populate_record(s, jsonb_build_object('stok_kodu', 'S'||n))).* "
                 "from tblstsabit s, generate_series(1,5000) n where stok_kodu='STK-001'");
    for (const std::string table : {"tblcasabit", "tblcasabitek"})
        database.run("insert into " + table
            + " select (jsonb_populate_record(c, jsonb_build_object('cari_kod', 'C'||n))).* from " + table
            + " c, generate_series(1,500) n where cari_kod='120001'");
}

// One connection's work: its invoices are made, corrected and cancelled.
struct TWork {
    // For a given invoice the order is Make, Correct, Cancel, as the later steps need what the
    // first has stored. The number counts within one connection's share, from 0.
    virtual ~TWork() = default;
    virtual void Make(int invoice) = 0;
    virtual void Correct(int invoice) = 0;
    virtual void Cancel(int invoice) = 0;
};

static void Change(TSampleDocument& d)
{
    // Used by the program's side and in making the plain statements, so that both store the same
    // correction: one piece more on each line, with new totals.
    for (const auto& line : d.fat.FGnlKalemler.KlmList())
        line->STra_GCMIK += 1;
    d.fat.ToplamOlustur();
}

struct TOwnWork : TWork {
    explicit TOwnWork(int count)
    {
        const auto source = Invoice(Lines);
        for (int i = 0; i < count; i++) {
            // The source is given a random customer and random stocks, then copied, and the next
            // round overwrites it. This happens before the clock starts, so the choice of cards
            // costs no measured time.
            CHECK(CariBilgiGetir(Any('C', customers), source->fat.Ust.Cari, source->stocks));
            for (const auto& line : source->fat.FGnlKalemler.KlmList())
                line->STra_KOD = Any('S', stocks);
            invoices.push_back(CopyOf(*source));
        }
    }
    void Make(int i) override { Post(*invoices[size_t(i)]); }
    void Correct(int i) override
    {
        Change(*invoices[size_t(i)]);
        Post(*invoices[size_t(i)]);
    }
    void Cancel(int i) override
    {
        // A refused cancellation ends the whole program, since a speed that includes failures
        // would mean nothing.
        if (TSampleDocument& d = *invoices[size_t(i)]; !d.fat.Iptal(nullptr, false, false, true, fiDefault))
            d.Tell(), std::exit(2);
    }
    std::vector<std::unique_ptr<TSampleDocument>> invoices;
};

// The server plans for books that hold something, and has counted it: in a company it does so by itself. Else the
// program's statements, whose plans it keeps, would go through whole tables that were empty at first.
static void FillBooks()
{
    TOwnWork earlier(500);
    // These invoices are left standing, so that the tables are not empty when the statistics are
    // gathered.
    for (int i = 0; i < 500; i++)
        earlier.Make(i);
    VacuumAnalyze();
}

struct TPlainWork : TWork {
    TPlainWork(int count, const TPlainInvoice& invoice, const std::string& address)
        : connection(PQconnectdb(address.c_str()))
    {
        for (int i = 0; i < count; i++) {
            // The P in place of the first character keeps these invoices apart from those of the
            // program.
            const QString name = 'P' + NextName().mid(1), customer = "'" + Any('C', customers) + "'";
            QString made = invoice.made;
            made.replace("'120001'", customer);
            // Nine characters are a whole quoted code such as 'STK-001'. Each place gets its own
            // random stock, and the search ends because the new codes no longer match.
            for (qsizetype at = 0; (at = made.indexOf("'STK-00", at)) >= 0;)
                made.replace(at, 9, '\'' + Any('S', stocks) + '\'');
            // The correction must name the same customer as the first posting, so both use the one
            // chosen above.
            texts.push_back({Renamed(made, "@invoice@", name),
                Renamed(QString(invoice.corrected).replace("'120001'", customer), "@invoice@", name),
                Renamed(invoice.cancelled, "@invoice@", name)});
        }
    }
    ~TPlainWork() override { PQfinish(connection); }
    void Run(const std::string& text) const
    {
        PGresult* result = PQexec(connection, text.c_str());
        if (PQresultStatus(result) != PGRES_COMMAND_OK)
            std::printf("%s\n", PQresultErrorMessage(result)), std::exit(3);
        PQclear(result);
    }
    void Make(int i) override { Run(texts[size_t(i)][0]); }
    void Correct(int i) override { Run(texts[size_t(i)][1]); }
    void Cancel(int i) override { Run(texts[size_t(i)][2]); }
    std::vector<std::array<std::string, 3>> texts;
    PGconn* const connection;
};

// Steps a second of so many connections that begin each phase together.
using TPhase = std::function<void(TWork& work, int invoice)>;
static std::vector<double> Speed(int connections, int invoices, const std::vector<TPhase>& phases,
    const std::function<std::unique_ptr<TWork>(int count)>& prepare)
{
    // One place more than there are connections, for the thread that holds the clock.
    std::barrier together(connections + 1);
    std::vector<std::unique_ptr<TCoreThread>> threads;
    const int count = invoices / connections;
    for (int i = 0; i < connections; i++)
        threads.push_back(std::make_unique<TCoreThread>([&] {
            // Prepared inside the thread but before the first meeting, so that loading and
            // connecting are not timed.
            const auto work = prepare(count);
            for (const TPhase& phase : phases) {
                // Two meetings for each phase: the first lets all begin together, the second ends
                // it when the slowest is done. The measuring thread below has to arrive just as
                // often, or both sides would wait forever.
                together.arrive_and_wait();
                for (int invoice = 0; invoice < count; invoice++)
                    phase(*work, invoice);
                together.arrive_and_wait();
            }
        }));
    std::vector<double> speeds;
    for (size_t i = 0; i < phases.size(); i++) {
        together.arrive_and_wait();
        const auto begun = std::chrono::steady_clock::now();
        together.arrive_and_wait();
        speeds.push_back(invoices / std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count());
    }
    // The threads use local variables of this function by reference, so they must end before it
    // returns.
    for (const auto& thread : threads)
        thread->Wait();
    return speeds;
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope programs(1, 1);
    // These connections do not go through LogIn, so the search path and k.sube are set in the
    // address.
    const std::string address = "host=" + database.login().host + " user=" + database.login().user
        + " dbname=" + database.login().database + " options='-c search_path=demo,korvan,public -c k.sube=0'";
    MakeCards();
    int failed = 0;
    const std::vector<TPhase> apart = {[](TWork& work, int i) { work.Make(i); },
        [](TWork& work, int i) { work.Correct(i); }, [](TWork& work, int i) { work.Cancel(i); }};
    // One phase holds all three steps, so that one connection may be cancelling while another
    // posts.
    const std::vector<TPhase> mixed = {[](TWork& work, int i) { work.Make(i), work.Correct(i), work.Cancel(i); }};
    const struct {
        const char *name, *settings, *days;
    } ledgers[] = {{"rows for the ledger", "0", "H"}, {"vouchers at once", "1", "H"}, {"vouchers of a day", "1", "E"}};
    for (const auto& [name, settings, days] : ledgers) {
        NeededSession().Connection().run("update tblparam set muhenteg=$1, muhcevrimici=$1", {settings});
        NeededSession().Connection().run("update tblmuhaprm set gunbazaktarim=$1", {days});
        // The new settings are in the tables, but the session still has the old ones; both calls
        // come before the first invoice of this ledger is made.
        session->ParamDoldur();
        ForgetParamQueries();
        if (*days == 'H')  // vouchers of a day stand in the same tables
            FillBooks();
        // Taken anew for each ledger, after the settings have changed, because the statements have
        // to match the rows that the program writes under them.
        const TPlainInvoice invoice = PlainInvoice(*Invoice(Lines), Change);
        const auto compare = [&](int connections, int invoices, const std::vector<TPhase>& phases,
                                 const std::vector<const char*>& names, const std::vector<double>& limits) {
            const auto plain = Speed(connections, invoices, phases,
                [&](int count) { return std::make_unique<TPlainWork>(count, invoice, address); });
            const auto own = Speed(
                connections, invoices, phases, [](int count) { return std::make_unique<TOwnWork>(count); });
            for (size_t i = 0; i < phases.size(); i++) {
                std::printf("%-20s %d connections, %-20s plain %6.0f invoices a second, own %6.0f, ratio %.2f\n", name,
                    connections, names[i], plain[i], own[i], plain[i] / own[i]);
                // The ratio tells how many times slower the program is: 6000 plain against 2000
                // own gives 3, which passes a limit of 4 but not one of 2.
                failed += plain[i] / own[i] > limits[i];
            }
        };
        for (const int connections : {1, Connections})
            compare(connections, Invoices, apart, {"new:", "corrected:", "cancelled:"},
                connections == 1 ? std::vector<double>{4, 4, 4} : std::vector{1.5, 2., 2.});
        // Eight connections with 20 lines an invoice are bound to meet on ten stocks. The numbers
        // are changed while no worker runs, as the workers read them when they prepare, and are
        // set back for the next ledger.
        stocks = 10, customers = 5;
        // they take turns, and each turn includes the making of its journal
        compare(Connections, Invoices / 2, mixed, {"all on the same:"}, {5});
        stocks = 5000, customers = 500;
    }
    // Drops statistics that the session may have kept from an earlier look, so that the count of
    // deadlocks is current.
    NeededSession().Connection().run("select pg_stat_clear_snapshot()");
    const QString deadlocks = Value("select deadlocks from pg_stat_database where datname=current_database()");
    // Amounts with ba '1' count as positive and the others as negative, so a balanced voucher sums
    // to zero. Numbers that begin with V are left out.
    const QString unbalanced = Value("select count(*) from (select 1 from tblmuhfis where fisno not like 'V%' group by "
                                     "ay_kodu, fisno having sum(case ba when '1' then tutar else -tutar end)<>0) v");
    std::printf("deadlocks: %s\nvouchers that do not balance: %s\n", qPrintable(deadlocks), qPrintable(unbalanced));
    // Zero means that the limits were kept, the checks held, no deadlock occurred and the examined
    // vouchers balance.
    return failed + (deadlocks != "0") + (unbalanced != "0") + failures;
}
