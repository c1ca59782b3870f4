// Texts that a connection has sent with values. When one comes again the server prepares it: from then on it neither
// parses the text nor, mostly, plans it another time.
#pragma once
#include <map>
#include <string>
#include <string_view>
struct pg_conn;

namespace db {
class PreparedStatements {
public:
    // What the server calls that text. Empty: it comes for the first time, and is sent as it is.
    std::string nameOf(std::string_view sql, pg_conn* server);

    // A prepared statement keeps the types of its values: "007" for a number would reach a text that has taken its
    // place as "7".
    void tablesHaveChanged() { outdated = true; }
    bool mustGo() const;  // all of them, by "deallocate all"
    void forgetAll();

    size_t count() const { return made; }
    // After an error with that "state": what was made after the first "before" may not be there. True when the error
    // may come from a text that was prepared earlier, for tables as they no longer are: of another type, or without
    // that column.
    bool forget(std::string_view sql, std::string_view state, size_t before);

private:
    std::map<std::string, size_t, std::less<>> numbers;  // 0 before the second time
    size_t made = 0, dropped = 0;  // the server also keeps those of texts that were forgotten after an error
    bool outdated = false;
};
}
