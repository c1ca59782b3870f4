/*
 * Limits statements to the branch of the session, and names tables together with their database.
 */
#include "module/core/sql/scope.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"

QString WhereXValue() { return BranchCondition(NeededSession().Branch()); }

QString QualifiedTableName(const QString& database, const QString& table)
{
    switch (SessionDatabase()) {
    case dtPostgreSQL: return database.toLower() + '.' + table.toLower();  // a company is a schema of the same database
    // The schema between the dots is left out, so SQL Server takes the default one.
    case dtMsSQL: return database + ".." + table;
    default: return database + '.' + table;
    }
}
