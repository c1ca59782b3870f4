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

namespace db {
struct Login {
    TKorvanProgram program = npProf;
    TDataBaseType kind = dtPostgreSQL;
    std::string host, database, user;                   // host may be the folder of a socket
    std::string company;                                // its schema; the common one "korvan" is always in reach
    std::string key;                                    // "" is the thread's own connection
    auto operator<=>(const Login&) const = default;
};
struct Column { std::string name; int type = 0; int size = 0; bool notNull = false, autoInc = false; };
using Cell = std::optional<std::string>;                // none is NULL
struct Result {
    virtual ~Result() = default;
    virtual std::span<const Column> columns() const = 0;                    // empty for a statement without rows
    virtual size_t rows() const = 0;
    virtual std::optional<std::string_view> text(size_t row, size_t column) const = 0;
    virtual long long affected() const = 0;
};
}

class TKorvanBaseDbConnection {
public:
    virtual ~TKorvanBaseDbConnection() = default;
    virtual TDataBaseType kind() const = 0;
    virtual std::unique_ptr<db::Result> run(std::string_view sql, std::span<const db::Cell> parameters = {}) = 0;   // behind a savepoint inside a transaction
    virtual std::vector<std::unique_ptr<db::Result>> runMany(std::span<const std::string> sql) = 0;                 // one round trip
    virtual void insertMany(std::string_view table, std::span<const std::string> columns, std::span<const std::vector<db::Cell>> rows) = 0;
    virtual void set(std::string_view name, std::string_view value) = 0;    // a setting of the session: k.sube, k.qinfo
    virtual bool begin() = 0;                                               // false when one is open already
    virtual void commit() = 0;                                              // raises when the server rolled back instead
    virtual void rollback() = 0;
    virtual bool inTransaction() const = 0;
    virtual void atEnd(std::function<void(bool committed)> work) = 0;       // once after the open transaction, at once without one
    virtual std::unique_ptr<TKorvanBaseDbConnection> clone() const = 0;     // the same login
};

std::shared_ptr<TKorvanBaseDbConnection> ConnectionFor(const db::Login& login);     // this thread's connection of that login
TKorvanBaseDbConnection* CurrentConnection();                                       // this thread's own; null without a session

bool BeginTransaction(TKorvanBaseDbConnection* connection = nullptr);       // null is CurrentConnection(); false when one is open
void CommitTransaction(TKorvanBaseDbConnection* connection = nullptr);
void RollbackTransaction(TKorvanBaseDbConnection* connection = nullptr);

namespace db {
class Transaction {                                     // rolls back unless committed
public:
    explicit Transaction(TKorvanBaseDbConnection& owner);
    ~Transaction();
    void commit();
private:
    TKorvanBaseDbConnection& connection;
    bool open;
};
}
