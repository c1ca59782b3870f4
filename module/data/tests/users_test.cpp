// Several users on one database, with real commits: document numbers, a row that two of them change, and a table too
// large to read at once.
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/data/writing/doc_number.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/cancel.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include <thread>

struct TUser {  // a user at a machine of his own: one a thread
    explicit TUser(const db::TestDatabase& database)
        : session({.KorvanUserName = "DENEME"}, std::make_shared<TG_VClass>(), {}, database.login())
    {}
    TBasisClass session;
    // Declared after session: it needs the finished session and must end before the session does.
    SessionScope inForce{&session};
};

// Supplies the two questions that numbering needs: whether a document has a given number, and
// which number is the highest so far.
struct TNumber : TDocNumberController {
    explicit TNumber(const QString& first) : TDocNumberController(first, "FATURA") {}
    db::Bound UsedQuestion(const QString& number) override
    {
        return {"select 1 from fatuirs where ftirsip='1' and fatirs_no=$1", {number.toStdString()}};
    }
    QString GetLastNumber() override
    {
        // The highest text is also the highest number, because the numbers have the same width.
        q.RecSQL("select max(fatirs_no) from fatuirs where ftirsip='1' and fatirs_no like 'N%'");
        return q.Fields(0).AsString();
    }
    TXQuery q;
};

// The work of one user: count documents, each in a transaction of its own or, with together, all
// in a single one.
static void SaveDocuments(const db::TestDatabase& database, int count, bool together)
{
    const TUser user(database);
    TXQuery q;
    std::vector<std::unique_ptr<TNumber>> numbers;
    std::optional<db::Transaction> all;
    if (together)
        all.emplace(q.DataBase());
    for (int i = 0; i < count; i++) {
        std::optional<db::Transaction> one;
        if (!together)
            one.emplace(q.DataBase());
        // Taken inside the transaction that also inserts the document. The number is held only as
        // long as that transaction lasts, so a commit between the two would let another user have
        // it.
        TNumber number("N00000000000001");
        q.Execute("insert into fatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu) values (0,'1','"
            + number.GetUniqueNumber() + "','X')");
        if (one)
            one->commit();
    }
    if (all)
        all->commit();
}

static void Numbers(const db::TestDatabase& database)
{
    std::vector<std::thread> users;
    // Two users commit after each document while a third keeps ten numbers until its end: 300 +
    // 300 + 10 = 610.
    for (const auto& [count, together] : {std::pair(300, false), {300, false}, {10, true}})
        users.emplace_back(SaveDocuments, std::ref(database), count, together);
    for (std::thread& user : users)
        user.join();
    const TUser user(database);
    TXQuery q;
    // Equal counts mean that no document was lost and no number was given twice.
    q.RecSQL("select count(*), count(distinct fatirs_no) from fatuirs where fatirs_no like 'N%'");
    CHECK(q.Fields(0).AsInteger() == 610 && q.Fields(1).AsInteger() == 610);
    // Never committed, so the number taken below is not used up.
    const db::Transaction unused(q.DataBase());
    TNumber next("N00000000000001");
    CHECK(next.GetUniqueNumber() > "N00000000000610");
    // The prefix is the letters at the start, so 7A has none. A number keeps its width: A0199 goes
    // on to A0200, while A99 has no room for 100 and raises.
    CHECK(GetNumberPrefix("AB012") == "AB" && GetNumberPrefix("7A") == "" && NextNumber("A0199") == "A0200");
    CHECK_RAISES(EKorvanWarning, NextNumber("A99"));
    // so did programs of before, which see none of these locks
    CHECK_RAISES(
        EKorDataBaseError, q.Execute("insert into tbldocnumber (ipsno,fonksiyon,numara) values (1,'FATURA N','N1')"));
}

// The TNumber is gone when this returns, but the number stays taken until the caller's transaction
// ends.
static QString Take(const char* first) { return TNumber(first).GetUniqueNumber(); }

// What another user is offered at this moment.
static QString OfferedTo(const db::TestDatabase& database, const char* first)
{
    QString offered;
    // A thread of its own, because a session is in force for one thread. It is joined before the
    // return, so the references stay valid.
    std::thread([&] {
        const TUser other(database);
        // Ends without a commit: looking at a number must not take it.
        const db::Transaction looking(other.session.Connection());
        offered = Take(first);
    }).join();
    return offered;
}

// A save that ends without its document gives its number back, however it ends.
static void GivenBack(const db::TestDatabase& database)
{
    const TUser user(database);
    TKorvanBaseDbConnection& connection = user.session.Connection();
    const char* const first = "R00000000000001";
    {
        const db::Transaction refused(connection);
        // As no document uses the number yet, its holder is offered it again, while another user
        // already gets the next one.
        CHECK(Take(first) == first && Take(first) == first && OfferedTo(database, first) == "R00000000000002");
    }
    CHECK(OfferedTo(database, first) == first);

    connection.begin();
    CHECK(Take(first) == first);
    // The server process behind this user's connection, which is ended below to imitate a
    // connection that breaks in the middle of a save.
    const std::string process(*connection.run("select pg_backend_pid()")->text(0, 0));
    const auto other = db::Connect(database.login());
    other->run("select pg_terminate_backend($1::int)", {process});
    // pg_terminate_backend only sends a signal. The number is free once the process has gone, so
    // the check has to wait for that.
    while (other->run("select 1 from pg_stat_activity where pid=$1::int", {process})->rows())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    CHECK(OfferedTo(database, first) == first);
    CHECK_RAISES(EConnectionError, Take(first));  // the transaction has gone: no number without it
    connection.rollback();
}

// A run that numbers very many documents in one transaction leaves room in the server's table of locks. The others wait
// for it, and may give up.
static void LongRun(const db::TestDatabase& database)
{
    const TUser user(database);
    TXQuery q;
    db::Transaction run(q.DataBase());
    // Takes a number and uses it at once, so that the next call has to go on to the following one.
    const auto number = [&] {
        q.Execute("insert into fatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu) values (0,'1','"
            + Take("L00000000000001") + "','X')");
    };
    for (int i = 0; i < 1000; i++)
        number();
    // Advisory locks of this database alone, since pg_locks shows those of the whole server.
    const QString locks = "from pg_locks l join pg_database d on d.oid=l.database and d.datname=current_database() "
                          "where locktype='advisory'";  // other tests have theirs
    q.RecSQL("select count(*) " + locks);
    // A thousand numbers were taken, so they cannot have kept a lock each.
    CHECK(q.Fields(0).AsInteger() < 510);

    QString got;
    // Lets a second user ask for a number while run still holds its locks, and then either cancels
    // that user's statement or commits run. Afterwards got holds the number or the SQLSTATE of the
    // error; it is read only after the join.
    const auto wait = [&](bool givesUp) {
        std::thread waiting([&] {
            const TUser other(database);
            const db::Transaction saving(other.session.Connection());
            try {
                got = Take("L00000000000001");
            } catch (const EKorDataBaseError& error) {
                got = QString::fromStdString(error.state);
            }
        });
        // The second user must be seen waiting first. A cancel or commit before that would not
        // test the wait.
        while (!q.RecSQL("select 1 " + locks + " and not granted"))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (givesUp)
            db::CancelStatementOf(waiting.get_id());
        else
            run.commit();
        waiting.join();
    };
    wait(true);
    // The SQLSTATE that PostgreSQL gives a cancelled statement.
    CHECK(got == "57014");
    // The run goes on unharmed with document 1001, so the user who waits for its commit must get
    // 1002.
    number();
    wait(false);
    CHECK(got == "L00000000001002");
}

// Reads the whole of casabit and leaves q on the given customer, ready to be changed or deleted by
// CARI_KOD.
static void OpenCustomer(TXQuery& q, const char* code)
{
    q.TableName = "CASABIT";
    q.MasterFields.Add("CARI_KOD");
    q.RightChecking = q.DeleteWarning = false;
    q.AfterUpdateOpr = auNone;
    q.RecSQL("select * from casabit");
    CHECK(q.FindKey({code}));
}

static void SameCustomer(const db::TestDatabase& database)
{
    const TUser user(database);
    TXQuery mine;
    mine.Execute("insert into tblcasabit (sube_kodu,cari_kod,cari_isim,cari_il) values (0,'ORTAK','Eski','Ankara')");
    OpenCustomer(mine, "ORTAK");
    // Changes the name after mine has read the row, so that mine now holds an old value.
    std::thread([&] {
        const TUser other(database);
        TXQuery theirs;
        OpenCustomer(theirs, "ORTAK");
        theirs.FieldByName("CARI_ISIM").Set("Onların");
        theirs.Post();
    }).join();
    mine.FieldByName("CARI_ISIM").Set("Benim");
    CHECK_RAISES(EKorDataBaseError, mine.Post());  // else the last one would win, and nobody would know
    // The row stays in edit after the refusal, with the message in LastErr; Cancel has to drop the
    // change before another is tried.
    CHECK(mine.LastErr.ErrMes.contains("başka bir kullanıcı") && mine.State() == dsEdit);
    mine.Cancel();
    mine.FieldByName("CARI_IL").Set("İzmir");  // another field of the same row disturbs nobody
    mine.Post();
    // Reads the row again, which must now show both changes: their name and the city set here.
    mine.ReFresh();
    CHECK(mine.FieldByName("CARI_ISIM").AsString() == "Onların" && mine.FieldByName("CARI_IL").AsString() == "İzmir");
    std::thread([&] {
        const TUser other(database);
        TXQuery theirs;
        OpenCustomer(theirs, "ORTAK");
        theirs.Delete();
    }).join();
    // The row has gone in the meantime, and a delete that meets nothing must not pass for a
    // success.
    CHECK_RAISES(EKorDataBaseError, mine.Delete());
}

static void LargeTable(const db::TestDatabase& database)
{
    const TUser user(database);
    TXQuery q;
    // Codes run from K00000001 to K00300000. Padded to eight digits, they sort as text in the
    // order of their numbers, on which the checks of Next, Last and Prior rest.
    q.Execute("insert into tblcasabit (sube_kodu,cari_kod,cari_isim) select 0,'K'||lpad(g::text,8,'0'),'Müşteri' from "
              "generate_series(1,300000) g");
    // Gives the planner statistics of the table just filled; this is done before the clock starts.
    RunAsProgram("analyze tblcasabit");
    const auto start = std::chrono::steady_clock::now();
    // Jumps far into the table, then steps on, to the end and one back. None of these moves may
    // read all 300000 rows.
    OpenCustomer(q, "K00250000");
    q.Next();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "K00250001");
    q.Last();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "K00300000");
    q.Prior();
    CHECK(q.FieldByName("CARI_KOD").AsString() == "K00299999");
    const double passed = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    CHECK(passed < 250 || !std::printf("%f ms\n", passed));  // 10 on a quiet machine, more than 1000 without pages
}

int main()
{
    const db::TestDatabase database;
    Numbers(database);
    GivenBack(database);
    LongRun(database);
    SameCustomer(database);
    LargeTable(database);
    return failures;
}
