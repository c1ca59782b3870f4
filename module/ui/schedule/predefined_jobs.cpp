#include "module/ui/schedule/predefined_jobs.h"

static std::map<int, TPredefinedJob>& EnteredJobs()
{
    static std::map<int, TPredefinedJob> jobs;
    return jobs;
}

TPredefinedJob::TPredefinedJob(int code, int caption, TProgramNo program, TRun run, TDates dates)
    : Caption(caption), Program(program), Run(run), Dates(dates)
{
    EnteredJobs().insert_or_assign(code, *this);
}

const std::map<int, TPredefinedJob>& TPredefinedJob::All() { return EnteredJobs(); }

const TPredefinedJob* TPredefinedJob::Find(int code)
{
    const auto found = All().find(code);
    return found == All().end() ? nullptr : &found->second;
}
