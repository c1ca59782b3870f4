/*
 * Speaks to database servers through ODBC, and reads single statements from foreign databases. run
 * and runMany go through attempt, which binds the values as texts, executes and reads the answer
 * whole into an OdbcResult, so a result needs neither statement nor connection afterwards. A dead
 * connection is replaced only while no transaction is open, since a new one would know nothing of
 * the work before. connect sends the remembered settings again; end returns to autocommit and then
 * runs what waited for the transaction. Failures are thrown with the states that PostgreSQL uses.
 */
#include "platform/database/odbc.h"
#include "platform/database/errors.h"
#include "platform/database/foreign.h"
#include "platform/database/passwords.h"
#include "platform/database/postgres.h"
#include "platform/database/reader.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include <QFile>
#include <mutex>
#include <sql.h>
#include <sqlext.h>

namespace db {
static const char kUnreachable[] = "Veritabanı sunucusuna ulaşılamıyor. Sunucunun çalıştığını, veri kaynağını "
                                   "(odbc.ini) ve parola dosyasını denetleyip yeniden deneyin.";
static const char kForeignUnreachable[] =
    "Veri kaynağına bağlanılamadı. Sunucuyu, ODBC sürücüsünü, kullanıcı adını ve parolayı denetleyin.";
static const char kLost[] = "Veritabanı bağlantısı koptu. İşlemi yeniden deneyin.";

static std::u16string Wide(std::string_view text)
{
    return QString::fromUtf8(text.data(), text.size()).toStdU16String();
}
static std::string Narrow(const SQLWCHAR* text, size_t length)
{
    return QString::fromUtf16(reinterpret_cast<const char16_t*>(text), length).toStdString();
}
// A SQLWCHAR has to be as wide as a char16_t, two bytes; this cast, the one in Narrow and the
// lengths in bytes below rest on it.
static SQLWCHAR* Raw(std::u16string& text) { return reinterpret_cast<SQLWCHAR*>(text.data()); }

// ---- Errors: the numbers of each server become the states that the rest of the program knows.

static const char* StateOfSqlServer(SQLINTEGER number)
{
    switch (number) {
    case 2601:
    case 2627: return "23505";  // a key that exists
    case 547: return "23503";   // a row that others name, or that names none
    case 1222: return "55P03";  // locked for too long
    case 1101:
    case 1105:
    case 9002: return "53100";  // no room
    default: return nullptr;
    }
}

static const char* StateOfOracle(SQLINTEGER number)
{
    switch (number) {
    case 1: return "23505";
    case 2291:
    case 2292: return "23503";
    case 54:
    case 30006: return "55P03";
    case 1653:
    case 1654: return "53100";
    default: return nullptr;
    }
}

// They share no number, but other drivers say 1 of any fault.
static std::string KnownState(const std::string& state, SQLINTEGER number)
{
    // Oracle's 1 is a key that exists only if the driver's own state is of class 23 too: 23000
    // with 1 gives 23505, HY000 with 1 stays HY000.
    if (number == 1 && !state.starts_with("23"))
        return state;
    const char* const known = StateOfSqlServer(number) ? StateOfSqlServer(number) : StateOfOracle(number);
    return known ? known : state;
}

// Throws what the first diagnostic record of the handle says. The next ODBC call on that handle
// may clear the record, so nothing may come between the failure and this.
[[noreturn]] static void Fail(SQLSMALLINT type, SQLHANDLE handle, std::string_view sql)
{
    SQLWCHAR state[6] = {}, message[1024] = {};
    SQLINTEGER number = 0;
    SQLSMALLINT length = 0;
    SQLGetDiagRecW(type, handle, 1, state, &number, message, 1024, &length);
    const std::string code = Narrow(state, 5);
    // Class 08 is a broken connection and HYT01 one that timed out. Both become an
    // EConnectionError, by which run and set know that a second attempt on a new connection may
    // help.
    if (code.starts_with("08") || code == "HYT01")
        throw EConnectionError(kLost, std::string(sql), "08006");
    // "length" is that of the whole message even when the buffer cut it, so it is limited to the
    // 1023 characters that fit before the zero.
    std::string text = Narrow(message, std::min<SQLSMALLINT>(length, 1023));
    // "[Driver][Server]Row is locked" becomes "Row is locked". Without a closing bracket the text
    // stays, and the loop ends.
    while (text.starts_with('[') && text.find(']') != text.npos)  // names of driver and server
        text.erase(0, text.find(']') + 1);
    RaiseDatabaseError(text, std::string(sql), KnownState(code, number));
}

// The driver tells what it knows, which may be out of date: a line that broke while nobody used it
// can still count as alive until a statement fails.
static bool IsDead(SQLHDBC server)
{
    SQLINTEGER dead = SQL_CD_FALSE;
    return SQL_SUCCEEDED(SQLGetConnectAttr(server, SQL_ATTR_CONNECTION_DEAD, &dead, 0, nullptr)) && dead == SQL_CD_TRUE;
}

// SQL_NO_DATA is no fault: an update or delete that finds no row may answer with it.
static bool Good(SQLRETURN code) { return SQL_SUCCEEDED(code) || code == SQL_NO_DATA; }

// A statement handle for the length of a block, listed under its thread so that another thread can
// cancel it. The list has one place for a thread, so no thread may have two of these alive at
// once.
struct Statement {
    static inline std::mutex guard;
    static inline std::map<std::thread::id, SQLHSTMT> running;
    explicit Statement(SQLHDBC server) : server(server)
    {
        SQLAllocHandle(SQL_HANDLE_STMT, server, &handle);
        const std::lock_guard lock(guard);
        running[std::this_thread::get_id()] = handle;
    }
    ~Statement()
    {
        // The lock is held until the handle is freed, and the entry goes first, so
        // CancelOdbcStatementOf cannot meet a handle that is gone.
        const std::lock_guard lock(guard);
        running.erase(std::this_thread::get_id());
        SQLFreeHandle(SQL_HANDLE_STMT, handle);
    }
    Statement(const Statement&) = delete;
    void check(SQLRETURN code, std::string_view sql) const
    {
        if (Good(code))
            return;
        // Asked before the diagnostic record is read, since a driver may report a broken line with
        // a state outside of class 08.
        if (IsDead(server))
            throw EConnectionError(kLost, std::string(sql), "08006");
        Fail(SQL_HANDLE_STMT, handle, sql);
    }
    const SQLHDBC server;
    SQLHSTMT handle = nullptr;
};

// SQLCancel may be called while another thread waits in the same statement. When the thread has
// none, nothing happens; the lock keeps the handle from being freed meanwhile.
void CancelOdbcStatementOf(std::thread::id thread)
{
    const std::lock_guard lock(Statement::guard);
    if (const auto found = Statement::running.find(thread); found != Statement::running.end())
        SQLCancel(found->second);
}

// ---- Results: read whole, as texts

class OdbcResult final : public Result {
public:
    OdbcResult(const Statement& statement, std::string_view sql)
    {
        SQLSMALLINT count = 0;
        SQLNumResultCols(statement.handle, &count);
        SQLRowCount(statement.handle, &changed);
        // ODBC counts columns from 1 and "names" from 0, which is why Read adds one again.
        for (SQLSMALLINT i = 1; i <= count; i++) {
            SQLWCHAR name[256];
            SQLSMALLINT length = 0, type = 0, digits = 0, nullable = 0;
            SQLULEN size = 0;
            statement.check(
                SQLDescribeColW(statement.handle, i, name, 256, &length, &type, &size, &digits, &nullable), sql);
            const ColumnType kind = TypeOf(type, digits);
            // A text column of 8000 characters or more gets the size 0, which means no limit.
            names.push_back({.name = Narrow(name, length),
                .type = kind,
                .size = kind == ColumnType::Text && size < 8000 ? int(size) : 0});
        }
        // Without columns there is no cursor, and a fetch would be an error.
        while (count) {
            const SQLRETURN row = SQLFetch(statement.handle);
            if (row == SQL_NO_DATA)
                break;
            statement.check(row, sql);
            for (SQLSMALLINT i = 0; i < count; i++)
                cells.push_back(Read(statement, i, sql));
        }
        // For a query a driver may give -1 as the count, so the number of rows that were read
        // takes its place.
        if (count)
            changed = rows();
    }
    std::span<const Column> columns() const override { return names; }
    // The cells lie row after row in one vector: 12 cells in 3 columns are 4 rows, and column 1 of
    // row 2 is cell 2*3+1, the 7th counted from 0.
    size_t rows() const override { return names.empty() ? 0 : cells.size() / names.size(); }
    std::optional<std::string_view> text(size_t row, size_t column) const override
    {
        return cells[row * names.size() + column];
    }
    long long affected() const override { return changed; }

private:
    static ColumnType TypeOf(SQLSMALLINT type, SQLSMALLINT digits)
    {
        switch (type) {
        case SQL_TINYINT:
        case SQL_SMALLINT:
        case SQL_INTEGER:
        case SQL_BIGINT: return ColumnType::Integer;
        case SQL_DECIMAL:
        // Exact numbers without decimals count as whole: NUMERIC(10,0) is an Integer,
        // NUMERIC(10,2) a Number.
        case SQL_NUMERIC: return digits == 0 ? ColumnType::Integer : ColumnType::Number;
        case SQL_REAL:
        case SQL_FLOAT:
        case SQL_DOUBLE: return ColumnType::Number;
        case SQL_TYPE_DATE:
        case SQL_TYPE_TIMESTAMP: return ColumnType::DateTime;
        case SQL_BIT: return ColumnType::Boolean;
        case SQL_BINARY:
        case SQL_VARBINARY:
        case SQL_LONGVARBINARY: return ColumnType::Blob;
        default: return ColumnType::Text;
        }
    }
    Cell Read(const Statement& statement, SQLSMALLINT column, std::string_view sql) const
    {
        const bool blob = names[column].type == ColumnType::Blob;
        std::string bytes;
        std::u16string text;
        for (;;) {  // long values come in pieces
            std::array<SQLWCHAR, 2048> piece;
            SQLLEN length = 0;
            const SQLRETURN code = SQLGetData(
                statement.handle, column + 1, blob ? SQL_C_BINARY : SQL_C_WCHAR, piece.data(), sizeof piece, &length);
            if (code == SQL_NO_DATA)
                break;
            statement.check(code, sql);
            if (length == SQL_NULL_DATA)
                return {};
            // "length" is what was left before this call, not what arrived. The piece has 4096
            // bytes, of which a text gets 4094: one of 10000 bytes comes as 4094, 4094 and 1812.
            // SQL_NO_TOTAL means that the driver does not know the rest, and the piece is full.
            const size_t room = sizeof piece - (blob ? 0 : sizeof(SQLWCHAR));  // texts end with a zero
            const size_t got = length == SQL_NO_TOTAL || size_t(length) > room ? room : length;
            if (blob)
                bytes.append(reinterpret_cast<const char*>(piece.data()), got);
            else
                text.append(reinterpret_cast<const char16_t*>(piece.data()), got / sizeof(SQLWCHAR));
            // A piece that was cut comes with SQL_SUCCESS_WITH_INFO, and the loop asks for more;
            // plain success means that this was the last.
            if (code == SQL_SUCCESS)
                break;
        }
        // Converted only when whole, because a character of two units may be split between two
        // pieces.
        return blob ? bytes : QString::fromStdU16String(text).toStdString();
    }
    std::vector<Column> names;
    std::vector<Cell> cells;
    SQLLEN changed = 0;
};

// ---- Connecting

namespace {
// What a driver is told, the only way to connect. Companies' scripts and settings name places and users: whatever
// stands in such a name, it stays one value, and cannot lead the login to another server.
class ConnectionText {
public:
    ConnectionText& add(const char* word, std::string value)
    {
        if (value.find_first_of(";={} ") != value.npos) {
            // Inside braces a closing brace is written twice: a}b;c becomes {a}}b;c}. The step of
            // 2 passes over the pair; with less, the loop would find the brace it has just added,
            // again and again.
            for (size_t at = 0; (at = value.find('}', at)) != value.npos; at += 2)
                value.insert(at, 1, '}');
            value = '{' + value + '}';
        }
        text += (text.empty() ? "" : ";") + std::string(word) + '=' + value;
        return *this;
    }
    // SQL Server's driver sends the password only to a server whose certificate this machine trusts. Other drivers do
    // not know the words, and Oracle's has its own settings for it.
    ConnectionText& addProof() { return add("Encrypt", "yes").add("TrustServerCertificate", "no"); }
    ConnectionText& addLogin(const std::string& database, const std::string& user, const std::string& password)
    {
        add("UID", user).add("PWD", password);
        return database.empty() ? *this : add("DATABASE", database);
    }
    bool connect(SQLHDBC server) const
    {
        // Ten seconds. The attribute has an effect only if it is set before connecting.
        SQLSetConnectAttr(server, SQL_ATTR_LOGIN_TIMEOUT, reinterpret_cast<SQLPOINTER>(10), 0);
        std::u16string wide = Wide(text);
        return SQL_SUCCEEDED(
            SQLDriverConnectW(server, nullptr, Raw(wide), wide.size(), nullptr, 0, nullptr, SQL_DRIVER_NOPROMPT));
    }

private:
    std::string text;
};
}

OdbcConnection::OdbcConnection(const Login& own) : login(own)
{
    SQLAllocHandle(SQL_HANDLE_ENV, SQL_NULL_HANDLE, &environment);
    SQLSetEnvAttr(environment, SQL_ATTR_ODBC_VERSION, reinterpret_cast<SQLPOINTER>(SQL_OV_ODBC3), 0);
    try {
        connect();
    } catch (...) {
        // No destructor runs for a constructor that throws, so the environment is freed here;
        // connect has already freed its own handle.
        SQLFreeHandle(SQL_HANDLE_ENV, environment);
        throw;
    }
}

OdbcConnection::~OdbcConnection()
{
    // SQLDisconnect refuses while a transaction is open, so that is ended first.
    if (open)
        SQLEndTran(SQL_HANDLE_DBC, server, SQL_ROLLBACK);
    disconnect();
    SQLFreeHandle(SQL_HANDLE_ENV, environment);
}

void OdbcConnection::disconnect()
{
    if (server) {
        SQLDisconnect(server);
        // The null tells reviveIdle that there is no connection, and makes a second call harmless.
        SQLFreeHandle(SQL_HANDLE_DBC, std::exchange(server, nullptr));
    }
}

void OdbcConnection::connect()
{
    disconnect();
    SQLAllocHandle(SQL_HANDLE_DBC, environment, &server);
    const std::string password = PasswordOf(login.host, "", login.database, login.user);
    try {
        if (!ConnectionText()
                 .add("DSN", login.host)
                 .addProof()
                 .addLogin(login.database, login.user, password)
                 .connect(server))
            throw EConnectionError(kUnreachable, "", "08001");
        // A new session knows none of the settings, so they are sent before any other statement.
        // send goes straight to attempt, which does not revive the connection, so this cannot lead
        // back into connect.
        for (const auto& [name, value] : settings)
            send(name, value);
    } catch (...) {
        disconnect();  // the next statement tries again
        throw;
    }
}

void OdbcConnection::reviveIdle()
{
    if (!open && (!server || IsDead(server)))
        connect();
}

// ---- Statements. A failing one takes back its own work only; these servers need no savepoint for it.

// $1 outside of literals becomes ODBC's question mark; the numbers come back in the order of their places.
static std::string WithMarks(std::string_view sql, std::vector<size_t>& order)
{
    std::string text;
    char quote = 0;
    for (size_t i = 0; i < sql.size(); i++) {
        const char c = sql[i];
        // A doubled quote closes the literal and opens it again at once, so 'it''s $1' is left
        // alone as a whole.
        if (quote ? c == quote : c == '\'' || c == '"')
            quote = quote ? 0 : c;
        if (quote || c != '$' || i + 1 == sql.size() || !isdigit(static_cast<unsigned char>(sql[i + 1]))) {
            text += c;
            continue;
        }
        size_t number = 0;
        while (i + 1 < sql.size() && isdigit(static_cast<unsigned char>(sql[i + 1])))
            number = number * 10 + (sql[++i] - '0');
        // "a=$2 and b=$1 or c=$2" becomes "a=? and b=? or c=?" with the order 1, 0, 1: a value
        // that is named twice is bound twice.
        order.push_back(number - 1);
        text += '?';
    }
    return text;
}

// Parameter "place" of a statement: a text for each row, "width" characters apart. SQL Server refuses ordinary texts of
// more than 4,000 characters.
static void BindTexts(
    const Statement& statement, size_t place, SQLWCHAR* texts, size_t width, SQLLEN* lengths, std::string_view sql)
{
    // Binding only notes the addresses. The texts and lengths have to stay where they are until
    // the statement has run.
    statement.check(
        SQLBindParameter(statement.handle, place, SQL_PARAM_INPUT, SQL_C_WCHAR,
            width > 4000 ? SQL_WLONGVARCHAR : SQL_WVARCHAR, width, 0, texts, width * sizeof(SQLWCHAR), lengths),
        sql);
}

std::unique_ptr<Result> OdbcConnection::attempt(std::string_view sql, std::span<const Cell> parameters)
{
    const Statement statement(server);
    std::vector<size_t> order;
    // Without parameters the text goes out as it is, and a $1 in it is not replaced.
    std::u16string text = Wide(parameters.empty() ? std::string(sql) : WithMarks(sql, order));
    // Both vectors get their full size before the first binding; if they grew later, the addresses
    // that the driver has noted would be wrong.
    std::vector<std::u16string> values(order.size());
    std::vector<SQLLEN> lengths(order.size());
    for (size_t i = 0; i < order.size(); i++) {
        const Cell& cell = parameters[order[i]];
        values[i] = Wide(cell.value_or(""));
        // Lengths are in bytes, two for each unit. NULL is told by the length alone; the text
        // bound with it is empty.
        lengths[i] = cell ? SQLLEN(values[i].size() * sizeof(SQLWCHAR)) : SQL_NULL_DATA;
        // The width is at least 1, because a driver may refuse a size of 0 for an empty text.
        BindTexts(statement, i + 1, Raw(values[i]), std::max<size_t>(values[i].size(), 1), &lengths[i], sql);
    }
    statement.check(SQLExecDirectW(statement.handle, Raw(text), text.size()), sql);
    auto last = std::make_unique<OdbcResult>(statement, sql);
    // the last one with rows; later statements may fail as well
    for (SQLRETURN more; (more = SQLMoreResults(statement.handle)) != SQL_NO_DATA;) {
        statement.check(more, sql);
        auto next = std::make_unique<OdbcResult>(statement, sql);
        // A batch that declares, executes and then selects may answer with bare counts before its
        // rows. A result with rows gives way only to a later one with rows; when there are none at
        // all, the last count stays.
        if (!next->columns().empty() || last->columns().empty())
            last = std::move(next);
    }
    return last;
}

std::unique_ptr<Result> OdbcConnection::run(std::string_view sql, std::span<const Cell> parameters)
{
    reviveIdle();
    // Outside of a transaction, a reader's statement gets one that is rolled back on leaving the
    // block. The result has been read whole by then, so it survives that.
    if (IsReader(login) && !open) {
        const Transaction neverCommitted(*this);
        return attempt(sql, parameters);
    }
    try {
        return attempt(sql, parameters);
    } catch (const EConnectionError&) {
        // Only a statement that reads is repeated. When the line breaks during one that writes,
        // nobody knows whether the server has done the work, and a second run could do it twice.
        if (open || !IsRead(sql))
            throw;
    }
    connect();
    return attempt(sql, parameters);
}

std::vector<std::unique_ptr<Result>> OdbcConnection::runMany(std::span<const Bound> statements)
{
    std::vector<std::unique_ptr<Result>> results;
    // False when a transaction is open already. Then this neither commits nor rolls back, and
    // whoever opened it decides what a failure means. insertMany does the same.
    const bool own = begin();
    try {
        for (const Bound& statement : statements)
            results.push_back(attempt(statement.sql, statement.values));
    } catch (...) {
        if (own)
            rollback();
        throw;
    }
    if (own)
        commit();
    return results;
}

namespace {
// One column of many rows, as a driver takes it: each text in a place as wide as the longest.
struct ColumnOfRows {
    ColumnOfRows(std::span<const std::vector<Cell>> rows, size_t column)
    {
        std::vector<std::u16string> all;
        for (const std::vector<Cell>& row : rows) {
            const std::u16string& text = all.emplace_back(Wide(row[column].value_or("")));
            lengths.push_back(row[column] ? SQLLEN(text.size() * sizeof(SQLWCHAR)) : SQL_NULL_DATA);
            width = std::max(width, text.size());
        }
        // "ab" and "wxyz" give a width of 4: the texts are "ab", two zeros and "wxyz", the lengths
        // 4 and 8 bytes. The lengths keep the zeros out of the values.
        texts.resize(width * all.size());
        for (size_t row = 0; row < all.size(); row++)
            std::ranges::copy(all[row], texts.begin() + row * width);
    }
    // Starts at 1, so that a column with nothing but empty or NULL cells still has a place for
    // each row.
    size_t width = 1;
    std::vector<SQLWCHAR> texts;
    std::vector<SQLLEN> lengths;
};
}

void OdbcConnection::insertMany(
    std::string_view table, std::span<const std::string> columns, std::span<const std::vector<Cell>> rows)
{
    // The names of table and columns go into the statement as they stand, so the caller has to
    // give them in a fit form; only the cells are bound.
    std::string sql = "INSERT INTO " + std::string(table) + " (", marks;
    for (const std::string& column : columns) {
        sql += (marks.empty() ? "" : ",") + column;
        marks += marks.empty() ? "?" : ",?";
    }
    std::u16string text = Wide(sql += ") VALUES (" + marks + ')');
    const bool own = begin();
    try {
        // 1200 rows go as blocks of 500, 500 and 200, all in one transaction. Without rows nothing
        // is executed.
        for (size_t first = 0; first < rows.size(); first += 500) {
            const auto block = rows.subspan(first, std::min<size_t>(500, rows.size() - first));
            const Statement statement(server);
            // One execution then takes a whole block: the driver steps through the bound columns
            // by their widths, once for each row.
            SQLSetStmtAttr(statement.handle, SQL_ATTR_PARAMSET_SIZE, reinterpret_cast<SQLPOINTER>(block.size()), 0);
            std::vector<ColumnOfRows> values;  // the driver reads them when the statement runs
            values.reserve(columns.size());
            for (size_t column = 0; column < columns.size(); column++) {
                ColumnOfRows& own = values.emplace_back(block, column);
                BindTexts(statement, column + 1, own.texts.data(), own.width, own.lengths.data(), sql);
            }
            statement.check(SQLExecDirectW(statement.handle, Raw(text), text.size()), sql);
            // A driver may report the rows of a block as separate results, and the fault of a
            // later row then shows only here.
            for (SQLRETURN more; (more = SQLMoreResults(statement.handle)) != SQL_NO_DATA;)
                statement.check(more, sql);
        }
    } catch (...) {
        if (own)
            rollback();
        throw;
    }
    if (own)
        commit();
}

// ---- Transactions and settings

void OdbcConnection::set(std::string_view name, std::string_view value)
{
    // A value that the session has already costs no trip to the server.
    const auto known = settings.find(name);
    if (known != settings.end() && known->second == value)
        return;
    reviveIdle();
    try {
        send(name, value);
    } catch (const EConnectionError&) {  // only now is the line seen to be dead
        if (open)
            throw;
        // connect sends the remembered settings, among them the old value of this one if there was
        // any, so the new value has to follow.
        connect();
        send(name, value);
    }
    // Remembered only once send has come through; after a failure the same value is sent again
    // instead of being taken for known.
    settings.insert_or_assign(std::string(name), value);
}

// SQL Server keeps named values of a session; Oracle has one text, which holds the branch. PostgreSQL, which has a
// connection of its own, stands in for both in the test.
void OdbcConnection::send(std::string_view name, std::string_view value)
{
    // The number is fixed here at ten seconds in milliseconds; the value that was given is not
    // used. A setting for which a server has no branch below is not sent.
    if (login.kind == dtMsSQL && name == "lock_timeout")
        attempt("SET LOCK_TIMEOUT 10000", {});
    else if (login.kind == dtMsSQL)
        attempt("EXEC sp_set_session_context " + Quoted(name) + ',' + Quoted(value), {});
    else if (login.kind == dtOracle && name == "k.sube")
        attempt("BEGIN DBMS_APPLICATION_INFO.SET_CLIENT_INFO(" + Quoted(value) + "); END;", {});
    else if (login.kind == dtPostgreSQL)
        attempt("select set_config(" + Quoted(name) + ',' + Quoted(value) + ",false)", {});
}

bool OdbcConnection::begin()
{
    if (open)
        return false;
    reviveIdle();
    // ODBC has no call that begins a transaction: with autocommit off, the next statement opens
    // it.
    if (!SQL_SUCCEEDED(
            SQLSetConnectAttr(server, SQL_ATTR_AUTOCOMMIT, reinterpret_cast<SQLPOINTER>(SQL_AUTOCOMMIT_OFF), 0)))
        Fail(SQL_HANDLE_DBC, server, "begin");
    return open = true;
}

void OdbcConnection::end(bool committed)
{
    // Closed before the waiting functions run, so that they find no open transaction and can begin
    // one of their own.
    open = false;
    SQLSetConnectAttr(server, SQL_ATTR_AUTOCOMMIT, reinterpret_cast<SQLPOINTER>(SQL_AUTOCOMMIT_ON), 0);
    ended(committed);
}

void OdbcConnection::commit()
{
    if (!open)
        throw std::logic_error("no transaction is open");
    if (SQL_SUCCEEDED(SQLEndTran(SQL_HANDLE_DBC, server, SQL_COMMIT)))
        return end(true);
    try {
        // Fail reads the reason before the rollback can clear it. It always throws, so the
        // rollback and the end of the transaction stand in the handler.
        Fail(SQL_HANDLE_DBC, server, "commit");
    } catch (...) {
        SQLEndTran(SQL_HANDLE_DBC, server, SQL_ROLLBACK);
        end(false);
        throw;
    }
}

void OdbcConnection::rollback()
{
    if (!open)
        return;
    SQLEndTran(SQL_HANDLE_DBC, server, SQL_ROLLBACK);
    end(false);
}

// ---- Databases of others

namespace {
struct ForeignHandles {
    SQLHENV environment = nullptr;
    SQLHDBC server = nullptr;
    ForeignHandles()
    {
        SQLAllocHandle(SQL_HANDLE_ENV, SQL_NULL_HANDLE, &environment);
        SQLSetEnvAttr(environment, SQL_ATTR_ODBC_VERSION, reinterpret_cast<SQLPOINTER>(SQL_OV_ODBC3), 0);
        SQLAllocHandle(SQL_HANDLE_DBC, environment, &server);
    }
    ForeignHandles(const ForeignHandles&) = delete;
    ~ForeignHandles()
    {
        // The order matters: an open transaction would stop the disconnect, and the environment
        // can go only after its connection.
        SQLEndTran(SQL_HANDLE_DBC, server, SQL_ROLLBACK);
        SQLDisconnect(server);
        SQLFreeHandle(SQL_HANDLE_DBC, server);
        SQLFreeHandle(SQL_HANDLE_ENV, environment);
    }
    bool hasDataSource(const std::string& wanted) const
    {
        SQLCHAR name[256], driver[256];
        SQLSMALLINT length = 0;
        // The first call for an environment begins at the top of the list, and later ones go on
        // from there. A second question to the same object could therefore miss names that come
        // earlier. Upper and lower case count.
        while (SQL_SUCCEEDED(SQLDataSources(environment, SQL_FETCH_NEXT, name, 256, &length, driver, 256, &length)))
            if (wanted == reinterpret_cast<const char*>(name))
                return true;
        return false;
    }
};
}

std::unique_ptr<Result> ReadForeign(const ForeignSource& source, std::string_view sql)
{
    const ForeignHandles handles;
    const std::string driver =
        MachineSetting("database/sql_server_driver", "ODBC Driver 18 for SQL Server").toStdString();
    const bool named = handles.hasDataSource(source.server);
    ConnectionText login;
    if (named)
        login.add("DSN", source.server);
    else
        login.add("DRIVER", driver).add("SERVER", source.server);
    // The host is what stands before an instance or a port: "srv\ACC" and "srv,1433" both give
    // "srv". A server on this machine is reached without the demand for a certificate; a named
    // data source gets it wherever it leads.
    if (named || !IsThisMachine(source.server.substr(0, source.server.find_first_of("\\,"))))
        login.addProof();
    if (!login.addLogin(source.database, source.user, source.password).connect(handles.server))
        throw EConnectionError(source.server + ": " + kForeignUnreachable, "", "08001");
    // Drivers may take the read-only mode as a mere hint. With autocommit off the statement also
    // runs in a transaction, which ForeignHandles rolls back.
    SQLSetConnectAttr(handles.server, SQL_ATTR_ACCESS_MODE, reinterpret_cast<SQLPOINTER>(SQL_MODE_READ_ONLY), 0);
    SQLSetConnectAttr(handles.server, SQL_ATTR_AUTOCOMMIT, reinterpret_cast<SQLPOINTER>(SQL_AUTOCOMMIT_OFF), 0);

    // Declared after the handles, so it is destroyed before them: a statement has to go before its
    // connection.
    const Statement statement(handles.server);
    std::u16string text = Wide(sql);
    statement.check(SQLExecDirectW(statement.handle, Raw(text), text.size()), sql);
    // Only the first result is read here; attempt goes through the later ones as well.
    return std::make_unique<OdbcResult>(statement, sql);
}
}
