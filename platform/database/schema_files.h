// The files of suite/schema, for those that read them: schema.cpp, schema_views.cpp and upgrade.cpp.
#pragma once
#include <QStringList>
#include <string>
#include <vector>

namespace db {
// Of every text in a table. So ranges, orders and comparisons are Turkish in whatever statement, and indexes serve
// them.
inline constexpr char kTextOrder[] = " collate \"tr-x-icu\"";

QString SchemaFolder();
QStringList SchemaFiles(
    const QString& folder, const QString& pattern);  // with their paths, in the order of their names
std::string ReadSchemaFile(const QString& name);     // raises when it cannot
std::string LowerCase(std::string_view text);
std::string Joined(const std::vector<std::string>& words, const char* between = ",");
}
