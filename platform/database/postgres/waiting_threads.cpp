/*
 * Keeps, under one mutex, the connection on which each registered thread waits, so that another
 * thread can cancel its statement. A WaitingThread enters its own thread and removes it at the end
 * of the block. CancelStatementOf counts itself in that entry while its request is under way, and
 * the destructor waits until the count is zero.
 */
#include "platform/database/postgres/waiting_threads.h"
#include "platform/database/cancel.h"
#include "platform/database/odbc.h"
#include <condition_variable>
#include <libpq-fe.h>
#include <map>
#include <mutex>

namespace db {
namespace {
struct Waiting {
    pg_conn* server;
    int cancellers = 0;
};
std::mutex guard;
std::condition_variable cancelled;
std::map<std::thread::id, Waiting> threads;
}

WaitingThread::WaitingThread(pg_conn* server)
{
    const std::lock_guard lock(guard);
    threads[std::this_thread::get_id()] = {server};
}

// A cancellation that is on its way would hit the connection's next statement.
WaitingThread::~WaitingThread()
{
    std::unique_lock lock(guard);
    const auto own = threads.find(std::this_thread::get_id());
    if (own == threads.end())
        return;
    cancelled.wait(lock, [&] { return !own->second.cancellers; });
    threads.erase(own);
}

void CancelStatementOf(std::thread::id thread)
{
    CancelOdbcStatementOf(thread);
    std::unique_lock lock(guard);
    const auto found = threads.find(thread);
    PGcancel* request = found == threads.end() ? nullptr : PQgetCancel(found->second.server);
    if (!request)
        return;
    // Counted before the lock is released, so that the entry outlasts the slow request and "found"
    // can still be used afterwards.
    found->second.cancellers++;
    lock.unlock();
    char reason[256];
    PQcancel(request, reason, sizeof reason);  // returns after the server has passed it on
    PQfreeCancel(request);
    lock.lock();
    found->second.cancellers--;
    cancelled.notify_all();
}
}
