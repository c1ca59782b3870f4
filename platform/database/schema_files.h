// The files of suite/schema, for the two that read them: schema.cpp and upgrade.cpp.
#pragma once
#include <QStringList>
#include <string>

namespace db {
QString SchemaFolder();
QStringList SchemaFiles(
    const QString& folder, const QString& pattern);  // with their paths, in the order of their names
std::string ReadSchemaFile(const QString& name);     // raises when it cannot
std::string LowerCase(std::string_view text);
}
