// When a task runs. Times are counted from its start, so a late run does not move the later ones.
#pragma once
#include "module/ui/schedule/task.h"

// The first of its times behind a moment; null: there is none. A day that a month lacks becomes the month's last.
QDateTime NextRunAfter(const TSchedulerTask& task, const QDateTime& moment);
QDateTime RunBefore(const TSchedulerTask& task, const QDateTime& time);  // null: that was the first
// Of a task that is being saved: a start in this minute counts, and one that is to run once runs even when late.
QDateTime PlannedRun(const TSchedulerTask& task, const QDateTime& now);
// Of a task that runs on days of the week or of the month; empty when its list is, or names a day that is none.
QList<int> DaysOfTask(const TSchedulerTask& task);
