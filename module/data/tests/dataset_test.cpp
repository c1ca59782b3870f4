// Rows of the demo database through TXQuery: reading in pages, values there and back, events, positions and other
// users' changes.
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/data/dataset/row_writer.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

// Drives TXQuery over a demo database and checks what it reads, writes, reports and where its
// cursor ends up. The tests share no variables: what they have in common is the session that main
// puts in force, whose user and program numbers some of them rely on, and the database itself.
// Most that need known customers refill the table through PrepareCustomers, which sets up the
// query but leaves it closed, so that a test can still hang handlers on it before Open. CHECK
// results end in the failures count that main returns.
static void PrepareCustomers(TXQuery& q, const QStringList& codes)
{
    // The demo rows go first, so that row counts and neighbours depend on nothing but the codes
    // passed in.
    q.Execute("delete from tblcasabit");
    for (const QString& code : codes)
        q.Execute("insert into tblcasabit (sube_kodu,cari_kod,cari_isim) values (0,'" + code + "','Ad " + code + "')");
    q.TableName = "CASABIT";
    q.MasterFields.Add("CARI_KOD");
    // A refused right would look like a wrong position here; Rights tests that check by itself.
    q.RightChecking = q.DeleteWarning = false;
    // There is no order in the statement: the rows come sorted by the key in MasterFields,
    // whatever order they were inserted in.
    q.SQL.SetText("select * from casabit");
}

static void Moving()
{
    TXQuery q;
    PrepareCustomers(q, {"C", "A", "B", "D", "E"});
    // Five rows in pages of two make pages of 2, 2 and 1, so the loop below crosses two page ends.
    q.PacketSize = 2;
    q.Open();
    // RowCount is what has been read so far, 2 of 5, and the end of the first page does not count
    // as Eof.
    CHECK(q.FFound && q.Bof() && !q.Eof() && q.RowCount() == 2);
    QString seen;
    for (q.First(); !q.Eof(); q.Next())
        seen += q.FieldByName("cari_kod").AsString();
    CHECK(seen == "ABCDE");  // by key, over three pages
    // The loop ended at Eof, one step past E. Next(true) takes the dataset out of Eof and leaves
    // it on the last row.
    q.Next(true);
    CHECK(!q.Eof() && q.FieldByName("CARI_KOD").AsString() == "E");
    q.First();
    CHECK(q.FindKey({"D"}) && q.FFound);
    q.Prior();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "C");
    // A key that is not found clears FFound but does not move the cursor, so the row is still C.
    CHECK(!q.FindKey({"X"}) && !q.FFound && q.FieldByName("CARI_KOD").AsString() == "C");
    q.Last();
    // MoveBy returns the steps really made: from E three back is B, and from B there is one row
    // left, so -3 gives -1 and sets Bof.
    CHECK(q.MoveBy(-3) == -3 && q.FieldByName("CARI_KOD").AsString() == "B" && q.MoveBy(-3) == -1 && q.Bof());
    q.FindKey({"D"});
    // ReFresh comes back to the row with the same key, not to the first one.
    q.ReFresh();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "D");
    q.Close();
    // On a closed query the search answers false instead of raising.
    CHECK(!q.FindKey({"D"}));
}

// Every kind of value written, read, and written again: the second save finds nothing to change.
static void Values()
{
    TXQuery q;
    q.RightChecking = false;
    q.TableName = "STHAR";
    q.MasterFields.Add("INCKEYNO");
    // With aiNone and auNone the cursor stays on the saved row, so the checks after Post read that
    // row.
    q.AfterInsertOpr = aiNone;
    q.AfterUpdateOpr = auNone;
    q.GetLastRecordId = true;
    // The condition is false for every row: the query brings the columns and their types, and no
    // data.
    q.RecSQL("select * from sthar where 1=2");
    q.Insert();
    const QDateTime date(QDate(2026, 2, 3), QTime(14, 5, 6));
    q.FieldByName("STOK_KODU").Set("Ö'LÇÜ \\ \"X\"");
    // An empty text, the zero character and 1 January 1900 stand for "no value" and are read back
    // as null below.
    q.FieldByName("FISNO").Set("");
    q.FieldByName("STHAR_HTUR").Set(QChar(0));
    q.FieldByName("STHAR_TARIH").Set(date);
    q.FieldByName("STHAR_TESTAR").Set(QDateTime(QDate(1900, 1, 1), QTime()));
    q.FieldByName("STHAR_GCMIK").Set(0.1);
    // Text is taken in Turkish notation: the point groups thousands and the comma begins the
    // decimals, so "1.234,5" comes back as "1234,5".
    q.FieldByName("STHAR_NF").Set("1.234,5");
    q.FieldByName("DEPO_KODU").Set(-7);
    // Unsuitable text is refused by Set itself, before Post. The 16 characters refused for FISNO
    // leave its earlier empty value in place, as the null check below shows.
    CHECK_RAISES(EKorvanWarning, q.FieldByName("STHAR_BF").Set("on iki"));
    CHECK_RAISES(EKorvanWarning, q.FieldByName("FISNO").Set(QString(16, 'x')));
    q.Post();
    const int key = q.LastRecordId;
    CHECK(key > 0 && q.State() == dsBrowse && q.FieldByName("INCKEYNO").AsInteger() == key);
    // Round 0 sees the row as Post left it in memory, round 1 as RecSQL read it from the database;
    // both must give the same values.
    for (int round = 0; round < 2; round++) {
        CHECK(q.FieldByName("STOK_KODU").AsString() == "Ö'LÇÜ \\ \"X\"" && q.FieldByName("FISNO").IsNull()
            && q.FieldByName("STHAR_HTUR").IsNull());
        CHECK(q.FieldByName("STHAR_TARIH").AsDateTime() == date && q.FieldByName("STHAR_TESTAR").IsNull());
        CHECK(q.FieldByName("STHAR_GCMIK").AsFloat() == 0.1 && q.FieldByName("STHAR_NF").AsString() == "1234,5"
            && q.FieldByName("DEPO_KODU").AsInteger() == -7);
        // The test set none of these three: the writer fills in branch and creating user by
        // itself, and leaves the change date empty on a new row.
        CHECK(q.FieldByName("SUBE_KODU").AsInteger() == 0 && q.FieldByName("KAYITYAPANKUL").AsString() == "DENEME"
            && q.FieldByName("DUZELTMETARIHI").IsNull());
        CHECK(q.RecSQL("select * from sthar where fisno is null and inckeyno=" + QString::number(key)));
    }
    // Each field gets its own text back. This holds only if text and value convert both ways
    // without loss; otherwise Post would see a change and stamp the row.
    for (int i = 0; i < q.FieldCount(); i++)
        q.Fields(i).Set(q.Fields(i).AsString());
    q.Post();
    // nothing changed, so nothing was written
    CHECK(q.State() == dsBrowse && q.FieldByName("DUZELTMETARIHI").IsNull());
    // One real change is enough for the stamp of the changing user, here the session's DENEME.
    q.FieldByName("FISNO").Set("F1");
    q.Post();
    CHECK(q.RecSQL("select * from sthar where fisno='F1'") && q.FieldByName("DUZELTMEYAPANKUL").AsString() == "DENEME");

    // Amounts up to 10^12 lose no digit.
    uint64_t seed = 42;
    for (int i = 0; i < 300; i++) {
        // The multiplication wraps around in 64 bits, which unsigned arithmetic allows, so the
        // amounts are the same in each run.
        seed = seed * 6364136223846793005u + 1442695040888963407u;
        // Odd rounds give whole hundredths, from a 40-bit number divided by 100. Even rounds keep
        // 52 random mantissa bits under the exponent of 64, which gives values from 64 up to 128
        // that need the full precision of a double.
        const double amount = i % 2 ? double(seed >> 24) / 100
                                    : std::bit_cast<double>((seed & 0x000FFFFFFFFFFFFFu) | 0x4050000000000000u);
        q.FieldByName("STHAR_BF").Set(amount);
        q.Post();
        // Rounds 0, 50, 100 and so on read the row again from the database. They are even, so it
        // is the full-precision values that make the trip; the other rounds check the row in
        // memory.
        if (i % 50 == 0)
            q.RecSQL("select * from sthar where inckeyno=" + QString::number(key));
        CHECK(q.FieldByName("STHAR_BF").AsFloat() == amount);
    }
}

// What a handler sees, and where the dataset stands afterwards.
struct TWatcher : TComponent {
    TWatcher() : TComponent(nullptr) {}
    void AfterPost(TXKorSet& set)
    {
        // The mark tells whether the save was over when the handler ran: "!" for browse state, "?"
        // for anything else.
        seen += set.FieldByName("CARI_KOD").AsString() + (set.State() == dsBrowse ? "!" : "?");
    }
    // The handler can still read the deleted row: the tests below expect "-C" although the cursor
    // then goes elsewhere.
    void AfterDelete(TXKorSet& set) { seen += "-" + set.FieldByName("CARI_KOD").AsString(); }
    void Refuse(TXKorSet&) { Abort(); }
    QString seen;
    ~TWatcher() override = default;
};

static void Positions()
{
    // The cursor starts on C, which has a neighbour on both sides, so a move either way can be
    // seen.
    const auto opened = [](TXQuery& q, TWatcher& watcher) {
        PrepareCustomers(q, {"A", "C", "E"});
        q.AfterPost = Method(&watcher, &TWatcher::AfterPost);
        q.AfterDelete = Method(&watcher, &TWatcher::AfterDelete);
        q.Open();
        q.FindKey({"C"});
    };
    // A row just begun has no code yet, so its state is reported instead.
    const auto place = [](TXQuery& q) {
        return q.State() == dsInsert ? QString("new") : q.FieldByName("CARI_KOD").AsString();
    };
    const std::pair<TAfterInsertOpr, const char*> inserts[] = {
        {aiNone, "D"}, {aiFirst, "A"}, {aiLast, "E"}, {aiInsert, "new"}};
    for (const auto& [operation, expected] : inserts) {
        TXQuery q;
        TWatcher watcher;
        opened(q, watcher);
        q.AfterInsertOpr = operation;
        q.Insert();
        q.FieldByName("CARI_KOD").Set("D");
        q.Post();
        // AfterPost runs on the saved row, before the move: with aiFirst the watcher sees D and
        // the cursor then stands on A.
        CHECK(watcher.seen == "D!" && place(q) == expected);
        // Needed for aiInsert, which has already begun another row; the search should start from
        // browse state.
        q.Cancel();
        q.FindKey({"C"});
        q.Next();
        CHECK(place(q) == "D");  // at its key's place
    }
    const std::pair<TAfterUpdateOpr, const char*> updates[] = {
        {auNone, "C"}, {auNext, "E"}, {auPrior, "A"}, {auFirst, "A"}, {auLast, "E"}, {auInsert, "new"}};
    for (const auto& [operation, expected] : updates) {
        TXQuery q;
        TWatcher watcher;
        opened(q, watcher);
        q.AfterUpdateOpr = operation;
        q.FieldByName("CARI_ISIM").Set("Yeni");
        q.Post();
        CHECK(watcher.seen == "C!" && place(q) == expected);
    }
    // After the deletion of C the row that follows takes its place, so adNone and adNext both end
    // on E.
    const std::pair<TAfterDeleteOpr, const char*> deletes[] = {
        {adNone, "E"}, {adNext, "E"}, {adPrior, "A"}, {adFirst, "A"}, {adLast, "E"}, {adInsert, "new"}};
    for (const auto& [operation, expected] : deletes) {
        TXQuery q;
        TWatcher watcher;
        opened(q, watcher);
        q.AfterDeleteOpr = operation;
        q.Delete();
        // RowCount is 2 in the adInsert case too: the new row that was begun is not counted.
        CHECK(watcher.seen == "-C" && place(q) == expected && q.RowCount() == 2);
    }

    TXQuery q;
    TWatcher watcher;
    opened(q, watcher);
    q.Insert();
    q.First();  // an untouched new row is dropped, a changed one posted
    CHECK(q.RowCount() == 3 && watcher.seen.isEmpty());
    q.Insert();
    q.FieldByName("CARI_KOD").Set("B");
    q.Last();
    CHECK(watcher.seen == "B!" && place(q) == "E");
    q.BeforePost = Method(&watcher, &TWatcher::Refuse);
    q.FieldByName("CARI_ISIM").Set("Yeni");
    // The abort in BeforePost leaves Post as EAbort, and the typed value survives in edit state
    // until Cancel.
    CHECK_RAISES(EAbort, q.Post());
    CHECK(q.State() == dsEdit && q.FieldByName("CARI_ISIM").AsString() == "Yeni");
    q.Cancel();
    q.Insert();
    CHECK(q.FindKey({"A"}) && place(q) == "A");  // the typed key of a new row turned out to exist
}

// Screens ask for the right of their program, and for the dates that it may write; engines have asked for the whole
// document.
static void Rights()
{
    TXQuery engine;
    // User 2, module 1 and program 1 are those of the session in main. The row refuses deletion
    // and limits the writable dates to March 2026.
    engine.Execute("update tblkullanprogp set silme='H', yedek5='2026-03-01', yedek6='2026-03-31' where kullanici_no=2 "
                   "and modul_no=1 and program_no=1");
    // The query is owned by a component, as on a screen, and keeps RightChecking at its default,
    // unlike the engine query, for which PrepareCustomers turns it off.
    struct TScreen : TComponent {
        TScreen() : TComponent(nullptr) {}
        ~TScreen() override = default;
        Own<TXQuery> q{this, "q"};
    } screen;
    TXQuery& q = *screen.q;
    PrepareCustomers(engine, {"A"});
    q.TableName = "CASABIT";
    q.MasterFields.Add("CARI_KOD");
    q.AfterUpdateOpr = auNone;
    q.LockDateFields = "CM_RAP_TARIH";
    q.DeleteWarning = false;
    q.RecSQL("select * from casabit");
    // Writes the fifth of the month: 5 March lies within the permitted dates, 5 April does not.
    const auto change = [&](int month) {
        q.FieldByName("CM_RAP_TARIH").Set(QDate(2026, month, 5).startOfDay());
        q.Post();
    };
    change(3);
    CHECK_RAISES(EKorvanWarning, change(4));
    // The refused date is still in the row; Cancel brings back the saved one.
    q.Cancel();
    CHECK(q.FieldByName("CM_RAP_TARIH").AsDateTime().date().month() == 3);
    CHECK_RAISES(EKorvanWarning, q.Delete());
    // The same row that the screen could not delete goes without complaint where RightChecking is
    // off.
    engine.Open();
    engine.Delete();
    CHECK(engine.IsEmpty());
}

// Columns of other tables are read, never written.
static void JoinedColumns()
{
    TXQuery q;
    q.TableName = "CASABIT";
    q.MasterFields.Add("CARI_KOD");
    q.AfterUpdateOpr = auNone;
    // Both tables have cari_kod. The second one is renamed CARI_KOD_1, so that neither hides the
    // other.
    q.RecSQL("select c.*, e.*, c.vade_gunu*2 as iki_kat from casabit c join casabitek e on e.cari_kod=c.cari_kod");
    CHECK(q.FindKey({"120002"}) && q.FieldByName("CARI_KOD_1").AsString() == "120002"
        && q.FieldByName("IKI_KAT").AsInteger() == 60);
    // Setting such a column raises nothing, and Post leaves it out of the update: only vade_gunu
    // reaches the table.
    q.FieldByName("CARI_KOD_1").Set("X");
    q.FieldByName("IKI_KAT").Set(7);
    q.FieldByName("VADE_GUNU").Set(45);
    q.Post();
    CHECK(q.RecSQL("select * from casabit where cari_kod='120002' and vade_gunu=45"));
}

// Of the columns that tables share each table has its own one, row after row, also in the next statement.
static void ColumnsOfOneTable()
{
    TXQuery q;
    // A column with the prefix goes before one without it, and 0 stands for a column that is not
    // found.
    const auto number = [&](const char* name) {
        const TField* field = q.FindField("KD_", name);
        return field ? field->AsInteger() : 0;
    };
    q.RecSQL("select n price, 10*n kd_price, 100*n weight, 1000*n kd_cost from generate_series(1,2) n order by n");
    for (int n : {1, 2}) {
        // For n=1, PRICE gives kd_price, 10, though price, 1, exists as well; weight has no
        // prefixed twin and gives its own 100.
        CHECK(number("PRICE") == 10 * n && number("weight") == 100 * n && number("COST") == 1000 * n);
        CHECK(number("KD_COST") == 1000 * n && number("KD_WEIGHT") == 0);
        q.Next();
    }
    // Now the plain names are all there is, and in other places: a column position remembered from
    // the first statement would give a wrong number.
    q.RecSQL("select 7 cost, 8 price");
    CHECK(number("PRICE") == 8 && number("COST") == 7 && number("WEIGHT") == 0);
}

// A statement of any kind in steps: its rows stay as they were when it began, whoever writes meanwhile.
static void Steps()
{
    TXQuery q, other;
    q.InSteps = true;
    q.PacketSize = 10;
    RunAsProgram("create table stepped as select i, 'ad ' || i as ad from generate_series(1, 100) i");
    // The statement ends in a line comment, which would swallow whatever is put after it on the
    // same line.
    q.SQL.SetText("select i, ad from stepped order by i desc -- en yeni önce");
    q.Open();
    CHECK(q.RowCount() == 10 && q.FieldByName("I").AsInteger() == 100);
    // At this point q has read 10 of its 100 rows; the other 90 must still arrive although the
    // table is now empty.
    other.Execute("delete from stepped");
    TXQuery second;
    second.InSteps = true;
    second.PacketSize = 10;
    // Ten rows fill the page exactly, so the end shows only when ReadOn finds nothing more. This
    // also runs while the reading of q is still open.
    CHECK(second.RecSQL("select * from generate_series(1, 10) n") && !second.ReadOn() && second.RowCount() == 10);
    // The second portion is twice the first: 10 + 20 = 30 rows.
    CHECK(q.ReadOn() && q.RowCount() == 30);
    q.Last();
    CHECK(q.RowCount() == 100 && q.FieldByName("I").AsInteger() == 1 && !q.ReadOn());

    CHECK(BeginTransaction());  // the user's own unsaved rows are seen
    other.Execute("insert into stepped values (1, 'yeni')");
    CHECK(q.RecSQL("select * from stepped"));
    RollbackTransaction();
    // The deletion above was not part of this transaction, so after the rollback the table is
    // empty again.
    CHECK(!q.RecSQL("select * from stepped"));
    RunAsProgram("drop table stepped");  // no reading is left open
}

// What a grid hears of a change: the key, also where the statement has an order of its own.
static void Changes()
{
    struct TEar : TComponent {
        using TComponent::TComponent;
        void Hear(const QString& keys, const QString& values, int kind)
        {
            // Notes the key, 1 or 0 for whether the values carry the new name, and the kind of
            // change.
            heard += QString("%1|%2|%3;").arg(keys).arg(values.contains("CARI_ISIM:Yeni\n")).arg(kind);
        }
        QString heard;
    } ear(nullptr);
    TXQuery q;
    PrepareCustomers(q, {"A", "B"});
    // Descending by name, "Ad B" comes before "Ad A", so the query opens on B.
    q.SQL.SetText("select * from casabit order by cari_isim desc");
    q.OnDataChanged = Method(&ear, &TEar::Hear);
    q.AfterUpdateOpr = auNone;
    q.Open();
    q.FieldByName("CARI_ISIM").Set("Yeni");
    q.Post();
    q.Delete();
    // The save arrives as kind 2 with the new name, the deletion as kind 3 without it, both under
    // key B.
    CHECK(ear.heard == "B|1|2;B|0|3;");
}

// An engine writes the row. What follows may begin the next one, which is no part of this save.
static void WrittenByAnEngine()
{
    struct TEngine : TComponent {
        using TComponent::TComponent;
        // Takes the place of the dataset's own writing; here it merely records the code.
        void Write(TXKorSet& set) { written += set.FieldByName("CARI_KOD").AsString(); }
        void GoOn(TXKorSet& set)
        {
            CHECK(set.State() == dsBrowse);
            set.Insert();
        }
        // Cancel ends the row being posted before Insert begins another, all inside BeforePost.
        void GoOnAlone(TXKorSet& set) { set.Cancel(), set.Insert(); }
        QString written;
    } engine(nullptr);
    TXQuery q;
    PrepareCustomers(q, {"A", "B"});
    q.WriteRow = Method(&engine, &TEngine::Write);
    q.AfterPost = Method(&engine, &TEngine::GoOn);
    // Types a row without posting it, so that the caller decides whether Post or a move saves it.
    const auto save = [&](const char* code) {
        q.Insert();
        q.FieldByName("CARI_KOD").Set(code);
    };
    q.Open();
    save("C");
    q.Post();
    CHECK(q.State() == dsInsert && engine.written == "C");
    save("D");
    q.First();  // leaves the row, and the one that was begun
    CHECK(q.State() == dsBrowse && q.FieldByName("CARI_KOD").AsString() == "A" && engine.written == "CD");

    // A handler that writes the row by itself, and begins the next one
    q.WriteRow = {};
    q.AfterPost = {};
    q.BeforePost = Method(&engine, &TEngine::GoOnAlone);
    save("E");
    q.Post();
    // Post must notice that its row is gone: the new one stays open and unsaved, and A and B
    // remain the two rows.
    CHECK(q.State() == dsInsert && q.RowCount() == 2);
}

int main()
{
    const db::TestDatabase database;
    TBasisClass session({.KorvanUserId = 2, .KorvanUserName = "DENEME", .AktifModulNo = 1, .AktifProgramNo = 1},
        std::make_shared<TG_VClass>(), {}, database.login());
    SessionScope inForce(&session);
    TRowWriter::Clock = [] { return QDateTime(QDate(2026, 2, 3), QTime(10, 11, 12)); };
    for (const auto test :
        {Moving, Values, Positions, Rights, JoinedColumns, ColumnsOfOneTable, Changes, WrittenByAnEngine}) {
        // Must live as long as the test: it takes back what the test wrote. JoinedColumns relies
        // on that, since it needs customer 120002 after earlier tests have emptied the table.
        const db::TestCase testCase(database);
        test();
    }
    // Runs without a TestCase: it begins and rolls back a transaction of its own, and drops the
    // table it created.
    Steps();
    return failures;
}
