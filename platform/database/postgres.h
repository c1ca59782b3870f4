// PostgreSQL through libpq. Only platform/database includes this.
#pragma once
#include "platform/database/connection.h"
#include "platform/database/postgres/prepared_statements.h"
#include <map>
#include <set>
struct pg_conn;

namespace db {
// Between two statements of a transaction that may hold others up; then the server ends it.
inline constexpr char kLongestPause[] = "2min";
std::string Quoted(std::string_view text);         // 'text', inner quotes doubled
std::string QuotedName(std::string_view name);     // "name", inner quotes doubled
std::string SearchPath(std::string_view company);  // the company's schema, the common one, helper functions
std::pair<std::string, std::string> HostAndPort(const std::string& host);  // no port: the usual one
// "insert into table(columns) values ($1,$2),($3,$4)"
Bound InsertOf(std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows);
// "login password '...'", as the program will log in as that role; no log of the server gets the password itself.
std::string LoginText(const Login& program, const std::string& role);

class PostgresConnection final : public TKorvanBaseDbConnection {
public:
    explicit PostgresConnection(const Login& login);
    ~PostgresConnection() override;
    TDataBaseType kind() const override { return dtPostgreSQL; }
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
    std::unique_ptr<TKorvanBaseDbConnection> clone() const override;
    void native(const std::string& sql);  // PostgreSQL's own words: nothing is rewritten
    void plain(const std::string& sql);   // no savepoint around it: for savepoints of the caller's own
    std::vector<std::string> heard(const std::string& channel) override;

private:
    using Results = std::vector<std::unique_ptr<Result>>;
    struct Part {  // one statement with its values; without any it may be several
        std::string_view sql;
        std::span<const Cell> values = {};
    };
    struct Setting {
        std::string value;
        bool sent = false;
    };

    struct Channel {
        bool listening = false;
        std::vector<std::string> heard;
    };

    void connect();
    bool takeNotifications();  // false: there was none
    void reviveIdle();         // an idle connection that the server has closed is replaced before anything is sent
    // What runs around the next statements of a caller, who gets no answers to it.
    struct Frame {
        std::vector<std::string> before, after;
    };
    using SendRows = std::function<void()>;  // called when the server asks for the rows of a COPY
    Frame frame();
    Results attempt(std::span<const Part> parts, const SendRows& sendRows = {});
    void sendText(const Frame& around, std::string_view sql);
    void sendBound(const Frame& around, std::span<const Part> parts);
    Results receive(const Frame& around, std::string_view text, std::span<const Part> parts, const SendRows& sendRows);
    void undoStatement();
    std::optional<bool> outcomeOfLostCommit(int process);
    void end(bool committed);
    void forgetSettings();

    const Login login;
    const bool reading;  // for a reader: see reader.h
    pg_conn* server = nullptr;
    bool open = false, started = false;  // a transaction begins on the server with its first statement
    bool lost = false;                   // it is gone with its connection: nothing runs until it is given up
    std::map<std::string, Setting, std::less<>> settings;
    std::map<std::string, Channel, std::less<>> channels;
    std::set<std::string, std::less<>> views;  // they take no COPY
    PreparedStatements prepared;
};
}
