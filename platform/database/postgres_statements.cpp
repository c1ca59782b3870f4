// What PostgresConnection sends, and what comes back.
#include "platform/database/postgres.h"
#include "platform/database/cancel.h"
#include "platform/database/errors.h"
#include "platform/database/odbc.h"
#include "platform/database/reader.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include "platform/database/sql_text.h"
#include "platform/database/test_case.h"
#include <libpq-fe.h>
#include <mutex>
#include <thread>
#include <unordered_map>

namespace db {
static const char kGuard[] = "savepoint k", kGuardEnd[] = "release k";
// Of texts that a connection keeps in mind; each costs the server some ten KB.
constexpr size_t kMostRepeated = 500;
// What ends a reader's statement. A lock that it has taken outlives the transaction.
static const std::array<const char*, 2> kReadEnd = {"rollback", "select pg_advisory_unlock_all()"};

// ---- Results

static ColumnType TypeOf(Oid type)
{
    switch (type) {
    case 16: return ColumnType::Boolean;
    case 17: return ColumnType::Blob;
    case 20:
    case 21:
    case 23:
    case 26: return ColumnType::Integer;
    case 700:
    case 701:
    case 1700: return ColumnType::Number;
    case 1082:
    case 1114:
    case 1184: return ColumnType::DateTime;
    default: return ColumnType::Text;
    }
}

class PostgresResult final : public Result {
public:
    explicit PostgresResult(PGresult* answer) : data(answer, PQclear)
    {
        const int count = PQnfields(answer);
        names.reserve(size_t(count));
        for (int i = 0; i < count; i++) {
            const Oid type = PQftype(answer, i);
            const bool limited = (type == 1042 || type == 1043) && PQfmod(answer, i) > 4;  // char(n), varchar(n)
            names.push_back(
                {.name = PQfname(answer, i), .type = TypeOf(type), .size = limited ? PQfmod(answer, i) - 4 : 0});
        }
    }
    std::span<const Column> columns() const override { return names; }
    size_t rows() const override { return PQntuples(data.get()); }
    std::optional<std::string_view> text(size_t row, size_t column) const override
    {
        const int length = PQgetlength(data.get(), row, column);
        if (length == 0 && PQgetisnull(data.get(), row, column))
            return {};
        const std::string_view value(PQgetvalue(data.get(), row, column), length);
        return names[column].type == ColumnType::Blob ? bytes(row, column, value) : value;
    }
    long long affected() const override { return std::atoll(PQcmdTuples(data.get())); }
    size_t memory() const { return PQresultMemorySize(data.get()); }

private:
    std::string_view bytes(size_t row, size_t column, std::string_view escaped) const
    {
        auto [place, fresh] = blobs.try_emplace({row, column});
        if (fresh) {
            size_t length = 0;
            if (unsigned char* plain = PQunescapeBytea(
                    reinterpret_cast<const unsigned char*>(escaped.data()), &length)) {
                place->second.assign(reinterpret_cast<char*>(plain), length);
                PQfreemem(plain);
            }
        }
        return place->second;
    }
    std::unique_ptr<PGresult, void (*)(PGresult*)> data;
    std::vector<Column> names;
    mutable std::map<std::pair<size_t, size_t>, std::string> blobs;
};

size_t MemoryOf(const Result& answer)
{
    const auto* known = dynamic_cast<const PostgresResult*>(&answer);
    return known ? known->memory() : 0;
}

void RaiseTooLarge(std::string sql)
{
    RaiseDatabaseError("Sorgunun yanıtı " + std::to_string(kMostRead / 1'000'000)
            + " MB'tan büyük olduğu için durduruldu. Daha az kayıt ya da sütun isteyin.",
        std::move(sql), "54000");
}

// What readers ask for comes row by row, so that it ends before it is too large.
class Gathered {
public:
    bool add(const PGresult* row)  // false: with it there would be too much
    {
        if (!rows)
            rows.reset(PQcopyResult(row, PG_COPYRES_ATTRS));
        const int place = PQntuples(rows.get());
        bool fits = PQresultMemorySize(rows.get()) + PQresultMemorySize(row) <= kMostRead;
        for (int i = 0; fits && i < PQnfields(row); i++)
            fits = PQsetvalue(
                rows.get(), place, i, PQgetvalue(row, 0, i), PQgetisnull(row, 0, i) ? -1 : PQgetlength(row, 0, i));
        if (!fits)
            rows.reset();
        return fits;
    }
    PGresult* take(PGresult* end)  // an answer without rows is its own end
    {
        if (!rows)
            return end;
        PQclear(end);
        return rows.release();
    }

private:
    std::unique_ptr<PGresult, void (*)(PGresult*)> rows{nullptr, PQclear};
};

// ---- Statements

// What comes with values comes again, with others.
static std::string RewrittenOnce(std::string_view given, bool withValues)
{
    struct THash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    thread_local std::unordered_map<std::string, std::string, THash, std::equal_to<>> known;
    if (!withValues)
        return PgRewrite(given);
    if (const auto found = known.find(given); found != known.end())
        return found->second;
    if (known.size() >= 2 * kMostRepeated)
        known.clear();
    return known.emplace(given, PgRewrite(given)).first->second;
}

static std::string PreparedName(size_t number) { return 'k' + std::to_string(number); }

PostgresConnection::Frame PostgresConnection::frame()
{
    Frame around;
    std::vector<std::string>& before = around.before;
    // the server also keeps those of texts that were forgotten after an error
    if (std::exchange(reshaped, false) || repeated.size() >= kMostRepeated || preparations - dropped >= kMostRepeated) {
        before.emplace_back("deallocate all");
        repeated.clear();
        dropped = preparations;
    }
    if (reading ? !started : open && !started)
        before.push_back(reading ? "begin isolation level repeatable read, read only" : "begin");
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
        if (const size_t number = prepared(part))
            PQsendQueryPrepared(
                server, PreparedName(number).c_str(), int(values.size()), values.data(), nullptr, nullptr, 0);
        else
            PQsendQueryParams(
                server, std::string(part.sql).c_str(), int(values.size()), nullptr, values.data(), nullptr, nullptr, 0);
    }
    std::ranges::for_each(around.after, bare);
    PQpipelineSync(server);
}

// A text that comes again with values is kept by the server, which then neither parses nor, mostly, plans it again.
// 0: it runs as it is.
size_t PostgresConnection::prepared(const Part& part)
{
    if (part.values.empty() || reading)  // a user's text comes with values of its own
        return 0;
    const auto [known, first] = repeated.try_emplace(std::string(part.sql), 0);
    if (first)
        return 0;
    if (!known->second) {
        known->second = ++preparations;
        PQsendPrepare(server, PreparedName(known->second).c_str(), known->first.c_str(), 0, nullptr);
    }
    return known->second;
}

// After an error: what was to be prepared from "first" on may not be there. True when the error may come from a text
// that was prepared for tables as they no longer are: of another type, or without that column.
bool PostgresConnection::forgetPrepared(std::span<const Part> parts, std::string_view state, size_t first)
{
    const std::string_view kind = state.substr(0, 2);  // not supported, value, no such statement, name or type
    const bool outdated = kind == "0A" || kind == "22" || kind == "26" || kind == "42";
    bool former = false;
    for (const Part& part : parts)
        if (const auto known = repeated.find(part.sql);
            known != repeated.end() && (known->second >= first || (outdated && known->second))) {
            former |= known->second < first;
            repeated.erase(known);
        }
    return former;
}

static size_t Characters(std::string_view text)
{
    return std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; });
}

// Of statements sent as one text: the one at the place that the server reports, else the first without an answer.
static size_t Culprit(PGresult* answer, size_t answered, std::span<const std::string> before, const auto& parts)
{
    if (const char* place = PQresultErrorField(answer, PG_DIAG_STATEMENT_POSITION)) {
        size_t end = 0;
        for (const std::string& statement : before)
            end += Characters(statement) + 1;
        for (size_t i = 0; i < parts.size(); i++)
            if (end += Characters(parts[i].sql) + 2; size_t(std::atoll(place)) <= end)
                return i;
    }
    return std::min(answered, parts.size() - 1);
}

namespace {
struct Waiting {  // this thread waits for that connection, for the length of a block
    static inline std::mutex guard;
    static inline std::map<std::thread::id, pg_conn*> all;
    explicit Waiting(pg_conn* server)
    {
        const std::lock_guard lock(guard);
        all[std::this_thread::get_id()] = server;
    }
    ~Waiting()
    {
        const std::lock_guard lock(guard);
        all.erase(std::this_thread::get_id());
    }
};
}

void CancelStatementOf(std::thread::id thread)
{
    CancelOdbcStatementOf(thread);
    std::unique_lock lock(Waiting::guard);
    const auto found = Waiting::all.find(thread);
    PGcancel* request = found == Waiting::all.end() ? nullptr : PQgetCancel(found->second);
    lock.unlock();
    if (!request)
        return;
    char reason[256];
    PQcancel(request, reason, sizeof reason);
    PQfreeCancel(request);
}

// A statement as an error names it, for whoever looks after the installation: with its values, none of them a secret.
static std::string Named(std::string_view sql, std::span<const Cell> values)
{
    constexpr size_t kLongest = 200;
    std::string text(sql);
    if (values.empty() || NamesSecrets(sql))
        return text;
    for (size_t i = 0; i < values.size(); i++) {
        ((text += i ? ", $" : "\n$") += std::to_string(i + 1)) += '=';
        if (!values[i])
            text += "NULL";
        else if (size_t end = values[i]->size(); end <= kLongest)
            text += Quoted(*values[i]);
        else {
            for (end = kLongest; ((*values[i])[end] & 0xC0) == 0x80;)  // no half letters
                end--;
            text += Quoted(values[i]->substr(0, end)) + "...";
        }
    }
    return text;
}

// What the server refuses to a company's own roles, in words for whoever wrote the statement.
static std::string Refusal(const std::string& answer, bool reading)
{
    std::string name;  // of what he reached for: it stands last
    if (answer.find(" for ") != answer.npos || answer.find(" of ") != answer.npos)
        name = " (" + answer.substr(answer.rfind(' ') + 1) + ')';
    return "Buna izin yok" + name
        + (reading ? ". Kullanıcıların yazdığı sorgular yalnızca okur, bu şirketin tablolarını ve parolalar dışında."
                   : ". Betikler bu şirketin tablolarını okur ve değiştirir; başka şirketlerin tablolarına ulaşamaz, "
                     "kalıcı tablo, görünüm ya da yordam açamaz.");
}

static bool ChangesTable(std::string_view done)
{
    return done == "CREATE TABLE" || done == "ALTER TABLE" || done == "DROP TABLE";
}

struct PostgresConnection::Answers {
    Results results{};
    std::unique_ptr<PGresult, void (*)(PGresult*)> refusal{nullptr, PQclear};  // the first error, if there was one
    bool tooLarge = false;
};

// All that comes back, up to the end of what was sent. Nobody asks for the answers to the statements "before" his own.
PostgresConnection::Answers PostgresConnection::collect(size_t before, std::string_view text, const SendRows& sendRows)
{
    Answers all;
    size_t answers = 0;
    Gathered rows;
    const bool bound = PQpipelineStatus(server) != PQ_PIPELINE_OFF;
    for (bool between = false;;) {
        if (reading)
            PQsetSingleRowMode(server);  // counts for one statement
        std::unique_ptr<PGresult, void (*)(PGresult*)> answer(PQgetResult(server), PQclear);
        if (!answer) {  // the end of a statement; in a pipeline the next one follows
            if (!bound || std::exchange(between, true) || PQstatus(server) != CONNECTION_OK)
                return all;
            continue;
        }
        between = false;
        switch (PQresultStatus(answer.get())) {
        case PGRES_FATAL_ERROR:
        case PGRES_BAD_RESPONSE:
            if (!all.refusal)
                all.refusal = std::move(answer);
            break;
        case PGRES_PIPELINE_SYNC: PQexitPipelineMode(server); return all;
        case PGRES_PIPELINE_ABORTED: break;
        case PGRES_COPY_IN:
            if (sendRows)
                sendRows();
            PQputCopyEnd(server, sendRows ? nullptr : "rows are written with insertMany");
            break;
        case PGRES_COPY_OUT:
            for (char* row; PQgetCopyData(server, &row, 0) > 0;)
                PQfreemem(row);
            break;
        case PGRES_SINGLE_TUPLE:
            if (!all.tooLarge && !rows.add(answer.get())) {
                all.tooLarge = true;
                CancelStatementOf(std::this_thread::get_id());
            }
            break;
        default:
            answer.reset(rows.take(answer.release()));
            reshaped |= ChangesTable(PQcmdStatus(answer.get()));
            const bool preparation = PQresultStatus(answer.get()) == PGRES_COMMAND_OK && !*PQcmdStatus(answer.get());
            if (!preparation && answers++ >= before)
                HearAnswer(text, *all.results.emplace_back(std::make_unique<PostgresResult>(answer.release())));
        }
    }
}

// What went wrong, in words for whoever asked, and with the statement that failed.
void PostgresConnection::raise(const Answers& answers, const Part& failed) const
{
    std::string statement = Named(failed.sql, failed.values);
    if (answers.tooLarge)
        RaiseTooLarge(std::move(statement));
    const auto field = [&](int code) {
        const char* text = PQresultErrorField(answers.refusal.get(), code);
        return std::string(text ? text : "");
    };
    std::string message = field(PG_DIAG_MESSAGE_PRIMARY);
    if (const std::string detail = field(PG_DIAG_MESSAGE_DETAIL); !detail.empty())
        message += '\n' + detail;
    const std::string state = field(PG_DIAG_SQLSTATE);
    if (reading && state == "57014" && message.find("timeout") != message.npos)
        message = "Sorgu bir dakikada bitmediği için durduruldu. Daha az kayıt isteyin.";
    else if (state == "42501" && (reading || WorksApart(login))) {
        statement += "\n-- " + message;
        message = Refusal(message, reading);
    }
    RaiseDatabaseError(message, std::move(statement), state);
}

PostgresConnection::Results PostgresConnection::receive(
    const Frame& around, std::string_view text, std::span<const Part> parts, const SendRows& sendRows)
{
    const bool bound = PQpipelineStatus(server) != PQ_PIPELINE_OFF;
    Answers answers = collect(around.before.size(), text, sendRows);
    if (PQstatus(server) != CONNECTION_OK) {
        lost = started;
        throw EConnectionError("Veritabanı bağlantısı koptu. İşlemi yeniden deneyin.", std::string(text), "08006");
    }
    Results results = std::move(answers.results);
    if (answers.refusal || answers.tooLarge)
        raise(answers,
            parts[bound ? std::min(results.size(), parts.size() - 1)
                        : Culprit(answers.refusal.get(), results.size(), around.before, parts)]);
    results.resize(results.size() - around.after.size());
    return results;
}

PostgresConnection::Results PostgresConnection::attempt(std::span<const Part> parts, const SendRows& sendRows)
{
    const bool bound = reading || std::ranges::any_of(parts, [](const Part& part) { return !part.values.empty(); });
    std::string text;
    for (const Part& part : parts)
        (text += text.empty() ? "" : "\n;") += part.sql;
    HearCall(text);
    const size_t firstPreparation = preparations + 1;
    const Frame around = frame();
    std::optional<Waiting> waiting(std::in_place, server);  // before the server can begin: whoever cancels finds it
    if (bound)
        sendBound(around, parts);
    else
        sendText(around, text);
    started = open;
    try {
        Results results = receive(around, text, parts, sendRows);
        if (reading && !open)
            forgetSettings();  // the rollback has taken them back
        return results;
    } catch (const EConnectionError&) {
        throw;
    } catch (const EKorDataBaseError& error) {
        waiting.reset();
        undoStatement();
        if (!forgetPrepared(parts, error.state, firstPreparation) || lost)
            throw;
    }
    return attempt(parts, sendRows);  // nothing of it was kept, and now it runs as it is
}

void PostgresConnection::undoStatement()
{
    if (!open) {
        forgetSettings();  // they were sent with the statement and went with it
        if (reading)
            for (const char* end : kReadEnd)
                PQclear(PQexec(server, end));
    } else if (PQtransactionStatus(server) == PQTRANS_INERROR)
        PQclear(PQexec(server, "rollback to k;release k"));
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
        if (open || !IsRead(sql))
            throw;
        connect();  // a read outside a transaction has changed nothing: once more
        results = attempt({&part, 1});
    }
    const auto rows = std::find_if(
        results.rbegin(), results.rend(), [](const auto& result) { return !result->columns().empty(); });
    if (rows != results.rend())  // of several statements the last one with rows
        return std::move(*rows);
    return results.empty() ? std::make_unique<PostgresResult>(PQmakeEmptyPGresult(nullptr, PGRES_COMMAND_OK))
                           : std::move(results.back());
}

std::vector<std::unique_ptr<Result>> PostgresConnection::runMany(std::span<const Bound> statements)
{
    if (statements.empty())
        return {};
    reviveIdle();
    std::vector<std::string> texts;
    for (const Bound& statement : statements)
        texts.push_back(RewrittenOnce(statement.sql, !statement.values.empty()));
    std::vector<Part> parts;
    for (size_t i = 0; i < texts.size(); i++)
        parts.push_back({texts[i], statements[i].values});
    return attempt(parts);
}

// ---- Bulk rows

constexpr size_t kFewRows = 20;  // COPY would cost them a second round trip

// In runs, since a value may be a whole document.
static void AppendCopied(std::string& line, std::string_view value)
{
    const char* run = value.data();
    const char* const end = run + value.size();
    for (const char* at = run; at != end; ++at) {
        const char c = *at;
        if (c != '\\' && c != '\t' && c != '\n' && c != '\r')
            continue;
        line.append(run, size_t(at - run));
        line += c == '\\' ? "\\\\" : c == '\t' ? "\\t" : c == '\n' ? "\\n" : "\\r";
        run = at + 1;
    }
    line.append(run, size_t(end - run));
}

static std::string TableAndColumns(std::string_view table, std::span<const std::string> columns)
{
    std::string into = std::string(table) + '(';
    for (const std::string& column : columns)
        (into += &column == columns.data() ? "" : ",") += column;
    return into += ')';
}

Bound InsertOf(std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows)
{
    Bound insert{"insert into " + TableAndColumns(table, columns) + " values "};
    for (const std::vector<Cell>& row : rows) {
        insert.sql += &row == rows.data() ? "(" : ",(";
        for (const Cell& cell : row) {
            insert.values.push_back(cell);
            (insert.sql += &cell == row.data() ? "$" : ",$") += std::to_string(insert.values.size());
        }
        insert.sql += ')';
    }
    return insert;
}

void PostgresConnection::insertMany(
    std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows)
{
    if (rows.size() <= kFewRows || views.contains(table)) {
        std::vector<Bound> inserts;
        for (; !rows.empty(); rows = rows.subspan(std::min(rows.size(), kFewRows)))
            inserts.push_back(InsertOf(table, columns, rows.first(std::min(rows.size(), kFewRows))));
        runMany(inserts);
        return;
    }
    reviveIdle();
    const auto sendRows = [&] {
        std::string block;
        for (const std::vector<Cell>& row : rows) {
            for (const Cell& cell : row) {
                if (&cell != row.data())
                    block += '\t';
                if (cell)
                    AppendCopied(block, *cell);
                else
                    block += "\\N";
            }
            block += '\n';
            if (block.size() > 60'000 || &row == &rows.back()) {
                if (PQputCopyData(server, block.data(), block.size()) != 1)
                    return;
                block.clear();
            }
        }
    };
    const std::string text = "copy " + TableAndColumns(table, columns) + " from stdin";
    const Part copy{text};
    try {
        attempt({&copy, 1}, sendRows);
    } catch (const EKorDataBaseError& error) {
        if (error.state != "42809")  // another kind of object
            throw;
        views.emplace(table);
        insertMany(table, columns, rows);
    }
}
}
