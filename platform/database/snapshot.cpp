#include "platform/database/snapshot.h"
#include "platform/database/postgres.h"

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

namespace {
struct Patience {  // who only reads keeps nobody waiting, and may calculate for long
    explicit Patience(TKorvanBaseDbConnection& owner) : connection(owner) { set("0"); }
    ~Patience() { set(db::kLongestPause); }
    void set(const char* limit)
    {
        if (connection.kind() == dtPostgreSQL)
            connection.set("idle_in_transaction_session_timeout", limit);
    }
    TKorvanBaseDbConnection& connection;
};
}

void db::InSnapshot(TKorvanBaseDbConnection& connection, const std::function<void()>& read)
{
    const Patience patience(connection);
    const Isolation isolation(connection);
    db::Transaction transaction(connection);
    read();
    transaction.commit();
}
