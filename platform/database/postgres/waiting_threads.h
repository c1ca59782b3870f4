// Which threads wait for an answer of which connection, so that others can cancel it (cancel.h).
#pragma once
struct pg_conn;

namespace db {
class WaitingThread {  // this one, until the end of the block
public:
    explicit WaitingThread(pg_conn* server);
    ~WaitingThread();
    WaitingThread(const WaitingThread&) = delete;
};
}
