// The password goes only to a server elsewhere that proves who it is. "127.1" stands for one: another name of this
// machine.
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/server.h"
#include "platform/system/loopback_server.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include <QDir>
#include <QFileInfo>
#include <QProcess>

// Gives the text of the connection error, or an empty string when the connection came about, so
// that callers can check both outcomes with one call. Other kinds of exception pass through and
// end the test.
static QString Refusal(int port)
{
    try {
        db::Connect({.host = "127.1:" + std::to_string(port), .database = "postgres", .user = "korvan"});
        return {};
    } catch (const EConnectionError& error) {
        return error.what();
    }
}

static void FalseServers()
{
    const char askForTls[] = "\0\0\0\x08\x04\xd2\x16\x2f";
    for (const bool tls : {false, true}) {
        // The second value starts with some text, so that finding it empty later proves that the
        // read took place and brought nothing.
        QByteArray greeting, more = "nothing yet";
        {
            // Both byte arrays are declared outside this block because they are checked after the
            // server is gone.
            const TLoopbackServer server([&](TLoopbackPeer& peer) {
                greeting = peer.Read(8);
                peer.Write(tls ? "S" : "N");
                if (tls)
                    peer.OfferOwnCertificate();
                more = peer.Read(1);
            });
            CHECK(Refusal(server.Port()).contains("kimliği doğrulanamadı"));
        }
        // The length is given because the bytes begin with zeros, where a C string would end.
        // After "N" the client must not send a single byte more; after "S" it goes on with the
        // handshake, so what follows isn't checked.
        CHECK(greeting == QByteArray(askForTls, 8) && (tls || more.isEmpty()));
    }
}

static void TrueServer()
{
    const int port = TLoopbackServer([](TLoopbackPeer&) {}).Port();  // free again
    const QString folder = DataFolder() + "server", script = SuiteFolder() + "schema/server.sh";
    // This first start lays out the data folder. The server is stopped again so that key and
    // certificate are in place before it starts with ssl=on.
    db::StartServer(folder);
    CHECK(QProcess::execute(script, {"stop", folder}) == 0);
    const QString home = QFileInfo(folder + "/postgres").canonicalFilePath(), certificate = home + "/data/server.crt";
    // The shell gets the data folder as $0, which keeps the path out of the command's text.
    // PostgreSQL refuses a key that others can read, and its own user must own it: hence chmod,
    // and chown after the folder's owner.
    CHECK(
        QProcess::execute("sh",
            {"-c",
                "cd \"$0\" && openssl req -x509 -newkey rsa:2048 -nodes -subj /CN=x -addext subjectAltName=IP:127.0.0.1"
                " -keyout server.key -out server.crt 2>server.log && chmod 600 server.key && chown --reference=. "
                "server.*",
                home + "/data"})
        == 0);
    db::StartServer(
        folder, {"-c", "ssl=on", "-c", "listen_addresses=127.0.0.1", "-c", "port=" + QString::number(port)});
    CHECK(Refusal(port).contains("kimliği doğrulanamadı"));  // nobody knows its authority
    // Server and port stay the same and just this setting changes, so it alone turns the refusal
    // into a connection.
    SetMachineSetting("database/root_certificate", certificate);
    CHECK(Refusal(port).isEmpty());
    CHECK(QProcess::execute(script, {"stop", folder}) == 0 && QDir(home).removeRecursively());
}

int main()
{
    const QString folder = GetProgramDir() + "server_identity_test." + QString::number(getpid());
    CHECK(QDir().mkpath(folder));
    qputenv("KORVAN_DATA", folder.toUtf8());
    FalseServers();
    TrueServer();
    CHECK(QDir(folder).removeRecursively());
    return failures;
}
