// The costs of a stock with five years of movements, some of which bear a distributed cost: the same rows as a plain
// read, in one statement, whatever the method; alone in its table, and among a million lines of other stocks.
#include "bench/bench_database.h"
#include "module/core/session/tests/as_program.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "platform/database/test_case.h"

// Times the cost calculation of one stock against a plain read of the same rows. Fill lays down
// the two stocks that are measured and FillOthers adds the crowd, so the same three comparisons
// run first on a small table and then on a large one, each time after a fresh analyze. The exit
// code adds up what Compare returns, plus one if a calculation with distributed costs takes more
// than two round trips.
static void Run(const char* sql) { Database().run(sql); }

// Years of receipts and issues, all of one supplier and one customer; a thirtieth are price differences of a third one
// without goods, who has to be looked for. Half of those correct an invoice that is known.
static void Fill()
{
    // The whole division n / 22 puts 22 rows on a day: row 40000 falls 1818 days after the start,
    // on 2025-12-24, so the cost date 2025-12-31 in main takes in every row.
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, fisno, sthar_tarih, "
        "sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf, sthar_iaf, c_yedek6)"
        " select 0, 1, 'YILLIK', 'J', '2', n, date '2021-01-01' + n / 22, case when n % 3 = 0 then 'C' else 'G' end,"
        " 1 + n % 7, 10 + n % 11, 12 + n % 11, 0, '' from generate_series(1, 40000) n");
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, fisno, sthar_aciklama,"
        " sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf, sthar_iaf, c_yedek6)"
        " select 0, 1, 'FARKLI', case when n % 30 <> 0 then 'J' else 'E' end, case n % 3 when 1 then '1' else '2' end, "
        "n,"
        " case when n % 30 = 0 then '120002' when n % 3 = 1 then '120001' else '320001' end,"
        " date '2021-01-01' + n / 22, case n % 3 when 1 then 'C' else 'G' end, case when n % 30 <> 0 then 1 + n % 7 "
        "else 0"
        " end, 10 + n % 11, 12 + n % 11, 0, '' from generate_series(1, 40000) n");
    // Ties difference row n to the row just before it: 60 goes with 59, a 'J' row on the same side
    // '2'. Rows 30, 90, 150 and so on get no such link.
    Run("insert into tblfiyfarkmas (sube_kodu, ftirsip, fatirs_no, cari_kodu, farkftirsip, farkfatno)"
        " select 0, '2', n - 1, '120002', '2', n from generate_series(60, 40000, 60) n");
    Run("insert into tblhizmetmaliyetfistra (inckeyno, masinckeyno, dagitimtipi) values (1, 1, 0)");
    Run("insert into tblhizmetmaliyetstharfistra (masinckeyno, stharinckeyno, dagitimyapilacak, tutar)"
        " select 1, inckeyno, 'E', 0.5 from tblsthar where stok_kodu = 'YILLIK' and inckeyno % 10 = 0");
}

static void FillOthers()
{
    Run("set session_replication_role = replica");  // without triggers
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_htur, sthar_ftirsip, fisno, sthar_aciklama,"
        " sthar_tarih, sthar_gckod, sthar_gcmik, sthar_nf, sthar_bf) select 0, 1, 'S' || n % 5000, 'J', '1', n / 5,"
        " '120001', date '2021-01-01' + n / 550, 'C', 1, 10, 10 from generate_series(1, 1000000) n");
    Run("insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi, update_kodu)"
        " select 0, '1', n, '120001', date '2021-01-01' + n / 110, 2, case when n % 2000 = 0 then 'Y' end"
        " from generate_series(0, 200000) n");
    Run("insert into tblfiyfarkmas (sube_kodu, ftirsip, fatirs_no, cari_kodu, farkftirsip, farkfatno)"
        " select 0, '1', n, '120001', '1', 'F' || n from generate_series(1, 50000) n");
    Run("reset session_replication_role");
}

int main()
{
    TBenchSession bench;
    const auto plain = [&](const char* stock) {
        // The text is put together once, when the closure is made, so the timed call only sends it
        // and takes the answer.
        return [&,
                   sql = "select inckeyno, sthar_tarih, sthar_gckod, sthar_htur, sthar_gcmik, sthar_nf, sthar_bf, "
                         "sthar_iaf, sthar_odegun, firma_dovtut, yapkod from tblsthar where stok_kodu = '"
                       + std::string(stock) + "' and sube_kodu = 0 order by sthar_tarih, inckeyno"] {
            PQclear(PQexec(bench.plain, sql.c_str()));
        };
    };
    const auto own = [](const char* stock, TEkMaliyetVar mode) {
        // Each run builds its own TStockCosts, so nothing held in the object carries over to the
        // next run.
        return [=] { TStockCosts({.stock = stock, .EkMaliyetVar = mode}).Cost(TCostMethod::Monthly, {2025, 12, 31}); };
    };
    int failures = 0;
    Fill();
    for (const bool amongOthers : {false, true}) {
        if (amongOthers) {
            FillOthers();
            std::puts("Among a million lines of other stocks");
        }
        RunAsProgram(
            "analyze tblsthar, tblfatuirs, tblfiyfarkmas, tblhizmetmaliyetfistra, tblhizmetmaliyetstharfistra");
        failures += Compare("monthly average, stored prices", 4, 9, plain("YILLIK"), own("YILLIK", emvNo));
        failures += Compare("monthly average, with distributed costs", 5, 9, plain("YILLIK"), own("YILLIK", emvYes));
        failures += Compare("monthly average, with price differences", 5, 9, plain("FARKLI"), own("FARKLI", emvNo));
    }
    const db::ServerCalls heard;
    own("YILLIK", emvYes)();
    std::printf("%zu round trips (limit 2)\n", heard.texts.size());
    return failures + (heard.texts.size() > 2);
}
