// A failure that a terminal reports takes no longer where 100,000 others are stored.
#include "bench/bench_database.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/entry/exports.h"
#include <QCoreApplication>

// Reports one failure in a company with 100 stored requests and in one with 100,000, and lets
// Compare set the times side by side. Each TWorkshop has a database and a session of its own, and
// fills the request table before the first report.
struct TWorkshop {  // a company that has so many requests
    explicit TWorkshop(int requests)
    {
        const SessionScope inForce(session.get());
        Database().run("insert into tblfailureprequisition (isletme_kodu, sube_kodu, code, owner, status, preqdate,"
                       " maktip, makinckeyno, kategori, oncelik, perinckeyno, kayityapankul, kayittarihi)"
                       " select 1, 0, lpad(n::text, 15, '0'), '1', '0', now(), 0, 1, 1, 0, 1, 'DEMO', now()"
                       " from generate_series(1, $1::int) n",
            {std::to_string(requests)});
        // The planner gets its statistics on the new rows now, not at some moment during the
        // measuring.
        RunAsProgram("analyze tblfailureprequisition");
    }
    void Report()
    {
        const QString answer = InvoiceModule()->YeniTalepAc(
            *session, {.owner = 1, .machine = 1, .worker = 1, .description = "Titriyor"});
        // A refused request ends the program, so it cannot pass for a quick one.
        if (!answer.startsWith("AA-"))
            std::printf("%s\n", qPrintable(answer)), std::exit(1);
    }
    // Must stand before the session, which logs in to it and has to be destroyed first.
    db::TestDatabase database;
    std::unique_ptr<TBasisClass> session = LogIn({"demo", "demo"}, database.login());
};

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    TWorkshop small(100), large(100'000);
    return Compare(
        "a reported failure, 100 and 100,000 stored", 1.5, 101, [&] { small.Report(); }, [&] { large.Report(); });
}
