// The open list of the dispatch order among 200,000 order lines, and 2,000 marked lines to a dispatch and a loading
// order. "dispatch_bench 10" works on a tenth.
#include "bench/bench_database.h"
#include "bench/large_company.h"
#include "module/core/session/tests/as_program.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/risk.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/params/params.h"
#include "platform/database/test_case.h"

// Fills the order tables, times the program's list of open order lines against a bare select, then
// turns 2,000 of these lines into a dispatch and the dispatch into a loading order. The keys
// travel through marked, which the list fills and the shipping reads, so the list has to run
// first. Round trips are counted in separate calls outside the timed rounds, and every missed
// limit adds one to the exit code.
constexpr int kMarked = 2000;

// Orders of 20 lines; one in ten is open.
static void FillOrders(int orders)
{
    const auto run = [](const QString& sql) { Database().run(sql.toStdString()); };
    // Every tenth order, 10, 20, 30 and so on, gets tipi 2; the next statement turns that into 'H'
    // on its lines.
    run(Sql("insert into tblsipamas (sube_kodu, ftirsip, fatirs_no, cari_kodu, tipi, tarih) select 0, '6',"
            " lpad(i::text, 15, '0'), '120001', case i % 10 when 0 then 2 else 1 end, current_date from "
            "generate_series(1, %1) i",
        orders));
    run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, sira, stra_sipkont, stok_kodu, "
        "sthar_gcmik,"
        " sthar_htur, depo_kodu, sthar_testar, sthar_nf, sthar_kdv) select 0, '6', fatirs_no, cari_kodu, n, n,"
        " 'STK-00'||(1 + n % 5), n, case tipi when 2 then 'H' else 'K' end, 1, tarih, 10, 20"
        " from tblsipamas, generate_series(1, 20) n");
    RunAsProgram("analyze");
}

static size_t CallsOf(const auto& work)
{
    const size_t before = db::CallsOfAllThreads();
    work();
    return db::CallsOfAllThreads() - before;
}

// Open needs a number before lines can go in, and Complete ends the document. The risk list covers
// 120001, the one customer that all orders here belong to.
static TShippingOrder Ship(TSevkTip tip, const PARAM& prm, const std::vector<int>& sources)
{
    TShippingOrder order(tip, prm);
    order.Open(order.NextNumber());
    TRiskListesi risk({"120001"}, prm, tip);
    order.AddLines(sources, risk);
    order.Complete();
    return order;
}

int main(int argc, char** argv)
{
    TBenchSession bench;
    // At least 1,000 orders: a tenth of them open, with 20 lines each, gives just the 2,000 lines
    // that are marked later.
    FillOrders(std::max(TCompanySize::OfArguments(argc, argv).invoices / 20, 1000));
    const PARAM prm = GetFatParamRecord(TParamPart::Sales);
    const auto plain = [&](const QString& sql) { PQclear(PQexec(bench.plain, sql.toUtf8())); };

    std::vector<int> marked;
    // Clears first, because it is called once per round and again for the count; marked then holds
    // the keys of the last call alone.
    const auto list = [&] {
        marked.clear();
        for (const auto& line : ListOpenOrderLines(prm, {}, TOpenOrderSort::ByStock).rows)
            marked.push_back(line->Key);
    };
    const QString bare = "select * from sevksiparis where " + OpenOrderCondition(prm) + " order by fisno, stokkodu";
    int missed = Compare(
        "open order lines", 2, 3, [&] { plain(bare); }, list);
    const size_t listCalls = CallsOf(list);
    // Cuts the list to its first 2,000 keys. A shorter list would be filled up with zeros, which
    // are no keys.
    marked.resize(kMarked);

    const auto ship = [&] {
        // Both sides empty the tables first, so no round meets the documents of the one before.
        plain("truncate tblsevktra, tblsevkmas");
        const TShippingOrder dispatch = Ship(stSevk, prm, marked);
        // The loading order is made from the lines of the dispatch, so its sources are their keys
        // and not those of the orders.
        std::vector<int> lines;
        for (const TSevkTra& line : dispatch.Lines())
            lines.push_back(line.INCKEYNO);
        missed += Ship(stYukleme, prm, lines).Lines().size() != kMarked;
    };
    const auto shipPlainly = [&] {
        plain("truncate tblsevktra, tblsevkmas");
        // Each document goes to the server as one text with its own transaction, so 2,001 inserts
        // cost one round trip.
        for (const int tip : {stSevk, stYukleme}) {
            QString sql = Sql("begin; insert into tblsevkmas (sube_kodu, tip, belgeno) values (0, %1, 'P');", tip);
            for (int line = 1; line <= kMarked; line++)
                sql += Sql(
                    "insert into tblsevktra (tip, belgeno, sira, sipno, sipkont, tescari, stokkodu, miktar, malfisk,"
                    " depo) values (%1, 'P', %2, 'P', %2, '120001', 'STK-001', 5, 0, 1);",
                    tip, line);
            plain(sql + "commit");
        }
    };
    // ship adds to missed while Compare runs. That is kept, since the right side of += is
    // evaluated before missed is read.
    missed += Compare("2,000 lines to dispatch and loading", 3, 3, shipPlainly, ship);
    const size_t shipCalls = CallsOf(ship);
    std::printf("statements: %zu for the list (limit 5), %zu for both documents (limit 80)\n", listCalls, shipCalls);
    return missed + (listCalls > 5) + (shipCalls > 80);
}
