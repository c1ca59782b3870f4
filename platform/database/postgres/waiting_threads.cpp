#include "platform/database/postgres/waiting_threads.h"
#include "platform/database/cancel.h"
#include "platform/database/odbc.h"
#include <libpq-fe.h>
#include <map>
#include <mutex>

namespace db {
static std::mutex guard;
static std::map<std::thread::id, pg_conn*> connections;  // by the thread that waits

WaitingThread::WaitingThread(pg_conn* server)
{
    const std::lock_guard lock(guard);
    connections[std::this_thread::get_id()] = server;
}

WaitingThread::~WaitingThread()
{
    const std::lock_guard lock(guard);
    connections.erase(std::this_thread::get_id());
}

void CancelStatementOf(std::thread::id thread)
{
    CancelOdbcStatementOf(thread);
    std::unique_lock lock(guard);
    const auto found = connections.find(thread);
    PGcancel* request = found == connections.end() ? nullptr : PQgetCancel(found->second);
    lock.unlock();
    if (!request)
        return;
    char reason[256];
    PQcancel(request, reason, sizeof reason);
    PQfreeCancel(request);
}
}
