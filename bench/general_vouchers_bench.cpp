// Round trips of a general voucher with all four kinds of lines: 200 lines may need twice those of 20. Staged rows,
// then ledger vouchers at once.
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "platform/database/test_database.h"
#include <QElapsedTimer>

// Counts the server calls that saving and deleting a general voucher takes. Lines repeats four
// sample lines until the count is reached, RoundTrips saves and deletes such a voucher, and main
// compares 200 lines with 20 under both ledger settings.
static std::vector<TDekotraItem> Lines(int count)
{
    // One set balances once the 20 of YEDEK3 is added: 100 + 20 + 80 under B, 150 + 50 under A.
    // Counts should therefore stay multiples of four, as 4, 20 and 200 are.
    const TDekotraItem kinds[] = {
        {.C_M = "M", .KOD = "770-03-001", .B_A = "B", .TUTAR = 100, .KDV_ORAN = 20, .YEDEK3 = 20},
        {.C_M = "S", .KOD = "STK-001", .B_A = "B", .TUTAR = 80, .MIKTAR = 2, .DEPO_KODU = 1},
        {.C_M = "C", .KOD = "320001", .B_A = "A", .TUTAR = 150},
        {.C_M = "B", .KOD = "GAR-TL", .B_A = "A", .TUTAR = 50}};
    std::vector<TDekotraItem> lines;
    for (int i = 0; i < count; i++) {
        lines.push_back(kinds[i % 4]);
        lines.back().TARIH = Today();
    }
    return lines;
}

static size_t RoundTrips(int count)
{
    QElapsedTimer clock;
    clock.start();
    const db::ServerCalls calls;
    const int number = SaveNewVoucher("GD", Lines(count));
    // Noted between the two steps, so that the rest of the calls can be told as those of the
    // deletion.
    const size_t saving = calls.texts.size();
    if (!DekontSil("GD", QString::number(number), {}).IsDeleted)
        std::exit(2);
    std::printf("%3d lines: %zu round trips to save, %zu to delete, %lld ms for both\n", count, saving,
        calls.texts.size() - saving, clock.elapsed());
    return calls.texts.size();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    int missed = 0;
    for (const char* atOnce : {"0", "1"}) {
        Database().run("update tblparam set banka_entegre='E', muhenteg=$1, muhcevrimici=$1", {atOnce});
        session->ParamDoldur();
        RoundTrips(4);  // reads the parameters
        const size_t few = RoundTrips(20);
        // If 20 lines take 40 calls, 200 lines may take 80.
        missed += RoundTrips(200) > 2 * few;
    }
    return missed;
}
