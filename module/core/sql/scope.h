// Rows of the session's branch, and tables outside the company.
#pragma once
#include "platform/database/kinds.h"
#include <QString>

QString WhereXValue();  // " (SUBE_KODU = n) " of the session
// "KORVAN", "SIRKETLER30" gives korvan.sirketler30
QString QualifiedTableName(const QString& database, const QString& table);
