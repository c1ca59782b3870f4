#include "platform/database/server.h"
#include "platform/database/companies.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/passwords.h"
#include "platform/database/postgres.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include "platform/database/schema_files.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/secrets.h"
#include <QDir>
#include <QProcess>
#include <QRandomGenerator>
#include <QSettings>
#include <unistd.h>

db::Login db::StartServer(const QString& folder, const QStringList& options)
{
    QProcess script;
    // The server outlives this program: with another library's pipe in its hands, that library would wait for its end
    // for ever.
    script.setChildProcessModifier([] { close_range(3, ~0U, CLOSE_RANGE_CLOEXEC); });
    script.start(SuiteFolder() + "schema/server.sh", QStringList{"start", folder} + options);
    if (!script.waitForFinished(120'000) || script.exitCode() != 0) {
        const QString reason = QString::fromUtf8(script.readAllStandardError()).trimmed().section('\n', -1);
        throw EConnectionError(
            reason.isEmpty() ? "Veritabanı sunucusu başlatılamadı." : reason.toStdString(), "", "08001");
    }
    return {.host = script.readAllStandardOutput().trimmed().toStdString(),
        .database = "korvan",
        .user = "korvan",
        .company = "demo",
        .key = ""};
}

db::Login db::MachineLogin()
{
    const QSettings machine(DataFolder() + "korvan.ini", QSettings::IniFormat);
    const auto given = [&](const char* key, const std::string& otherwise) {
        const std::string value = machine.value(QString("database/") + key).toString().toStdString();
        return value.empty() ? otherwise : value;
    };
    const std::string host = given("host", "");
    Login login = host.empty()
        ? StartServer(DataFolder())
        : Login{.host = host,
            .database = given("name", "korvan"),
            .user = given("user", "korvan"),
            .company = "",
            .key = ""};
    // in small letters as wherever somebody logs in: locks of the whole company bear this name
    login.company = QString::fromStdString(given("company", "demo")).toLower().toStdString();
    return login;
}

// The program's own, which its other users have, too.
static void MakePassword(const db::Login& login)
{
    const auto [host, given] = db::HostAndPort(login.host);
    const std::string port = given.empty() ? "5432" : given;
    if (!db::PasswordOf(host, port, login.database, login.user).empty())
        return;
    const QString name = DataFolder() + "passwords";
    QFile file(name);
    QByteArray text = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    if (!text.isEmpty() && !text.endsWith('\n'))
        text += '\n';
    std::array<quint32, 8> secret;
    QRandomGenerator::system()->fillRange(secret.data(), secret.size());
    text += QByteArray::fromStdString(host + ':' + port + ":*:" + login.user + ':')
        + QByteArray(reinterpret_cast<const char*>(secret.data()), sizeof secret).toHex() + '\n';
    WriteWholeFile(name, text);
    if (!QFile::setPermissions(name, QFile::ReadOwner | QFile::WriteOwner))
        RaiseWarning("\"" + name + "\" dosyası başkalarından korunamıyor.");
}

std::string db::UseSharedServer(const QString& address)
{
    if (!address.isEmpty()) {
        QDir().mkpath(DataFolder());
        SetMachineSetting("database/host", address);
    }
    if (MachineSetting("database/host").isEmpty())
        RaiseWarning(
            "Bu bilgisayar kendi sunucusuyla çalışıyor. Ortak bir sunucu için adresini yazın: korvan --server ADRES");
    const Login login = MachineLogin();
    if (login.user == "postgres")
        RaiseWarning(
            "korvan.ini dosyasında sunucunun yöneticisi yazıyor. Programa kendi kullanıcısını verin: user=korvan");
    MakePassword(login);
    std::set<std::string> companies{login.company};
    if (login.company == "demo")
        companies.insert("ortak");  // with which it trades
    try {
        for (const std::string& name : CompaniesIn(*Connect(login)))
            companies.insert(LowerCase(name));
    } catch (const EConnectionError&) {  // the server doesn't know the program yet
    }
    return ScriptForServer(login, companies);
}

db::Login db::PrepareDatabase()
{
    const Login login = MachineLogin();
    if (!login.host.starts_with('/'))  // another machine takes the key from here
        MakeSecretsKey();
    if (login.company != "demo" && !HasCompany(login))  // the login form offers to make one
        return login;
    BringUpToDate(login);
    if (login.company == "demo") {
        AddShowcase(login);
        AddTradingPartner(login);
    }
    return login;
}
