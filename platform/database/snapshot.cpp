#include "platform/database/snapshot.h"
#include "platform/database/errors.h"

static void Isolate(TKorvanBaseDbConnection& connection, const char* level)
{
    connection.run("set session characteristics as transaction isolation level " + std::string(level));
}

db::Snapshot::Snapshot(TKorvanBaseDbConnection& owner)
{
    if (owner.kind() != dtPostgreSQL || owner.inTransaction())
        return;
    Isolate(owner, "repeatable read");
    connection = &owner;
    connection->begin();
}

db::Snapshot::~Snapshot()
{
    if (!connection)
        return;
    connection->rollback();
    try {
        Isolate(*connection, "read committed");
    } catch (const EKorDataBaseError&) {  // a new connection begins with it
    }
}
