#include "platform/database/recorder.h"
#include "platform/database/test_case.h"

namespace db {
namespace {
struct Recorded final : Result {
    Recorded(std::vector<Column> names, Recorder::Rows data) : names(std::move(names)), data(std::move(data)) {}
    std::span<const Column> columns() const override { return names; }
    size_t rows() const override { return data.size(); }
    std::optional<std::string_view> text(size_t row, size_t column) const override { return data.at(row).at(column); }
    long long affected() const override { return names.empty() ? 1 : data.size(); }
    const std::vector<Column> names;
    const Recorder::Rows data;
};
}

void Recorder::answer(std::string piece, std::vector<Column> columns, Rows rows)
{
    answers.push_back({std::move(piece), std::move(columns), std::move(rows)});
}

std::unique_ptr<Result> Recorder::run(std::string_view sql, std::span<const Cell>)
{
    statements.emplace_back(sql);
    const auto found = std::find_if(
        answers.rbegin(), answers.rend(), [&](const Answer& answer) { return sql.find(answer.piece) != sql.npos; });
    return found == answers.rend() ? std::make_unique<Recorded>(std::vector<Column>(), Rows())
                                   : std::make_unique<Recorded>(found->columns, found->rows);
}

std::vector<std::unique_ptr<Result>> Recorder::runMany(std::span<const Bound> statements)
{
    std::vector<std::unique_ptr<Result>> results;
    for (const Bound& statement : statements)
        results.push_back(run(statement.sql, statement.values));
    return results;
}

void Recorder::insertMany(std::string_view table, std::span<const std::string>, std::span<const std::vector<Cell>> rows)
{
    statements.push_back("insert " + std::to_string(rows.size()) + " rows into " + std::string(table));
}

void Recorder::set(std::string_view name, std::string_view value)
{
    statements.push_back("set " + std::string(name) + '=' + std::string(value));
}

bool Recorder::begin()
{
    if (!open)
        statements.emplace_back("begin");
    return !std::exchange(open, true);
}

void Recorder::end(const char* how, bool committed)
{
    statements.emplace_back(how);
    open = false;
    ended(committed);
}

RecorderScope::RecorderScope(std::shared_ptr<Recorder> recorder) { UseForEveryLogin(std::move(recorder)); }
RecorderScope::~RecorderScope() { UseForEveryLogin(nullptr); }
}
