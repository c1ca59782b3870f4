// Texts of statements: clauses, hints, placeholders. Words inside quotes, brackets and comments never count.
#pragma once
#include "platform/database/kinds.h"
#include <QStringList>

enum TClause { clSelect = 1, clFrom, clWhere, clGroup, clHaving, clOrder };
struct TClauseText {
    int position = -1;
    QString text;
};                                                           // -1: the statement has no such clause
TClauseText QueryParse(const QString& sql, TClause clause);  // up to the next clause, cut before " WITH (NOLOCK)"

QString WithNoLockText();  // " WITH (NOLOCK) " on SQL Server, else one blank
QString WithNoLockText(TDataBaseType kind);
QString SQLWithNoLock(const QString& sql, TDataBaseType kind);  // a SELECT with the hint after each table
QString ApplyLockTimeoutWrapper(bool frame, TDataBaseType kind, const QString& sql);
QString GetDeskhubSqlMarker();  // a comment line where approvals are in use, else empty

// "$n" becomes parameter n in quotes, "#n" the parameter as it stands, which must be a number. A missing one raises.
QString FillPlaceholders(const QString& sql, const QStringList& parameters);
bool IsSelect(const QString& sql);
bool IsOneReading(const QString& sql);   // a single SELECT that writes and locks nothing
bool ReadsOneTable(const QString& sql);  // its rows can be read in pages: no join, group, order or limit of its own
