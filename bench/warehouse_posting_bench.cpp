// A month of 200,000 movements of warehouse slips and depot transfers goes to the ledger, beside the grouping query
// with the same ledger rows as plain statements: rows for the ledger, then vouchers at once. "warehouse_posting_bench
// 10" works on a tenth.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/logistics/engine/warehouse/slip_posting.h"
#include "module/logistics/engine/warehouse/transfer_posting.h"

// Fills a month of warehouse movements and posts it to the ledger in three ways, under both
// settings of the parameters. For each way the posting runs once, and WrittenRows turns the ledger
// rows it made into plain statements. Then the plain side, which runs the grouping queries and
// those statements, alternates with the posting itself, each starting from emptied ledger tables.
// The exit code is the number of cases in which the posting takes more than twice the plain time.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// 5,000 stocks on 20 accounts; slips and transfers of ten lines, whose stocks stand on two accounts.
static void Fill(int movements)
{
    Run("insert into tblmuplan (hesap_kodu, hs_adi, agm) select '153-05-'||lpad(i::text,3,'0'), 'Mallar '||i, 'M' from "
        "generate_series(1,20) i");
    Run("insert into tblstmuhdetay (sube_kodu, muh_detaykod, alis_hesabi) select 0, 100+i, "
        "'153-05-'||lpad(i::text,3,'0') from generate_series(1,20) i");
    // Copies the whole row of the sample stock and changes only the code and the account detail.
    // Stock n gets detail 101 + n % 20, which matches the details 101 to 120 inserted above.
    Run("insert into tblstsabit select (jsonb_populate_record(s, jsonb_build_object('stok_kodu', 'S'||n, "
        "'muh_detaykodu', 101+n%20))).* from tblstsabit s, generate_series(0,4999) n where stok_kodu='STK-001'");
    Run("insert into tblstsabitek select (jsonb_populate_record(s, jsonb_build_object('stok_kodu', 'S'||n))).* from "
        "tblstsabitek s, generate_series(0,4999) n where stok_kodu='STK-001'");
    // The user triggers stay off only while the movements are inserted, and have to be on again
    // before the measurements.
    RunAsProgram("alter table tblsthar disable trigger user");
    // The first two terms stay below 20 and choose the account, the last one spreads over the
    // stocks in steps of 20. For i = 137 they give 6 + 1 + 20 * 153 = 3067, which is stock S3067
    // with detail 108. Within slip 13 only the 1 alternates with 0, hence two accounts a slip.
    const QString movement =
        "insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_tarih, sthar_gcmik, sthar_nf, "
        "sthar_iaf, sthar_gckod, sthar_ftirsip, sthar_htur, c_yedek6, sthar_sip_turu, muh_kodu, "
        "ekalan, depo_kodu) select 0, 'S'||(mod(i/10,10)*2+mod(i,2)+20*mod(i*7919::bigint,250)), "
        "%1||lpad((i/10)::text,14,'0'), "
        "date "
        "'2026-03-01'+i%31, 1+i%9, 10.25, 9.75, %2 from generate_series(1,%3) i";
    // The values must go in with one arg call: the inserted text contains %2 itself, as a
    // remainder in i/10%2, and chained calls would replace it. The %9 and %31 of the pattern stay,
    // since only the three lowest markers are filled.
    Run(movement.arg("'S'",
        "'C', '8', 'C', 'X', 'M', (array['770-01-010','760-01-010'])[1+i/10%2], (array['OFIS','TANITIM'])[1+i/10%2], 1",
        QString::number(movements / 2)));
    Run(movement.arg("'T'", "(array['C','G'])[1+i%2], (array['8','9'])[1+i%2], 'B', null, null, null, null, 1",
        QString::number(movements / 2)));
    RunAsProgram("alter table tblsthar enable trigger user");
    VacuumAnalyze();
}

struct TPosting {
    const char* name;
    std::function<void()> post;
    std::string groups;  // what the posting has to read
};

// The fields choose the period and the way of grouping, and have to be set before Calistir. The
// program scope must last until it returns.
static void PostSlips(bool bySlip)
{
    const ProgramScope program(1, 21);
    TKorXAmbMuhFis posting(otExternal);
    posting.FIntYil = "2026";
    posting.FIntAy = "03";
    posting.FAmbFisNoKirilimliAktar = bySlip;
    posting.Calistir();
}
static void PostTransfers()
{
    const ProgramScope program(1, 54);
    TKorXDepTransMuh posting(otExternal);
    posting.FYilKodu = "2026";
    posting.FAyKodu = "03";
    posting.FFarkTransferMuhKodu = "393-01-001";
    posting.Calistir();
}

// As anybody would ask the database for the same sums: each side of a summary by itself.
static std::string Groups(const std::string& columns, const std::string& joined, const std::string& which)
{
    // The same column list goes into the select and the group by, so the two cannot drift apart.
    // The text in joined has to bring its own leading space.
    return "select " + columns
        + ", sum(h.sthar_gcmik), sum(h.sthar_gcmik*h.sthar_nf), sum(h.sthar_gcmik*h.sthar_iaf), "
          "sum(h.sthar_gcmik*h.firma_dovmal), sum(h.sthar_gcmik*h.firma_dovtut) from tblsthar h join tblstsabit s "
          "using "
          "(stok_kodu) join tblstsabitek e using (stok_kodu) join tblstmuhdetay d on d.sube_kodu=h.sube_kodu and "
          "d.muh_detaykod=s.muh_detaykodu"
        + joined
        + " where h.sube_kodu=0 and h.sthar_tarih>='2026-03-01' and "
          "h.sthar_tarih<'2026-04-01' and "
        + which + " group by " + columns + ';';
}
static const std::string ofSlips = "h.sthar_htur in ('A','B','C','D','E','F') and h.sthar_sip_turu='M'",
                         account = " join muplan m on m.hesap_kodu=h.muh_kodu";
// Stands below ofSlips and account because its initializers call Groups with them, and statics of
// one file are initialized from top to bottom.
static const TPosting postings[] = {
    {"slips, summary", [] { PostSlips(false); },
        Groups("h.muh_kodu, h.s_yedek1, h.proje_kodu, h.sthar_gckod", account, ofSlips)
            + Groups("d.alis_hesabi, h.s_yedek1, h.proje_kodu, h.sthar_gckod", account, ofSlips)},
    {"slips, by slip", [] { PostSlips(true); },
        Groups("h.muh_kodu, d.alis_hesabi, h.ekalan, h.fisno, m.aciklama, h.s_yedek1, h.sthar_gckod",
            " join tblmasraf m on m.mkod=h.ekalan", "h.sthar_htur in ('C','J','D','H')")},
    {"transfers", [] { PostTransfers(); },
        Groups("h.sube_kodu, d.muh_detaykod, h.s_yedek1, h.sthar_gckod", "",
            "h.sthar_htur='B' and h.sthar_ftirsip in ('8','9')")}};

static void Empty() { Run("truncate tblmuhagec, tblmuhfis, tblmuhfisek, tblmuhmas"); }

// In statements of 500 rows: a single one for all takes the server far longer.
static std::string WrittenRows()
{
    constexpr int block = 500;
    std::string rows = "begin;";
    // The order by ctid keeps the blocks from overlapping or leaving rows out. With 1,200 rows the
    // offsets 0, 500 and 1000 give statements, and 1500 gives an empty text, which ends the table.
    for (const std::string table : {"tblmuhagec", "tblmuhmas", "tblmuhfis", "tblmuhfisek"})
        for (int from = 0;; from += block) {
            const std::string some = Insertion(
                table, "true order by ctid offset " + std::to_string(from) + " limit " + std::to_string(block));
            if (some.empty())
                break;
            rows += some;
        }
    return QString::fromStdString(rows + "commit").replace("'@voucher@'", "'000000000000001'").toStdString();
}

int main(int argc, char** argv)
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    PGconn* plain = PQconnectdb(("host=" + database.login().host + " user=" + database.login().user
        + " dbname=" + database.login().database + " options='-c search_path=demo,korvan,public -c k.sube=0'")
                                    .c_str());
    // Without an argument this is 2000 * 100 = 200,000 movements; with 10 it is 20,000.
    Fill(2000 * (argc > 1 ? std::atoi(argv[1]) : 100));
    int missed = 0;
    for (const char* atOnce : {"0", "1"}) {
        // Both columns get the same value. The session's parameters are then loaded again and the
        // remembered queries dropped, so that the postings work with the new setting.
        Database().run("update tblparam set muhenteg=$1, muhcevrimici=$1", {atOnce});
        session->ParamDoldur();
        ForgetParamQueries();
        for (const TPosting& posting : postings) {
            // Emptied first, so that the rows collected below come from this one posting alone.
            Empty();
            posting.post();
            const std::string rows = WrittenRows();
            const auto run = [&](const std::string& sql) {
                PGresult* result = PQexec(plain, sql.c_str());
                // The grouping text ends in a select and the written rows end in commit, so either
                // kind of success is accepted. PQexec reports the last statement it ran, and an
                // error stops those after it.
                if (PQresultStatus(result) != PGRES_COMMAND_OK && PQresultStatus(result) != PGRES_TUPLES_OK)
                    std::printf("%s\n", PQresultErrorMessage(result)), std::exit(3);
                PQclear(result);
            };
            std::vector<double> times[2];
            // Even runs are plain and odd ones are the posting, so changes in the machine's load
            // touch both sides alike. The first of each is thrown away, which leaves three times a
            // side.
            for (int i = 0; i < 8; i++) {
                Empty();
                const auto start = std::chrono::steady_clock::now();
                if (i % 2)
                    posting.post();
                else
                    run(posting.groups), run(rows);
                if (i > 1)
                    times[i % 2].push_back(
                        std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
            }
            for (auto& side : times)
                std::sort(side.begin(), side.end());
            // Index 1 of three sorted times is the median.
            const double ratio = times[1][1] / times[0][1];
            std::printf("%s, %-15s plain %7.0f ms, own %7.0f ms, ratio %.2f (limit 2)\n",
                *atOnce == '1' ? "vouchers at once   " : "rows for the ledger", posting.name, times[0][1], times[1][1],
                ratio);
            missed += ratio > 2;
        }
    }
    PQfinish(plain);
    return missed;
}
