// A line with several registration numbers keeps them: they are saved with it, read again, and go into its copies.
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"

// Saves an invoice whose first line carries two registration numbers, then corrects it twice and
// compares the stored rows after each save. SaveWith loads the document into a new object each
// time, so a step sees only what the one before has stored. A list with numbers replaces the
// stored ones, while an empty list leaves them alone.
static void SaveWith(const QStringList& numbers)
{
    TSampleDocument document;
    CHECK(document.Load("A00000000000001"));
    document.fat.FGnlKalemler.GetKalem(0)->KalemDetay.DiibNoList = numbers;
    CHECK(document.Save() || document.Tell());
}

static void Expect(const char* step, const QString& expected)
{
    // Sorted by key, since string_agg promises no order of its own and the text is compared as a
    // whole.
    Expect(step,
        "select string_agg(n.diibno || ' ' || n.gtip, '|' order by n.inckeyno) from tblkalemdetaydiibno n "
        "join tblkalemdetay d on d.inckeyno = n.refinckeyno and d.tablotipi = n.tablotipi",
        expected);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    NeededSession().Connection().run("insert into tbldisticparam (dis_tic_tipi, cokludiib) values (0, 'E') "
                                     "on conflict (dis_tic_tipi) do update set cokludiib = 'E'");
    // Drops the parameter rows read earlier; otherwise the switch just written might go unseen.
    RefreshParamQuery(PRM_DISTICARET_IHR);

    TSampleDocument document;
    document.First();
    TGnlKalemDetay& detail = document.fat.FGnlKalemler.GetKalem(0)->KalemDetay;
    detail.STHAR_GTIP = "940520";
    detail.DiibNoList = {"D1-0001", "D1-0002"};
    CHECK(document.Save() || document.Tell());
    Expect("saved", "D1-0001 940520|D1-0002 940520");
    SaveWith({"D1-0003"});
    Expect("corrected", "D1-0003 940520");
    SaveWith({});  // what was not read is not deleted
    Expect("kept", "D1-0003 940520");
    return failures;
}
