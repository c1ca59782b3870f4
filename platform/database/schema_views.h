// The views and routines of suite/schema over tables that change, for upgrade.cpp.
#pragma once
#include "platform/database/postgres.h"

namespace db {
void RunSchemaFile(PostgresConnection& connection, const QString& file);  // a refusal names the file

// Of one company: its tables change, and views and routines follow where their source has changed.
void ChangeTablesAndViews(PostgresConnection& connection, const std::string& company, const std::string& change);
// Of tables that all companies share: their views stay what they are.
void ChangeUnderViews(
    PostgresConnection& connection, const std::vector<std::string>& tables, const std::string& change);
}
