// Two machines share a server that was set up by the words of the guide: what it says to type is read from its page.
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/reader.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include "platform/database/server.h"
#include "platform/system/loopback_server.h"
#include "platform/system/paths.h"
#include "platform/system/secrets.h"
#include <QDir>
#include <QFileInfo>
#include <QProcess>

static QString Read(const QString& name)
{
    QFile file(name);
    CHECK(file.open(QIODevice::ReadOnly));
    return QString::fromUtf8(file.readAll());
}

static void Write(const QString& name, const QString& text)
{
    QFile file(name);
    CHECK(file.open(QIODevice::WriteOnly) && file.write(text.toUtf8()) > 0
        && file.setPermissions(QFile::ReadOwner | QFile::WriteOwner));
}

// The indented lines of the section, by what they are for.
struct TPage {
    QStringList statements, settings, passwords;
    TPage()
    {
        const QString section =
            Read(SuiteFolder() + "../docs/kilavuz/kurulum.md").section("\n## Tek sunucu", 1).section("\n## ", 0, 0);
        for (const QString& line : section.split('\n'))
            if (const QString text = line.trimmed(); line.startsWith("        "))
                (text.endsWith(';') ? statements : text.contains(":*:") ? passwords : settings) += text;
    }
};

static void UseMachine(const QString& folder) { qputenv("KORVAN_DATA", QFile::encodeName(folder)); }

int main()
{
    const QString folder = GetProgramDir() + "shared_server_test." + QString::number(getpid()),
                  script = SuiteFolder() + "schema/server.sh", server = folder + "/server", first = folder + "/first",
                  second = folder + "/second";
    CHECK(QDir().mkpath(first) && QDir().mkpath(second));
    const QString port = QString::number(TLoopbackServer([](TLoopbackPeer&) {}).Port());  // free again
    const TPage page;
    CHECK(page.statements.size() == 3 && page.settings.value(0) == "[database]" && page.passwords.size() == 1);

    // A server as it is installed, with a certificate. Over the network nobody gets in without a password.
    db::StartServer(server);
    CHECK(QProcess::execute(script, {"stop", server}) == 0);
    const QString home = QFileInfo(server + "/postgres").canonicalFilePath(), certificate = home + "/data/server.crt";
    CHECK(
        QProcess::execute("sh",
            {"-c",
                "cd \"$0\" && openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=x -addext subjectAltName=IP:127.0.0.1"
                " -keyout server.key -out server.crt 2>server.log && chmod 600 server.key && chown --reference=. "
                "server.*"
                " && sed -i '/^host/d' pg_hba.conf && echo 'hostssl all all all scram-sha-256' >>pg_hba.conf",
                home + "/data"})
        == 0);
    const QString socket = QString::fromStdString(db::StartServer(
        server, {"-c", "ssl=on", "-c", "listen_addresses=127.0.0.1", "-c", "port=" + port, "-c", "max_connections=100"})
                                                      .host);
    const auto asAdministrator = [&](const QString& sql) {
        return QProcess::execute("psql", {"-h", socket, "-p", port, "-U", "postgres", "-qc", sql}) == 0;
    };
    CHECK(asAdministrator("drop role korvan"));

    const auto here = [&](QString line) {  // "127.1" is another name of this machine: it counts as one elsewhere
        return line.replace("sunucu.ornek:5432", "127.1:" + port);
    };
    for (QString statement : page.statements)
        CHECK(asAdministrator(statement.replace("'P'", "'gizli'")));
    Write(first + "/korvan.ini", here(page.settings.join('\n')) + "\nroot_certificate=" + certificate + '\n');
    Write(first + "/passwords", here(page.passwords[0]).replace(":P", ":gizli") + '\n');
    UseMachine(first);
    db::PrepareDatabase();
    const QString stored = EncipherSecret("e-posta");

    for (const char* name : {"/korvan.ini", "/passwords"})
        CHECK(QFile::copy(first + name, second + name));
    UseMachine(second);
    const db::Login login = db::PrepareDatabase();
    CHECK(DecipherSecret(stored) == "e-posta");
    const auto reader = db::Connect(db::ReaderOf(login));
    reader->set("k.sube", "0");
    CHECK(reader->run("select 1 from casabit")->rows());
    const db::Login apart = db::WorkingIn(*db::Connect(login), login, login.company);
    CHECK(db::WorksApart(apart) && db::Connect(apart)->run("select 1 from tblcasabit")->rows());

    // The program's password changes. It tells which user has still the old one, and gives the new one where it may.
    CHECK(asAdministrator("alter role korvan password 'yeni'"));
    Write(second + "/passwords", here(page.passwords[0]).replace(":P", ":yeni") + '\n');
    for (const db::Login& left : {apart, db::ReaderOf(apart)})
        try {
            db::Connect(left);
            CHECK(!"the old password");
        } catch (const EConnectionError& error) {
            const std::string_view told = error.what();
            CHECK(told.find("alter role \"korvan_") != told.npos && told.find("to \"korvan_works") == told.npos);
        }
    CHECK(asAdministrator("alter role korvan createrole"));
    db::BringUpToDate(login);
    CHECK(db::Connect(apart)->run("select 1")->rows() && db::Connect(db::ReaderOf(apart))->run("select 1")->rows());

    CHECK(QProcess::execute(script, {"stop", server}) == 0 && QDir(home).removeRecursively());
    CHECK(QDir(folder).removeRecursively());
    return failures;
}
