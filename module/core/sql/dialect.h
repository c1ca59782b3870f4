// What differs between databases, for pieces of a statement; whole statements are SqlText. "kind" is the session's
// unless given.
#pragma once
#include "platform/base/dataset.h"
#include "platform/database/sql_text.h"

TDataBaseType SessionDatabase();  // PostgreSQL without a session
inline bool IsMsSqlDatabase() { return SessionDatabase() == dtMsSQL; }
inline bool IsOracleOrAS400Database() { return SessionDatabase() == dtOracle || SessionDatabase() == dtAS400; }

bool IsNumericFieldType(TFieldType type);
bool IsDateFieldType(TFieldType type);

// the type's empty value for NULL
QString SQLIsNull(const QString& expression, TFieldType type, TDataBaseType kind = SessionDatabase());
QString SQLNullFunctionName(TDataBaseType kind = SessionDatabase());  // " COALESCE"
// counted from 1
QString SQLSubString(const QString& text, int start, int length, TDataBaseType kind = SessionDatabase());
// as users search: without regard to case, and only % and _ have a meaning
QString SQLLike(const QString& text, const QString& pattern, TDataBaseType kind = SessionDatabase());
QString SQLLengthExpr(const QString& text, TDataBaseType kind = SessionDatabase());
QString SQLOwnerPrefix(TDataBaseType kind = SessionDatabase());  // in front of own functions
