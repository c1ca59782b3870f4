#include "platform/database/server.h"
#include "platform/database/companies.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include "platform/system/paths.h"
#include "platform/system/secrets.h"
#include <QProcess>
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
