// Orders to invoices by the bulk run, against the same rows as plain statements; and its list among many order lines.
// An argument divides the sizes, for a quick look.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include "platform/database/test_case.h"

// Measures the bulk run that turns orders into invoices, and then its list of open orders.
// Orders() converts one sample, keeps the resulting rows as text, and lets Compare time that text,
// renamed for each order, against Convert(). Both sides take orders from one running number, so
// none is used twice. OpenList() adds more orders and times the list against its own bare
// statement. The sum of missed limits becomes the exit code.
static PGconn* plain;
static void Send(const QString& sql)
{
    // PQexec stops at the first failing statement of a text and gives back the last result, so one
    // check covers the whole text.
    PGresult* answer = PQexec(plain, sql.toUtf8());
    if (PQresultStatus(answer) == PGRES_FATAL_ERROR)
        std::printf("%s\n", PQerrorMessage(plain)), std::exit(2);
    PQclear(answer);
}

static int orderCount = 0;
// Fifteen digits, zero-filled: 7 becomes 000000000000007. The lpad in AddOrders must give the same
// form, or the copies are not found by name.
static QString OrderName(int n) { return QString("%1").arg(n, 15, 10, QChar('0')); }

// Copies of one saved order, numbered on from it.
static void AddOrders(int count, int lines)
{
    std::vector<TSampleLine> wanted;
    for (int i = 0; i < lines; i++)
        wanted.push_back({i % 2 ? "STK-001" : "STK-003", i + 1.0, 100.0 + i});
    // The first order is saved by the program; the insertions below copy it to the numbers that
    // follow. With count 1 the series runs from n+1 to n and is empty, so nothing is copied.
    const QString first = OrderName(++orderCount);
    SaveOrder(first, "120001", wanted);
    for (const auto& [table, column] : {std::pair{"tblsipamas", "fatirs_no"}, {"tblsipatra", "fisno"}})
        Send(Sql("insert into %1 select copied.* from %1 t, generate_series(%3,%4) n, jsonb_populate_record(t,"
                 " jsonb_build_object('%2', lpad(n::text,15,'0'), 'inckeyno', nextval('sipatra_seq'))) copied"
                 " where t.%2=%5",
            SqlPiece{table}, SqlPiece{column}, orderCount + 1, orderCount + count - 1, first));
    orderCount += count - 1;
    Send("analyze");
}

static void Convert(int first, int count)
{
    TSampleRun run(afSFat, qPrintable(NextName()));
    // The run numbers its invoices on from the name it was given. Moving the shared counter past
    // them keeps a later NextName() from repeating one.
    number += count;
    run.filter.OrderNoBegin = OrderName(first);
    run.filter.OrderNoEnd = OrderName(first + count - 1);
    // The results hold one '>' for each converted order; any other count ends the program, as a
    // partial run would make the times meaningless.
    if (const QString results = run.All(); results.count('>') != count)
        std::printf("%s\n", qPrintable(results.left(300))), std::exit(2);
}

// The plain side reads each order, and sends the rows that the first one gave.
static int Orders(const char* what, int count, int lines, int rounds)
{
    int next = orderCount + 1;
    const QString sample = OrderName(next);
    // One order for the sample and count for each side in rounds + 1 passes: 1,000 orders and 1
    // round need 1 + 2 * 1000 * 2 = 4,001.
    AddOrders(1 + 2 * count * (rounds + 1), lines);
    // The name that NextName() will give inside Convert(), worked out beforehand so that the rows
    // can be read back by it.
    const QString invoice = QString("B%1").arg(number + 1, 14, 10, QChar('0'));
    const size_t before = db::CallsOfAllThreads();
    Convert(next++, 1);
    const size_t calls = db::CallsOfAllThreads() - before;
    std::printf("%s: %zu calls for one order\n", what, calls);
    const QString rows = Statements(invoice);
    const auto byStatements = [&] {
        for (int i = 0; i < count; i++) {
            const QString order = OrderName(next++), name = NextName();
            Send(Sql("select * from tblsipamas where ftirsip='6' and fatirs_no=%1; select * from tblsipatra t join "
                     "tblstsabit using (stok_kodu) where t.sube_kodu=0 and sthar_ftirsip='6' and fisno=%1",
                order));
            // Each invoice gets its own range of 2,000 keys, enough for the longest order here:
            // number 5 starts at 100,010,000.
            Send(QString(rows)
                     .replace(invoice, name)
                     .replace(sample, order)
                     .replace("@voucher@", name)
                     .replace("@base@", QString::number(100'000'000 + number * 2000)));
        }
    };
    // std::exchange hands over the old position and moves next on by count in one step.
    const auto byRun = [&] { Convert(std::exchange(next, next + count), count); };
    // The limit of 100 calls is judged only for long orders; the run over short ones is held to
    // its time alone.
    return Compare(what, 2, rounds, byStatements, byRun) + (lines > 100 && calls > 100);
}

static int OpenList(int orders)
{
    AddOrders(orders, 20);
    TSampleRun run;
    // Built from the same filter and options as the list, so the ratio shows what the program adds
    // to the bare query.
    const QString statement = bulk_conversion::OrderListStatement(run.prm, run.filter, run.options);
    const auto list = [&] { run.engine.GetOrderList(run.filter, run.options); };
    const size_t before = db::CallsOfAllThreads();
    list();
    const size_t calls = db::CallsOfAllThreads() - before;
    std::printf("the list: %zu calls\n", calls);
    return Compare(
               "open orders among 200,000 lines", 2, 5, [&] { Send(statement); }, list)
        + (calls > 5);
}

int main(int count, char** arguments)
{
    // Text that is no number reads as 0 and is raised to 1, which avoids a division by zero. An
    // argument of 10 gives 200 lines and 100 orders.
    const int smaller = count > 1 ? std::max(std::atoi(arguments[1]), 1) : 1;
    const TBenchSession bench;
    plain = bench.plain;
    const auto session = LogIn({"demo", "demo"}, bench.database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 170);
    int missed = Orders("one order of 2,000 lines", 1, 2000 / smaller, 3);
    missed += Orders("1,000 orders of 20 lines", 1000 / smaller, 20, 1);
    return missed + OpenList(10'000 / smaller);
}
