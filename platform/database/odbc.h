// SQL Server and Oracle through unixODBC. The login's host is a data source of odbc.ini. Only platform/database
// includes this.
#pragma once
#include "platform/database/connection.h"
#include <map>
#include <thread>

namespace db {
void CancelOdbcStatementOf(std::thread::id thread);

class OdbcConnection final : public TKorvanBaseDbConnection {
public:
    explicit OdbcConnection(const Login& login);
    ~OdbcConnection() override;
    TDataBaseType kind() const override { return login.kind; }
    using TKorvanBaseDbConnection::run;
    using TKorvanBaseDbConnection::runMany;
    std::unique_ptr<Result> run(std::string_view sql, std::span<const Cell> parameters = {}) override;
    std::vector<std::unique_ptr<Result>> runMany(std::span<const Bound> statements) override;
    void insertMany(
        std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows) override;
    void set(std::string_view name, std::string_view value) override;
    bool begin() override;
    void commit() override;
    void rollback() override;
    bool inTransaction() const override { return open; }
    std::unique_ptr<TKorvanBaseDbConnection> clone() const override { return std::make_unique<OdbcConnection>(login); }

private:
    void connect();
    void disconnect();
    void reviveIdle();
    void send(std::string_view name, std::string_view value);
    void end(bool committed);
    std::unique_ptr<Result> attempt(std::string_view sql, std::span<const Cell> parameters);
    const Login login;
    void* environment = nullptr;
    void* server = nullptr;
    bool open = false;
    std::map<std::string, std::string, std::less<>> settings;
};
}
