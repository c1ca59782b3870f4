// Two machines share a server that was set up by the commands of the guide.
#include "platform/base/check.h"
#include "platform/database/companies.h"
#include "platform/database/errors.h"
#include "platform/database/reader.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include "platform/database/server.h"
#include "platform/database/tests/by_hand.h"
#include "platform/system/files.h"
#include "platform/system/loopback_server.h"
#include "platform/system/paths.h"
#include "platform/system/secrets.h"
#include <QDir>
#include <QFileInfo>

// Whoever finds no room waits for somebody who gives a connection back, and at last reads which setting is too small.
static void AllConnectionsTaken(const db::Login& login)
{
    // The connections stay open as long as they are in this vector.
    std::vector<std::unique_ptr<TKorvanBaseDbConnection>> taken;
    try {
        // The server runs with max_connections=20 and keeps some places for superusers, so an
        // ordinary role is refused before it has 20. The loop is to end by the exception; the
        // check after it fails whenever it is reached.
        while (taken.size() < 20)
            taken.push_back(db::Connect(login));
        CHECK(!"more than the server has");
    } catch (const EConnectionError& error) {
        CHECK(
            error.state == "53300" && std::string_view(error.what()).find("\"max_connections\"") != std::string::npos);
    }
    // Declared after the vector, the thread is joined before the vector goes. Until then nobody
    // else touches it. The connection below finds no room at first and gets the place that is
    // freed after half a second.
    const std::jthread leaving([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
        taken.pop_back();
    });
    CHECK(db::Connect(login)->run("select 1")->rows());
}

// Both machines are folders of this one process. What was read or opened under the first folder
// isn't undone by a change to the other.
static void UseMachine(const QString& folder) { qputenv("KORVAN_DATA", QFile::encodeName(folder)); }

int main()
{
    const QString folder = GetProgramDir() + "shared_server_test." + QString::number(getpid()),
                  script = SuiteFolder() + "schema/server.sh", server = folder + "/server", first = folder + "/first",
                  second = folder + "/second";
    CHECK(QDir().mkpath(first) && QDir().mkpath(second));
    const QString port = QString::number(TLoopbackServer([](TLoopbackPeer&) {}).Port());  // free again
    const QString page = QString::fromUtf8(ReadWholeFile(SuiteFolder() + "../docs/kilavuz/kurulum.md"));
    // The guide must contain these commands word for word. Whoever rewords them there has to
    // change them here as well, and sees that this test follows the same steps.
    for (const char* command : {"korvan --server sunucu > sunucu.sql", "sudo -u postgres psql < sunucu.sql",
             "/etc/ssl/certs/ssl-cert-snakeoil.pem ~/.local/share/korvan/server.crt"})
        CHECK(page.contains(command));

    // A server as it is installed, with a certificate. Over the network nobody gets in without a password.
    db::StartServer(server);
    CHECK(QProcess::execute(script, {"stop", server}) == 0);
    const QString home = QFileInfo(server + "/postgres").canonicalFilePath(), certificate = home + "/data/server.crt";
    // Besides making the certificate, this deletes the lines of pg_hba.conf that begin with "host"
    // and adds one that demands TLS and a password. The lines for local sockets stay, so the
    // administrator still gets in on the machine itself.
    CHECK(
        QProcess::execute("sh",
            {"-c",
                "cd \"$0\" && openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=x -addext subjectAltName=IP:127.0.0.1"
                " -keyout server.key -out server.crt 2>server.log && chmod 600 server.key && chown --reference=. "
                "server.*"
                " && sed -i '/^host/d' pg_hba.conf && echo 'hostssl all all all scram-sha-256' >>pg_hba.conf",
                home + "/data"})
        == 0);
    const std::string socket = db::StartServer(
        server, {"-c", "ssl=on", "-c", "listen_addresses=127.0.0.1", "-c", "port=" + port, "-c", "max_connections=20"})
                                   .host;
    const auto asAdministrator = [&](const std::string& text) { return HandToPsql(socket, text, port); };
    // The server already has this role from its first start. Without it, the commands that
    // UseSharedServer hands out have to create it themselves.
    CHECK(asAdministrator("drop role korvan"));

    UseMachine(first);
    CHECK_RAISES(EKorvanWarning, db::UseSharedServer(""));
    // No setting names the certificate here: it lies in the machine's own folder, under the name
    // that the guide's command gives it.
    CHECK(QFile::copy(certificate, first + "/server.crt"));
    const QString address = "127.1:" + port;  // another name of this machine: it counts as one elsewhere
    const std::string toDo = db::UseSharedServer(address);
    // Reads the file anew at each call, from the folder of the machine in use, because the
    // password changes further down. It is the last field between colons.
    const auto password = [&] { return ReadWholeFile(DataFolder() + "passwords").trimmed().split(':').last(); };
    // The commands pass through the administrator's hands and files, so the password must not
    // stand in them as it is.
    CHECK(password().size() == 64 && toDo.find(password().toStdString()) == toDo.npos);
    // Qt reports the owner's rights twice, as owner and as current user. Equality, rather than a
    // test of single flags, shows that group and others have none.
    CHECK(QFileInfo(first + "/passwords").permissions()
        == (QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser));
    // The order counts: the administrator runs the commands first, then the program prepares the
    // database with the role they made, and after that nothing may be left for him.
    CHECK(asAdministrator(toDo));
    db::Login login = db::PrepareDatabase();
    CHECK(!db::IsLeftToAdministrator(*db::Connect(login)));
    const QString stored = EncipherSecret("e-posta");

    // The second machine gets just the files of the first one's folder. With them it must reach
    // the same database and read the secret that was enciphered on the first.
    for (const QString& name : QDir(first).entryList(QDir::Files))
        CHECK(QFile::copy(first + '/' + name, second + '/' + name));
    UseMachine(second);
    login = db::PrepareDatabase();
    CHECK(DecipherSecret(stored) == "e-posta");
    const auto reader = db::Connect(db::ReaderOf(login));
    reader->set("k.sube", "0");
    CHECK(reader->run("select 1 from casabit")->rows());
    const db::Login apart = db::WorkingIn(*db::Connect(login), login, login.company);
    CHECK(db::WorksApart(apart) && db::Connect(apart)->run("select 1 from tblcasabit")->rows());

    AllConnectionsTaken(login);

    // A company that came later: what is left to do for it, the same command says.
    db::Login later = login;
    later.company = "acme";
    // The new company is filled with nothing, as only its roles and rights matter here. It needs
    // the administrator once more, and BringUpToDate comes after his commands.
    CHECK(db::CreateCompany(later, [](TKorvanBaseDbConnection&) {}));
    CHECK(db::IsLeftToAdministrator(*db::Connect(later)) && asAdministrator(db::UseSharedServer("")));
    db::BringUpToDate(later);
    CHECK(!db::IsLeftToAdministrator(*db::Connect(later)));

    // The program's password changes. Whoever still has the old one is named with the command that gives him the new
    // one.
    const auto change = [&] {
        // Changes the password in the second machine's file alone, by a "1" at its end: 64
        // characters become 65, and 66 the next time. The server still knows the old one until
        // somebody tells it.
        const QByteArray old = password();
        WriteWholeFile(second + "/passwords", ReadWholeFile(second + "/passwords").replace(old, old + '1'));
        CHECK(QFile::setPermissions(second + "/passwords", QFile::ReadOwner | QFile::WriteOwner));
    };
    change();
    // Both roles must be refused, and with the hint at the end of the message. A connection that
    // succeeds reaches the failing check.
    for (const db::Login& left : {apart, db::ReaderOf(apart)})
        try {
            db::Connect(left);
            CHECK(!"the old password");
        } catch (const EConnectionError& error) {
            CHECK(std::string_view(error.what()).ends_with(db::kLeftToAdministrator));
        }
    CHECK(asAdministrator(db::UseSharedServer("")));
    CHECK(db::Connect(apart)->run("select 1")->rows() && db::Connect(db::ReaderOf(apart))->run("select 1")->rows());
    // Where it may, the program gives it to them itself.
    change();
    // The program's own role needs the new password before it can connect at all, and createrole
    // to pass it on to the others. BringUpToDate then does what the administrator's commands did
    // before.
    CHECK(asAdministrator("alter role korvan createrole password '" + password().toStdString() + '\''));
    db::BringUpToDate(login);
    CHECK(db::Connect(apart)->run("select 1")->rows() && db::Connect(db::ReaderOf(apart))->run("select 1")->rows());

    // The server's files may lie outside the test's folder, so they are removed by their resolved
    // path, and only once the server has stopped.
    CHECK(QProcess::execute(script, {"stop", server}) == 0 && QDir(home).removeRecursively());
    CHECK(QDir(folder).removeRecursively());
    return failures;
}
