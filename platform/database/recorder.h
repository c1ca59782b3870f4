// A connection without a server: it claims to be of any kind, keeps the statements and answers as it was told. For
// tests of texts.
#pragma once
#include "platform/database/connection.h"

namespace db {
class Recorder final : public TKorvanBaseDbConnection {
public:
    using Rows = std::vector<std::vector<Cell>>;
    explicit Recorder(TDataBaseType claimed) : claimed(claimed) {}
    // as they came, with "begin", "commit", "rollback" and "set NAME=VALUE" among them
    std::vector<std::string> statements;

    // The answer to statements that hold this piece of text; the last one given counts. Others change one row and read
    // none.
    void answer(std::string piece, std::vector<Column> columns, Rows rows);

    TDataBaseType kind() const override { return claimed; }
    using TKorvanBaseDbConnection::runMany;
    std::unique_ptr<Result> run(std::string_view sql, std::span<const Cell> parameters = {}) override;
    std::vector<std::unique_ptr<Result>> runMany(std::span<const Bound> statements) override;
    void insertMany(
        std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows) override;
    void set(std::string_view name, std::string_view value) override;
    bool begin() override;
    void commit() override { end("commit", true); }
    void rollback() override { end("rollback", false); }
    bool inTransaction() const override { return open; }
    std::unique_ptr<TKorvanBaseDbConnection> clone() const override { return std::make_unique<Recorder>(claimed); }

private:
    struct Answer {
        std::string piece;
        std::vector<Column> columns;
        Rows rows;
    };
    void end(const char* how, bool committed);
    const TDataBaseType claimed;
    std::vector<Answer> answers;
    bool open = false;
};

// Until the end of the block every login gets this connection.
class RecorderScope {
public:
    explicit RecorderScope(std::shared_ptr<Recorder> recorder);
    ~RecorderScope();
    RecorderScope(const RecorderScope&) = delete;
};
}
