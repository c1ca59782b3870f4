#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/server.h"
#include "platform/system/paths.h"
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <csignal>
#include <poll.h>
#include <thread>

static QString ErrorOf(const QString& folder)
{
    try {
        db::StartServer(folder, {"-c", "fsync=off"});
        return "started";
    } catch (const EConnectionError& error) {
        return error.what();
    }
}

int main()
{
    CHECK(ErrorOf("/dev/null/data").contains("yazılamıyor"));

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
    db::Connect(login)->run("create table kept as select 1 as a");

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

    CHECK(QProcess::execute(SuiteFolder() + "schema/server.sh", {"stop", folder}) == 0);
    CHECK_RAISES(EConnectionError, db::Connect(login));
    // elsewhere when the folder is closed to the server's user
    CHECK(QDir(QFileInfo(folder + "/postgres").canonicalFilePath()).removeRecursively());
    CHECK(QDir(folder).removeRecursively());
    return failures;
}
