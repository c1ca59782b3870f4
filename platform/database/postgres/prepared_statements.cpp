/*
 * Chooses for each text between sending it whole and using a prepared name. The first sight stores
 * 0, the second prepares it under a fresh number, and later ones reuse that.
 */
#include "platform/database/postgres/prepared_statements.h"
#include <libpq-fe.h>

namespace db {
constexpr size_t kMostKept = 500;  // each costs the server some ten KB

static std::string NameOf(size_t number) { return 'k' + std::to_string(number); }

std::string PreparedStatements::nameOf(std::string_view sql, pg_conn* server)
{
    const auto [known, isNew] = numbers.try_emplace(std::string(sql), 0);
    if (isNew)
        return {};
    auto& [text, number] = *known;
    if (number)
        return NameOf(number);
    number = ++made;
    const std::string name = NameOf(number);
    // Only sends the request; its answer must be read along with those of the statements.
    PQsendPrepare(server, name.c_str(), text.c_str(), 0, nullptr);
    return name;
}

bool PreparedStatements::mustGo() const
{
    return outdated || numbers.size() >= kMostKept || made - dropped >= kMostKept;
}

void PreparedStatements::forgetAll()
{
    numbers.clear();
    // The counter runs on, so a dropped name is not used again.
    dropped = made;
    outdated = false;
}

static bool MayBeOutdated(std::string_view state)
{
    const std::string_view kind = state.substr(0, 2);  // not supported, value, no such statement, name or type
    return kind == "0A" || kind == "22" || kind == "26" || kind == "42";
}

bool PreparedStatements::forget(std::string_view sql, std::string_view state, size_t before)
{
    const auto known = numbers.find(sql);
    if (known == numbers.end() || !known->second)
        return false;
    // With before = 5, number 6 is forgotten after any error, number 3 only when the state fits.
    const bool isFormer = known->second <= before;
    if (isFormer && !MayBeOutdated(state))
        return false;
    numbers.erase(known);
    return isFormer;
}
}
