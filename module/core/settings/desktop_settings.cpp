#include "module/core/settings/desktop_settings.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/core/sql/scope.h"

// Within a transaction a connection of its own: a rollback of the caller takes nothing back.
static TKorvanBaseDbConnection& Registry()
{
    if (TKorvanBaseDbConnection& own = Database(); !own.inTransaction())
        return own;
    db::Login login = NeededSession().Login();
    login.key = "KORVANREGISTRY";
    return *ConnectionFor(login);
}

static std::string Table() { return QualifiedTableName("KORVAN", "KORVANREGISTRY").toStdString(); }

QString TDesktopSettingItem::GetFullKeyString(const QString& name, bool forUser, bool internal)
{
    const TBasisClass& session = NeededSession();
    const QString owner = forUser
        ? QString("%1_%2_%3_%4")
              .arg(session.State().KorvanSunucuAdi, session.State().DatabaseName)
              .arg(session.Branch())
              .arg(session.User())
        : QString("Machine");
    return QString("%1\\%2\\%3\\%4").arg(int(internal)).arg(int(forUser)).arg(owner, name).toUpper();
}

TDesktopSettingItem TDesktopSettingItem::GetSettingItem(const QString& name, bool forUser)
{
    TDesktopSettingItem item;
    item.name = name.toUpper();
    item.user = forUser;
    const auto row = Registry().run("SELECT REGBLOBVAL FROM " + Table() + " WHERE REGKEY = $1 AND REGNAME = $2",
        {item.RegKey().toStdString(), item.name.toStdString()});
    item.isNew = !row->rows();
    if (!item.isNew)
        item.RegData = QString::fromUtf8(row->text(0, 0).value_or(""));
    return item;
}

void TDesktopSettingItem::SaveSettingItem()
{
    const db::Cell value = RegData.trimmed().isEmpty() ? db::Cell() : RegData.toStdString();
    const db::Cell key = RegKey().toStdString(), own = name.toStdString();
    Registry().run("INSERT INTO " + Table()
            + " (REGKEY, REGNAME, REGBLOBVAL) VALUES ($1, $2, $3) ON CONFLICT (REGKEY, REGNAME) DO UPDATE SET "
              "REGBLOBVAL = $3",
        {key, own, value});
    isNew = false;
}

QString GetDesktopKeyName(TDesktopSetting kind, TDesktopForm form)
{
    const bool web = form == dfWeb || (form == dfAsShell && IsWebStyleDesktop());
    switch (kind) {
    case dsLayout: return IsWebStyleDesktop() ? "DESKTOP_LAYOUT_WEB" : "DESKTOP_LAYOUT";
    case dsWidget: return "DESKTOP_WIDGET";
    case dsComPlugin: return "DESKTOP_COMPLUGIN";
    case dsMenu: return "DESKTOP_MENU_";
    case dsInfo: return web ? "DESKTOP_INFO_WEB" : "DESKTOP_INFO";
    case dsUserInfo: return "DESKTOP_USERINFO";
    case dsHash: return "DESKTOP_HASH_";
    case dsMain: return web ? "DESKTOP_MAIN_WEB_" : "DESKTOP_MAIN_";
    }
    return {};
}

static QString OfModule(TDesktopSetting kind, int module)
{
    return QString("%1%2_%3")
        .arg(GetDesktopKeyName(kind))
        .arg(NeededSession().State().KorvanUrunNumarasi & 127)
        .arg(module);
}
QString GetDesktopMenuKey(int module) { return OfModule(dsMenu, module); }
QString GetDesktopHashKey(int module) { return OfModule(dsHash, module); }

TDesktopSettingItem GetDesktopSettingItem(TDesktopSetting kind, const QString& key)
{
    const bool forUser = kind != dsComPlugin && kind != dsInfo && kind != dsMain;
    return TDesktopSettingItem::GetSettingItem(key.isEmpty() ? GetDesktopKeyName(kind) : key, forUser);
}

bool SaveDesktopSetting(TDesktopSetting kind, const QString& value, const QString& key)
{
    if (value.isEmpty())
        return false;
    TDesktopSettingItem item = GetDesktopSettingItem(kind, key);
    item.RegData = value;
    item.SaveSettingItem();
    return true;
}
