// What the program remembers for a user: layouts of grids, bounds of forms, open panels, last choices. The values stand
// in the database, so that they follow the user from machine to machine; a session without a database keeps them in
// memory.
#pragma once
#include <QString>
#include <optional>

struct TUserValues {
    static QString Read(const QString& key, const QString& name);  // empty when there is none
    static void Write(const QString& key, const QString& name, const QString& value);
    static void Delete(const QString& key, const QString& name);
};

// The table behind them, which scripts use too: each under keys of its own.
struct TRegistryRow {
    std::optional<double> Number{};
    QString Text{};
};
QString RegistryKey(const QString& key, bool ofScreens, bool perUser);
TRegistryRow ReadRegistry(const QString& fullKey, const QString& name);
void WriteRegistry(const QString& fullKey, const QString& name, const TRegistryRow& row);
