// A transport with 2,000 stock lines, posted as a voucher of its carrier, beside the same rows as plain statements; and
// its round trips beside those of 20 lines. Staged ledger rows, then ledger vouchers at once.
#include "bench/bench_database.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/logistics/engine/transport/freight_posting.h"

// Posts a transport again and again in transactions that are never committed, so that every run
// meets the same data. Carry prepares one with a waybill for every ten lines, so 20 lines make
// two. Then main compares the round trips of 20 and 2,000 lines, and the time of a posting with
// that of inserting the very rows it leaves, which PostedRows has turned into statements. Both are
// done with the ledger parameters at 0 and at 1.
static void Carry(const char* transport, int lines)
{
    for (const char* statement :
        {"insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih) select 0, '3', %1||n, '120001', "
         "current_date from generate_series(1, %2 / 10) n",
            "insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) select 0, %1, '3', "
            "%1||n, '120001' from generate_series(1, %2 / 10) n",
            "insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, "
            "sthar_gcmik, sthar_bf, sira) select 0, '3', %1||(n / 10 + 1), '120001', 'STK-00'||(1 + n % 3), 'C', 1 + n "
            "% 7, 100 + n % 11, n % 10 from generate_series(0, %2 - 1) n"})
        Database().run(Sql(statement, transport, lines).toStdString());
}

static int Post(const char* transport)
{
    TDekontEntegrasyon posting;
    posting.FisNo = transport;
    posting.Tarih = Today();
    posting.Tutar = 12345.67;
    posting.CariKod = "320001";
    posting.KDVOran = 20;
    posting.Hesapkodu = "191-01-020";
    posting.VadeTarihi = Today();
    posting.PrepareData();
    posting.DoEntegrasyon();
    // The number is read after the posting; PostedRows builds from it the key by which the rows
    // are found.
    return posting.DekontNo;
}

static size_t RoundTrips(const char* transport)
{
    const db::Transaction undone(Database());
    // Listens only from here on, after the transaction has begun, and is read before it ends, so
    // neither is counted.
    const db::ServerCalls calls;
    Post(transport);
    return calls.texts.size();
}

static std::vector<std::string> PostedRows(const char* transport)
{
    // The rows vanish with this transaction, so they must have become statements before the
    // function returns.
    const db::Transaction undone(Database());
    const QString key = VoucherKey("FT", Post(transport)) + '%';
    std::vector<std::string> statements;
    // Carry's own lines have numbers such as MANY1, so FISNO = 'MANY' finds only what the posting
    // wrote. A table without a matching row gives no statement.
    for (const auto& [table, condition] :
        {std::pair{"tbldekomas", QString("SERI_NO = 'FT'")}, {"tbldekotra", Sql("ENTEGREFKEY Like %1", key)},
            {"tblsthar", Sql("FISNO = %1", transport)}, {"tblcahar", Sql("ENT_REF_KEY Like %1", key)},
            {"tblmuhagec", Sql("ENTEGREFKEY Like %1", key)}, {"tblmuhfis", Sql("ENTEGREFKEY Like %1", key)}})
        if (CachedRows(
                Database().run(
                    Sql("Select 1 From %1 Where %2 Limit 1", SqlPiece{table}, SqlPiece{condition}).toStdString()))
                .Found())
            statements.push_back(RowsAsStatement(table, condition).toStdString());
    return statements;
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Carry("FEW", 20);
    Carry("MANY", 2000);
    RunAsProgram("analyze");
    int missed = 0;
    for (const char* atOnce : {"0", "1"}) {
        Database().run("update tblparam set muhenteg=$1, muhcevrimici=$1", {atOnce});
        // Must follow the update, so that the session works with the new values and not with those
        // of the login.
        session->ParamDoldur();
        RoundTrips("FEW");  // reads the parameters
        const size_t few = RoundTrips("FEW"), many = RoundTrips("MANY");
        std::printf("round trips: %zu for 20 lines, %zu for 2,000\n", few, many);
        // The allowance is fixed, not a ratio: if 20 lines take 30 round trips, 32 pass for 2,000
        // lines and 33 are a miss.
        missed += many > few + 2;
        // Gathered anew for each setting, because the two may leave different rows.
        const std::vector<std::string> rows = PostedRows("MANY");
        missed += Compare(
            "a transport with 2,000 lines", 2.5, 9,
            [&] {
                const db::Transaction undone(Database());
                for (const std::string& statement : rows)
                    Database().run(statement);
            },
            [&] {
                const db::Transaction undone(Database());
                Post("MANY");
            });
    }
    return missed;
}
