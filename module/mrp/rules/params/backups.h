// Who plans, the numbers of runs, and the schedule as it was before it was replaced.
#pragma once
#include "module/mrp/rules/params/plants.h"
#include "platform/database/app_lock.h"
#include <memory>

// One planner at a time for each factory, from the first read of a run or a save to its commit. Somebody else who plans
// is told so at once.
class TPlanningLock {
public:
    TPlanningLock(const TMRPPlants& plants, const QString& FabrikaKodu);  // no code: for all factories

private:
    std::vector<std::unique_ptr<db::AppLock>> locks;
};

// The three tables of the schedule, under one SESSIONNO; within the transaction that writes the new one.
void BackupMpsMas();

// 15 characters, after the highest one that begins so: "000000000000042", "MRP000000000008". It is free until the end
// of the caller's transaction, for which others who number a run wait. A prefix that is a number is itself the answer.
QString NextBackupNumber(const QString& prefix = {});

// One column of MGPMAS, in the factory's row with that number (none: that has no number yet), or of its copies.
void UpdateMgpMasField(const TMRPPlants& plants, const QString& FabrikaKodu, const char* FieldName,
    const SqlPiece& Value, bool Backup = false, const QString& BckNo = {});
