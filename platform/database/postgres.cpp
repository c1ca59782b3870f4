#include "platform/database/postgres.h"
#include "platform/database/errors.h"
#include "platform/database/passwords.h"
#include "platform/database/reader.h"
#include "platform/database/roles.h"
#include "platform/database/test_case.h"
#include "platform/system/paths.h"
#include <QRegularExpression>
#include <libpq-fe.h>
#include <poll.h>
#include <thread>

namespace db {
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

// The server's administrator may start any program, and works in databases that others have filled: a routine of theirs
// that bears a known name is not found. Whoever installed the program to work as him gets a company's path with it.
static std::string PathOf(const Login& login)
{
    return login.user == "postgres" && login.company.empty() ? "pg_catalog" : SearchPath(login.company);
}

// ---- Connecting

PostgresConnection::PostgresConnection(const Login& own) : login(own), reading(IsReader(own)) { connect(); }
PostgresConnection::~PostgresConnection() { PQfinish(server); }
std::unique_ptr<TKorvanBaseDbConnection> PostgresConnection::clone() const
{
    return std::make_unique<PostgresConnection>(login);
}

std::pair<std::string, std::string> HostAndPort(const std::string& host)
{
    const auto colon = host.starts_with('/') ? std::string::npos : host.find(':');
    return {host.substr(0, colon), colon == std::string::npos ? "" : host.substr(colon + 1)};
}

static std::string PasswordOfRole(const Login& login, const std::string& role)
{
    const auto [host, port] = HostAndPort(login.host);
    std::string password;  // it has a line of its own, or else the program's password
    for (const std::string& name : {role, login.user, ProgramsUser()})
        if (password.empty())
            password = PasswordOf(host, port.empty() ? "5432" : port, login.database, name);
    return password;
}

std::string LoginText(const Login& program, const std::string& role)
{
    const std::string password = PasswordOfRole(program, role);
    if (password.empty())
        return "login";
    const std::unique_ptr<PGconn, void (*)(PGconn*)> none(PQconnectStart("host=/"), PQfinish);  // it asks for an object
    const std::unique_ptr<char, void (*)(void*)> hidden(
        PQencryptPasswordConn(none.get(), password.c_str(), role.c_str(), "scram-sha-256"), PQfreemem);
    if (!hidden)
        throw std::runtime_error("no password can be hidden");
    return "login password " + Quoted(hidden.get());
}

constexpr std::chrono::seconds kWait(5);
constexpr char kAllTaken[] = "53300";

// Why the server refuses stands in its own language, but comes with a code when it is asked for. Where all connections
// are taken, somebody gives one back soon. Empty: it was not reached.
static std::string ConnectAgain(PGconn* server)
{
    static const QRegularExpression code(":  ([0-9A-Z]{5}): ");
    const auto giveUp = std::chrono::steady_clock::now() + kWait;
    PQsetErrorVerbosity(server, PQERRORS_VERBOSE);
    for (;;) {
        PQreset(server);
        const std::string state = code.match(PQerrorMessage(server)).captured(1).toStdString();
        if (state != kAllTaken || std::chrono::steady_clock::now() > giveUp) {
            PQsetErrorVerbosity(server, PQERRORS_DEFAULT);
            return state;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }
}

// What each connection asks of the server from the beginning.
static std::string OptionsOf(const Login& login, bool reading)
{
    std::string options = "-c DateStyle=ISO,DMY -c jit=off -c client_min_messages=error -c search_path=";
    for (char c : PathOf(login)) {
        if (c == ' ' || c == '\\')
            options += '\\';
        options += c;
    }
    if (reading)
        options += " -c statement_timeout=60s";  // the statement cannot change it for itself
    // Others wait for what a transaction holds. Its end comes soon when the network or the power of its computer is
    // gone, and a little later when the program there hangs. Whoever works long between two statements says so.
    return options
        + " -c tcp_keepalives_idle=15 -c tcp_keepalives_interval=5 -c tcp_keepalives_count=3"
          " -c idle_in_transaction_session_timeout="
        + kLongestPause;
}

struct TUnconnected {
    std::string state;   // the server's code; empty: it was not reached
    std::string reason;  // names the host and the user: it only chooses the sentence
    bool refused, reading, apart;
};

// The first sentence that fits tells the user who can help.
[[noreturn]] static void RaiseUnconnected(const TUnconnected& why, const std::string& user)
{
    const auto says = [&](std::string_view word) { return why.reason.find(word) != std::string::npos; };
    const std::tuple<bool, std::string, std::string> sentences[] = {
        {why.state.empty() && (says("certificate") || says("SSL")),
            "Veritabanı sunucusunun kimliği doğrulanamadı; parola gönderilmedi. Sunucunun sertifikasını ve makine "
            "ayarlarındaki kök sertifikayı denetleyin.",
            "08001"},
        {why.state == kAllTaken,
            "Veritabanı sunucusunun bütün bağlantıları dolu. Biraz sonra yeniden deneyin. Sık oluyorsa sunucunun "
            "yöneticisi \"max_connections\" ayarını yükseltsin.",
            kAllTaken},
        {why.refused && why.apart,
            (why.reading ? "Kullanıcıların yazdığı sorgular çalıştırılamıyor" : "Bu şirkete girilemiyor")
                + std::string(": veritabanı sunucusu \"") + user + "\" kullanıcısını kabul etmedi. "
                + kLeftToAdministrator,
            "28000"},
        {why.refused,
            "Veritabanı sunucusu oturumu kabul etmedi. Makine ayarlarındaki kullanıcıyı ve parola dosyasını "
            "denetleyin.",
            "28000"},
        {why.state == "3D000", "Veritabanı bulunamadı. Makine ayarlarındaki veritabanı adını denetleyin.", "3D000"},
        {true,
            "Veritabanı sunucusuna ulaşılamıyor. Sunucunun çalıştığını ve ağ bağlantısını denetleyip yeniden deneyin.",
            "08001"}};
    const auto& [fits, text, state] = *std::ranges::find_if(
        sentences, [](const auto& sentence) { return std::get<0>(sentence); });
    throw EConnectionError(text, "", state);
}

void PostgresConnection::connect()
{
    PQfinish(std::exchange(server, nullptr));
    forgetSettings();
    for (auto& [name, channel] : channels)
        channel.listening = false;
    prepared.forgetAll();
    const bool apart = reading || WorksApart(login);
    const auto [host, port] = HostAndPort(login.host);
    const std::string options = OptionsOf(login, reading), user = reading ? ReaderRole(login.company) : login.user,
                      password = apart ? PasswordOfRole(login, user) : "",
                      passwords = (DataFolder() + "passwords").toStdString();
    const ServerProof proof(host);
    // an empty value is libpq's own choice. The user hears within half a minute that the server has gone.
    const char* const names[] = {"host", "port", "dbname", "user", "password", "passfile", "options", "client_encoding",
        "connect_timeout", "keepalives_idle", "keepalives_interval", "keepalives_count", "tcp_user_timeout",
        "fallback_application_name", "sslmode", "sslrootcert", "gssencmode", nullptr};
    const char* const values[] = {host.c_str(), port.c_str(), login.database.c_str(), user.c_str(), password.c_str(),
        passwords.c_str(), options.c_str(), "UTF8", "10", "15", "5", "3", "30000", "korvan", proof.mode.c_str(),
        proof.certificate.c_str(), proof.kerberos.c_str(), nullptr};
    const auto begun = std::chrono::steady_clock::now();
    server = PQconnectdbParams(names, values, 0);
    std::string state;
    if (PQstatus(server) != CONNECTION_OK && std::chrono::steady_clock::now() - begun < kWait)
        state = ConnectAgain(server);
    if (PQstatus(server) == CONNECTION_OK)
        return;
    const TUnconnected why{.state = state,
        .reason = PQerrorMessage(server),
        .refused = state.starts_with("28") || PQconnectionNeedsPassword(server),
        .reading = reading,
        .apart = apart};
    PQfinish(std::exchange(server, nullptr));
    RaiseUnconnected(why, user);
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
        else if (takeNotifications())
            return;
    connect();
}

bool PostgresConnection::takeNotifications()
{
    bool any = false;
    while (PGnotify* notification = PQnotifies(server)) {
        any = true;
        channels[notification->relname].heard.emplace_back(notification->extra);
        PQfreemem(notification);
    }
    return any;
}

std::vector<std::string> PostgresConnection::heard(const std::string& channel)
{
    if (open || PQstatus(server) != CONNECTION_OK)  // the server says nothing now; whoever works connects again
        return {};
    Channel& own = channels[channel];
    if (!own.listening) {
        native("listen " + QuotedName(channel));
        own.listening = true;
        own.heard.emplace_back();
    }
    PQconsumeInput(server);
    takeNotifications();
    return std::exchange(own.heard, {});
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

// A server that restarts is waited for, and so is the old process, which may still be writing.
std::optional<bool> PostgresConnection::outcomeOfLostCommit(int process)
{
    const auto giveUp = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    open = started = false;
    while (committedWorkIsThere && std::chrono::steady_clock::now() < giveUp) {
        try {
            if (PQstatus(server) != CONNECTION_OK)
                connect();
            if (run("select 1 from pg_locks where locktype='transactionid' and mode='ExclusiveLock' and pid=$1::int",
                    std::vector<Cell>{std::to_string(process)})
                    ->rows()
                == 0)
                return committedWorkIsThere();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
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
        const int process = PQbackendPID(server);
        std::unique_ptr<PGresult, void (*)(PGresult*)> result(PQexec(server, "commit"), PQclear);
        kept = std::string_view(PQcmdStatus(result.get())) == "COMMIT";
        broken = PQstatus(server) != CONNECTION_OK;
        if (broken)
            kept = outcomeOfLostCommit(process);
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
    const Part part{sql};
    attempt({&part, 1});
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
