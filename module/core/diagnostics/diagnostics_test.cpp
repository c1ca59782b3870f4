// The operation log writes when the company wants it and never stops its caller; timing sections add up.
#include "module/core/diagnostics/operation_log.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Needs a test database, since the rows are read back from the table itself.
static void OperationLog()
{
    const db::TestDatabase database;
    const db::TestCase testCase(database);
    // Each call builds its own session with the given log flag and puts it in force for the length
    // of the call, so one case leaves no state to the next.
    const auto log = [&](QChar kept, const QString& text) {
        TSessionState state;
        state.LogSystemActive = kept;
        state.KorvanUserName = "ÇOKUZUNKULLANICI";
        state.AktifModulNo = 1;
        TBasisClass session(state, std::make_shared<TG_VClass>(), {}, database.login());
        SessionScope inForce(&session);
        return WriteInternalLog("FATUIRS", text);
    };
    CHECK(!log('H', "yazılmaz"));
    CHECK(log('E', "Fatura O'Neil için silindi"));
    const auto own = ConnectionFor(database.login());
    const auto rows = own->run("select kullanici_isim, modul_no, aciklama from tblinternallog");
    // One row proves that the 'H' call wrote nothing. The name of 16 letters is expected cut to
    // 12, and the apostrophe comes through because texts travel as bound values.
    CHECK(rows->rows() == 1 && rows->text(0, 0) == "ÇOKUZUNKULLA" && rows->text(0, 1) == "1"
        && rows->text(0, 2) == "Fatura O'Neil için silindi");
    own->run("drop table tblinternallog cascade");
    CHECK(!log('E', "tablo yok"));  // told in the error log, the caller goes on
    // The failed write must leave this connection able to run statements.
    CHECK(own->run("select 1")->rows() == 1);
}

// Works on the one shared profiler, whose totals stay after it is switched off.
static void Profiler()
{
    TKorProfiler& profiler = TKorProfiler::Instance();
    {
        // Created while the profiler is off, so it holds no name and its end records nothing.
        TProfiled off("off");
    }
    profiler.SetActive(true);
    for (int i = 0; i < 3; i++) {
        TProfiled outer("outer");
        // Has no Stop of its own: the end of "outer" discards it, three times, without a row in
        // the totals.
        profiler.Start("left open");
    }
    RunProfiled("mark");
    DebugTrace("SQL", "select", "password=gizli");
    profiler.SetActive(false);
    const QString results = profiler.Results();
    // The line break before a name ties the match to the start of a row, and the number after it
    // is the count of calls.
    CHECK(results.contains("\nouter;3;") && results.contains("\nmark;1;") && !results.contains("off")
        && !results.contains("left open"));
    CHECK(results.contains("DebugInfo [ SQL ]") && !results.contains("gizli"));
}

int main()
{
    Profiler();
    OperationLog();
    return failures;
}
