#include "platform/database/snapshot.h"

namespace {
struct Isolation {  // of the transactions that begin within the block
    Isolation(TKorvanBaseDbConnection& owner, const char* access) : connection(owner)
    {
        set("repeatable read", access);
    }
    ~Isolation()
    {
        try {
            set("read committed", "read write");
        } catch (const std::exception&) {
        }  // the connection is lost: the next one begins as usual
    }
    void set(const char* level, const char* access)
    {
        if (connection.kind() == dtPostgreSQL)
            connection.run(
                std::string("set session characteristics as transaction isolation level ") + level + ", " + access);
    }
    TKorvanBaseDbConnection& connection;
};
}

static void Read(TKorvanBaseDbConnection& connection, const char* access, const std::function<void()>& read)
{
    const Isolation isolation(connection, access);
    db::Transaction transaction(connection);
    read();
    transaction.commit();
}

void db::InSnapshot(TKorvanBaseDbConnection& connection, const std::function<void()>& read)
{
    Read(connection, "read write", read);
}

void db::InReadOnlySnapshot(TKorvanBaseDbConnection& connection, const std::function<void()>& read)
{
    Read(connection, "read only", read);
}
