#include "module/core/settings/found_services.h"
#include "platform/system/registry.h"
#include <QHash>
#include <mutex>

QString SignOnServer() { return MachineSetting("sso/server"); }
QString HostOfAddress(const QString& address) { return address.section(':', 0, 0).remove("//").trimmed(); }

static std::mutex foundGuard;
static QHash<QString, QString> foundSettings;

void AddPrgItem(const QString& group, const QString& key, const QString& value)
{
    const std::lock_guard lock(foundGuard);
    foundSettings.insert(group + '/' + key, value);
}

std::optional<QString> FoundSetting(const QString& group, const QString& key)
{
    const std::lock_guard lock(foundGuard);
    const auto found = foundSettings.constFind(group + '/' + key);
    return found == foundSettings.constEnd() ? std::nullopt : std::optional(*found);
}
