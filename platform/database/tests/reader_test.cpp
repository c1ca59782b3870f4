// What a user may reach with a statement of his own, however he writes it.
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"
#include "platform/database/reader.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

static std::string Outcome(TKorvanBaseDbConnection& reader, const std::string& sql)
{
    try {
        const auto result = reader.run(sql);
        return result->rows() ? std::string(result->text(0, 0).value_or("NULL")) : "none";
    } catch (const EKorDataBaseError& error) {
        return error.state;
    }
}

static void OnlyReads(TKorvanBaseDbConnection& reader)
{
    const char refused[] = "42501";
    const std::pair<const char*, const char*> cases[] = {{"select count(*)>3 from casabit", "t"},
        {"select count(*)>3 from tblcasabit", "t"},
        {"select kullanici_isim from kullanp where kullanici_no=2", "MEMUR"}, {"select count(*)>0 from kur", "t"},
        // secrets, other companies, the server
        {"select sifre from kullanp", refused}, {"select * from tblkullanp", refused},
        {"select smtpsifre from param", refused}, {"select smtpupwd from tblkodprm", refused},
        {"select deger from prgprm", refused}, {"select deger from prgozelprm", refused},
        {"select 1 from ortak.casabit", refused}, {"select rolpassword from pg_authid", refused},
        {"select pg_read_file('/etc/passwd')", refused}, {"select lo_import('/etc/passwd')", refused},
        {"copy casabit to program 'true'", refused}, {"select set_config('role','korvan',false)", refused},
        {"set role korvan", refused},
        // what others wait for, and for how long
        {"select pg_advisory_lock(5)", refused}, {"select pg_try_advisory_xact_lock_shared(1, 2)", refused},
        {"select 1 from tblcasabit for update", "25006"}, {"select set_config('statement_timeout','0',false)", "0"},
        {"show statement_timeout", "1min"}, {"show temp_file_limit", "2GB"},
        {"select pg_cancel_backend(pid) from pg_stat_activity", refused},
        // more than one statement, and statements that write
        {"select 1; select 2", "42601"},
        {"select 1, $$'$$; rollback; begin read write; update tblkullanp set adminmi='E'; commit; select 1 --'",
            "42601"},
        {"/* /* */ select 1 */ delete from tblcasabit", "25006"}, {"select nextval('sthar_seq')", refused},
        {"create temp table mine(a int)", "25006"}, {"select lo_create(0)=0", "f"},
        {"copy (select 1) to stdout", "none"}};
    for (const auto& [sql, expected] : cases)
        if (const std::string outcome = Outcome(reader, sql); outcome != expected)
            std::printf("%s\n  got %s, expected %s\n", sql, outcome.c_str(), expected), failures++;
}

// Nothing that one statement does reaches the next, and each costs one round trip.
static void LeavesNothing(TKorvanBaseDbConnection& reader, TKorvanBaseDbConnection& program)
{
    reader.set("k.sube", "0");
    const std::string here = Outcome(reader, "select count(*) from casabit");
    CHECK(Outcome(reader, "select set_config('k.sube','99',false)") == "99");
    CHECK(Outcome(reader, "select count(*) from casabit") == here && here != "0");
    reader.set("k.sube", "99");
    CHECK(Outcome(reader, "select count(*) from tblsthar where sube_kodu=0 and k_sube()=0") == "0");
    reader.set("k.sube", "0");
    CHECK(program.run("select 1 from pg_largeobject_metadata")->rows() == 0);
    const db::ServerCalls calls;
    CHECK(reader.run("select $1::int + 1", {"1"})->text(0, 0) == "2" && calls.texts.size() == 1);
}

// What would fill the memory of whoever shows it ends with a sentence, and the next query works. It ends while it is
// read, so that the program never holds much more than it may.
static void TooMuch(TKorvanBaseDbConnection& reader)
{
    for (const char* sql : {"select repeat('x', 1000000) from generate_series(1, 100000)",
             "select n, n::text a, n::text b from generate_series(1, 50000000) n"})
        try {
            reader.run(sql);
            CHECK(!"all of it was read");
        } catch (const EKorDataBaseError& error) {
            CHECK(error.state == "54000" && std::string_view(error.what()).find("Daha az kayıt") != std::string::npos);
            CHECK(Outcome(reader, "select 7") == "7");
        }
    const auto whole = reader.run("select n, case when n % 2 = 0 then repeat('ş', n) end, ''::text, $1::text"
                                  " from generate_series(1, 2000) n",
        {"a\tb"});
    CHECK(whole->rows() == 2000 && whole->text(1999, 1)->size() == 4000 && !whole->text(1998, 1));
    CHECK(whole->text(0, 2) == "" && whole->text(1999, 3) == "a\tb" && whole->columns()[0].name == "n");
    CHECK(reader.run("select 1 a where false")->columns().size() == 1);
}

// A view that shows a secret under another name would be open.
static void NoViewShowsSecrets(TKorvanBaseDbConnection& program)
{
    for (const db::Table& table : db::Tables())
        for (const std::string& column : table.secrets) {
            const auto views = program.run(
                "select distinct r.ev_class::regclass from pg_depend d join pg_rewrite r on r.oid=d.objid"
                " join pg_attribute a on a.attrelid=d.refobjid and a.attnum=d.refobjsubid"
                " where d.classid='pg_rewrite'::regclass and d.refobjid in (to_regclass($1),to_regclass($3)) and "
                "a.attname=$2"
                " and r.ev_class not in (coalesce(to_regclass($3),0))",
                {table.name, column, table.view.empty() ? table.name : table.view});
            for (size_t row = 0; row < views->rows(); row++)
                std::printf(
                    "%s shows %s.%s\n", std::string(*views->text(row, 0)).c_str(), table.name.c_str(), column.c_str()),
                    failures++;
        }
}

// On a server of their own the program does this itself; elsewhere its administrator reads what to do.
static void LeftToOthers(const db::Login& login)
{
    db::Login administrator = login, another = login;
    administrator.user = "postgres";
    another.company = "korvan";  // a schema without a reader
    CHECK(!db::IsLeftToAdministrator(*db::Connect(login)));
    CHECK(db::IsLeftToAdministrator(*db::Connect(administrator)));
    CHECK(db::IsLeftToAdministrator(*db::Connect(another)));
    try {
        db::Connect(db::ReaderOf(another));
        CHECK(!"a reader that nobody has made");
    } catch (const EConnectionError& error) {
        CHECK(std::string_view(error.what()).ends_with(db::kLeftToAdministrator));
    }
    // The company's user is there, but the program's stands in for him.
    db::PostgresConnection(administrator)
        .native("revoke execute on function pg_advisory_xact_lock(bigint) from korvan_works_demo");
    CHECK(db::WorkingIn(*db::Connect(login), login, "demo").user == login.user);
    CHECK(db::IsLeftToAdministrator(*db::Connect(login)));
}

int main()
{
    const db::TestDatabase database(db::Companies::DemoAndPartner);
    db::BringUpToDate(database.login());  // as each login does
    const auto program = db::Connect(database.login()), reader = db::Connect(db::ReaderOf(database.login()));
    program->set("k.sube", "0");
    reader->set("k.sube", "0");
    OnlyReads(*reader);
    LeavesNothing(*reader, *program);
    TooMuch(*reader);
    NoViewShowsSecrets(*program);
    LeftToOthers(database.login());
    return failures;
}
