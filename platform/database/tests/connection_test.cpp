#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"
#include "platform/database/tests/cut_connections.h"
#include <chrono>
#include <thread>

using Row = std::vector<db::Cell>;

static std::string One(TKorvanBaseDbConnection& connection, std::string_view sql)
{
    const auto result = connection.run(sql);
    return result->rows() ? std::string(result->text(0, 0).value_or("NULL")) : "none";
}

static std::string StateOf(const std::function<void()>& work)
{
    try {
        work();
        return "no error";
    } catch (const EKorDataBaseError& error) {
        return error.state;
    }
}

static void Results(TKorvanBaseDbConnection& connection)
{
    const auto row = connection.run("select 1::smallint as a, 'x'::varchar(35) as b, 2.50::numeric as c, timestamp "
                                    "'2024-05-01 10:20:30' as d, true as e, "
                                    "'\\x00ff41'::bytea as f, $1::text as g, null as h, ''::char(1) as i",
        {"a'b\n$1"});
    const std::pair<db::ColumnType, const char*> expected[] = {{db::ColumnType::Integer, "1"},
        {db::ColumnType::Text, "x"}, {db::ColumnType::Number, "2.50"},
        {db::ColumnType::DateTime, "2024-05-01 10:20:30"}, {db::ColumnType::Boolean, "t"},
        {db::ColumnType::Blob, nullptr}, {db::ColumnType::Text, "a'b\n$1"}};
    for (size_t i = 0; i < std::size(expected); i++) {
        CHECK(row->columns()[i].type == expected[i].first);
        CHECK(!expected[i].second || row->text(0, i) == expected[i].second);
    }
    CHECK(row->text(0, 5)
            == std::string_view("\0\xff"
                                "A",
                3)
        && !row->text(0, 7) && row->text(0, 8) == " " && row->columns()[1].size == 35);
    CHECK(connection.run("update tblmuplan set hs_blkz='H'")->affected() > 10);

    const std::vector<std::string> columns = {"stok_kodu", "stok_adi", "kdv_orani"};
    char key = '0';
    for (const char* table : {"tblstsabit", "stsabit"})  // a view takes no COPY, which brings many rows
        for (const int others : {0, 50}) {
            std::vector<Row> rows = {{++key + std::string("\\N\t'1"), "iki\r\nsatır \\", "20"},
                {key + std::string("\\."), std::nullopt, std::nullopt}};
            for (int i = 0; i < others; i++)
                rows.push_back({key + std::to_string(i), "'", "1"});
            connection.insertMany(table, columns, rows);
            const auto read = connection.run(
                "select stok_kodu,stok_adi,kdv_orani from tblstsabit where left(stok_kodu,1)=$1 order by kdv_orani "
                "desc nulls first",
                {std::string(1, key)});
            CHECK(read->rows() == rows.size() && read->text(0, 0) == rows[1][0] && !read->text(0, 1)
                && read->text(1, 0) == rows[0][0] && read->text(1, 1) == rows[0][1]);
            CHECK(StateOf([&] { connection.insertMany(table, columns, rows); }) == "23505");
        }
}

// An error that the caller swallows in the middle of a save takes nothing else with it.
static void Transactions(TKorvanBaseDbConnection& connection)
{
    std::string ends;
    CHECK(connection.begin() && !connection.begin());
    connection.atEnd([&](bool committed) { ends += committed ? "kept " : "lost "; });
    connection.run("insert into tblmuplan (hesap_kodu) values ('T1')");
    CHECK_RAISES(EKorDataBaseError, connection.run("select * from missing"));
    CHECK_RAISES(EDuplicateKeyError, connection.run("insert into tblmuplan (hesap_kodu) values ($1)", {"T1"}));
    try {
        connection.runMany(std::vector<std::string>{
            "insert into tblmuplan (hesap_kodu) values ('ğ') -- note", "update tblmuplan set hs_adi=1/0", "select 1"});
        CHECK(false);
    } catch (const EKorDataBaseError& error) {
        CHECK(error.sql == "update tblmuplan set hs_adi=1/0");
    }
    try {
        connection.runMany(std::vector<std::string>{"select 'ğğğğğğ'", "select wrong from tblmuplan", "select 1"});
        CHECK(false);
    } catch (const EKorDataBaseError& error) {
        CHECK(error.sql == "select wrong from tblmuplan");
    }
    connection.run("insert into tblmuplan (hesap_kodu) values ('T2')");
    connection.commit();
    CHECK(ends == "kept "
        && One(connection, "select string_agg(hesap_kodu,',' order by 1) from tblmuplan where hesap_kodu ~ '^[Tğ]'")
            == "T1,T2");

    connection.begin();
    connection.set("k.kullanici", "BEN");
    // no end of the transaction
    connection.run("Begin; update tblmuplan set hs_adi='x'; delete from tblmuplan where hesap_kodu='T1'; End;");
    CHECK(One(connection, "select k_kullanici()") == "BEN");
    connection.atEnd([&](bool committed) { ends += committed ? "kept " : "lost "; });
    connection.rollback();
    CHECK(ends == "kept lost "
        && One(connection, "select count(*) from tblmuplan where hesap_kodu='T1' and hs_adi is null") == "1");
    CHECK(One(connection, "select k_kullanici()") == "BEN");  // the server forgot it with the rollback

    connection.begin();  // a text that ends the transaction by itself
    connection.run("delete from tblmuplan where hesap_kodu='T1'");
    CHECK_RAISES(EKorDataBaseError, connection.run("rollback"));
    CHECK_RAISES(EKorDataBaseError, connection.run("delete from tblmuplan"));
    CHECK_RAISES(EKorDataBaseError, connection.commit());
    CHECK(
        !connection.inTransaction() && One(connection, "select count(*) from tblmuplan where hesap_kodu='T1'") == "1");
    {
        db::Transaction given_up(connection);
        connection.run("delete from tblmuplan");
    }
    CHECK(One(connection, "select count(*)>10 from tblmuplan") == "t");
}

// The server keeps texts that come again with values, until the tables under them are others or there are too many.
static void RepeatedTexts(const db::Login& login)
{
    const auto connection = db::Connect(login);
    const std::string kept = "select count(*) from pg_prepared_statements";
    connection->run("create table kept (a varchar(15), sifre text)");
    connection->begin();
    connection->run("insert into kept values ('x1', 'a')");
    const auto find = [&](const char* value) {
        return connection->run("select * from kept where a=$1", {value})->rows();
    };
    CHECK(find("x1") == 1 && One(*connection, kept) == "0");
    CHECK(find("x1") == 1 && find("") == 0 && One(*connection, kept) == "1");
    connection->run("alter table kept add b integer");  // the result has another shape
    CHECK(find("x1") == 1 && find("x1") == 1);
    connection->run("update kept set a='3000000000'");
    connection->run("alter table kept alter a type bigint using a::bigint");  // the value has another type
    CHECK(find("3000000000") == 1 && find("3000000000") == 1);
    CHECK(StateOf([&] { find("x1"); }) == "22P02" && find("3000000000") == 1);

    for (const char* type : {"integer", "text"}) {  // a temporary table made anew
        connection->run("drop table if exists own");
        connection->run(std::string("create temp table own (a ") + type + ')');
        for (int i = 0; i < 2; i++)
            connection->run("insert into own values ($1)", {"007"});
    }
    CHECK(One(*connection, "select string_agg(a, ',') from own") == "007,007");

    const auto errorOf = [&](std::vector<db::Bound> statements) {
        try {
            connection->runMany(statements);
        } catch (const EKorDataBaseError& error) {
            return error.sql;
        }
        return std::string();
    };
    const db::Bound good{"insert into kept (a) values ($1)", {"7"}};
    const std::string wrong = "update kept set a=$1 where b is null and $2::text is null";
    for (int i = 0; i < 3; i++)  // as it is, prepared with the others, prepared already
        CHECK(errorOf({good, good, {wrong, {"y'1", std::nullopt}}, good}) == wrong + "\n$1='y''1', $2=NULL");
    const std::string secret = "update kept set a=$1 where sifre='a'";
    CHECK(errorOf({{secret, {"gizli"}}}) == secret);
    const auto both = connection->runMany(std::vector<db::Bound>{good, {"select count(*) from kept"}});
    CHECK(both.size() == 2 && both[0]->affected() == 1 && both[1]->text(0, 0) == "2");

    for (int i = 0; i < 1200; i++)
        for (int twice = 0; twice < 2; twice++)
            connection->run("select $1::int+" + std::to_string(i), {"1"});
    CHECK(std::stoi(One(*connection, kept)) <= 500 && find("7") == 1);
    const std::string failing = "insert into kept (a) values ($1::int/0)";  // is forgotten each time
    for (int i = 0; i < 1200; i++)
        CHECK(errorOf({{failing, {"1"}}}) == failing + "\n$1='1'");
    CHECK(std::stoi(One(*connection, kept)) <= 500 && find("7") == 1);
    connection->commit();
    connection->run("drop table kept");
}

// Both branches number their documents from 1: what one of them does to a key leaves the other's document alone.
static void Branches(TKorvanBaseDbConnection& connection)
{
    for (const char* branch : {"0", "1"}) {
        connection.set("k.sube", branch);
        connection.run(
            "insert into fatuirs (ftirsip,fatirs_no,cari_kodu,aciklama) values ('1','000000000000001','120001','new')");
    }
    connection.run("update fatuirs set aciklama='changed' where ftirsip='1' and fatirs_no='000000000000001' and "
                   "cari_kodu='120001'");
    CHECK(One(connection, "select string_agg(aciklama,',' order by sube_kodu) from tblfatuirs") == "new,changed");
    connection.run("delete from fatuirs where ftirsip='1' and fatirs_no='000000000000001'");
    CHECK(One(connection, "select string_agg(sube_kodu||aciklama,',') from tblfatuirs") == "0new");
    connection.set("k.sube", "0");
    CHECK(StateOf([&] {
        connection.run("insert into fatuirs (ftirsip,fatirs_no,cari_kodu) values ('1','000000000000001','120002')");
    }) == "23505");
}

static void LostConnections(const db::Login& login)
{
    const auto connection = db::Connect(login), other = db::Connect(login);
    connection->set("k.sube", "0");
    const auto lose = [&] {
        const std::string process = One(*connection, "select pg_backend_pid()");
        other->run("select pg_terminate_backend($1::int)", {process});
        while (One(*other, "select count(*) from pg_stat_activity where pid=" + process) != "0")
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    const auto kept = [&] { return connection->run("select 1 where $1::int>0", {"1"})->rows(); };
    CHECK(kept() && kept());
    lose();
    CHECK(kept() && kept());  // the new server process keeps no texts of the old one
    CHECK(One(*connection, "select count(*) from stokdp where depo_kodu=1 and sube_kodu=k_sube()")
        == "1");  // with the settings it had
    lose();
    connection->run("update tblmuplan set hs_adi='kept' where false");  // nothing was under way: nobody hears of it
    CHECK_RAISES(
        EConnectionError, connection->run("do $$ begin perform pg_terminate_backend(pg_backend_pid()); end $$"));
    connection->begin();
    connection->run("update tblmuplan set hs_adi='lost'");
    lose();
    CHECK_RAISES(EConnectionError, connection->run("select 1"));
    // not outside of the lost transaction
    CHECK_RAISES(EConnectionError, connection->run("update tblmuplan set hs_blkz='x'"));
    CHECK_RAISES(EConnectionError, connection->commit());
    CHECK(One(*connection, "select count(*) from tblmuplan where hs_adi='lost'") == "0");

    db::Login wrong = login;
    for (std::string* part : {&wrong.database, &wrong.user, &wrong.host}) {
        const std::string before = std::exchange(*part, part == &wrong.host ? "/tmp/secrethost" : "secretname");
        try {
            db::Connect(wrong);
            CHECK(false);
        } catch (const EConnectionError& error) {
            const std::string text = error.what();
            CHECK(text.find("secret") == text.npos && text.find("korvan") == text.npos && text.size() > 40);
        }
        *part = before;
    }
}

// The answer to a commit is lost while the server still writes: nobody hears that nothing was kept.
static void SlowLostCommit(const db::Login& login)
{
    const auto connection = db::Connect(login);
    connection->set("k.sube", "0");
    connection->run(R"(do $do$ begin
        create table slow_commits (a int);
        create function slowly() returns trigger language plpgsql as 'begin perform pg_sleep(0.5); return null; end';
        create constraint trigger slowly after insert on slow_commits deferrable initially deferred
            for each row execute function slowly();
        end $do$)");
    const auto count = [&] { return One(*connection, "select count(*) from slow_commits"); };
    {
        const db::ServerCalls cut(2, CutConnections<SHUT_RD>);
        db::Transaction transaction(*connection);
        connection->run("insert into slow_commits values (1)");
        connection->settleLostCommitBy([&] { return count() == "1"; });
        transaction.commit();
    }
    CHECK(count() == "1");
    connection->run("drop table slow_commits; drop function slowly");
}

// The server sees no deadlock between two connections of one thread: the first only looks idle.
static void WaitingForOneself(const db::Login& login)
{
    const auto own = ConnectionFor(login);
    db::Login extra = login;
    extra.key = "FATNO";
    const auto second = ConnectionFor(extra);
    CHECK(second != own && ConnectionFor(extra) == second && One(*own, "show lock_timeout") == "0"
        && One(*second, "show lock_timeout") == "10s");
    const db::Transaction held(*own);
    own->run("update tblmuplan set hs_adi='x' where hesap_kodu='100-01-001'");
    second->set("lock_timeout", "100ms");
    CHECK_RAISES(ELockWaitError, second->run("update tblmuplan set hs_adi='y' where hesap_kodu='100-01-001'"));
}

// A program that hangs in the middle of its work frees what it holds. When it goes on, it learns that nothing is
// written.
static void HangingProgram(const db::Login& login)
{
    const auto hanging = db::Connect(login), colleague = db::Connect(login);
    CHECK(One(*hanging, "show idle_in_transaction_session_timeout") != "0");
    const char* const sale = "update tblstsabit set stok_adi=stok_adi where stok_kodu='STK-001'";
    for (const auto& connection : {hanging.get(), colleague.get()})
        connection->set("k.sube", "0");
    hanging->set("idle_in_transaction_session_timeout", "1s");
    hanging->begin();
    hanging->run(sale);
    CHECK(colleague->run(sale)->affected() == 1);  // it waits until then
    CHECK_RAISES(EConnectionError, hanging->run("select 1"));
}

static void Cases(const db::TestDatabase& database)
{
    db::Login other = database.login();
    other.key = "FATNO";
    {
        const db::TestCase test(database);
        CHECK(BeginTransaction() && !BeginTransaction());
        CurrentConnection()->run("delete from tblmuplan");
        CHECK(One(*ConnectionFor(other), "select count(*) from muplan") == "0");
        RollbackTransaction();
        CHECK(One(*ConnectionFor(other), "select count(*)>10 from muplan") == "t");
        BeginTransaction();
        CurrentConnection()->run("delete from tblmuplan");
        bool begun = false;
        std::thread colleague([&begun, shared = CurrentConnection()] {
            if ((begun = BeginTransaction(shared)))
                CommitTransaction(shared);
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(50));  // he waits
        CommitTransaction();
        colleague.join();
        CHECK(begun);
        CHECK_RAISES(EKorDataBaseError, CurrentConnection()->run("select * from missing"));
        CHECK(One(*CurrentConnection(), "select count(*) from muplan") == "0");
    }
    CHECK(!CurrentConnection() && One(*ConnectionFor(database.login()), "select count(*)>10 from tblmuplan") == "t");
}

int main()
{
    const db::TestDatabase database;
    {
        const auto connection = db::Connect(database.login());
        // no branch: an error, never all branches
        CHECK_RAISES(EKorDataBaseError, connection->run("select * from sthar"));
        connection->set("k.sube", "0");
        Results(*connection);
        Transactions(*connection);
        Branches(*connection);
    }
    RepeatedTexts(database.login());
    Cases(database);
    LostConnections(database.login());
    SlowLostCommit(database.login());
    WaitingForOneself(database.login());
    HangingProgram(database.login());
    return failures;
}
