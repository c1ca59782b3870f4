/*
 * Runs db::OdbcConnection against a PostgreSQL test database, through a data source written to a
 * temporary odbc.ini. The file must be closed and ODBCINI set before the connection is made. One
 * connection then serves nearly the whole run, so later steps rely on the settings and rows of
 * earlier ones. Towards the end a second, direct connection cuts it off to see it come back.
 */
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/odbc.h"
#include "platform/database/test_database.h"
#include <QTemporaryDir>
#include <QFile>

// The way to SQL Server and Oracle, walked to PostgreSQL: results, parameters, errors and transactions are the driver
// manager's.
int main()
{
    const db::TestDatabase database;
    const QTemporaryDir folder;
    QFile sources(folder.filePath("odbc.ini"));
    if (!sources.open(QIODevice::WriteOnly))
        return 1;
    sources.write(("[korvan_test]\nDriver=PostgreSQL Unicode\nServername=" + database.login().host
        + "\nDatabase=" + database.login().database + "\nByteaAsLongVarBinary=1\nProtocol=7.4-2\n")
                      .c_str());  // -2: a failing statement takes back its own work only, as the two servers do
    sources.close();
    qputenv("ODBCINI", sources.fileName().toUtf8());
    qputenv("KORVAN_DATA", folder.path().toUtf8());
    db::Login login = database.login();
    // The host is the name of the section in odbc.ini here; the real server stands in that
    // section.
    login.host = "korvan_test";
    db::OdbcConnection connection(login);
    connection.set("search_path", "demo,korvan,public");
    connection.set("k.sube", "0");

    // ODBC knows only parameters by position, so $2 before $1, and $1 used twice, show that the
    // numbers are followed. The '$1' in quotes is plain text and must stay.
    const auto row = connection.run("select $2::text as a, $1::int as b, $1::int as c, '$1' as d, null as e, "
                                    "2.50::numeric as f, timestamp '2024-05-01 10:20:30' as g, "
                                    "'\\x00ff41'::bytea as h, repeat('ğ', 5000) as i",
        {"7", "Ağaç 'ş' İ"});
    CHECK(row->text(0, 0) == "Ağaç 'ş' İ" && row->text(0, 1) == "7" && row->text(0, 2) == "7" && row->text(0, 3) == "$1"
        && !row->text(0, 4));
    CHECK(row->text(0, 5) == "2.50" && row->columns()[5].type == db::ColumnType::Number);
    CHECK(row->text(0, 6) == "2024-05-01 10:20:30" && row->columns()[6].type == db::ColumnType::DateTime);
    // The length is given because the value begins with a zero byte. The literal is split because
    // "\xffA" would be read as one escape.
    CHECK(row->text(0, 7)
        == std::string_view("\0\xff"
                            "A",
            3));
    CHECK(row->text(0, 8)->size() == 10'000);

    connection.begin();
    connection.run("insert into tblmuplan (hesap_kodu) values ($1)", {"999"});
    CHECK_RAISES(EDuplicateKeyError, connection.run("insert into tblmuplan (hesap_kodu) values ($1)", {"999"}));
    try {
        connection.run("select nothing from tblmuplan");
        CHECK(false);
    } catch (const EKorDataBaseError& error) {
        // 42703 is PostgreSQL's state for an unknown column. ODBC puts names in square brackets
        // before a message, and none of them may reach the user.
        CHECK(error.state == "42703" && std::string(error.what()).find("nothing") != std::string::npos
            && std::string(error.what()).find('[') == std::string::npos);
    }
    bool kept = false;
    connection.atEnd([&](bool committed) { kept = committed; });
    connection.commit();
    CHECK(kept && connection.run("select 1 from tblmuplan where hesap_kodu='999'")->rows() == 1);

    std::vector<std::vector<db::Cell>> rows;
    // Every third name is null, which leaves 800. Within 120 rows each length from 1 to 40 occurs
    // twice among the rest, 2 * 820 = 1640 characters, and ten such rounds make 16400.
    for (int i = 0; i < 1200; i++)
        rows.push_back({"S" + std::to_string(i), i % 3 ? db::Cell(std::string(i % 40, 'x') + "ı") : std::nullopt});
    connection.insertMany("tblstsabit", std::vector<std::string>{"stok_kodu", "stok_adi"}, rows);
    const auto sum = connection.run(
        "select count(*), count(stok_adi), sum(length(stok_adi)) from tblstsabit where stok_kodu ~ '^S[0-9]'");
    CHECK(sum->text(0, 0) == "1200" && sum->text(0, 1) == "800" && sum->text(0, 2) == "16400");
    // The first delete would succeed alone; it must be taken back when the second fails.
    CHECK_RAISES(EKorDataBaseError,
        connection.runMany(std::vector<std::string>{"delete from tblstsabit", "delete from missing"}));
    CHECK(connection.run("select 1 from tblstsabit limit 1")->rows() == 1);

    const std::string longText(5000, 'x');
    CHECK(connection.run("select length($1)", {longText})->text(0, 0) == "5000");

    db::Login beside = database.login();
    // This connection stands in another database, so it still works while the test database
    // refuses new ones.
    beside.database = "postgres";
    const auto server = db::Connect(beside);
    const auto cutOff = [&] {
        const std::string process(*connection.run("select pg_backend_pid()")->text(0, 0));
        server->run("select pg_terminate_backend($1::int)", {process});
    };
    cutOff();
    // a new connection with the same settings
    CHECK(connection.run("select stok_kodu from stsabit where stok_kodu='S1'")->rows() == 1);
    cutOff();
    // The setting itself meets the dead connection here, and must hold on the new one.
    connection.set("k.sube", "1");
    CHECK(connection.run("select current_setting('k.sube')")->text(0, 0) == "1");
    // A server that is away for a while is found again.
    cutOff();
    // This stops new connections only, so the old one had to be cut off first.
    server->run("alter database " + database.login().database + " allow_connections false");
    CHECK_RAISES(EConnectionError, connection.run("select 1"));
    server->run("alter database " + database.login().database + " allow_connections true");
    CHECK(connection.run("select current_setting('k.sube')")->text(0, 0) == "1");
    // Whoever names the source brings no word of his own.
    const std::string place = ";UID=postgres;SERVERNAME=" + database.login().host;
    // In an ODBC connection string a semicolon begins the next keyword and a closing brace ends a
    // quoted value. Such names must fail like the unknown one.
    for (const std::string& host : {std::string("nowhere"), "korvan_test" + place, "korvan_test}" + place}) {
        login.host = host;
        CHECK_RAISES(EConnectionError, db::OdbcConnection{login});
    }
    return failures;
}
