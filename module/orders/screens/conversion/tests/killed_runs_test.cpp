// The program dies before every third call of a run in turn: only whole documents stay, and the next run makes just the
// rest.
#include "module/dispatch/screens/loading/tests/shipped_goods.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include "module/orders/engine/offers/offer_conversion.h"
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// The exit status of a child that died at its fatal call; otherwise a child returns its count of
// failures.
constexpr int kDied = 100;

// A child must not share a connection with this process, so each has one only while it works. Call 0 never comes.
static int InOwnProgram(const db::Login& login, int fatalCall, void (*work)())
{
    // The child leaves by _exit, so destructors and exit handlers copied from the parent do not
    // run in it. As _exit does not flush stdio either, its messages are flushed by hand.
    const pid_t child = fork();
    if (!child) {
        const auto session = LogIn({"demo", "demo"}, login);
        const SessionScope inForce(session.get());
        const ProgramScope program(1, 170);
        // Set up after the login, so the calls of the login are not counted. Ending in the
        // callback skips every rollback and destructor: the server just loses its client.
        const db::ServerCalls calls(fatalCall, [] { _exit(kDied); });
        work();
        std::fflush(stdout);
        _exit(failures);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A child ended by a signal counts as 1, which is neither success nor kDied, so the case
    // fails.
    return WIFEXITED(status) ? WEXITSTATUS(status) : 1;
}

// Waits until no other client is connected to this database, since an open transaction of the dead
// program might not be rolled back yet. The figures then come from one statement, joined by
// blanks. concat_ws leaves out nulls, so a figure must not be null or the text would be one number
// short.
static QString StateOnceAlone(const db::Login& login, const QStringList& figures)
{
    const auto connection = db::Connect(login);
    const std::string others = "select count(*) from pg_stat_activity where datname=current_database() and "
                               "backend_type='client backend' and pid<>pg_backend_pid()";
    while (*connection->run(others)->text(0, 0) != "0")  // the server needs a moment to see that the program is gone
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    const QString statement = "select concat_ws(' ', (select " + figures.join("), (select ") + "))";
    return QString::fromUtf8(*connection->run(statement.toStdString())->text(0, 0));
}

static QStringList BothOrders() { return {PaddedNumber("1"), PaddedNumber("2")}; }

// Three pieces in two lines, for each of two customers.
template <TAltFat kind> static void TwoDocuments()
{
    for (const auto& [number, customer] : {std::pair{"1", "120001"}, {"2", "120002"}})
        SaveOrder(
            QString(number), customer, {{"STK-001", 1, 100}, {"STK-002", 2, 100}},
            [](TGnlFat& document) {
                for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
                    line->STra_SIPKONT = line->Sira;
            },
            kind);
}

// The flag is a template argument so that each variant fits the plain function pointer in the
// table of cases.
template <bool asOne> static void LoadedTruck()
{
    TwoDocuments<afSSip>();
    AddTrucks();
    Load(BothOrders());
    Switch("TRANS_TUM_BELGE", asOne);
}

// The errors are not looked at here; the counts in the database decide whether the run was right.
static void OrderTheRequests()
{
    TChosenOfferLines lines;
    for (const auto& line : ReadOpenOfferLines({.kind = afSatTalep}))
        lines.push_back(*line);
    THataForm errors;
    ConvertOfferLines({.way = fromSatTalepToSiparis,
                          .number = "M00000000000001",
                          .date = Today(),
                          .delivery = Today(),
                          .closeSources = true},
        lines, errors);
}

// Both orders go into one dispatch, hence its end state "1 4": one head and four lines.
static void DispatchTheOrders()
{
    TShippingOrder dispatch(stSevk, GetFatParam(afSSip));
    dispatch.Open(dispatch.NextNumber());
    TRiskListesi noRisk({}, dispatch.Prm, stSevk);
    dispatch.AddLines(LinesOfOrders(BothOrders(), nullptr), noRisk);
}

static void MakeWaybills()
{
    MakeDocumentsOfLoadings(KeysOf("select inckeyno from tblsevktra where tip = 3"), RunOf(afSIrs));
}

int main()
{
    const QString headers = "count(*) from tblfatuirs", lines = "count(*) from tblsthar",
                  links = "count(*) from tblbelgebaglanti",
                  delivered = "trim_scale(sum(coalesce(firma_dovtut, 0))) from tblsipatra",
                  shipped = "count(*) from tblsevktra where irsflag = 1";
    // Each state lists the figures in their order. For invoices "1 2 1 1 3" is one whole document:
    // one head, two lines, one account row, one link and three pieces delivered; "2 4 2 2 6" is
    // both. With TRANS_TUM_BELGE on, the two waybills are kept or lost together, so that case has
    // no state with one.
    const struct {
        const char* what;
        void (*prepare)(), (*run)();
        QStringList figures, states;  // the last is the end
    } cases[] = {{"requests to orders", TwoDocuments<afSatTalep>, OrderTheRequests,
                     {"count(*) from tblsipamas", "count(*) from tblsipatra", links,
                         "count(*) from tbltekliftra where sthar_htur = 'K'"},
                     {"0 0 0 0", "1 2 1 2", "2 4 2 4"}},
        {"orders to invoices", TwoDocuments<afSSip>, [] { TSampleRun().All(); },
            {headers, lines, "count(*) from tblcahar", links, delivered}, {"0 0 0 0 0", "1 2 1 1 3", "2 4 2 2 6"}},
        {"dispatch", TwoDocuments<afSSip>, DispatchTheOrders, {"count(*) from tblsevkmas", "count(*) from tblsevktra"},
            {"0 0", "1 4"}},
        {"waybills", LoadedTruck<false>, MakeWaybills, {headers, lines, delivered, shipped},
            {"0 0 0 0", "1 2 3 2", "2 4 6 4"}},
        {"waybills as one", LoadedTruck<true>, MakeWaybills, {headers, lines, delivered, shipped},
            {"0 0 0 0", "2 4 6 4"}}};
    for (const auto& [what, prepare, run, figures, states] : cases) {
        const db::TestDatabase database;
        CHECK(InOwnProgram(database.login(), 0, prepare) == 0);
        int call = 0, end = kDied;
        // The database is not reset between rounds: each run starts from what the dead one left.
        // The fatal call moves on by three, to 3, 6, 9 and so on, until a run lives to its end.
        while (end == kDied) {
            end = InOwnProgram(database.login(), call += 3, run);
            const QString state = StateOnceAlone(database.login(), figures);
            // After a death any listed state will do. A run that survives must report no failures,
            // reach the last state and have come after at least three deaths, as the first call
            // number above 10 is 12. The loop condition then ends the case.
            if (end == kDied ? states.contains(state) : end == 0 && state == states.last() && call > 10)
                continue;
            std::printf("%s, call %d, end %d: %s\n", what, call, end, qPrintable(state)), failures++;
            // Text left in the buffer would be copied into the next child and printed again by its
            // flush.
            std::fflush(stdout);
            break;
        }
    }
    return failures;
}
