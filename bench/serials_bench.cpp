// Many serials on one line, picking among many movements, and the balance check of a long document.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/stock/balance.h"
#include "module/stock/serials/serial_entry.h"
#include "module/stock/serials/serial_writer.h"
#include "bench/bench_database.h"

// Measures writing 5000 serials for one line, picking 1000 among 100,000 movements, and checking
// the balances of 500 lines. Round trips are counted by listening to the server calls while the
// work runs, and the first two jobs are also timed against plain SQL. The three share one database
// and session but use different items, so their rows do not mix. Each returns how many limits it
// missed, and main adds these up.
static size_t RoundTrips(const auto& work)
{
    const db::ServerCalls heard;
    work();
    return heard.texts.size();
}

static int Saving()
{
    // The serials need a stock movement to belong to, so one is inserted here and its new key is
    // kept for both sides.
    const int line = QString::fromUtf8(
        *Database()
             .run(
                 "insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,sthar_tarih,sthar_gckod,sthar_htur,sthar_ftirsip,"
                 "fisno,sthar_gcmik) values (0,1,'TKP-001',current_date,'G','J','2','F1',5000) returning inckeyno")
             ->text(0, 0))
                         .toInt();
    const auto own = [line](int count) {
        // Nothing commits this transaction, so its rows are rolled back at the end of the call and
        // each round starts from the same table.
        const db::Transaction undone(Database());
        TSeriGirisi entry({.StokKodu = "TKP-001", .Miktar = double(count), .Tarih = Today(), .Depo = 1}, {});
        entry.AddRange({"N", "00001", count});
        ReplaceLineSerials({{line, entry.Filled()}});
    };
    const auto plain = [line] {
        const db::Transaction undone(Database());
        std::string sql = "insert into tblseritra (sube_kodu,depokod,stok_kodu,tarih,gckod,belgetip,belgeno,kayit_tipi,"
                          "miktar,init_miktar,stra_inc,seri_no) values ";
        for (int i = 1; i <= 5000; i++)
            sql += (i > 1 ? "," : "") + ("(0,1,'TKP-001',current_date,'G','J','F1','A',1,1," + std::to_string(line))
                + ",'N" + std::to_string(i) + "')";
        Database().run(sql);
    };
    // A first run takes the reads that happen once, which would otherwise make the count for 5
    // serials too high.
    own(5);
    const size_t few = RoundTrips([&] { own(5); }), many = RoundTrips([&] { own(5000); });
    std::printf("round trips: %zu for 5 serials, %zu for 5000\n", few, many);
    // The number of round trips must not depend on the number of serials, so any difference counts
    // as a miss.
    return (few != many) + Compare("5000 serials, from the range to the rows", 2, 5, plain, [&] { own(5000); });
}

static int Picking()
{
    // Rows 0 to 50999 bring in L0 to L50999, and the other 49,000 take L0 to L48999 out again.
    // That leaves 2000 serials with a balance of 1, twice what is picked. Entry dates climb with n
    // while expiry dates fall, each starting over after 900 or 700 rows, so the two orders rank
    // the serials differently.
    Database().run(
        "insert into tblseritra (sube_kodu,depokod,stok_kodu,kayit_tipi,miktar,seri_no,gckod,tarih,"
        "son_kullanma_tarihi) select 0,1,'TKP-002','A',1,'L'||n%51000,case when n<51000 then 'G' else 'C' end,"
        "date '2020-01-01'+n%900,date '2030-01-01'-n%700 from generate_series(0,99999) n");
    // Fresh statistics let the planner see the rows just loaded.
    RunAsProgram("analyze tblseritra");
    // The yardstick only finds the serials still in stock; it neither sorts nor picks them.
    const auto plain = [] {
        Database().run("select seri_no, sum(case gckod when 'G' then miktar else -miktar end) from tblseritra where "
                       "stok_kodu='TKP-002' and depokod=1 and sube_kodu=0 group by 1 "
                       "having sum(case gckod when 'G' then miktar else -miktar end)>0");
    };
    int missed = 0;
    for (const auto& [name, order] : {std::pair{"FIFO", TPickOrder::Fifo}, {"FEFO", TPickOrder::Fefo}}) {
        const auto own = [&] {
            TSeriGirisi entry({.StokKodu = "TKP-002", .Miktar = 1000, .Gc = 'C', .Tarih = Today(), .Depo = 1}, {});
            entry.Pick(order);
            // Checked on each run, the timed ones included, because a pick that came up short
            // would be fast for the wrong reason.
            missed += entry.Rows.size() != 1000;
        };
        const size_t trips = RoundTrips(own);
        std::printf("%s of 1000 among 100,000 movements: %zu round trips\n", name, trips);
        missed += (trips > 3) + Compare(name, 2, 5, plain, own);
    }
    return missed;
}

static int Checking()
{
    Database().run("insert into tblsthar (sube_kodu,depo_kodu,stok_kodu,sthar_tarih,sthar_gckod,sthar_gcmik) "
                   "select 0,1,'B'||n,current_date,'G',5 from generate_series(1,500) n");
    TItemBalance balances({.Branch = 0, .Date = Today()});
    // Each item has 5 in stock and is asked for i % 10, so 6, 7, 8 and 9 are too much and exactly
    // 5 is not. That is 4 lines in 10, the 200 shortfalls expected below.
    for (int i = 1; i <= 500; i++)
        balances.AddItem('B' + QString::number(i), {}, 1, i % 10, 'C');
    const size_t trips = RoundTrips([&] { balances.GetBalances(true); });
    std::printf("balances of 500 lines: %zu round trips\n", trips);
    return trips > 3 || balances.Shortfalls().size() != 200;
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    int missed = 0;
    for (const auto measure : {Saving, Picking, Checking})
        missed += measure();
    return missed;
}
