// What the program remembers for a user: layouts of grids, bounds of forms, open panels, last choices. The values stand
// in the database, so that they follow the user from machine to machine; a session without a database keeps them in
// memory.
#pragma once
#include <QString>

struct TUserValues {
    static QString Read(const QString& key, const QString& name);  // empty when there is none
    static void Write(const QString& key, const QString& name, const QString& value);
    static void Delete(const QString& key, const QString& name);
};
