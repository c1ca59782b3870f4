// 2,000 marked order lines to a dispatch order, a loading order and waybills, against the same rows as plain
// statements.
#include "bench/bench_database.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/dispatch/screens/loading/tests/shipped_goods.h"
#include "platform/database/test_case.h"

// Takes orders through dispatch, loading and waybill, once with the program's engines and once
// with plain statements that write similar rows. An order is used up by shipping it, so main
// prepares a stock of them before the timing and each run takes the last one. Before that,
// Statements compares how many server calls a short and a long order need. This counter gives each
// order a new number.
static int orders = 0;

// Line n orders item Bn, so an order may have at most as many lines as main has added items. The
// number returned is how the later steps find the order.
static QString AddOrder(int lines)
{
    const QString number = PaddedNumber(QString::number(++orders));
    RunSql(Sql("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, odemetarihi, tipi)"
               " values (0, '6', %1, '120001', current_date, current_date, 2)",
        number));
    RunSql(Sql("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, stra_sipkont, stok_kodu,"
               " sthar_gckod, sthar_htur, sthar_gcmik, sthar_bf, sthar_nf, sthar_kdv, sthar_tarih, depo_kodu)"
               " select 0, '6', %1, '120001', n, n, 'B' || n, 'C', 'H', 10, 100, 100, 20, current_date, 1"
               " from generate_series(1, %2) n",
        number, lines));
    return number;
}

static void ByEngines(const QString& order)
{
    CHECK(MakeDocumentsOfLoadings(Load({order}), RunOf(afSIrs)).documents == 1);
}

// Each step reads its sources, and writes header and lines with their values.
static void Plainly(const QString& order)
{
    // The first character gives way to a P, so 0007 would become P007. The documents stay apart
    // from their order but can be traced to it.
    const QString number = 'P' + order.mid(1);
    // Only the number of source rows is used; the values come from the row pattern, with %1 the
    // document, %2 the order, %3 the line and %4 the item. The rows go out as one INSERT, and each
    // step commits by itself.
    const auto step = [&](const QString& read, const QString& header, const char* insert, const char* row) {
        db::Transaction transaction(Database());
        const auto sources = Database().run(read.toStdString());
        QStringList rows;
        for (size_t line = 1; line <= sources->rows(); line++)
            rows += Sql(row, number, order, line, "B" + QString::number(line));
        RunSql(header);
        RunSql(insert + rows.join(','));
        transaction.commit();
    };
    const char* const shipped = "insert into tblsevktra (tip, belgeno, sipno, sira, sipkont, stokkodu, miktar, "
                                "malfisk, tescari, depo, acik1) values ";
    const auto header = [&](int tip) {
        return Sql(
            "insert into tblsevkmas (sube_kodu, tip, belgeno, tarih, updatekodu) values (0, %1, %2, current_date, 'E')",
            tip, number);
    };
    step(Sql("select * from sevksiparis where fisno = %1", order), header(1), shipped,
        "(1, %1, %2, %3, %3, %4, 10, 0, '120001', 1, null)");
    // The search is by the document number, which the dispatch step has just written, so the steps
    // cannot change places. The order's own number moves to the last column.
    step(Sql("select * from yuklemeview where fisno = %1", number), header(3), shipped,
        "(3, %1, %1, %3, %3, %4, 10, 0, '120001', 1, %2)");
    step(Sql("select * from tblsipatra join faturastsabit using (stok_kodu) where fisno = %1", order),
        Sql("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi) values (0, '3', %1, "
            "'120001', current_date, 2)",
            number),
        "insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_sipnum, sira, stra_sipkont, stok_kodu, "
        "sthar_aciklama,"
        " sthar_gckod, sthar_htur, sthar_gcmik, sthar_bf, sthar_nf, sthar_kdv, sthar_tarih, depo_kodu) values ",
        "(0, '3', %1, %2, %3, %3, %4, '120001', 'C', 'H', 10, 100, 100, 20, current_date, 1)");
    RunSql(Sql("update tblsevktra set irsflag = 1 where tip = 3 and belgeno = %1", number));
}

static size_t Statements(int lines)
{
    // The order is made before the counter is read, so its own inserts stay out of the result.
    const QString order = AddOrder(lines);
    const size_t before = db::CallsOfAllThreads();
    ByEngines(order);
    // The count covers all threads, so statements an engine sends from another thread are
    // included.
    return db::CallsOfAllThreads() - before;
}

int main()
{
    constexpr int kLines = 2000, kRounds = 3;
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 61);
    RunSql(Sql("insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, sube_kodu, isletme_kodu, muh_detaykodu)"
               " select 'B' || n, 'Mal ' || n, 20, 0, 1, 1 from generate_series(1, %1) n",
        kLines));
    // Items that already have a row here keep it.
    RunSql("insert into tblstsabitek (stok_kodu) select stok_kodu from tblstsabit on conflict do nothing");
    QStringList waiting;
    // Three rounds with two sides use six orders, and two more are kept beyond that.
    for (int i = 0; i < 2 * kRounds + 2; i++)
        waiting += AddOrder(kLines);
    RunAsProgram("analyze");
    Statements(20);  // what a session reads once is not counted
    const size_t few = Statements(20), many = Statements(kLines);
    std::printf("statements: %zu for 20 lines, %zu for %d\n", few, many, kLines);
    // For 2000 lines the allowance is 100 statements over the short order. If 20 lines take 40,
    // the long order must stay below 140, while one statement a line would add 1980.
    CHECK(many < few + kLines / 20);  // rows are written in blocks
    // The count has just written thousands of rows, so the statistics are renewed before the
    // timing.
    RunAsProgram("analyze");
    return failures
        + Compare(
            "2,000 lines to dispatch, loading and waybill", 3, kRounds, [&] { Plainly(waiting.takeLast()); },
            [&] { ByEngines(waiting.takeLast()); });
}
