// What PostgresConnection sends, and what comes back.
#include "platform/database/postgres.h"
#include "platform/database/errors.h"
#include "platform/database/postgres/answers.h"
#include "platform/database/postgres/refusals.h"
#include "platform/database/postgres/waiting_threads.h"
#include "platform/database/sql_text.h"
#include "platform/database/test_case.h"
#include <libpq-fe.h>
#include <unordered_map>

namespace db {
// Around a statement inside a transaction: when it fails, what came before it stays.
static const char kGuard[] = "savepoint k", kGuardEnd[] = "release k", kGuardTakesBack[] = "rollback to k;release k";
// What ends a reader's statement. A lock that it has taken outlives the transaction.
static const std::array<const char*, 2> kReadEnd = {"rollback", "select pg_advisory_unlock_all()"};

// What comes with values comes again, with others.
static std::string RewrittenOnce(std::string_view given, bool withValues)
{
    struct THash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    constexpr size_t kMostKnown = 1000;
    // One for each thread, so no lock is needed. The result is returned as a copy, which a later
    // clear cannot touch.
    thread_local std::unordered_map<std::string, std::string, THash, std::equal_to<>> known;
    if (!withValues)
        return PgRewrite(given);
    if (const auto found = known.find(given); found != known.end())
        return found->second;
    if (known.size() >= kMostKnown)
        known.clear();
    return known.emplace(given, PgRewrite(given)).first->second;
}

// Collects what goes around a statement, and already marks it as sent, so each frame must be sent
// exactly once. The order counts: the savepoint comes last, so that taking back a failed statement
// leaves the begin and the settings in force. The first statement of an open transaction with one
// new setting goes out as begin, set_config, savepoint k, the statement, release k.
PostgresConnection::Frame PostgresConnection::frame()
{
    Frame around;
    std::vector<std::string>& before = around.before;
    if (prepared.mustGo()) {
        before.emplace_back("deallocate all");
        prepared.forgetAll();
    }
    if (reading ? !started : open && !started)
        before.push_back(reading ? "begin isolation level repeatable read, read only" : "begin");
    // The false makes a setting last for the session, so it is sent once and not with each
    // transaction. If a rollback takes it back, forgetSettings must follow.
    for (auto& [name, setting] : settings)
        if (!std::exchange(setting.sent, true))
            before.push_back("select set_config(" + Quoted(name) + ',' + Quoted(setting.value) + ",false)");
    if (open) {
        before.push_back(kGuard);
        around.after = {kGuardEnd};
    } else if (reading)
        around.after.assign(kReadEnd.begin(), kReadEnd.end());
    return around;
}

void PostgresConnection::sendText(const Frame& around, std::string_view sql)
{
    std::string text;
    text.reserve(sql.size() + 200);
    for (const std::string& statement : around.before)
        (text += statement) += ';';
    text += sql;
    for (const std::string& statement : around.after)
        (text += "\n;") += statement;  // the text may end in a comment
    PQsendQuery(server, text.c_str());
}

// One statement in each: the server takes no more where values come along.
void PostgresConnection::sendBound(const Frame& around, std::span<const Part> parts)
{
    const auto bare = [&](const std::string& statement) {
        PQsendQueryParams(server, statement.c_str(), 0, nullptr, nullptr, nullptr, nullptr, 0);
    };
    PQenterPipelineMode(server);  // all of them in one round trip
    std::ranges::for_each(around.before, bare);
    std::vector<const char*> values;
    for (const Part& part : parts) {
        values.clear();
        for (const Cell& value : part.values)
            values.push_back(value ? value->c_str() : nullptr);
        const bool comesAgain = !part.values.empty() && !reading;  // a user's text holds its values
        const std::string known = comesAgain ? prepared.nameOf(part.sql, server) : "";
        if (known.empty())
            PQsendQueryParams(
                server, std::string(part.sql).c_str(), int(values.size()), nullptr, values.data(), nullptr, nullptr, 0);
        else
            PQsendQueryPrepared(server, known.c_str(), int(values.size()), values.data(), nullptr, nullptr, 0);
    }
    std::ranges::for_each(around.after, bare);
    // Without this the server would not close the batch. Outside a transaction block, it treats
    // everything up to here as one transaction, and after an error it skips the rest up to here.
    PQpipelineSync(server);
}

static size_t Characters(std::string_view text)
{
    // Skips the continuation bytes of UTF-8, because the server counts places in characters: "ış"
    // has four bytes but counts as 2.
    return std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; });
}

// Of statements sent as one text: the one at the place that the server reports.
static std::optional<size_t> AtPlaceOf(
    const PGresult* refusal, std::span<const std::string> before, const auto& statements)
{
    const char* place = PQresultErrorField(refusal, PG_DIAG_STATEMENT_POSITION);
    if (!place)
        return {};
    // Follows the layout of sendText: one character after each statement before, two after each of
    // the others. With "begin" before "select 1" and "select x", the ends are 6, 16 and 26; an
    // error at the x has place 24 and belongs to index 1.
    size_t end = 0;
    for (const std::string& statement : before)
        end += Characters(statement) + 1;
    for (size_t i = 0; i < statements.size(); i++)
        if (end += Characters(statements[i].sql) + 2; size_t(std::atoll(place)) <= end)
            return i;
    return {};
}

PostgresConnection::Results PostgresConnection::receive(
    const Frame& around, std::string_view text, std::span<const Part> parts, const SendRows& sendRows)
{
    const bool asOneText = PQpipelineStatus(server) == PQ_PIPELINE_OFF;
    Answers answers = ReadAnswers(
        server, {.text = text, .before = around.before.size(), .rowByRow = reading, .sendRows = sendRows});
    if (answers.changedTable)
        prepared.tablesHaveChanged();
    if (PQstatus(server) != CONNECTION_OK) {
        // Only a transaction that had begun is lost with the connection. Outside one, run may
        // connect again.
        lost = started;
        throw EConnectionError("Veritabanı bağlantısı koptu. İşlemi yeniden deneyin.", std::string(text), "08006");
    }
    Results results = std::move(answers.results);
    if (answers.refusal || answers.tooLarge) {
        // The number of answers is the index of the first statement without one. If the closing
        // statements fail, all have answers, and the last is named: two answers for two parts give
        // index 1. In one text a part can hold several statements, so there the reported place
        // goes first.
        const size_t unanswered = std::min(results.size(), parts.size() - 1);
        const auto reported = asOneText ? AtPlaceOf(answers.refusal.get(), around.before, parts) : std::nullopt;
        const Part& failed = parts[reported.value_or(unanswered)];
        RaiseRefusal(answers, failed.sql, failed.values, login);
    }
    // The closing statements answer last: one for release k, two at the end of a reader's
    // statement.
    results.resize(results.size() - around.after.size());
    return results;
}

PostgresConnection::Results PostgresConnection::attempt(std::span<const Part> parts, const SendRows& sendRows)
{
    // Readers go this way even without values, because the server then refuses a text of several
    // statements, such as one that ends the read-only transaction and goes on.
    const bool bound = reading || std::ranges::any_of(parts, [](const Part& part) { return !part.values.empty(); });
    std::string text;
    for (const Part& part : parts)
        (text += text.empty() ? "" : "\n;") += part.sql;
    HearCall(text);
    const size_t preparedBefore = prepared.count();
    const Frame around = frame();
    std::optional<WaitingThread> waiting(std::in_place, server);  // before the server can begin
    if (bound)
        sendBound(around, parts);
    else
        sendText(around, text);
    // The begin is on its way and must not be sent twice. A reader outside a transaction stays at
    // false and begins anew each time.
    started = open;
    try {
        Results results = receive(around, text, parts, sendRows);
        if (reading && !open)
            forgetSettings();  // the rollback has taken them back
        return results;
    } catch (const EConnectionError&) {
        throw;
    } catch (const EKorDataBaseError& error) {
        // Waits for cancellations under way, which could otherwise hit the rollback that follows.
        waiting.reset();
        undoStatement();
        bool mayBeOutdated = false;
        for (const Part& part : parts)
            mayBeOutdated |= prepared.forget(part.sql, error.state, preparedBefore);
        // Once the transaction is lost, another attempt would run without the statements before
        // it.
        if (!mayBeOutdated || lost)
            throw;
    }
    return attempt(parts, sendRows);  // nothing of it was kept, and now it runs as it is
}

void PostgresConnection::undoStatement()
{
    // Outside a transaction the server has already undone a writer's statement; a reader's own
    // transaction still has to be ended here. Inside one, going back to the savepoint keeps it, so
    // it is released as well.
    if (!open) {
        forgetSettings();  // they were sent with the statement and went with it
        if (reading)
            for (const char* end : kReadEnd)
                PQclear(PQexec(server, end));
    } else if (PQtransactionStatus(server) == PQTRANS_INERROR)
        PQclear(PQexec(server, kGuardTakesBack));
    else if (PQtransactionStatus(server) == PQTRANS_IDLE)
        lost = true;  // the text has ended the transaction by itself
}

std::unique_ptr<Result> PostgresConnection::run(std::string_view given, std::span<const Cell> parameters)
{
    const std::string sql = RewrittenOnce(given, !parameters.empty());
    const Part part{sql, parameters};
    reviveIdle();
    Results results;
    try {
        results = attempt({&part, 1});
    } catch (const EConnectionError&) {
        // Inside a transaction the earlier statements are gone too, and a write may have been
        // carried out although its answer never came.
        if (open || !IsRead(sql))
            throw;
        connect();  // a read outside a transaction has changed nothing: once more
        results = attempt({&part, 1});
    }
    const auto rows = std::find_if(
        results.rbegin(), results.rend(), [](const auto& result) { return !result->columns().empty(); });
    // A select that finds nothing still has columns and counts here. Without any, the last answer
    // is returned, with its number of affected rows.
    if (rows != results.rend())  // of several statements the last one with rows
        return std::move(*rows);
    return results.empty() ? EmptyResult() : std::move(results.back());
}

std::vector<std::unique_ptr<Result>> PostgresConnection::runMany(std::span<const Bound> statements)
{
    // With no parts, receive would have no statement to blame for an error.
    if (statements.empty())
        return {};
    reviveIdle();
    std::vector<std::string> texts;
    for (const Bound& statement : statements)
        texts.push_back(RewrittenOnce(statement.sql, !statement.values.empty()));
    // Begun only when all texts are there: the parts refer to them, and a growing vector would
    // move them. Unlike run, nothing is repeated here after a broken connection.
    std::vector<Part> parts;
    for (size_t i = 0; i < texts.size(); i++)
        parts.push_back({texts[i], statements[i].values});
    return attempt(parts);
}
}
