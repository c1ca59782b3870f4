// A run that is killed or has a rival leaves whole invoices, and the next one takes just the rest.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "platform/ui/questions.h"
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

enum { Waybills = 8 };

// Invoices without a waybill, waybills that were set aside without an invoice, what the customer owes beside the
// invoices, what the ledger is out of balance, and the waybills that are open.
static const char* const kState =
    "select concat_ws(' ',"
    "(select count(*) from tblfatuirs i where i.ftirsip='1' and not exists (select from tblfatuirs w"
    " where w.ftirsip='A' and w.s_yedek1=i.fatirs_no)),"
    "(select count(*) from tblfatuirs w where w.ftirsip='A' and not exists (select from tblfatuirs i"
    " where i.ftirsip='1' and i.fatirs_no=w.s_yedek1)),"
    "(select coalesce(trim_scale(sum(borc)),0)-120*(select count(*) from tblfatuirs where ftirsip='1') from tblcahar),"
    "(select coalesce(trim_scale(sum(tutar)),0) from tblmuhagec where kayittipi in (1,2)),"
    "(select count(*) from tblfatuirs where ftirsip='3'))";

static void SaveWaybills(const db::Login& login)
{
    const auto session = LogIn({"demo", "demo"}, login);
    const SessionScope inForce(session.get());
    for (int number = 1; number <= Waybills; number++)
        SaveWaybill(QString::number(number), {{"STK-001", 1, 100}});
}

static int RunOnce(const db::Login& login)
{
    const auto session = LogIn({"demo", "demo"}, login);
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers({.Question = [](const QString&, int) { return int(mrYes); }});
    TSampleInvoicing sample;
    sample.options.IrsBir = false;
    return sample.All();
}

// A child must not share a connection of this process, so all work is done in children.
static int InChild(const auto& work)
{
    const pid_t child = fork();
    if (!child) {
        work();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
}

// Killed at one call after another, until a run comes to its end.
static void KilledRuns(const db::Login& login)
{
    InChild([&] { SaveWaybills(login); });
    const auto state = [&] { return std::string(*db::Connect(login)->run(kState)->text(0, 0)); };
    int kills = 0;
    const auto killedRun = [&] {
        const db::ServerCalls calls(20 + 4 * kills, [] { _exit(1); });
        RunOnce(login);
    };
    for (; kills < 200 && InChild(killedRun); kills++)
        if (const std::string found = state(); !found.starts_with("0 0 0 0 "))
            std::printf("after kill %d: %s\n", kills, found.c_str()), failures++;
    CHECK(kills > 10);
    CHECK(state() == "0 0 0 0 0");
}

static void TwoUsers(const db::Login& login)
{
    SaveWaybills(login);
    int made[2] = {};
    std::thread rival([&] { made[1] = RunOnce(login); });
    made[0] = RunOnce(login);
    rival.join();
    CHECK(made[0] + made[1] == Waybills);
    CHECK(*db::Connect(login)->run(kState)->text(0, 0) == "0 0 0 0 0");
}

int main()
{
    std::setbuf(stdout, nullptr);
    KilledRuns(db::TestDatabase().login());
    TwoUsers(db::TestDatabase().login());
    return failures;
}
