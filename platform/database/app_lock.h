// A lock of the whole database by name, held until the end of the block. Whoever waits longer than ten seconds gets an
// error.
#pragma once
#include "platform/database/connection.h"

namespace db {
class AppLock {
public:
    AppLock(TKorvanBaseDbConnection& connection, std::string_view name);
    ~AppLock();
    AppLock(const AppLock&) = delete;
private:
    TKorvanBaseDbConnection& connection;
    const std::string name;  // as a literal
};
}
