// Hears what others send with pg_notify, on a connection and in a thread of its own. It sends nothing while it waits.
#pragma once
#include "platform/database/connection.h"
#include <thread>

namespace db {
class Listener {
public:
    // "heard" runs in the listener's thread. It also runs with an empty text whenever listening begins or begins again
    // after a lost connection: something may have been missed.
    Listener(const Login& login, const std::string& channel, std::function<void(const std::string& payload)> heard);
private:
    std::jthread thread;
};
}
