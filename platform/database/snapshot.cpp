#include "platform/database/snapshot.h"
#include "platform/database/waiting.h"

namespace {
struct Isolation {  // of the transactions that begin within the block
    explicit Isolation(TKorvanBaseDbConnection& owner) : connection(owner) { set("repeatable read"); }
    ~Isolation()
    {
        try {
            set("read committed");
        } catch (const std::exception&) {
        }  // the connection is lost: the next one begins as usual
    }
    void set(const char* level)
    {
        if (connection.kind() == dtPostgreSQL)
            connection.run(std::string("set session characteristics as transaction isolation level ") + level);
    }
    TKorvanBaseDbConnection& connection;
};
}

void db::InSnapshot(TKorvanBaseDbConnection& connection, const std::function<void()>& read)
{
    const OnlyReading reading(connection);
    const Isolation isolation(connection);
    db::Transaction transaction(connection);
    read();
    transaction.commit();
}
