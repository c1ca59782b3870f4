// What scripts cost: in conditions, when they read rows, and when a form opens.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/conditions/line_terms.h"
#include "module/conditions/terms_now.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/form/tests/typing_user.h"
#include "module/ui/scripting/core_script.h"
#include <QElapsedTimer>

// Measures what scripts add to pricing invoice lines, to reading rows and to opening a form.
// Conditions and Opening take their figures without the script in force and then with it, and
// judge the difference, while Reading sets a script beside the same loop in C++. Settings are
// changed by SQL on the test database, so ForgetParamQueries has to follow before the next
// measurement. Missed limits add to failures, which main returns.
static int Statements(const auto& work)
{
    const db::ServerCalls heard;
    work();
    return int(heard.texts.size());
}

static void Conditions()
{
    constexpr int Lines = 1000;
    TSampleDocument d;
    d.Head("B");
    d.fat.Ust.KosulKodu = "BAYI";
    d.fat.Ust.KosulTarihi = d.fat.Ust.FiyatTarihi = d.fat.Ust.Tarih;
    for (int i = 1; i <= Lines; i++)
        d.Line("STK-001", i, 100);
    const std::vector<const TGnlKalem*> lines = LinesOf(d.fat);
    // The engine is built and prepared anew on each call, so that cost is spread over the lines.
    // The TReadTogether object needs its name, since a temporary would be gone before the loop
    // starts.
    const auto reprice = [&] {
        TKosul engine(d.fat);
        engine.Hazirla("BAYI", d.fat);
        const TKosul::TReadTogether together(engine, lines);
        for (const TGnlKalem* line : lines)
            TermsOf(engine, d.fat.Ust, *line);
    };
    const auto microseconds = [&] {
        qint64 best = INT64_MAX;
        for (int round = 0; round < 5; round++) {
            QElapsedTimer timer;
            timer.start();
            reprice();
            best = std::min(best, timer.nsecsElapsed());
        }
        // Nanoseconds for the whole document become microseconds a line, so a best round of
        // 5,000,000 ns gives 5.
        return double(best) / 1000 / Lines;
    };
    // Both baselines have to be taken before the script goes into the database below.
    const double plain = microseconds();
    const int plainStatements = Statements(reprice);
    QString script;
    // Ten blocks of three lines make the 30 lines. Later blocks overwrite earlier ones, so a
    // quantity of 350 passes the tests for 100, 200 and 300 and ends with a rate of 3.
    for (int step = 1; step <= 10; step++)
        script += QString("If SonucDetay.KalemMiktar >= %1 Then\nSonucDetay.IskOranlari(1) = %2\nEnd If\n")
                      .arg(step * 100)
                      .arg(step);
    Run("insert into tblkosscript values ('" + script + "')");
    Run("update tblcariparam set c_yedek3='E', c_yedek4='E'");
    ForgetParamQueries();
    const double more = microseconds() - plain;
    std::printf("a condition script of 30 lines: %.1f microseconds a line more (limit 50)\n", more);
    // The script may cost time but no further statement.
    CHECK(Statements(reprice) <= plainStatements);
    failures += more > 50;
}

static void Reading()
{
    // Both sides run this text. It has single quotes only, so it fits unchanged between the double
    // quotes of the script.
    const QString rows = "select n, n * 1.5, 'row ' || n, n % 7, 'x' from generate_series(1, 100000) n";
    const auto plain = [&] {
        TXQuery q;
        double sum = 0;
        // Numbers and text lengths go into one sum, so that both sides read all five fields of
        // each row.
        for (q.RecSQL(rows); !q.Eof(); q.Next())
            sum += q.Fields(0).AsInteger() + q.Fields(1).AsFloat() + q.Fields(2).AsString().size()
                + q.Fields(3).AsInteger() + q.Fields(4).AsString().size();
        CHECK(sum > 0);
    };
    failures += Compare("100,000 rows from a script", 5, 3, plain, [&] {
        KorvanCoreScript().ExecuteStatement("Set q = KorvanCore.KorLibDB.GetNewQuery : q.RecSQL \"" + rows + R"("
            Do Until q.EOF
                sum = sum + q.Fields(0).AsInteger + q.Fields(1).AsFloat + Len(q.Fields(2).AsString) _
                    + q.Fields(3).AsInteger + Len(q.Fields(4).AsString)
                q.Next
            Loop)");
    });
}

static void Opening(TTypingUser& user)
{
    const auto twice = [&](const char* on) {
        Run(QString("update tblparam set scriptsystem='%1'").arg(on));
        ForgetParamQueries();
        NeededSession().ParamDoldur();
        const int first = Statements([&] { user.Open(1); });
        return std::pair(first, Statements([&] { user.Open(1); }));
    };
    Run("insert into tblformscript values ('TGnlFatFrm', 'Sub Miktar_OnExit : End Sub')");
    // The result is dropped on purpose: what is read once in a process would otherwise count
    // against the first setting measured.
    twice("H");
    const auto off = twice("H"), on = twice("E");
    std::printf("opening the form: %d statements more the first time, %d later (limits 1, 0)\n", on.first - off.first,
        on.second - off.second);
    // One more statement is allowed on the first opening and none on the second. With 12
    // statements without scripts, 13 pass and 14 fail.
    CHECK(on.first <= off.first + 1 && on.second <= off.second);
}

int main()
{
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        // The block ends the scope and the user before ModulKapat closes the session they refer
        // to.
        const SessionScope inForce(session);
        TTypingUser user{*session};
        Conditions();
        Reading();
        Opening(user);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
