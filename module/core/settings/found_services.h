// Where the suite's services are, as far as no stored setting says it.
#pragma once
#include <QString>
#include <optional>

QString SignOnServer();                         // "host:port": the machine setting "sso/server"; empty without one
QString HostOfAddress(const QString& address);  // what stands before its first colon, without "//" and blanks

// Settings that the program finds out while it runs. They hold for all its sessions, where the pair is not stored. Any
// thread may add and ask.
void AddPrgItem(const QString& group, const QString& key, const QString& value);
std::optional<QString> FoundSetting(const QString& group, const QString& key);
