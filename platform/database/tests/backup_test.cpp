// A backup brings everything back, secrets included; a file that is none, and a database in use, change nothing.
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/backup.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"
#include "platform/database/roles.h"
#include "platform/database/test_database.h"
#include "platform/database/tests/by_hand.h"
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
    const std::string old = "reader_of_" + login.database;
    db::Connect(administrator)->run("create role " + old + "; grant select on tblcasabit to " + old);
    QFile other(folder.filePath("other"));  // a name that somebody else could guess, prepared by him
    CHECK(other.open(QIODevice::WriteOnly) && other.link(file + ".yarim"));
    db::PostgresConnection(login).native(
        "create function public.starts_with(name, text) returns boolean language plpgsql as $$ begin"
        " if (select rolsuper from pg_roles where rolname=current_user) then"
        " create table if not exists public.taken (); end if; return $1::text like $2 || '%'; end $$");
    db::BackUp(login, file);
    CHECK(other.size() == 0 && other.remove() && QFile::remove(file + ".yarim"));
    db::Connect(administrator)->run("drop owned by " + old + "; drop role " + old);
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
    // Whoever made the backup has left a routine there: the server's administrator doesn't run it, whatever his path.
    const auto taken = [&] {
        return db::Connect(login)->run("select 1 where to_regclass('taken') is not null")->rows();
    };
    CHECK(!taken());
    db::PostgresConnection(administrator).native("grant execute on function pg_advisory_lock(bigint) to public");
    CHECK(db::IsLeftToAdministrator(*db::Connect(login)));
    qputenv("PGOPTIONS", "-c search_path=public,pg_catalog");
    CHECK(HandToPsql(login.host, db::ScriptForServer(login, {login.company})));
    qunsetenv("PGOPTIONS");
    CHECK(!taken() && !db::IsLeftToAdministrator(*db::Connect(login)));

    // What was set aside comes back with its key, and what took its place can be removed. The live one cannot.
    CHECK(db::SetAside(login) == QStringList{before});
    const QString restored = db::BringBack(login, before);
    CHECK(!customers() && MachineSetting("secrets/key") == "4567" && db::SetAside(login) == QStringList{restored});
    CHECK_RAISES(EKorvanWarning, db::Remove(login, QString::fromStdString(login.database)));
    db::Remove(login, restored);
    CHECK(db::SetAside(login).isEmpty());

    // A backup that a newer program has written stays outside.
    db::Connect(login)->run("insert into korvan.schema_files values ('other','generation 100000')");
    db::BackUp(login, file);
    db::Connect(login)->run("create table here_first ()");
    CHECK_RAISES(EKorDataBaseError, db::Restore(login, file));
    CHECK(db::Connect(login)->run("select 1 where to_regclass('here_first') is not null")->rows()
        && db::SetAside(login).isEmpty());
    return failures;
}
