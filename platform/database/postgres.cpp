#include "platform/database/postgres.h"
#include "platform/database/cancel.h"
#include "platform/database/odbc.h"
#include "platform/database/errors.h"
#include "platform/database/passwords.h"
#include "platform/database/reader.h"
#include "platform/database/sql_text.h"
#include "platform/database/test_case.h"
#include "platform/system/paths.h"
#include <libpq-fe.h>
#include <mutex>
#include <poll.h>
#include <thread>

namespace db {
static const char kGuard[] = "savepoint k", kGuardEnd[] = "release k";
// What ends a reader's statement. A lock that it has taken outlives the transaction.
static const std::array<const char*, 2> kReadEnd = {"rollback", "select pg_advisory_unlock_all()"};

std::string Quoted(std::string_view text)
{
    std::string quoted = "'";
    for (char c : text)
        quoted.append(c == '\'' ? 2 : 1, c);
    return quoted += '\'';
}

std::string QuotedName(std::string_view name)
{
    std::string quoted = "\"";
    for (char c : name)
        quoted.append(c == '"' ? 2 : 1, c);
    return quoted += '"';
}

std::string SearchPath(std::string_view company)
{
    std::string path = "korvan,public";
    if (!company.empty()) {
        std::string schema(company);
        for (char& c : schema)
            if (c >= 'A' && c <= 'Z')
                c += 'a' - 'A';
        path = QuotedName(schema) + ',' + path;
    }
    return path;
}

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
        for (int i = 0, count = PQnfields(answer); i < count; i++) {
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

// ---- Connecting

PostgresConnection::PostgresConnection(const Login& own) : login(own), reading(IsReader(own)) { connect(); }
PostgresConnection::~PostgresConnection() { PQfinish(server); }
std::unique_ptr<TKorvanBaseDbConnection> PostgresConnection::clone() const
{
    return std::make_unique<PostgresConnection>(login);
}

void PostgresConnection::connect()
{
    PQfinish(std::exchange(server, nullptr));
    forgetSettings();
    std::string options = "-c DateStyle=ISO,DMY -c jit=off -c client_min_messages=error -c search_path=";
    for (char c : SearchPath(login.company)) {
        if (c == ' ' || c == '\\')
            options += '\\';
        options += c;
    }
    const auto colon = login.host.starts_with('/') ? std::string::npos : login.host.find(':');
    const std::string host = login.host.substr(0, colon),
                      port = colon == std::string::npos ? "" : login.host.substr(colon + 1);
    const std::string passwords = (DataFolder() + "passwords").toStdString();
    const std::string user = reading ? ReaderRole(login.company) : login.user;
    std::string password;
    if (reading)  // it has a line of its own, or else the program's password
        for (const std::string& name : {user, login.user})
            if (password.empty())
                password = PasswordOf(host, port.empty() ? "5432" : port, login.database, name);
    const ServerProof proof(host);
    // an empty value is libpq's own choice
    const char* const names[] = {"host", "port", "dbname", "user", "password", "passfile", "options", "client_encoding",
        "connect_timeout", "fallback_application_name", "sslmode", "sslrootcert", "gssencmode", nullptr};
    const char* const values[] = {host.c_str(), port.c_str(), login.database.c_str(), user.c_str(), password.c_str(),
        passwords.c_str(), options.c_str(), "UTF8", "10", "korvan", proof.mode.c_str(), proof.certificate.c_str(),
        proof.kerberos.c_str(), nullptr};
    server = PQconnectdbParams(names, values, 0);
    if (PQstatus(server) == CONNECTION_OK)
        return;
    const std::string reason = PQerrorMessage(server);  // names the host and the user: it only chooses the sentence
    PQfinish(std::exchange(server, nullptr));
    const auto says = [&](std::string_view word) { return reason.find(word) != std::string_view::npos; };
    if (says("certificate") || says("SSL"))
        throw EConnectionError("Veritabanı sunucusunun kimliği doğrulanamadı; parola gönderilmedi. Sunucunun "
                               "sertifikasını ve makine ayarlarındaki kök sertifikayı denetleyin.",
            "", "08001");
    if (reading && (says("authentication") || says("password") || says("role")))
        throw EConnectionError("Kullanıcıların yazdığı sorgular çalıştırılamıyor: veritabanı sunucusunda \"" + user
                + "\" kullanıcısı yok ya da parolası farklı. Sunucunun yöneticisi onu şöyle açar:\n"
                + MakingOf(user, login.user),
            "", "28000");
    if (says("authentication") || says("password") || says("role"))
        throw EConnectionError("Veritabanı sunucusu oturumu kabul etmedi. Makine ayarlarındaki kullanıcıyı ve parola "
                               "dosyasını denetleyin.",
            "", "28000");
    if (says("does not exist") && says("database"))
        throw EConnectionError("Veritabanı bulunamadı. Makine ayarlarındaki veritabanı adını denetleyin.", "", "3D000");
    throw EConnectionError(
        "Veritabanı sunucusuna ulaşılamıyor. Sunucunun çalıştığını ve ağ bağlantısını denetleyip yeniden deneyin.", "",
        "08001");
}

void PostgresConnection::reviveIdle()
{
    if (lost)
        throw EConnectionError("Veritabanı bağlantısı işlem sırasında koptu. Kaydedilmemiş değişiklikler geri alındı; "
                               "işlemi yeniden başlatın.",
            "", "08006");
    if (started)
        return;
    // A server that ends says so before it hangs up: only then is the line seen to be dead.
    pollfd state{PQsocket(server), POLLIN, 0};
    for (int patience = 0; PQstatus(server) == CONNECTION_OK; patience = 1000)  // a busy machine is late with it
        if (poll(&state, 1, patience) == 0)
            return;
        else if (!PQconsumeInput(server))
            break;
    connect();
}

std::string PostgresConnection::loginText(const std::string& role) const
{
    const char* password = PQpass(server);
    if (!password || !*password)
        return "login";
    char* hidden = PQencryptPasswordConn(server, password, role.c_str(), nullptr);  // no log of the server gets it
    const std::string text = hidden ? " password " + Quoted(hidden) : "";
    PQfreemem(hidden);
    return "login" + text;
}

std::vector<std::string> PostgresConnection::awaitNotifications(int milliseconds)
{
    pollfd state{PQsocket(server), POLLIN, 0};
    if (poll(&state, 1, milliseconds) > 0 && !PQconsumeInput(server))
        throw EConnectionError("Veritabanı bağlantısı koptu.", "", "08006");
    std::vector<std::string> payloads;
    while (PGnotify* notification = PQnotifies(server)) {
        payloads.emplace_back(notification->extra);
        PQfreemem(notification);
    }
    return payloads;
}

// ---- Statements

std::vector<std::string> PostgresConnection::preparation()
{
    std::vector<std::string> before;
    if (reading ? !started : open && !started)
        before.push_back(reading ? "begin isolation level repeatable read, read only" : "begin");
    for (auto& [name, setting] : settings)
        if (!std::exchange(setting.sent, true))
            before.push_back("select set_config(" + Quoted(name) + ',' + Quoted(setting.value) + ",false)");
    if (open)
        before.push_back(kGuard);
    return before;
}

void PostgresConnection::sendText(const std::vector<std::string>& before, std::string_view sql)
{
    std::string text;
    text.reserve(sql.size() + 200);
    for (const std::string& statement : before)
        (text += statement) += ';';
    text += sql;
    if (open)
        (text += "\n;") += kGuardEnd;  // the text may end in a comment
    PQsendQuery(server, text.c_str());
}

void PostgresConnection::sendBound(
    const std::vector<std::string>& before, std::span<const std::string> statements, std::span<const Cell> parameters)
{
    std::vector<const char*> values;
    for (const Cell& value : parameters)
        values.push_back(value ? value->c_str() : nullptr);
    const auto bare = [&](const char* statement) {
        PQsendQueryParams(server, statement, 0, nullptr, nullptr, nullptr, nullptr, 0);
    };
    PQenterPipelineMode(server);  // all of them in one round trip
    for (const std::string& statement : before)
        bare(statement.c_str());
    for (const std::string& statement : statements)  // the server takes one in each
        PQsendQueryParams(server, statement.c_str(), values.size(), nullptr, values.data(), nullptr, nullptr, 0);
    if (open)
        bare(kGuardEnd);
    else if (reading)
        std::ranges::for_each(kReadEnd, bare);
    PQpipelineSync(server);
}

static size_t Characters(std::string_view text)
{
    return std::count_if(text.begin(), text.end(), [](char c) { return (c & 0xC0) != 0x80; });
}

// Of statements sent as one text: the one at the place that the server reports, else the first without an answer.
static std::string Culprit(
    PGresult* answer, size_t answered, std::span<const std::string> before, std::span<const std::string> parts)
{
    if (const char* place = PQresultErrorField(answer, PG_DIAG_STATEMENT_POSITION)) {
        size_t end = 0;
        for (const std::string& statement : before)
            end += Characters(statement) + 1;
        for (const std::string& part : parts)
            if (end += Characters(part) + 2; size_t(std::atoll(place)) <= end)
                return part;
    }
    return parts[std::min(answered, parts.size() - 1)];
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

PostgresConnection::Results PostgresConnection::receive(
    const std::vector<std::string>& before, std::string_view sql, std::span<const std::string> parts)
{
    Results results;
    std::unique_ptr<PGresult, void (*)(PGresult*)> refusal(nullptr, PQclear);
    size_t answers = 0;
    const bool bound = PQpipelineStatus(server) != PQ_PIPELINE_OFF;
    for (bool between = false;;) {
        PGresult* answer = PQgetResult(server);
        if (!answer) {  // the end of a statement; in a pipeline the next one follows
            if (!bound || std::exchange(between, true) || PQstatus(server) != CONNECTION_OK)
                break;
            continue;
        }
        between = false;
        switch (PQresultStatus(answer)) {
        case PGRES_FATAL_ERROR:
        case PGRES_BAD_RESPONSE:
            if (!refusal)
                refusal.reset(answer);
            else
                PQclear(answer);
            break;
        case PGRES_PIPELINE_SYNC:
            PQclear(answer);
            PQexitPipelineMode(server);
            goto complete;
        case PGRES_COPY_IN:
            PQclear(answer);
            if (copySource)
                copySource();
            PQputCopyEnd(server, copySource ? nullptr : "rows are written with insertMany");
            break;
        case PGRES_COPY_OUT:
            PQclear(answer);
            for (char* row; PQgetCopyData(server, &row, 0) > 0;)
                PQfreemem(row);
            break;
        case PGRES_PIPELINE_ABORTED: PQclear(answer); break;
        default:
            if (answers++ < before.size())
                PQclear(answer);
            else
                HearAnswer(sql, *results.emplace_back(std::make_unique<PostgresResult>(answer)));
        }
    }
complete:
    if (PQstatus(server) != CONNECTION_OK) {
        lost = started;
        throw EConnectionError("Veritabanı bağlantısı koptu. İşlemi yeniden deneyin.", std::string(sql), "08006");
    }
    if (refusal) {
        const auto field = [&](int code) {
            const char* text = PQresultErrorField(refusal.get(), code);
            return std::string(text ? text : "");
        };
        std::string message = field(PG_DIAG_MESSAGE_PRIMARY);
        if (const std::string detail = field(PG_DIAG_MESSAGE_DETAIL); !detail.empty())
            message += '\n' + detail;
        RaiseDatabaseError(message,
            parts.empty() ? std::string(sql) : Culprit(refusal.get(), results.size(), before, parts),
            field(PG_DIAG_SQLSTATE));
    }
    if (open)
        results.pop_back();  // of the savepoint's release
    else if (reading)
        results.resize(results.size() - kReadEnd.size());
    return results;
}

PostgresConnection::Results PostgresConnection::attempt(
    std::string_view sql, std::span<const Cell> parameters, std::span<const std::string> parts)
{
    HearCall(sql);
    const std::vector<std::string> before = preparation();
    std::optional<Waiting> waiting(std::in_place, server);  // before the server can begin: whoever cancels finds it
    const std::string single(parts.empty() ? sql : std::string_view());
    if (parameters.empty() && !reading)
        sendText(before, sql);
    else
        sendBound(before, parts.empty() ? std::span(&single, 1) : parts, parameters);
    started = open;
    try {
        Results results = receive(before, sql, parts);
        if (reading && !open)
            forgetSettings();  // the rollback has taken them back
        return results;
    } catch (const EConnectionError&) {
        throw;
    } catch (const EKorDataBaseError&) {
        waiting.reset();
        undoStatement();
        throw;
    }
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
    const std::string sql = PgRewrite(given);
    reviveIdle();
    Results results;
    try {
        results = attempt(sql, parameters, {});
    } catch (const EConnectionError&) {
        if (open || !IsRead(sql))
            throw;
        connect();  // a read outside a transaction has changed nothing: once more
        results = attempt(sql, parameters, {});
    }
    const auto rows = std::find_if(
        results.rbegin(), results.rend(), [](const auto& result) { return !result->columns().empty(); });
    if (rows != results.rend())  // of several statements the last one with rows
        return std::move(*rows);
    return results.empty() ? std::make_unique<PostgresResult>(PQmakeEmptyPGresult(nullptr, PGRES_COMMAND_OK))
                           : std::move(results.back());
}

std::vector<std::unique_ptr<Result>> PostgresConnection::runMany(std::span<const std::string> sql)
{
    if (sql.empty())
        return {};
    reviveIdle();
    std::vector<std::string> parts;
    std::string text;
    for (const std::string& statement : sql)
        (text += parts.emplace_back(PgRewrite(statement))) += "\n;";
    return attempt(text, {}, parts);
}

// ---- Bulk rows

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

void PostgresConnection::insertMany(
    std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows)
{
    if (rows.empty())
        return;
    std::string names;
    for (const std::string& column : columns)
        (names += names.empty() ? "" : ",") += column;
    auto known = copied.find(table);
    if (known == copied.end()) {
        const auto found = run("select relkind from pg_class where oid=to_regclass($1)", {std::string(table)});
        known = copied.emplace(table, found->rows() && found->text(0, 0) != "v").first;
    }
    if (!known->second) {  // a view takes INSERT only
        std::string text = "insert into " + std::string(table) + '(' + names + ") values ";
        for (const std::vector<Cell>& row : rows) {
            text += &row == rows.data() ? "(" : ",(";
            for (const Cell& cell : row)
                (text += &cell == row.data() ? "" : ",") += cell ? Quoted(*cell) : "null";
            text += ')';
        }
        run(text);
        return;
    }
    reviveIdle();
    copySource = [&] {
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
    struct Done {
        std::function<void()>& source;
        ~Done() { source = nullptr; }
    } done{copySource};
    attempt("copy " + std::string(table) + '(' + names + ") from stdin", {}, {});
}

// ---- Transactions and settings

void PostgresConnection::set(std::string_view name, std::string_view value)
{
    auto known = settings.find(name);
    if (known == settings.end())
        settings.emplace(name, Setting{std::string(value)});
    else if (known->second.value != value)
        known->second = {std::string(value)};
}

void PostgresConnection::forgetSettings()
{
    for (auto& [name, setting] : settings)
        setting.sent = false;
}

bool PostgresConnection::begin()
{
    if (open)
        return false;
    reviveIdle();
    return open = true;
}

// A server that restarts is waited for.
std::optional<bool> PostgresConnection::outcomeOfLostCommit()
{
    const auto giveUp = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    open = started = false;
    while (committedWorkIsThere && std::chrono::steady_clock::now() < giveUp) {
        try {
            connect();
            return committedWorkIsThere();
        } catch (const EKorDataBaseError&) {
            std::this_thread::sleep_for(std::chrono::milliseconds(250));
        }
    }
    return {};
}

void PostgresConnection::commit()
{
    if (!open)
        throw std::logic_error("no transaction is open");
    std::optional<bool> kept = !started;
    bool broken = lost;
    std::string answer;
    if (started && !lost) {
        try {
            HearCall("commit");
        } catch (const EKorDataBaseError&) {  // as if the server had answered with a rollback
            rollback();
            throw;
        }
        std::unique_ptr<PGresult, void (*)(PGresult*)> result(PQexec(server, "commit"), PQclear);
        kept = std::string_view(PQcmdStatus(result.get())) == "COMMIT";
        broken = PQstatus(server) != CONNECTION_OK;
        if (broken)
            kept = outcomeOfLostCommit();
        else if (const char* text = PQresultErrorField(result.get(), PG_DIAG_MESSAGE_PRIMARY))
            answer = text;  // a check that was put off until now
    }
    end(kept.value_or(false));
    if (!kept)
        throw EUnknownCommitError(
            "Veritabanı bağlantısı işlem tamamlanmadan koptu. Kaydın yazılıp yazılmadığını denetleyin.", "commit",
            "08007");
    if (!*kept && broken)
        throw EConnectionError(
            "Veritabanı bağlantısı koptu; hiçbir değişiklik kaydedilmedi. İşlemi yeniden deneyin.", "commit", "08006");
    if (!*kept)
        RaiseDatabaseError(
            answer.empty() ? "Sunucu işlemi geri aldı; hiçbir değişiklik kaydedilmedi." : answer, "commit", "40000");
}

void PostgresConnection::rollback()
{
    if (!open)
        return;
    if (started && !lost)
        PQclear(PQexec(server, "rollback"));  // when the connection is gone, so is the transaction
    forgetSettings();
    end(false);
}

void PostgresConnection::end(bool committed)
{
    open = started = lost = false;
    if (!committed)
        forgetSettings();
    ended(committed);
}

void PostgresConnection::native(const std::string& sql)
{
    reviveIdle();
    attempt(sql, {}, {});
}

void PostgresConnection::plain(const std::string& sql)
{
    if (!started)
        run("select 1");  // begins the transaction
    std::unique_ptr<PGresult, void (*)(PGresult*)> result(PQexec(server, sql.c_str()), PQclear);
    if (PQresultStatus(result.get()) != PGRES_COMMAND_OK)
        throw EKorDataBaseError(PQresultErrorMessage(result.get()), sql, "");
    if (sql.starts_with("rollback"))
        forgetSettings();
}
}
