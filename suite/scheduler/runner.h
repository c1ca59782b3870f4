// Runs what is due in a company. Any number of shells and command lines may do so at once: each task is taken by one.
// A task that is overdue runs once, however many of its times have passed.
#pragma once
#include "platform/database/connection.h"
#include <QDateTime>
#include <QStringList>

struct TTaskRuns {
    int Succeeded = 0;
    QStringList Failures;  // "title: reason"
};

// One statement. Also those that count as running: their process may have been killed.
QList<int> DueTasks(TKorvanBaseDbConnection& connection);
// In this thread, which needs no session. A task that fails is recorded and does not stop the others.
TTaskRuns RunDueTasks(const db::Login& company);  // by the server's clock
TTaskRuns RunDueTasks(const db::Login& company, const QDateTime& now);

void LookForDueTasks();  // the session's shell does not wait for its next minute; without one they run here
