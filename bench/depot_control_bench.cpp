// The depot counts 2,000 lines of 20 waybills: what a scan asks of the server, and the corrected waybills against the
// same rows as plain statements.
#include "bench/bench_database.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/logistics/engine/warehouse/depot_control.h"
#include "platform/database/test_case.h"

// Measures two things about the depot count: how many database calls a single scan needs, and how
// long accepting 2,000 counted lines takes next to plain statements. Each side gets its own
// waybills for every round, because accepting or correcting changes the stored rows. The steps in
// main depend on their order: cards, then waybills, then the scans, then a count of 9 on each
// line, and only then the timed comparison. Each round works on the last set of its vector and
// removes it.
static constexpr int kWaybills = 20, kLines = 100;
// The last waybill number given out. It runs on through all calls of MakeWaybills, so that no two
// sets share a number.
static int made = 0;

static void Run(const QString& sql) { Database().run(sql.toStdString()); }
// Pads to 15 digits, so waybill 7 becomes 000000000000007.
static QString NumberOf(int waybill) { return QString::asprintf("%015d", waybill); }

// Ten pieces in each line, saved as a user's are.
static int MakeWaybills()
{
    const ProgramScope program(KindProgram(afSIrs));
    const int first = made + 1;
    for (int i = 0; i < kWaybills; i++) {
        TSampleDocument waybill(afSIrs);
        waybill.Head(qPrintable(NumberOf(++made)));
        // Each waybill gets its own hundred stock codes: B1 to B100 in the first, B1901 to B2000
        // in the twentieth.
        for (int line = 1; line <= kLines; line++)
            waybill.Line(qPrintable(QString("B%1").arg(i * kLines + line)), 10, 100);
        CHECK(waybill.Save() || waybill.Tell());
    }
    // The set is the 20 numbers from here on. With 20 made before, a call answers 21 and leaves
    // made at 40.
    return first;
}

static void Take(TDepotControl& control, int first)
{
    std::vector<TOpenWaybill> chosen;
    std::vector<TOpenWaybill*> pointers;
    for (int i = 0; i < kWaybills; i++)
        chosen.push_back({.BelgeNo = NumberOf(first + i), .CariKodu = "120001"});
    // The addresses are taken only when chosen is full, for push_back may move the elements and
    // leave earlier pointers dangling.
    for (TOpenWaybill& waybill : chosen)
        pointers.push_back(&waybill);
    CHECK(control.Take(afSIrs, pointers).isEmpty() && control.Lines().size() == kWaybills * kLines);
}

// Answers the worst of the scans, not their sum, so that the limit holds for each kind of code.
static size_t StatementsOfAScan(TDepotControl& control)
{
    size_t most = 0;
    // A first, a middle and a last stock code, a barcode that main gives to B7, and a code that
    // this bench enters nowhere.
    for (const char* code : {"B1", "B1000", "B2000", "KUTU-7", "YOK"}) {
        const size_t before = db::CallsOfAllThreads();
        control.Count(code, 1);
        most = std::max(most, db::CallsOfAllThreads() - before);
    }
    return most;
}

// Nine of the ten pieces came: each waybill is read with its cards, and its rows are corrected.
static void Plainly(int first)
{
    // One transaction around all waybills, so the plain side pays for a single commit.
    db::Transaction whole(Database());
    for (int i = 0; i < kWaybills; i++) {
        const QString number = NumberOf(first + i);
        const auto lines = Database().run(
            Sql("select * from tblsthar join faturastsabit using (stok_kodu)"
                " where tblsthar.sube_kodu = 0 and sthar_ftirsip = '3' and fisno = %1"
                " and sthar_aciklama = '120001' order by sira",
                number)
                .toStdString());
        // The select takes all columns, so the key is found by name. The column must be in the
        // result, for the loop ends only on finding it.
        size_t key = 0;
        while (lines->columns()[key].name != "inckeyno")
            key++;
        QStringList rows;
        for (size_t line = 0; line < lines->rows(); line++)
            rows += Sql("(%1, 9, 0, 100, 100, 'K')", SqlPiece{QString::fromUtf8(*lines->text(line, key))});
        Run(Sql("update tblsthar l set sthar_gcmik = v.a, sthar_malfisk = v.b, sthar_bf = v.c, sthar_nf = v.d,"
                " sthar_kod2 = v.e from (values %1) v (k, a, b, c, d, e) where l.inckeyno = v.k",
            SqlPiece{rows.join(',')}));
        // The totals follow from the corrected rows: 100 lines of 9 pieces at 100 make 90,000, and
        // 20 percent of tax adds 18,000.
        Run(Sql("update tblfatuirs set kod2 = 'K', bruttutar = 90000, kdv = 18000, geneltoplam = 108000"
                " where sube_kodu = 0 and ftirsip = '3' and fatirs_no = %1 and cari_kodu = '120001'",
            number));
    }
    whole.commit();
}

int main()
{
    constexpr int kRounds = 3;
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    Run(Sql("insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, sube_kodu, isletme_kodu, muh_detaykodu)"
            " select 'B' || n, 'Mal ' || n, 20, 0, 1, 1 from generate_series(1, %1) n",
        kWaybills * kLines));
    Run("insert into tblstsabitek (stok_kodu) select stok_kodu from tblstsabit on conflict do nothing");
    Run("insert into tblstokbar (barkod, stok_kodu, i_yedek1) values ('KUTU-7', 'B7', 2)");
    const ProgramScope program(1, 55);
    std::vector<int> plain;
    // One set more than there are rounds, as a round takes its set away for good. Each side can be
    // called four times before its vector is empty.
    std::vector<TDepotControl> counted(kRounds + 1);
    for (TDepotControl& control : counted) {
        plain.push_back(MakeWaybills());
        Take(control, MakeWaybills());
    }
    // Gives the planner statistics of the rows just written, before anything is measured.
    RunAsProgram("analyze");
    const size_t scan = StatementsOfAScan(counted.back());
    std::printf("statements of a scan: %zu (limit 3)\n", scan);
    CHECK(scan <= 3);
    // Also replaces whatever the scans above have left in Sayilan, so that each line is one piece
    // short of its ten.
    for (TDepotControl& control : counted)
        for (const auto& line : control.Lines())
            line->Sayilan = 9;
    return failures
        + Compare(
            "2,000 counted lines into their waybills", 3, kRounds,
            [&] {
                Plainly(plain.back());
                plain.pop_back();
            },
            [&] {
                counted.back().Accept();
                counted.pop_back();
            });
}
