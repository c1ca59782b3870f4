/*
 * Writes a PostgreSQL database to one tar file with pg_dump and puts it back with pg_restore.
 * BackUp collects the parts of the dump and the key of the secrets in a temporary folder and
 * renames the finished archive over the target. Restore fills a second database beside the present
 * one, brings it up to date and only then lets Exchange swap the names. BringBack uses the same
 * swap for a database set aside earlier. Name and key belong together: a database set aside has
 * its key in a machine setting of its own, which BringBack and Remove empty.
 */
#include "platform/database/backup.h"
#include "platform/base/errors.h"
#include "platform/database/companies.h"
#include "platform/database/errors.h"
#include "platform/database/passwords.h"
#include "platform/database/postgres.h"
#include "platform/database/schema.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

static const QString Key = "secrets/key";
static QString KeyOf(const QString& database) { return Key + '_' + database; }  // of one that a restore has set aside

// Waits without a time limit and raises a warning unless the program ends normally with 0. The
// reason is at most the first three lines of its error output, or Qt's own message when it wrote
// none, as when it could not be started.
static void Run(
    const QString& program, const QStringList& arguments, const QString& failure, const std::string& host = {})
{
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // The search for "No space left on device" below needs the messages in English.
    environment.insert("LC_ALL", "C.UTF-8");
    environment.insert("PGPASSFILE", DataFolder() + "passwords");
    // The host without its port: "db1:5433" gives "db1", the folder of a socket stays whole, and
    // the empty default, as for tar, stays empty.
    const db::ServerProof proof(host.starts_with('/') ? host : host.substr(0, host.find(':')));
    for (const auto& [name, value] :
        {std::pair{"PGSSLMODE", &proof.mode}, {"PGSSLROOTCERT", &proof.certificate}, {"PGGSSENCMODE", &proof.kerberos}})
        if (!value->empty())
            environment.insert(name, QString::fromStdString(*value));
    process.setProcessEnvironment(environment);
    process.start(program, arguments);
    if (process.waitForFinished(-1) && process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0)
        return;
    const QString reason = QString::fromUtf8(process.readAllStandardError()).trimmed();
    if (reason.contains("No space left on device"))
        RaiseWarning("Diskte yer kalmadı; işlem tamamlanmadı. Yer açıp yeniden deneyin.");
    RaiseWarning(failure + '\n' + (reason.isEmpty() ? process.errorString() : reason.section('\n', 0, 2)));
}

// Of the server's own version: it knows what that has written.
static QString ServerProgram(TKorvanBaseDbConnection& server, const QString& name)
{
    // The whole division leaves the major version: 160004 gives 16, and so
    // /usr/lib/postgresql/16/bin. Where the program is not there, its bare name is left to the
    // search path.
    const std::string version(*server.run("select current_setting('server_version_num')::int/10000")->text(0, 0));
    const QString program = "/usr/lib/postgresql/" + QString::fromStdString(version) + "/bin/" + name;
    return QFileInfo::exists(program) ? program : name;
}

static QStringList Server(const db::Login& login)
{
    const QString host = QString::fromStdString(login.host);
    const bool port = !host.startsWith('/') && host.contains(':');
    // With -w the programs never ask for a password, which nobody could type here; they find it
    // through the PGPASSFILE that Run sets. "db1:5433" becomes -h db1 -p 5433, while the folder of
    // a socket goes whole to -h.
    QStringList arguments{"-w", "-h", port ? host.section(':', 0, 0) : host, "-U", QString::fromStdString(login.user)};
    if (port)
        arguments << "-p" << host.section(':', 1);
    return arguments;
}

// pg_dump locks every table that it reads, and a server has locks for some ten companies. So they are dumped in groups,
// all as of the same moment: the first with whatever is no company's.
static std::vector<QStringList> Groups(TKorvanBaseDbConnection& database)
{
    // The running total of tables, doubled and divided by the locks of the server, gives the
    // group. With 64 locks for each of 100 connections there are 6400; a company at which the
    // total reaches 4000 gets 1+8000/6400, which is 2.25 and means group 2. So a new group begins
    // about every half of the locks.
    const auto companies = database.run(
        "select nspname, 1+sum(count(*)) over (order by nspname)*2/(current_setting('max_locks_per_transaction')::int"
        "*current_setting('max_connections')::int) from pg_namespace n join pg_class c on c.relnamespace=n.oid"
        " where c.relkind='r' and nspname not like 'pg\\_%' and nspname not in ('korvan','public','information_schema')"
        " group by nspname order by nspname");
    // There is one group even without a company, because the first part also carries what belongs
    // to none.
    std::vector<QStringList> groups(1);
    for (size_t row = 0; row < companies->rows(); row++) {
        // The sum comes as a number with decimals, and stoi drops them: "2.25" is 2. Groups count
        // from 1 here, their places in the vector from 0.
        const size_t group = size_t(std::stoi(std::string(*companies->text(row, 1))));
        groups.resize(std::max(groups.size(), group));
        groups[group - 1] += '"' + QString::fromStdString(std::string(*companies->text(row, 0))) + '"';
    }
    return groups;
}

// 0 is "database", 1 is "database2". Restore counts up through the same names until one is
// missing, and its tar pattern "database*" has to match them all.
static QString PartName(size_t group) { return group ? "database" + QString::number(group + 1) : "database"; }

// Keeps one transaction open while pg_dump runs once for each group. A snapshot can be taken over
// only as long as the transaction that exported it lives, so "moment" must not end before the last
// run.
static void Dump(const db::Login& login, const QString& folder)
{
    db::Login whole = login;
    whole.company.clear();
    const auto database = std::make_unique<db::PostgresConnection>(whole);
    // Has to be set before the transaction begins. All its statements then see the same state, so
    // the companies that Groups lists are those in the exported snapshot.
    database->set("default_transaction_isolation", "repeatable read");
    database->set("idle_in_transaction_session_timeout", "0");  // the dump is made by another program
    const QString program = ServerProgram(*database, "pg_dump");
    db::Transaction moment(*database);
    database->run(
        "select pg_advisory_xact_lock_shared(hashtext('schema'))");  // nobody brings tables up to date meanwhile
    // PostgreSQL exports no snapshot from a subtransaction, which a savepoint would open. A "do"
    // block returns no rows, so the name is left in the setting k.snapshot for the next statement
    // to read.
    database->plain("do $$ begin perform set_config('k.snapshot', pg_export_snapshot(), false); end $$");
    const QString snapshot = QString::fromStdString(
        std::string(*database->run("select current_setting('k.snapshot')")->text(0, 0)));
    const std::vector<QStringList> groups = Groups(*database);
    for (size_t group = 0; group < groups.size(); group++) {
        QStringList which;
        // The first part leaves out the companies of later groups instead of naming its own, so
        // that what lies outside of companies comes along, and only once. With the groups {a, b}
        // and {c} it gets -N "c", and the second part gets -n "c".
        if (group)
            for (const QString& company : groups[group])
                which << "-n" << company;
        else
            for (size_t later = 1; later < groups.size(); later++)
                for (const QString& company : groups[later])
                    which << "-N" << company;
        Run(program,
            Server(login) + which
                + QStringList{"-Fc", "--snapshot=" + snapshot, "-f", folder + '/' + PartName(group),
                    QString::fromStdString(login.database)},
            "Yedek alınamadı.", login.host);
    }
}

void db::BackUp(const Login& login, const QString& file)
{
    const QString target = QFileInfo(file).absoluteFilePath();
    // Being beside the target also keeps the rename at the end within one file system, where it
    // replaces an older backup in one step.
    const QTemporaryDir folder(QFileInfo(target).path() + "/.yedek-XXXXXX");  // where there is room for the result
    if (!folder.isValid())
        RaiseWarning(QString("\"%1\" klasörüne yazılamıyor.").arg(QFileInfo(target).path()));
    Dump(login, folder.path());
    WriteWholeFile(folder.filePath("key"), MachineSetting(Key).toLatin1());
    const QString archive = folder.filePath("archive");  // in a closed folder, where nobody else has prepared a file
    // The list of files is made before tar creates the archive in the same folder, so the archive
    // does not contain itself.
    Run("tar", QStringList{"-cf", archive, "-C", folder.path()} + QDir(folder.path()).entryList(QDir::Files),
        "Yedek yazılamadı.");
    // for its owner alone: the key opens the passwords that the companies keep
    if (!QFile::setPermissions(archive, QFile::ReadOwner | QFile::WriteOwner)
        || std::rename(archive.toLocal8Bit(), target.toLocal8Bit()) != 0)
        RaiseWarning(QString("\"%1\" yazılamıyor.").arg(target));
}

// ---- One database in the place of another

static constexpr char InUse[] = "Veritabanını kullananlar var. Bütün makinelerde programdan çıkıp yeniden deneyin.";

// PostgreSQL neither renames nor drops the database that one is connected to, so this is done from
// "postgres".
static std::shared_ptr<TKorvanBaseDbConnection> BesideDatabase(db::Login login)
{
    login.database = "postgres";
    login.company.clear();
    return db::Connect(login);
}

// An early answer before long work. Whoever comes in later is met by the rename in Exchange, as
// state 55006.
static void NeedNobodyIn(TKorvanBaseDbConnection& server, const std::string& database)
{
    if (server.run("select 1 from pg_stat_activity where datname=$1 and backend_type='client backend'", {database})
            ->rows())
        RaiseWarning(InUse);
}

// The result is the name under which the one of before stays, with the key of its secrets; empty when there was none.
static QString Exchange(
    TKorvanBaseDbConnection& server, const std::string& name, const std::string& incoming, const QString& key)
{
    const auto rename = [&](const std::string& from, const std::string& to) {
        server.run("alter database " + db::QuotedName(from) + " rename to " + db::QuotedName(to));
    };
    QString before;
    try {
        // Both renames count or neither does: when the second fails, the old database has its name
        // back.
        db::Transaction exchange(server);
        const auto exists = [&](const std::string& database) {
            return server.run("select 1 from pg_database where datname=$1", {database})->rows() > 0;
        };
        if (exists(name)) {
            // A name that is taken moves on by a second, from an ending of 101500 to 101501.
            // SetAside finds databases by just this pattern, so the two have to change together.
            for (QDateTime now = QDateTime::currentDateTime(); before.isEmpty() || exists(before.toStdString());
                 now = now.addSecs(1))
                before = QString::fromStdString(name) + now.toString("_yyyyMMdd_HHmmss");
            // Written before the commit, so that the old database's key is kept under its new name
            // before the setting Key is overwritten below.
            SetMachineSetting(KeyOf(before), MachineSetting(Key));
            rename(name, before.toStdString());
        }
        rename(incoming, name);
        exchange.commit();
    } catch (const EKorDataBaseError& error) {
        if (error.state == "55006")
            RaiseWarning(InUse);
        throw;
    }
    // Only after the commit, since until then the present database still needs its own key. An
    // empty one leaves the setting as it is.
    if (!key.isEmpty())
        SetMachineSetting(Key, key);
    return before;
}

// What a newer program has written, or nobody can read, never takes the place of what works.
static void OpenWithThisProgram(db::Login login)
{
    // Without a company the login serves to list them all; then each is brought up to date in
    // turn. The first exception ends the restore before anything is exchanged.
    login.company.clear();
    for (const std::string& company : db::CompaniesIn(*db::Connect(login))) {
        login.company = QString::fromStdString(company).toLower().toStdString();
        db::BringUpToDate(login);
    }
}

QString db::Restore(const Login& login, const QString& file)
{
    const QString source = QFileInfo(file).absoluteFilePath();
    if (!QFileInfo(source).isFile())
        RaiseWarning(QString("\"%1\" dosyası bulunamadı.").arg(source));
    const auto server = BesideDatabase(login);
    NeedNobodyIn(*server, login.database);
    const QTemporaryDir folder;
    // If the archive has no member for one of the patterns, tar fails, and the user reads that
    // this is no backup.
    Run("tar", {"-xf", source, "-C", folder.path(), "--no-same-owner", "--wildcards", "database*", "key"},
        "Bu dosya, bu programın aldığı bir yedek değil.");
    QFile key(folder.filePath("key"));
    if (!key.open(QIODevice::ReadOnly))
        RaiseWarning("Bu dosya, bu programın aldığı bir yedek değil.");

    Login incoming = login;
    incoming.database += "_gelen";
    // Called first for what an interrupted restore may have left under this name, and again when
    // this one fails. "force" ends connections that are still open to it.
    const auto drop = [&] {
        server->run("drop database if exists " + QuotedName(incoming.database) + " with (force)");
    };
    try {
        drop();
        // template0 is the bare template: whatever somebody has added to template1 could collide
        // with the same objects in the dump.
        server->run("create database " + QuotedName(incoming.database) + " template template0");
    } catch (const EKorDataBaseError& error) {
        RaiseWarning("Yeni bir veritabanı açılamadı.\n" + QString::fromUtf8(error.what()));
    }
    try {
        for (size_t group = 0; QFileInfo::exists(folder.filePath(PartName(group))); group++)
            Run(ServerProgram(*server, "pg_restore"),
                Server(login)
                    + QStringList{"--no-owner", "--no-privileges", "--exit-on-error", "-d",
                        QString::fromStdString(incoming.database),
                        folder.filePath(PartName(group))},  // the readers' rights come with their roles, below
                "Yedek geri yüklenemedi.", login.host);
        OpenWithThisProgram(incoming);
        return Exchange(*server, login.database, incoming.database, QString::fromLatin1(key.readAll()));
    } catch (const std::exception&) {
        drop();
        throw;
    }
}

QStringList db::SetAside(const Login& login)
{
    // Finds the name followed by the time that Exchange appends; substr begins at the underscore
    // after the name. The digits run from year to second, so the order by name is also that by
    // time.
    const auto rows = BesideDatabase(login)->run(
        "select datname from pg_database where starts_with(datname,$1) and "
        "substr(datname,length($1)+1) ~ '^_\\d{8}_\\d{6}$'"
        " order by 1",
        {login.database});
    QStringList names;
    for (size_t row = 0; row < rows->rows(); row++)
        names += QString::fromStdString(std::string(*rows->text(row, 0)));
    return names;
}

// BringBack and Remove ask here first, so they go on only with a name that SetAside lists for this
// login.
static void NeedSetAside(const db::Login& login, const QString& name)
{
    if (const QStringList names = db::SetAside(login); !names.contains(name))
        RaiseWarning(names.isEmpty() ? "Geri yüklemelerden kalan bir veritabanı yok."
                                     : "Geri yüklemelerden kalan veritabanları:\n" + names.join('\n'));
}

QString db::BringBack(const Login& login, const QString& name)
{
    NeedSetAside(login, name);
    const auto server = BesideDatabase(login);
    NeedNobodyIn(*server, login.database);
    const QString before = Exchange(*server, login.database, name.toStdString(), MachineSetting(KeyOf(name)));
    // The key is now the present one, and no database has this name any more, so its entry is
    // emptied. The database that was replaced has its key under the name in "before".
    SetMachineSetting(KeyOf(name), {});
    return before;
}

void db::Remove(const Login& login, const QString& name)
{
    NeedSetAside(login, name);
    // Dropped before its key is emptied: if the drop fails, as it does while somebody is
    // connected, the database keeps its key.
    BesideDatabase(login)->run("drop database " + QuotedName(name.toStdString()));
    SetMachineSetting(KeyOf(name), {});
}
