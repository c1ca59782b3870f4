// Posting 1,000 invoices of 20 lines, one after another and with eight connections, beside the same rows as plain statements. Rows for the ledger, then vouchers at once.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/session/login.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/param_rows.h"
#include <barrier>
#include <random>

static constexpr int Invoices = 1000, Lines = 20, Connections = 8;

// Invoices a second, written by so many connections that begin together.
template <class T> static double Speed(int connections, const std::function<std::vector<T>(int count)>& prepare, const std::function<void(std::vector<T>&)>& write)
{
    std::barrier start(connections + 1);
    std::vector<std::unique_ptr<TCoreThread>> threads;
    for (int i = 0; i < connections; i++)
        threads.push_back(std::make_unique<TCoreThread>([&] {
            std::vector<T> invoices = prepare(Invoices / connections);
            start.arrive_and_wait();
            write(invoices);
            start.arrive_and_wait();
        }));
    start.arrive_and_wait();
    const auto begun = std::chrono::steady_clock::now();
    start.arrive_and_wait();
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count();
    for (const auto& thread : threads)
        thread->Wait();
    return Invoices / seconds;
}

// As a wholesaler has them: invoices that go out at the same moment seldom share a customer or a stock.
static void MakeCards()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run("insert into tblstsabit select (jsonb_populate_record(s, jsonb_build_object('stok_kodu', 'S'||n))).* from tblstsabit s, generate_series(1,5000) n where stok_kodu='STK-001'");
    database.run("insert into tblcasabit select (jsonb_populate_record(c, jsonb_build_object('cari_kod', 'C'||n))).* from tblcasabit c, generate_series(1,500) n where cari_kod='120001'");
    database.run("analyze");
}
static QString Any(char kind, int of) { thread_local std::mt19937 random(std::random_device{}()); return QChar(kind) + QString::number(1 + random() % unsigned(of)); }

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    const std::string address = "host=" + database.login().host + " user=" + database.login().user + " dbname=" + database.login().database + " options='-c search_path=demo,korvan,public -c k.sube=0'";
    const auto Deadlocks = [&] { return Value("select deadlocks from pg_stat_database where datname=current_database()").toInt(); };
    MakeCards();
    int failed = 0;
    const struct { const char *name, *settings, *days; } ledgers[] = {{"rows for the ledger", "0", "H"}, {"vouchers at once", "1", "H"}, {"vouchers of a day", "1", "E"}};
    for (const auto& [name, settings, days] : ledgers) {
        NeededSession().Connection().run("update tblparam set muhenteg=$1, muhcevrimici=$1", {settings});
        NeededSession().Connection().run("update tblmuhaprm set gunbazaktarim=$1", {days});
        session->ParamDoldur();
        ForgetParamQueries();
        const auto sample = CopyOf(*Invoice(Lines));
        Post(*sample);
        const QString known = sample->fat.Ust.FatIrs_No, statements = Statements(known);
        for (const int connections : {1, Connections}) {
            const double plain = Speed<std::string>(connections, [&](int count) {
                std::vector<std::string> invoices;
                for (int i = 0; i < count; i++) {
                    QString text = statements;
                    text.replace("'120001'", '\'' + Any('C', 500) + '\'');
                    for (qsizetype at = 0; (at = text.indexOf("'STK-00", at)) >= 0;)
                        text.replace(at, 9, '\'' + Any('S', 5000) + '\'');
                    invoices.push_back(Renamed(text, known));
                }
                return invoices;
            }, [&](std::vector<std::string>& invoices) {
                PGconn* connection = PQconnectdb(address.c_str());
                for (const std::string& invoice : invoices) {
                    PGresult* result = PQexec(connection, invoice.c_str());
                    if (PQresultStatus(result) != PGRES_COMMAND_OK)
                        std::printf("%s\n", PQresultErrorMessage(result)), std::exit(3);
                    PQclear(result);
                }
                PQfinish(connection);
            });
            const double own = Speed<std::unique_ptr<TSampleDocument>>(connections, [&](int count) {
                const auto source = Invoice(Lines);
                std::vector<std::unique_ptr<TSampleDocument>> invoices;
                for (int i = 0; i < count; i++) {
                    source->fat.Ust.Cari.Kod = Any('C', 500);
                    for (const auto& line : source->fat.FGnlKalemler.KlmList())
                        line->STra_KOD = Any('S', 5000);
                    invoices.push_back(CopyOf(*source));
                }
                return invoices;
            }, [&](std::vector<std::unique_ptr<TSampleDocument>>& invoices) {
                for (const auto& invoice : invoices)
                    Post(*invoice);
            });
            std::printf("%-20s %d connections: plain %6.0f invoices a second, own %6.0f, ratio %.2f\n", name, connections, plain, own, plain / own);
            failed += plain / own > 4;
        }
    }
    NeededSession().Connection().run("select pg_stat_clear_snapshot()");
    std::printf("deadlocks: %d\n", Deadlocks());
    const QString unbalanced = Value("select count(*) from (select 1 from tblmuhfis where fisno not like 'V%' group by ay_kodu, fisno having sum(case ba when '1' then tutar else -tutar end)<>0) v");
    std::printf("vouchers that do not balance: %s\n", qPrintable(unbalanced));
    return failed + (Deadlocks() != 0) + (unbalanced != "0");
}
