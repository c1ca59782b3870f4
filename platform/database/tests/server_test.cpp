#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/server.h"
#include "platform/system/paths.h"
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>
#include <csignal>
#include <poll.h>
#include <thread>

static QString ErrorOf(const QString& folder, const QStringList& options = {"-c", "fsync=off"})
{
    try {
        db::StartServer(folder, options);
        return "started";
    } catch (const EConnectionError& error) {
        return error.what();
    }
}

// A server whose administrator was the program's own role gets one beside it, and the program keeps all that it had.
static void FromTheTimeOfOneRole(const QString& folder, const db::Login& program)
{
    db::Login administrator = program, helper = program;
    administrator.user = "postgres";
    helper.user = "helper";
    db::Connect(program)->run("create function one() returns int language sql as 'select 1'");
    db::Connect(administrator)->run("create role helper superuser login");
    db::Connect(helper)->run(
        "reassign owned by korvan to postgres; drop role korvan; alter role postgres rename to korvan");
    db::Connect(program)->run("drop role helper");
    CHECK(QFile::remove(QFileInfo(folder + "/postgres").canonicalFilePath() + "/data/roles"));
    {
        const auto another = db::Connect(program);  // somebody still works with it
        another->run("select 1");
        CHECK(ErrorOf(folder).contains("başka bir oturum açık"));
    }
    while (ErrorOf(folder) != "started")  // the server notices the end of a connection a moment later
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    const auto connection = db::Connect(program);
    CHECK(connection->run("select 1 from pg_roles where rolname = current_user and not rolsuper and not rolcreaterole")
              ->rows());
    connection->run("alter table kept add b int; alter function one() rename to uno");
    CHECK(connection->run("select a, uno() from kept")->text(0, 0) == "1");
}

// A start at which something small can't run, for want of memory or because the disk doesn't answer, may fail, and no
// more: not even who works there notices it.
static void WithSomethingThatFails(const QString& folder, const db::Login& login)
{
    const QByteArray path = qgetenv("PATH");
    const QString programs = folder + "/failing", script = SuiteFolder() + "schema/server.sh";
    CHECK(QDir().mkpath(programs));
    QFile env(programs + "/env");  // by which the script calls whatever touches the database's files
    CHECK(env.open(QIODevice::WriteOnly)
        && env.write("#!/bin/sh\nfor word; do [ \"${word##*/}\" != \"$FAILING\" ] || exit 1; done\n"
                     "exec /usr/bin/env \"$@\"\n")
            > 0);
    env.close();
    CHECK(QProcess::execute("chmod", {"755", env.fileName()}) == 0);
    const auto startWithout = [&](const char* program) {
        qputenv("PATH", QFile::encodeName(programs) + ':' + path);
        qputenv("FAILING", program);
        ErrorOf(folder);
        qputenv("PATH", path);
    };
    for (const char* program : {"test", "head", "rm", "touch"}) {
        {
            const auto somebody = db::Connect(login);
            startWithout(program);
            CHECK(somebody->run("select a from kept")->rows() == 1);
        }
        CHECK(QProcess::execute(script, {"stop", folder}) == 0);
        startWithout(program);
        CHECK(ErrorOf(folder) == "started" && db::Connect(login)->run("select a from kept")->rows() == 1);
    }
}

// A folder that was copied without the files that the script adds to the server's is as good as the first.
static void CopiedWithoutMarks(const QString& folder, const db::Login& login)
{
    const QString data = QFileInfo(folder + "/postgres").canonicalFilePath() + "/data/";
    CHECK(QProcess::execute(SuiteFolder() + "schema/server.sh", {"stop", folder}) == 0);
    for (const char* mark : {"complete", "roles", "alphabet"})
        CHECK(QFile::remove(data + mark));
    CHECK(ErrorOf(folder) == "started" && db::Connect(login)->run("select a from kept")->rows() == 1);
    CHECK(QFile::exists(data + "complete"));
}

// Whatever the server says of a full disk, the user reads what to do.
static void WithoutSpace(const QString& folder)
{
    const QByteArray path = qgetenv("PATH");
    const QString programs = folder + "/programs";
    CHECK(QDir().mkpath(programs));
    QFile df(programs + "/df");
    CHECK(df.open(QIODevice::WriteOnly) && df.write("#!/bin/sh\necho Avail\necho 12\n") > 0);
    df.close();
    CHECK(df.setPermissions(QFile::ReadOwner | QFile::ExeOwner));
    qputenv("PATH", QFile::encodeName(programs) + ':' + path);
    const QString text = ErrorOf(folder, {"-c", "no_such_setting=1"});
    qputenv("PATH", path);
    CHECK(text.contains("yer kalmadı") && !text.contains("no_such_setting"));
}

// However the company is written there: users and unattended jobs of a machine find each other's locks by its name.
static void CompanyOfTheMachine()
{
    const QTemporaryDir folder;
    QFile settings(folder.filePath("korvan.ini"));
    CHECK(settings.open(QIODevice::WriteOnly) && settings.write("[database]\nhost=localhost\ncompany=ACME\n") > 0);
    settings.close();
    const QByteArray before = qgetenv("KORVAN_DATA");
    qputenv("KORVAN_DATA", QFile::encodeName(folder.path()));
    CHECK(db::MachineLogin().company == "acme");
    qputenv("KORVAN_DATA", before);
}

int main()
{
    CHECK(ErrorOf("/dev/null/data").contains("yazılamıyor"));
    CompanyOfTheMachine();

    int held[2];  // as any library may have one open
    CHECK(pipe(held) == 0);
    const QString folder = GetProgramDir() + "server_test." + QString::number(getpid());
    {
        std::vector<std::thread> starters;  // at once: one starts it, the others find it running
        for (int i = 0; i < 3; i++)
            starters.emplace_back([&] { CHECK(ErrorOf(folder) == "started"); });
        for (std::thread& starter : starters)
            starter.join();
    }
    ::close(held[1]);
    pollfd end{held[0], POLLIN, 0};
    CHECK(poll(&end, 1, 5000) == 1 && (end.revents & POLLHUP));  // the server keeps nothing of this program
    ::close(held[0]);

    db::Login login = db::StartServer(folder);
    login.database = "postgres";
    login.company.clear();
    db::Connect(login)->run("create database own");
    login.database = "own";
    db::Connect(login)->run("create table kept as select 1 as a");

    // as after an update of the system, with another version of what sorts Turkish texts
    db::Login administrator = login;
    administrator.user = "postgres";
    db::Connect(administrator)->run("update pg_collation set collversion='1' where collname='tr-x-icu'");
    QFile alphabet(folder + "/postgres/data/alphabet");
    CHECK(alphabet.open(QIODevice::WriteOnly) && alphabet.write("libicui18n.so.1\n") > 0);
    alphabet.close();

    QFile process(folder + "/postgres/data/postmaster.pid");
    if (process.open(QIODevice::ReadOnly))
        kill(process.readLine().trimmed().toInt(), SIGKILL);
    else
        CHECK(false);
    process.close();
    while (true)
        try {  // its children live a moment longer
            db::Connect(login);
        } catch (const EConnectionError&) {
            break;
        }
    CHECK(ErrorOf(folder) == "started");
    CHECK(db::Connect(login)->run("select a from kept")->rows() == 1);
    CHECK(
        db::Connect(login)
            ->run(
                "select 1 from pg_collation where collname='tr-x-icu' and collversion=pg_collation_actual_version(oid)")
            ->rows());

    WithSomethingThatFails(folder, login);
    CopiedWithoutMarks(folder, login);
    FromTheTimeOfOneRole(folder, login);

    CHECK(QProcess::execute(SuiteFolder() + "schema/server.sh", {"stop", folder}) == 0);
    CHECK_RAISES(EConnectionError, db::Connect(login));
    WithoutSpace(folder);
    // A newer PostgreSQL beside it cannot read these files: the one that made them is asked for.
    QFile version(folder + "/postgres/data/PG_VERSION");
    CHECK(version.open(QIODevice::WriteOnly) && version.write("99\n") == 3);
    version.close();
    CHECK(ErrorOf(folder).contains("\"postgresql-99\""));
    // elsewhere when the folder is closed to the server's user
    CHECK(QDir(QFileInfo(folder + "/postgres").canonicalFilePath()).removeRecursively());
    CHECK(QDir(folder).removeRecursively());
    return failures;
}
