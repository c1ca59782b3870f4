// Rows of the demo database through TXQuery: reading in pages, values there and back, events, positions and other users' changes.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/row_writer.h"
#include "module/data/xquery.h"
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

// Leaves the table with one row per code and q ready but not opened. Rows are written to
// tblcasabit and read through casabit.
static void PrepareCustomers(TXQuery& q, const QStringList& codes)
{
    q.Execute("delete from tblcasabit");
    for (const QString& code : codes)
        q.Execute("insert into tblcasabit (sube_kodu,cari_kod,cari_isim) values (0,'" + code + "','Ad " + code + "')");
    q.TableName = "CASABIT";
    q.MasterFields.Add("CARI_KOD");
    q.RightChecking = q.DeleteWarning = false;
    q.SQL.SetText("select * from casabit");
}

// The codes go in unsorted, so that ABCDE can come only from the order by key.
static void Moving()
{
    TXQuery q;
    PrepareCustomers(q, {"C", "A", "B", "D", "E"});
    q.PacketSize = 2;
    q.Open();
    // RowCount is 2, not 5: it counts the rows fetched so far, and PacketSize allows two at a
    // time.
    CHECK(q.FFound && q.Bof() && !q.Eof() && q.RowCount() == 2);
    QString seen;
    for (q.First(); !q.Eof(); q.Next())
        seen += q.FieldByName("cari_kod").AsString();
    CHECK(seen == "ABCDE");                             // by key, over three pages
    q.Next(true);
    CHECK(!q.Eof() && q.FieldByName("CARI_KOD").AsString() == "E");
    q.First();
    CHECK(q.FindKey({"D"}) && q.FFound);
    q.Prior();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "C");
    // A search that finds nothing leaves the position where it was, on C.
    CHECK(!q.FindKey({"X"}) && !q.FFound && q.FieldByName("CARI_KOD").AsString() == "C");
    q.Last();
    // Three back from E, the fifth row, is B. From there only one step is left, so the second
    // MoveBy answers -1 and stops at the beginning.
    CHECK(q.MoveBy(-3) == -3 && q.FieldByName("CARI_KOD").AsString() == "B" && q.MoveBy(-3) == -1 && q.Bof());
    q.FindKey({"D"});
    // Reading again must return to the row that was current.
    q.ReFresh();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "D");
    q.Close();
    CHECK(!q.FindKey({"D"}));
}

int main()
{
    // Comes first because the session takes its login from it.
    const db::TestDatabase database;
    TSessionState state;
    state.KorvanUserName = "DENEME";
    TBasisClass session(state, std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    TRowWriter::Clock = [] { return QDateTime(QDate(2026, 2, 3), QTime(10, 11, 12)); };
    for (const auto test : {Moving}) {
        const db::TestCase testCase(database);
        test();
    }
    return failures;
}
