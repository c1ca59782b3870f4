#include "platform/database/passwords.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include <QFile>

// Up to the next colon, or the whole rest; a backslash takes the next character as it stands.
static std::string TakeField(std::string_view& line, bool rest = false)
{
    std::string field;
    while (!line.empty()) {
        const bool escaped = line[0] == '\\' && line.size() > 1;
        const char c = line[escaped];
        line.remove_prefix(escaped + 1);
        if (c == ':' && !escaped && !rest)
            break;
        field += c;
    }
    return field;
}

std::string db::PasswordOf(
    const std::string& host, const std::string& port, const std::string& database, const std::string& user)
{
    QFile file(DataFolder() + "passwords");
    if (!file.open(QIODevice::ReadOnly) || file.permissions() & (QFile::ReadGroup | QFile::ReadOther))
        return {};
    for (const QByteArray& text : file.readAll().split('\n')) {
        std::string_view line(text.data(), size_t(text.size()));
        bool fits = true;
        for (const std::string* wanted : {&host, &port, &database, &user}) {
            const std::string field = TakeField(line);
            fits = fits && (field == "*" || field == *wanted || (wanted == &port && port.empty()));
        }
        if (fits && !line.empty())
            return TakeField(line, true);
    }
    return {};
}

bool db::IsThisMachine(const std::string& host)
{
    return host.empty() || host.starts_with('/') || host == "localhost" || host == "127.0.0.1" || host == "::1";
}

db::ServerProof::ServerProof(const std::string& host)
{
    if (IsThisMachine(host))
        return;
    mode = "verify-full";
    const QString own = DataFolder() + "server.crt";
    certificate =
        MachineSetting("database/root_certificate", QFile::exists(own) ? own : "/etc/ssl/certs/ca-certificates.crt")
            .toStdString();
    kerberos = "disable";  // it would be taken in the place of the certificate
}
