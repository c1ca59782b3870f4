#include "module/ui/framework/user_values.h"
#include "module/core/session/session.h"
#include "module/core/sql/scope.h"
#include <mutex>

namespace {
std::mutex mutex;
std::map<std::pair<QString, QString>, QString> memory;

TKorvanBaseDbConnection* DatabaseIfAny()
{
    const TBasisClass* session = CurrentSession();
    return session && !session->Login().database.empty() ? &session->Connection() : nullptr;
}

// Of the module's own screens, for this user in this company and branch.
QString FullKey(const QString& key)
{
    const TBasisClass* session = CurrentSession();
    const QString user = session
        ? QString("%1_%2_%3").arg(session->State().DatabaseName).arg(session->Branch()).arg(session->User())
        : QString("-");
    return ("1\\1\\" + user + '\\' + key).toUpper();
}

db::Cell Text(const QString& text) { return text.toStdString(); }
}

QString TUserValues::Read(const QString& key, const QString& name)
{
    const QString full = FullKey(key), upper = name.toUpper();
    if (auto* database = DatabaseIfAny()) {
        const auto rows = database->run("SELECT REGBLOBVAL FROM "
                + QualifiedTableName("KORVAN", "KORVANREGISTRY").toStdString() + " WHERE REGKEY = $1 AND REGNAME = $2",
            {Text(full), Text(upper)});
        const auto value = rows->rows() ? rows->text(0, 0) : std::nullopt;
        return value ? QString::fromUtf8(value->data(), qsizetype(value->size())) : QString();
    }
    std::lock_guard lock(mutex);
    const auto found = memory.find({full, upper});
    return found == memory.end() ? QString() : found->second;
}

void TUserValues::Write(const QString& key, const QString& name, const QString& value)
{
    const QString full = FullKey(key), upper = name.toUpper();
    if (auto* database = DatabaseIfAny()) {
        const std::string table = QualifiedTableName("KORVAN", "KORVANREGISTRY").toStdString();
        if (!database
                 ->run("UPDATE " + table + " SET REGBLOBVAL = $3 WHERE REGKEY = $1 AND REGNAME = $2",
                     {Text(full), Text(upper), Text(value)})
                 ->affected())
            database->run("INSERT INTO " + table + " (REGKEY, REGNAME, REGBLOBVAL) VALUES ($1, $2, $3)",
                {Text(full), Text(upper), Text(value)});
        return;
    }
    std::lock_guard lock(mutex);
    memory[{full, upper}] = value;
}

void TUserValues::Delete(const QString& key, const QString& name)
{
    const QString full = FullKey(key), upper = name.toUpper();
    if (auto* database = DatabaseIfAny()) {
        database->run("DELETE FROM " + QualifiedTableName("KORVAN", "KORVANREGISTRY").toStdString()
                + " WHERE REGKEY = $1 AND REGNAME = $2",
            {Text(full), Text(upper)});
        return;
    }
    std::lock_guard lock(mutex);
    memory.erase({full, upper});
}
