#pragma once
#include "module/core/session/worker_thread.h"
#include "module/invoice/posting/tests/sample_document.h"

// Another user changes a document while we hold a row. What he may take only after it is still free while he waits.
inline void WaitsFor(const char* held, const QString& later, const std::function<void()>& change)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    db::Transaction open(database);
    database.run(std::string("select from ") + held + " for no key update");
    TCoreThread other(change);
    while (!other.Finished()
        && Value(
               "select count(*)::text from pg_locks where not granted and pg_backend_pid()=any(pg_blocking_pids(pid))")
            == "0") {
    }
    CHECK(!other.Finished());
    Expect(held, "select count(*)::text from (select from " + later + " for no key update skip locked) free", "1");
    open.commit();
    other.Wait();
}
