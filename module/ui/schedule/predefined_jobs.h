// The jobs that a task of kind sttPreDefined can run. Each area enters its own, beside its engine:
//     static const TPredefinedJob job(39, 175, {1, 66}, [](const TSchedulerTask& task, const QDateTime&) { ... });
#pragma once
#include "module/core/session/session_state.h"
#include "module/ui/schedule/task.h"
#include <map>

struct TPredefinedJob {
    // In a worker, in the session of the task's owner, without dialogs. It answers a line for the history, or raises.
    using TRun = QString (*)(const TSchedulerTask& task, const QDateTime& now);

    // The dates of a task that asks for a period are those of its start; a run that comes days later gets later ones,
    // from NEXTTIME, the first time whose work is not done, to the present.
    enum TDates : bool { DatesStay, DatesMove };

    TPredefinedJob(int code, int caption, TProgramNo program, TRun run, TDates dates = DatesStay);
    static const std::map<int, TPredefinedJob>& All();  // by code
    static const TPredefinedJob* Find(int code);        // null: nothing here runs it

    int Caption;         // a message
    TProgramNo Program;  // in force while it runs; the owner needs its right
    TRun Run;
    TDates Dates;
};
