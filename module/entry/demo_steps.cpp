/*
 * Runs work only while the company in force has no row for its step, and writes that row when the
 * step is done.
 */
#include "module/entry/demo_steps.h"
#include "module/core/session/session.h"
#include "platform/database/connection.h"

static std::vector<db::Cell> StepOfCompany(const char* step)
{
    return {NeededSession().Login().company, std::string("edocuments ") + step};
}

bool IsDemoStepDone(const char* step)
{
    return Database()
               .run("select 1 from korvan.schema_files where (company, file) = ($1, $2)", StepOfCompany(step))
               ->rows()
        > 0;
}

bool NoteDemoStep(const char* step)
{
    return Database()
               .run("insert into korvan.schema_files values ($1, $2) on conflict do nothing", StepOfCompany(step))
               ->affected()
        > 0;
}

void DoWhole(const char* step, const std::function<void()>& work)
{
    db::Transaction all(Database());
    // The note shares the transaction with the work, so an exception before the commit takes back
    // both.
    if (!NoteDemoStep(step))
        return;
    work();
    all.commit();
}

void DoInPieces(const char* step, const std::function<void()>& work)
{
    if (IsDemoStepDone(step))
        return;
    work();
    // Noted last: work that throws leaves no note, and is run again from its beginning.
    NoteDemoStep(step);
}
