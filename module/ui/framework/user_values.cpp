/*
 * Stores small values under a key and a name, in the KORVANREGISTRY table when the session has a
 * database and otherwise in a map of this process. TUserValues builds the full key and goes
 * through ReadRegistry and WriteRegistry, while Delete chooses the store itself. The choice is
 * made anew at each call, and nothing here carries values from one store to the other.
 */
#include "module/ui/framework/user_values.h"
#include "module/core/modules/version.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/scope.h"
#include <mutex>

namespace {
// Guards memory; the database path does not take it.
std::mutex mutex;
std::map<std::pair<QString, QString>, TRegistryRow> memory;

TKorvanBaseDbConnection* DatabaseIfAny()
{
    const TBasisClass* session = CurrentSession();
    return session && !session->Login().database.empty() ? &session->Connection() : nullptr;
}

QString FullKey(const QString& key) { return RegistryKey(key, true, true); }
db::Cell Text(const QString& text) { return text.toStdString(); }
std::string RegistryTable() { return QualifiedTableName("KORVAN", "KORVANREGISTRY").toStdString(); }
}

// A user's values are those of his company and branch, on whichever machine he works.
QString RegistryKey(const QString& key, bool ofScreens, bool perUser)
{
    // For key "grid" of a screen, per user, with database DEMO, branch 0 and user ali, the result
    // is 1\1\DEMO_0_ALI\GRID. Without a session the user part is "-".
    const TBasisClass* session = CurrentSession();
    const QString user = session
        ? QString("%1_%2_%3").arg(session->State().DatabaseName).arg(session->Branch()).arg(session->User())
        : QString("-");
    return QStringList{ofScreens ? "1" : "0", perUser ? "1" : "0", perUser ? user : "Machine", key}
        .join('\\')
        .toUpper();
}

// The name is matched in capitals, but fullKey is used as given, so it must be spelled as it was
// when written.
TRegistryRow ReadRegistry(const QString& fullKey, const QString& name)
{
    if (auto* database = DatabaseIfAny()) {
        const CachedRows row(database->run(
            "SELECT REGNUMBERVAL, REGBLOBVAL FROM " + RegistryTable() + " WHERE REGKEY = $1 AND REGNAME = $2",
            {Text(fullKey), Text(name.toUpper())}));
        const QString number = row.Text("REGNUMBERVAL");
        // An empty column becomes nullopt, which keeps "no number" apart from a stored 0.
        return {number.isEmpty() ? std::nullopt : std::optional(number.toDouble()), row.Text("REGBLOBVAL")};
    }
    std::lock_guard lock(mutex);
    const auto found = memory.find({fullKey, name.toUpper()});
    return found == memory.end() ? TRegistryRow() : found->second;
}

void WriteRegistry(const QString& fullKey, const QString& name, const TRegistryRow& row)
{
    if (auto* database = DatabaseIfAny()) {
        // One statement inserts or replaces, so two writers cannot both find the row absent and
        // then collide. ON CONFLICT needs a unique index over REGKEY and REGNAME.
        database->run("INSERT INTO " + RegistryTable()
                + " (REGKEY, REGNAME, REGNUMBERVAL, REGBLOBVAL, KORVERSION) VALUES ($1, $2, $3, $4, $5)"
                  " ON CONFLICT (REGKEY, REGNAME) DO UPDATE SET REGNUMBERVAL = $3, REGBLOBVAL = $4, KORVERSION = $5",
            {Text(fullKey), Text(name.toUpper()), row.Number ? NumberCell(*row.Number) : db::Cell(),
                row.Text.trimmed().isEmpty() ? db::Cell() : Text(row.Text), Text(FormatVersion() + ".0")});
        return;
    }
    std::lock_guard lock(mutex);
    memory[{fullKey, name.toUpper()}] = row;
}

QString TUserValues::Read(const QString& key, const QString& name) { return ReadRegistry(FullKey(key), name).Text; }

void TUserValues::Write(const QString& key, const QString& name, const QString& value)
{
    // Number stays unset, so a number stored earlier under the same key and name is cleared.
    WriteRegistry(FullKey(key), name, {.Text = value});
}

void TUserValues::Delete(const QString& key, const QString& name)
{
    const QString full = FullKey(key), upper = name.toUpper();
    if (auto* database = DatabaseIfAny()) {
        database->run(
            "DELETE FROM " + RegistryTable() + " WHERE REGKEY = $1 AND REGNAME = $2", {Text(full), Text(upper)});
        return;
    }
    std::lock_guard lock(mutex);
    memory.erase({full, upper});
}
