// The master schedule of 2,000 stocks over 52 weeks with 20,000 order lines, against the same tables read and the same
// rows written by plain statements; and the promise to one order. An argument divides the sizes, for a quick look.
#include "bench/bench_database.h"
#include "module/core/session/login.h"
#include "module/mrp/engine/schedule/mrp_transfer.h"
#include "module/mrp/engine/schedule/order_placement.h"
#include "platform/database/schema.h"
#include "platform/database/test_case.h"

using namespace mps;

// Makes a company of stocks, forecasts and order lines, then loads, plans, saves and transfers its
// schedule and compares that with plain SQL. The plain side has its own connection, shared by Send
// and TRows, which must be set before either is used. The tables a full run has written are kept
// as COPY text, so the plain side writes the same rows. Also checked are the server calls, which
// must be equal for 10 stocks and for the full number, and the usual time of promising one order.
static PGconn* plain;
static void Send(const QString& sql)
{
    // When several statements are sent at once, PQexec returns the last answer. An error stops the
    // rest, so it is the one seen here.
    PGresult* answer = PQexec(plain, sql.toUtf8());
    if (PQresultStatus(answer) == PGRES_FATAL_ERROR)
        std::printf("%s\n", PQerrorMessage(plain)), std::exit(2);
    PQclear(answer);
}

// All rows of a table, as COPY brings them and takes them back.
struct TRows {
    QString table, columns;
    std::vector<std::string> lines;
    void Read()
    {
        PQclear(PQexec(plain, QString("copy (select %1 from %2) to stdout").arg(columns, table).toUtf8()));
        // A size below zero means the end of the rows or an error. It counts as true in the
        // condition, hence the test inside. The line is libpq's memory and is freed once copied.
        for (char* line = nullptr; const int size = PQgetCopyData(plain, &line, 0);) {
            if (size < 0)
                break;
            lines.emplace_back(line, size_t(size));
            PQfreemem(line);
        }
        PQclear(PQgetResult(plain));
    }
    void Write() const
    {
        PQclear(PQexec(plain, QString("copy %1(%2) from stdin").arg(table, columns).toUtf8()));
        std::string block;
        // Lines are gathered into blocks of just over 60,000 bytes: at 100 bytes a line, a block
        // leaves with the 601st. Comparing addresses finds the last line, which sends the
        // remainder.
        for (const std::string& line : lines)
            if ((block += line).size() > 60'000 || &line == &lines.back())
                PQputCopyData(plain, block.data(), int(block.size())), block.clear();
        PQputCopyEnd(plain, nullptr);
        // Rows the table refuses are reported here, after the end of the copy, and not by the
        // calls that send them.
        PGresult* answer = PQgetResult(plain);
        if (PQresultStatus(answer) != PGRES_COMMAND_OK)
            std::printf("%s\n", PQerrorMessage(plain)), std::exit(2);
        PQclear(answer);
        PQclear(PQgetResult(plain));
    }
};

static TRows Kept(const char* table)
{
    TRows rows{table};
    // The catalogue is asked without the tbl, so mid(3) makes mpsmas of tblmpsmas. Naming the
    // columns fixes their order for reading and writing alike.
    for (const db::Column& column : db::CatalogueOf(QString(table).mid(3).toStdString())->columns)
        rows.columns += (rows.columns.isEmpty() ? "" : ",") + QString::fromStdString(column.name);
    rows.Read();
    return rows;
}

static QDate monday;

static void MakeCompany(int stocks, int orders)
{
    Send("delete from tblmrp2param; insert into tblmrp2param (mps_periyot_tipi, forecast_periyot_tipi,"
         " mps_dondurulacak_periyot, mps_duzleme_periyot, recetesi_olmayanlar_dahil) values ('H', 'H', 2, 4, 'H')");
    // Copies the whole record of STK-001 and changes its code alone, so P1, P2 and so on are
    // complete stocks whatever columns the table has.
    Send(
        Sql("insert into tblstsabit select copied.* from tblstsabit s, generate_series(1, %1) n,"
            " jsonb_populate_record(s, jsonb_build_object('stok_kodu', 'P' || n)) copied where s.stok_kodu = 'STK-001'",
            stocks));
    Send("insert into tblesnstmas (stokkodu, mamulmu) select stok_kodu, 'E' from tblstsabit where stok_kodu ~ "
         "'^P[0-9]'");
    Send("insert into tblcaristok (stok_kodu, siparis_politika, lot_size, asgari_stok) select stokkodu, 'S', 5, 10 from"
         " tblesnstmas where stokkodu ~ '^P[0-9]'");
    Send(Sql(
        "insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_ftirsip)"
        " select 0, 1, 'P' || n, %2::date - day, 'G', 10 + n % 40, '2' from generate_series(1, %1) n,"
        " generate_series(1, 10) day",
        stocks, monday.startOfDay()));
    Send("insert into tblforecastmas_mps (inckeyno, planno, periyottip, template) values (7, 'T7', 'H', 1)");
    // The isoyear belongs to the week number: 30 December 2024 is in week 1 of 2025, which the
    // calendar year would put into 2024. Adding up to 51 weeks gives 52 rows for a stock.
    Send(Sql(
        "insert into tblforecast_mps (planid, stok_kodu, yilkodu, periyot_no, miktar, baslama_tarihi, bitis_tarihi,"
        " kumuletip) select 7, 'P' || n, extract(isoyear from week), extract(week from week), 5 + n % 20, week, week"
        " + interval '6 days', 0 from generate_series(1, %1) n,"
        " generate_series(%2::timestamp, %2::timestamp + interval '51 weeks', interval '1 week') week",
        stocks, monday.startOfDay()));
    Send(Sql("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont, sira, stok_kodu, sthar_gcmik,"
             " firma_dovtut, sthar_htur, sthar_tarih, sthar_testar, sthar_aciklama)"
             " select 0, '6', lpad((n / 10)::text, 15, '0'), n % 10 + 1, n % 10 + 1, 'P' || 1 + n % %1, 3 + n % 15, 0,"
             " 'H', %2, %2::date + n * 37 % 364, '120001' from generate_series(1, %3) n",
        stocks, monday.startOfDay(), orders));
    Send("analyze");
}

static std::vector<TMPSKod> Products(int stocks)
{
    std::vector<TMPSKod> list;
    for (int i = 1; i <= stocks; i++)
        list.push_back({QString("P%1").arg(i)});
    return list;
}

static void LoadPlanSaveAndTransfer(int stocks)
{
    const TMPSOptions year{.StartDate = monday, .EndDate = monday.addDays(363), .ForecastID = 7};
    TMPSEngine engine(year, Products(stocks));
    engine.ProcessAllMPS();
    std::vector<TStockKey> all;
    for (const auto& [key, line] : engine.StockList())
        all.push_back(key);
    // The transfer is given nothing but two dates, so the plan has to be in the database before
    // it.
    engine.SaveMPS(all);
    TMRPTransfer transfer({.StartDate = year.StartDate, .EndDate = year.EndDate});
    transfer.SaveTransfer();
}

static size_t CallsFor(int stocks)
{
    const size_t before = db::CallsOfAllThreads();
    LoadPlanSaveAndTransfer(stocks);
    return db::CallsOfAllThreads() - before;
}

int main(int count, char** arguments)
{
    const int smaller = count > 1 ? std::max(std::atoi(arguments[1]), 1) : 1;
    const TBenchSession bench;
    plain = bench.plain;
    const auto session = LogIn({"demo", "demo"}, bench.database.login());
    const SessionScope inForce(session.get());
    const QDate today = QDate::currentDate();
    // On a Wednesday, day 3, this goes back two days; on a Monday, none.
    monday = today.addDays(1 - today.dayOfWeek());
    const int stocks = 2000 / smaller;
    MakeCompany(stocks, 20'000 / smaller);

    LoadPlanSaveAndTransfer(10);  // the first one reads the company's settings
    const size_t few = CallsFor(10), many = CallsFor(stocks);
    std::printf("%zu calls for 10 stocks, %zu for %d\n", few, many, stocks);

    // Loaded twice: for the schedule and for the transfer.
    std::vector<TRows> written;
    // Read after the full run, so they hold its rows and not those of the ten stocks.
    for (const char* table :
        {"tblmpsmas", "tblmpsoncelik", "tblmpstra", "tblmpstradetail", "tblmrpplan", "tblmpsrezervestok"})
        written.push_back(Kept(table));
    const auto plainWork = [&] {
        for (int twice = 0; twice < 2; twice++)
            Send("select * from tblstsabit; select * from tblesnstmas; select * from tblcaristok; select * from "
                 "tblstokph; select * from tblforecast_mps; select * from tblmpstra;"
                 " select t.*, c.cari_isim from tblsipatra t join tblcasabit c on c.cari_kod = t.sthar_aciklama");
        Send("begin");
        for (const char* table : {"mpsmas", "mpstra", "mpstradetail"})
            Send(QString("insert into tblbck_%1 select localtimestamp, * from tbl%1").arg(table));
        for (const TRows& rows : written)
            Send("delete from " + rows.table);
        for (const TRows& rows : written)
            rows.Write();
        Send("commit");
    };
    int missed = Compare("load, plan, save, transfer", 3, 3, plainWork, [&] { LoadPlanSaveAndTransfer(stocks); })
        + (few != many);

    std::vector<double> times;
    for (int i = 0; i < 21; i++) {
        const auto start = std::chrono::steady_clock::now();
        PlaceNewOrder({QString("P%1").arg(i + 1), "", 40, monday.addDays(30 + i)});
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    // The middle of 21 sorted times is the eleventh, so a few slow ones do not decide.
    std::ranges::sort(times);
    std::printf("a promise to one order: %.1f ms (limit 50)\n", times[times.size() / 2]);
    return missed + (times[times.size() / 2] > 50);
}
