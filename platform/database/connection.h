// One connection: statements, results, bulk rows, transactions. Texts are UTF-8. One thread at a time.
#pragma once
#include "platform/database/kinds.h"
#include <compare>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>
class TBasisClass;

namespace db {
struct Login {
    TKorvanProgram program = npProf;
    TDataBaseType kind = dtPostgreSQL;
    std::string host, database, user;  // host may be the folder of a socket
    std::string company;               // its schema; the common one "korvan" is always in reach
    std::string key;                   // "" is the thread's own connection
    auto operator<=>(const Login&) const = default;
};
enum class ColumnType : uint8_t { Text, Integer, Number, DateTime, Boolean, Blob };
struct Column {
    std::string name;
    ColumnType type = ColumnType::Text;
    int size = 0;                                          // of a text in characters; 0 is no limit
    bool notNull = false, autoInc = false, inKey = false;  // known to the catalogue (schema.h), not to results
};
using Cell = std::optional<std::string>;  // none is NULL
struct Bound {                            // one statement and its values: $1, $2 ...
    std::string sql;
    std::vector<Cell> values = {};
};
struct Result {
    virtual ~Result() = default;
    virtual std::span<const Column> columns() const = 0;  // empty for a statement without rows
    virtual size_t rows() const = 0;
    // valid as long as the result; a blob's bytes
    virtual std::optional<std::string_view> text(size_t row, size_t column) const = 0;
    virtual long long affected() const = 0;
};
}

// Inside a transaction each statement stands behind a savepoint: when it fails, what was written before it stays.
// A setting is sent with the next statement, and again after a rollback took it back.
class TKorvanBaseDbConnection {
public:
    virtual ~TKorvanBaseDbConnection() = default;
    virtual TDataBaseType kind() const = 0;
    // parameters: $1, $2 ...
    virtual std::unique_ptr<db::Result> run(std::string_view sql, std::span<const db::Cell> parameters = {}) = 0;
    std::unique_ptr<db::Result> run(const db::Bound& statement) { return run(statement.sql, statement.values); }
    // one round trip, all or nothing; one result a statement
    virtual std::vector<std::unique_ptr<db::Result>> runMany(std::span<const db::Bound> statements) = 0;
    std::vector<std::unique_ptr<db::Result>> runMany(std::span<const std::string> sql);
    virtual void insertMany(
        std::string_view table, std::span<const std::string> columns, std::span<const std::vector<db::Cell>> rows) = 0;
    virtual void set(std::string_view name, std::string_view value) = 0;  // a setting of the session: k.sube, k.qinfo
    virtual bool begin() = 0;                                             // false when one is open already
    virtual void commit() = 0;                                            // raises when the server rolled back instead
    virtual void rollback() = 0;
    virtual bool inTransaction() const = 0;
    // What others have sent to the channel with pg_notify since the last question; only the first one asks the server.
    // An empty text: something may have been missed.
    virtual std::vector<std::string> heard(const std::string&) { return {}; }
    void atEnd(std::function<void(bool committed)> work);  // once after the open transaction, at once without one
    // Should the answer to the open transaction's commit be lost, this is asked on the new connection whether its work
    // is there, and commit() ends as it says. The last one given counts.
    void settleLostCommitBy(std::function<bool()> isThere);
    virtual std::unique_ptr<TKorvanBaseDbConnection> clone() const = 0;  // the same login
    std::unique_ptr<db::Result> run(std::string_view sql, std::initializer_list<db::Cell> parameters)
    {
        return run(sql, std::span(parameters.begin(), parameters.size()));
    }
protected:
    void ended(bool committed);  // of the transaction: runs what waited for it
    std::function<bool()> committedWorkIsThere;
private:
    std::vector<std::function<void(bool committed)>> endings;
};

// this thread's connection of that login
std::shared_ptr<TKorvanBaseDbConnection> ConnectionFor(const db::Login& login);
// A server has a hundred for all its users: of this thread's those go that nobody holds and that no session works with;
// so does that of a session which has ended.
void GiveBackConnections(const db::Login& ended = {});
TKorvanBaseDbConnection* CurrentConnection();  // this thread's own, on the session's branch; null without a session

// null is CurrentConnection(); false when one is open
bool BeginTransaction(TKorvanBaseDbConnection* connection = nullptr);
void CommitTransaction(TKorvanBaseDbConnection* connection = nullptr);
void RollbackTransaction(TKorvanBaseDbConnection* connection = nullptr);

namespace db {
std::unique_ptr<TKorvanBaseDbConnection> Connect(const Login& login);  // a new one, outside the registry

// How CurrentConnection() learns where a session works. The module's session gives it once, at start.
// user and program ("1/7") as audit columns and logs name them
struct SessionPlace {
    Login login;
    int branch = 0;
    std::string user, program;
};
bool PlaceSessionsWith(SessionPlace (*place)(const TBasisClass& session));
TKorvanBaseDbConnection& ConnectionAt(const SessionPlace& place);  // this thread's, set to the branch and the user

class Transaction {  // rolls back unless committed
public:
    explicit Transaction(TKorvanBaseDbConnection& owner);
    ~Transaction();
    void commit();
private:
    TKorvanBaseDbConnection& connection;
    bool open;
};
}
