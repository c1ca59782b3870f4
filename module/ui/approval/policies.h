// Oracle hides rows that wait for their approval: a policy adds the predicate of the database's function WFPOLICY to
// every select on a table. On another database these raise EKorvanWarning.
#pragma once
#include <QString>
class TKorvanBaseDbConnection;

enum TWFPLCProcessType : uint8_t { wfPlcAdd, wfPlcDrop };
enum class TModulKind : uint8_t { Commerce, FixedAssets, Personnel };

// A policy is named by the header and the table.
void AddPolicy(const QString& TableName, TKorvanBaseDbConnection& connection, const QString& PolicyHeader);
void DropPolicy(const QString& TableName, TKorvanBaseDbConnection& connection, const QString& PolicyHeader);
// For all tables that carry approvals; adding replaces. An error stops it at that table.
void PolicyProcess(
    TWFPLCProcessType process, TKorvanBaseDbConnection& connection, TModulKind kind = TModulKind::Commerce);
