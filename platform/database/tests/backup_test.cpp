// A backup brings everything back, secrets included; a file that is none, and a database in use, change nothing.
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/backup.h"
#include "platform/database/test_database.h"
#include "platform/system/registry.h"
#include <QDir>
#include <QFileInfo>
#include <QTemporaryDir>

int main()
{
    const QTemporaryDir folder;
    qputenv("KORVAN_DATA", folder.path().toLocal8Bit());
    const db::TestDatabase database;
    const db::Login& login = database.login();
    const auto customers = [&] {
        return db::Connect(login)->run("select 1 from tblcasabit where cari_kod = '120001'")->rows();
    };
    const QString file = folder.filePath("yedek");
    SetMachineSetting("secrets/key", "0123");
    db::Login administrator = login;  // a server that takes a backup may not know who had rights in it
    administrator.user = "postgres";
    db::Connect(administrator)->run("create role reader_of_old; grant select on tblcasabit to reader_of_old");
    QFile other(folder.filePath("other"));  // a name that somebody else could guess, prepared by him
    CHECK(other.open(QIODevice::WriteOnly) && other.link(file + ".yarim"));
    db::BackUp(login, file);
    CHECK(other.size() == 0 && other.remove() && QFile::remove(file + ".yarim"));
    db::Connect(administrator)->run("drop owned by reader_of_old; drop role reader_of_old");
    CHECK(QFileInfo(file).permissions() == (QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser));
    CHECK(QDir(folder.path()).entryList(QDir::Files | QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)
        == QStringList({"korvan.ini", "yedek"}));
    SetMachineSetting("secrets/key", "4567");
    db::Connect(login)->run("delete from tblcasabit where cari_kod = '120001'");

    CHECK_RAISES(EKorvanWarning, db::Restore(login, folder.filePath("korvan.ini")));
    {
        const auto atWork = db::Connect(login);
        CHECK_RAISES(EKorvanWarning, db::Restore(login, file));
    }
    CHECK(!customers());
    const QString before = db::Restore(login, file);
    CHECK(customers() && MachineSetting("secrets/key") == "0123");
    db::Login server = login;
    server.database = "postgres";
    server.company.clear();
    db::Connect(server)->run("drop database \"" + before.toStdString() + '"');
    return failures;
}
