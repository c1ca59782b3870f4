// Hears what others send with pg_notify, on the thread's own connection, between two of its messages. It costs no
// connection, and sends nothing while it waits.
#pragma once
#include "platform/base/window_messages.h"
#include "platform/database/connection.h"

namespace db {
class Listener {
public:
    // "heard" runs in this thread, at first with an empty text, and so whenever something may have been missed.
    Listener(const Login& login, std::string channel, std::function<void(const std::string& text)> heard);
    ~Listener() { DeallocateHWnd(handle); }
    Listener(const Listener&) = delete;
private:
    void Look();
    const Login login;
    const std::string channel;
    const std::function<void(const std::string&)> heard;
    bool begun = false;
    const THandle handle;
};
}
