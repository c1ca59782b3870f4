#include "platform/database/backup.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/passwords.h"
#include "platform/database/postgres.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

static const QString Key = "secrets/key";

static void Run(
    const QString& program, const QStringList& arguments, const QString& failure, const std::string& host = {})
{
    QProcess process;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LC_ALL", "C.UTF-8");
    environment.insert("PGPASSFILE", DataFolder() + "passwords");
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

// The newest of the server's own programs, which know what they wrote themselves.
static QString ServerProgram(const QString& name)
{
    QStringList versions = QDir("/usr/lib/postgresql").entryList(QDir::Dirs | QDir::NoDotAndDotDot);
    std::ranges::sort(versions, {}, [](const QString& version) { return version.toDouble(); });
    const QString program = versions.isEmpty() ? name : "/usr/lib/postgresql/" + versions.last() + "/bin/" + name;
    return QFileInfo::exists(program) ? program : name;
}

static QStringList Server(const db::Login& login)
{
    const QString host = QString::fromStdString(login.host);
    const bool port = !host.startsWith('/') && host.contains(':');
    QStringList arguments{"-w", "-h", port ? host.section(':', 0, 0) : host, "-U", QString::fromStdString(login.user)};
    if (port)
        arguments << "-p" << host.section(':', 1);
    return arguments;
}

void db::BackUp(const Login& login, const QString& file)
{
    const QString target = QFileInfo(file).absoluteFilePath();
    const QTemporaryDir folder(QFileInfo(target).path() + "/.yedek-XXXXXX");  // where there is room for the result
    if (!folder.isValid())
        RaiseWarning(QString("\"%1\" klasörüne yazılamıyor.").arg(QFileInfo(target).path()));
    Run(ServerProgram("pg_dump"),
        Server(login) + QStringList{"-Fc", "-f", folder.filePath("database"), QString::fromStdString(login.database)},
        "Yedek alınamadı.", login.host);
    QFile key(folder.filePath("key"));
    if (!key.open(QIODevice::WriteOnly) || key.write(MachineSetting(Key).toLatin1()) < 0 || !key.flush())
        RaiseWarning("Yedek yazılamadı. Diskte yer olduğunu denetleyin.");
    const QString archive = folder.filePath("archive");  // in a closed folder, where nobody else has prepared a file
    Run("tar", {"-cf", archive, "-C", folder.path(), "database", "key"}, "Yedek yazılamadı.");
    // for its owner alone: the key opens the passwords that the companies keep
    if (!QFile::setPermissions(archive, QFile::ReadOwner | QFile::WriteOwner)
        || std::rename(archive.toLocal8Bit(), target.toLocal8Bit()) != 0)
        RaiseWarning(QString("\"%1\" yazılamıyor.").arg(target));
}

QString db::Restore(const Login& login, const QString& file)
{
    const QString source = QFileInfo(file).absoluteFilePath();
    if (!QFileInfo(source).isFile())
        RaiseWarning(QString("\"%1\" dosyası bulunamadı.").arg(source));
    const QTemporaryDir folder;
    Run("tar", {"-xf", source, "-C", folder.path(), "--no-same-owner", "database", "key"},
        "Bu dosya, bu programın aldığı bir yedek değil.");

    Login server = login;
    server.database = "postgres";
    server.company.clear();
    const auto connection = Connect(server);
    const std::string name = login.database, incoming = name + "_gelen";
    try {
        connection->run("drop database if exists " + QuotedName(incoming));
        connection->run("create database " + QuotedName(incoming) + " template template0");
    } catch (const EKorDataBaseError& error) {
        RaiseWarning("Yeni bir veritabanı açılamadı.\n" + QString::fromUtf8(error.what()));
    }
    QString before;
    try {
        Run(ServerProgram("pg_restore"),
            Server(login)
                + QStringList{"--no-owner", "--no-privileges", "--exit-on-error", "-d",
                    QString::fromStdString(incoming),
                    folder.filePath("database")},  // the next start gives the readers' rights, with their roles
            "Yedek geri yüklenemedi.", login.host);
        Transaction exchange(*connection);
        if (connection->run("select 1 from pg_database where datname=$1", {name})->rows()) {
            before = QString::fromStdString(name) + QDateTime::currentDateTime().toString("_yyyyMMdd_HHmmss");
            connection->run("alter database " + QuotedName(name) + " rename to " + QuotedName(before.toStdString()));
        }
        connection->run("alter database " + QuotedName(incoming) + " rename to " + QuotedName(name));
        exchange.commit();
    } catch (const std::exception& error) {
        const auto* refused = dynamic_cast<const EKorDataBaseError*>(&error);
        connection->run("drop database if exists " + QuotedName(incoming));
        if (refused && refused->state == "55006")
            RaiseWarning("Veritabanını kullananlar var. Bütün makinelerde programdan çıkıp yeniden deneyin.");
        throw;
    }
    QFile key(folder.filePath("key"));
    if (const QString opens = key.open(QIODevice::ReadOnly) ? QString::fromLatin1(key.readAll()) : QString();
        !opens.isEmpty())
        SetMachineSetting(Key, opens);
    return before;
}
