// What a run does: a report, a notification or a job of the suite.
#pragma once
#include "module/ui/schedule/task.h"

void CheckRunnable(const TSchedulerTask& task);  // EKorvanWarning: nothing here runs its kind or its code
QString TaskKindText(const TSchedulerTask& task);

// In the session of its owner; its recipients are told. Answers a line for the history. Raises when the work fails, or
// when its result reaches not all of them: then its work is done all the same.
QString DoTask(const TSchedulerTask& task, const QDateTime& now, bool& workDone);
void TellOfFailure(const TSchedulerTask& task, const QList<int>& users, const QString& reason);  // never fails
