// The stored tasks of the company. A user has his own; an administrator may also change those of others, which still
// run as their owners.
#pragma once
#include "module/core/session/session_state.h"
#include "module/ui/schedule/task.h"
class CachedRows;

constexpr TProgramNo kSchedulerProgram{9, 27};

struct TStoredTask : TSchedulerTask {
    int Owner = 0;  // the user. He and the branch come from the row, never from its JSON.
    static TStoredTask FromRow(const CachedRows& rows, int row = 0);
};

std::vector<TStoredTask> LoadTasks();
std::vector<TSchedulerTaskHistory> LoadTaskHistory(int task);  // the latest runs, newest first

// Raises: he may not add or change it, or it could never run. Before anybody fills in a form for it.
void CheckMayWrite(const TSchedulerTask& task);
// Answers its ID. EKorvanWarning says why it could never run.
int SaveTask(TSchedulerTask task, const QDateTime& now);
void DeleteTask(int task);  // with its history
void MakeTaskDue(int task, const QDateTime& now);
// The session's user comes or goes: true when tasks of his wait for that.
bool MakeEventTasksDue(TNotificationRecurrenceType event, const QDateTime& now);
