// What the log keeps about written rows.
#pragma once
#include "module/data/dataset/xkorset.h"

void SetDetailLogFlag(TXKorSet& query, bool on);                    // on, or when the setting GENEL/DETAYLOG is
void WriteDetailLog(const QString& category, const QString& text);  // only with that setting

// Who runs the statements of this dataset, for the row log: sent as the setting k.qinfo, only when it changed.
void SendLogInformation(TXKorSet& set, TKorvanBaseDbConnection& connection);
QString ExecutedSQLInfo();

// Runs a statement; while the profiler is on, it notes the text with its milliseconds and rows, never the parameters.
std::unique_ptr<db::Result> RunTraced(
    TKorvanBaseDbConnection& connection, const std::string& sql, std::span<const db::Cell> parameters = {});
