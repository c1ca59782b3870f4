// Named texts that the shell keeps for a user or for everybody: layouts, menus, what was used last. They stand outside
// the company and outside the caller's transaction.
#pragma once
#include <QString>

class TDesktopSettingItem {
public:
    static TDesktopSettingItem GetSettingItem(const QString& name, bool forUser);  // empty when it was never saved
    QString RegData;
    const QString& RegName() const { return name; }
    bool Foruser() const { return user; }
    bool NewRecord() const { return isNew; }
    QString RegKey() const { return GetFullKeyString(name, user); }
    void SaveSettingItem();  // text of nothing but blanks: the setting stays, without a value
    static QString GetFullKeyString(const QString& name, bool forUser, bool internal = true);
private:
    QString name;
    bool user = false, isNew = true;
};

enum TDesktopSetting : uint8_t { dsLayout, dsWidget, dsComPlugin, dsMenu, dsInfo, dsUserInfo, dsHash, dsMain };
enum TDesktopForm : uint8_t { dfAsShell, dfPlain, dfWeb };  // two shells, each with its own values of some settings
QString GetDesktopKeyName(TDesktopSetting kind, TDesktopForm form = dfAsShell);
QString GetDesktopMenuKey(int module);
QString GetDesktopHashKey(int module);
TDesktopSettingItem GetDesktopSettingItem(TDesktopSetting kind, const QString& key = {});  // no key: that of the kind
// false: an empty value is not kept
bool SaveDesktopSetting(TDesktopSetting kind, const QString& value, const QString& key = {});
