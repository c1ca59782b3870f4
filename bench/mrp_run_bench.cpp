// Material planning of 10,000 stocks in five levels, beside the plain work: reading the same tables and writing the
// same rows. Its round trips are those of 100 stocks.
#include "bench/bench_database.h"
#include "module/core/session/tests/as_program.h"
#include "module/mrp/engine/run/mrp_process.h"
#include "platform/base/check.h"

// Plans 10,000 stocks in five levels and compares the time with plain reads and writes of the same
// tables. MakeStocks builds the stocks anew, and Plan runs the process and splits its time by the
// status messages it sends. RoundTrips is called for 100 stocks and then for 10,000, and the
// larger set stays in the database for the timings after it. The round trips must be equal for
// both sizes and at most 40, and the usual run may take one second.
static constexpr int Levels = 5;

// Each product takes three parts of the next level. The first level is planned, on four days.
static void MakeStocks(int ofLevel)
{
    for (const char* table : {"mrp2param", "mrpplan", "mrp", "mrp_detail", "mrpsip", "mgpmas", "stokurm", "esnstmas",
             "caristok", "urmsubedepo", "isemri"})
        Database().run(std::string("delete from tbl") + table);
    // Both values are handed over every time: %1 is the number of levels, %2 the stocks of a
    // level.
    const auto run = [&](const char* text) { Database().run(Sql(text, Levels, ofLevel).toStdString()); };
    const char* const stocks = "from generate_series(1, %1) level, generate_series(0, %2 - 1) n";
    // The underscore stands for one character, the level, so the stocks are found as long as there
    // are at most nine levels.
    Database().run("delete from tblstsabit where stok_kodu like 'S_-%'");
    Database().run("delete from tblstokph where stok_kodu like 'S_-%'");
    const QString from = stocks;
    run(qPrintable("insert into tblstsabit (stok_kodu, sube_kodu) select 'S' || level || '-' || n, 0 " + from));
    // The last level is written here as 5 and has to change together with Levels.
    run(qPrintable("insert into tblesnstmas (stokkodu, mamulmu, formul_toplami) select 'S' || level || '-' || n,"
                   " case when level < 5 then 'E' else 'H' end, 1 "
        + from));
    run(qPrintable("insert into tblcaristok (stok_kodu, tedarik_suresi, siparis_politika, lot_size)"
                   " select 'S' || level || '-' || n, 1, 'S', 10 "
        + from));
    run(qPrintable("insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik)"
                   " select 'S' || level || '-' || n, 0, 0, 5, 0 "
        + from));
    // Parts wrap round within the next level: with 20 stocks a level, S1-19 takes 1 of S2-19, 2 of
    // S2-0 and 3 of S2-1. The last level has no parts.
    run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opr_bil, gec_flag, gec_son_durum)"
        " select 'S' || level || '-' || n, 'S' || level + 1 || '-' || (n + step) % %2, 1 + step, 'B', 0, 'E'"
        " from generate_series(1, %1 - 1) level, generate_series(0, %2 - 1) n, generate_series(0, 2) step");
    // The condition holds with five levels; it gives %1 a place in the text.
    run("insert into tblmrpplan (tarih, mamul_kodu, miktar, sipno, sipkont)"
        " select date '2030-03-04' + 7 * (n % 4), 'S1-' || n, 10 + n % 7, '000000000000000', 0"
        " from generate_series(0, %2 - 1) n where %1 > 0");
    RunAsProgram("analyze");
}

static TMRPProcessOptions Options()
{
    TMRPProcessOptions options;
    // Lies before the first planned day, 4 March 2030.
    options.BasTar = QDate(2030, 2, 1);
    options.MamKont = options.BakKont = options.SipKont = options.IsEmKontrolCB = options.TalepKontrol = true;
    return options;
}

struct TTimes {
    double reading = 0, calculation = 0, writing = 0;
};

static TTimes Plan()
{
    using Clock = std::chrono::steady_clock;
    std::vector<Clock::time_point> steps;
    TMRP1Process process(Options());
    // The messages mark where reading, calculation and writing begin, so Calistir must send
    // exactly three; the time taken after it returns closes the last part. What comes before the
    // first message is not counted.
    process.OnWriteStatusBarInfo = [&](const QString&) { steps.push_back(Clock::now()); };
    CHECK(process.Calistir());
    steps.push_back(Clock::now());
    const auto between = [&](size_t step) {
        return std::chrono::duration<double, std::milli>(steps[step + 1] - steps[step]).count();
    };
    return {between(0), between(1), between(2)};
}

static int RoundTrips(int stocks)
{
    MakeStocks(stocks / Levels);
    Plan();  // what is known once is not asked again
    const db::ServerCalls calls;
    Plan();
    std::printf("%6d stocks: %zu round trips (limit 40)\n", stocks, calls.texts.size());
    return int(calls.texts.size());
}

// ---- The plain work

static std::string Copied(PGconn* server, const char* table)
{
    std::string rows;
    PQclear(PQexec(server, ("copy " + std::string(table) + " to stdout").c_str()));
    // Lines come with their line ends, so joined together they can be pasted back unchanged.
    for (char* line = nullptr; PQgetCopyData(server, &line, 0) > 0; PQfreemem(line))
        rows += line;
    PQclear(PQgetResult(server));
    return rows;
}

static void Paste(PGconn* server, const char* table, const std::string& rows)
{
    PQclear(PQexec(server, ("copy " + std::string(table) + " from stdin").c_str()));
    PQputCopyData(server, rows.data(), int(rows.size()));
    PQputCopyEnd(server, nullptr);
    PQclear(PQgetResult(server));
    // The second call returns null, which ends the command and leaves the connection ready for the
    // next.
    PQclear(PQgetResult(server));
}

int main()
{
    TBenchSession bench;
    const int few = RoundTrips(100), many = RoundTrips(10'000);
    const TTimes times = Plan();
    std::printf(
        "reading %.0f ms, calculation %.0f ms, writing %.0f ms\n", times.reading, times.calculation, times.writing);

    const char* const results[] = {"tblmrp", "tblmrpsip"};
    const std::string rows[] = {Copied(bench.plain, results[0]), Copied(bench.plain, results[1])};
    const auto plainly = [&] {
        for (const char* table : {"tblmrpplan", "tblstsabit", "tblesnstmas", "tblcaristok", "tblstokurm", "tblstokph",
                 "tblsipatra", "tbltekliftra", "tblisemri"})
            PQclear(PQexec(bench.plain, ("select * from " + std::string(table)).c_str()));
        // A begin sent along with other statements keeps the transaction open, so the deletes and
        // both pastes share one commit.
        PQclear(PQexec(bench.plain, "begin; delete from tblmrp; delete from tblmrpsip"));
        for (size_t i = 0; i < 2; i++)
            Paste(bench.plain, results[i], rows[i]);
        PQclear(PQexec(bench.plain, "commit"));
    };
    std::vector<double> all;
    const int missed = Compare("10,000 stocks planned", 2, 9, plainly, [&] {
        const TTimes each = Plan();
        all.push_back(each.reading + each.calculation + each.writing);
    });
    std::ranges::sort(all);
    const double usual = all[all.size() / 2];
    std::printf("a run takes %.0f ms (limit 1000)\n", usual);
    return missed + (many > 40) + (many != few) + (usual > 1000) + failures;
}
