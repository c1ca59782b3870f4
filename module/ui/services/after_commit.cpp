/*
 * Runs work at once when no transaction is open, and otherwise hangs it on the transaction's end,
 * where a rollback drops it.
 */
#include "module/ui/services/after_commit.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/ui/questions.h"

void AfterSaved(const std::function<void()>& work)
{
    // An EAbort ends the work without a message; other standard exceptions are logged and shown,
    // and do not reach the caller.
    try {
        work();
    } catch (const EAbort&) {
    } catch (const std::exception& error) {
        LogError("after commit", error.what());
        ShowMessageDialog(Msg(33408, "The record is saved, but") + '\n' + error.what(), mkNotice);
    }
}

void AfterCommit(std::function<void()> work)
{
    if (!Database().inTransaction())
        return work();
    Database().atEnd([work = std::move(work)](bool committed) {
        if (committed)
            AfterSaved(work);
    });
}
