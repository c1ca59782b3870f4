// A lock of the whole database by name, held until the end of the block. Whoever waits longer than ten seconds gets an
// error.
#pragma once
#include "platform/database/connection.h"
#include <mutex>

namespace db {
class AppLock {
public:
    AppLock(TKorvanBaseDbConnection& connection, std::string_view name);
    AppLock(TKorvanBaseDbConnection& connection, std::string_view name, std::try_to_lock_t);  // waits for nobody
    ~AppLock();
    AppLock(const AppLock&) = delete;
    bool Held() const { return held; }  // false: somebody else has it, and it was not waited for
private:
    void Take(bool wait);
    TKorvanBaseDbConnection& connection;
    const std::string name;  // as a literal
    bool held = false;
};
}
