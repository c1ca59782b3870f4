/*
 * Gives the pieces of SQL that are spelled differently from one database to the next. Each
 * function returns text for the given kind, and sends nothing itself. SQLIsNull builds on
 * SQLNullFunctionName and the field type tests, so a new type or database has to be considered in
 * those too.
 */
#include "module/core/sql/dialect.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"

TDataBaseType SessionDatabase()
{
    const TBasisClass* session = CurrentSession();
    return session ? TDataBaseType(session->State().DBType) : dtPostgreSQL;
}

bool IsNumericFieldType(TFieldType type)
{
    switch (type) {
    case ftSmallint:
    case ftInteger:
    case ftWord:
    case ftFloat:
    case ftAutoInc:
    case ftLargeint:
    case ftFMTBcd: return true;
    default: return false;
    }
}

bool IsDateFieldType(TFieldType type) { return type == ftDate || type == ftTime || type == ftDateTime; }

QString SQLNullFunctionName(TDataBaseType kind)
{
    return kind == dtMsSQL ? " ISNULL" : kind == dtPostgreSQL ? " COALESCE" : " NVL";
}

QString SQLIsNull(const QString& expression, TFieldType type, TDataBaseType kind)
{
    // For a date on SQL Server, the expression X becomes ISNULL(X,'1900-01-01').
    const QString empty = kind == dtMsSQL && IsDateFieldType(type) ? "'1900-01-01'" : SQLDefaultLiteral(type);
    return SQLNullFunctionName(kind) + '(' + expression + ',' + empty + ") ";
}

QString SQLLike(const QString& text, const QString& pattern, TDataBaseType kind)
{
    // PostgreSQL's LIKE takes a backslash as its escape character, so it is doubled to stand for
    // itself: a\b goes out as a\\b.
    return kind == dtPostgreSQL ? text + " ILIKE " + QuotedSQLStr(QString(pattern).replace('\\', "\\\\"))
                                : text + " LIKE " + QuotedSQLStr(pattern);
}

QString SQLSubString(const QString& text, int start, int length, TDataBaseType kind)
{
    return QString(" %1(%2,%3,%4) ").arg(kind == dtOracle ? "SUBSTR" : "SUBSTRING", text).arg(start).arg(length);
}

QString SQLLengthExpr(const QString& text, TDataBaseType kind)
{
    return (kind == dtMsSQL ? " LEN(" : " LENGTH(") + text + ") ";
}
QString SQLOwnerPrefix(TDataBaseType kind) { return kind == dtMsSQL ? "DBO." : ""; }
