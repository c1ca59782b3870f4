/*
 * Checks a condition that is to restrict a table, and finds the users and groups it can be meant
 * for. A condition first has to pass tests on its text and is then tried out in the database,
 * which gives the reason if it does not work.
 */
#include "module/edoc/engine/documents/restrictions.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/column_expression.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/database/errors.h"

QStringList ColumnsOfRestricted(const QString& table)
{
    // The catalogue is asked with the table name in lower case and answers in upper case, so a
    // column must be given in upper case to be found in this list.
    const CachedRows rows = edoc::Read("select upper(column_name) name from information_schema.columns "
                                       "where table_schema = current_schema and table_name = lower($1) order by 1",
        {table});
    QStringList columns;
    for (int row = 0; row < rows.RowCount(); ++row)
        columns << rows.Text("name", row);
    return columns;
}

QString ObjectionToRestriction(const QString& table, const QString& column, const QString& condition)
{
    // These tests must come before the trial, because table, column and condition become part of
    // the statement's text and cannot be bound as parameters.
    if (!kRestrictedTables.contains(table) || !ColumnsOfRestricted(table).contains(column)
        || !IsColumnExpression(column + ' ' + condition))
        return Msg(31577, "The condition is one comparison that follows the column");
    try {
        // PostgreSQL still has to parse the condition and resolve its types, so a wrong type or
        // unknown function raises, while 1 = 2 keeps rows from coming back. The parentheses stop
        // an "or" from getting round it.
        edoc::Atomically([&] {
            edoc::Read(Sql(
                "select 1 from %1 where (%2 %3) and 1 = 2", SqlPiece{table}, SqlPiece{column}, SqlPiece{condition}));
        });
        return {};
    } catch (const EKorDataBaseError& error) {
        return Msg(31578, "The condition does not work:") + '\n' + QString::fromUtf8(error.what());
    }
}

static std::optional<TRestrictedUser> Found(const CachedRows& user)
{
    if (!user.Found())
        return std::nullopt;
    return TRestrictedUser{user.Integer("kullanici_no"), user.Text("kullanici_isim"), user.Text("isim_soyad")};
}

std::optional<TRestrictedUser> FindRestrictedUser(int number)
{
    // Users have numbers above 0 and groups below -1, so 5 and -7 can be found, but 0 and -1
    // cannot.
    return Found(edoc::Read("select kullanici_no, kullanici_isim, isim_soyad from kullanp where kullanici_no = $1 "
                            "and (kullanici_no > 0 or kullanici_no < -1) limit 1",
        {number}));
}

std::optional<TRestrictedUser> FindRestrictedGroup(const QString& code)
{
    // Only numbers below -1 are searched, so a user whose name equals the code is not taken for a
    // group.
    return Found(edoc::Read("select kullanici_no, kullanici_isim, isim_soyad from kullanp where kullanici_isim = $1 "
                            "and kullanici_no < -1 limit 1",
        {code}));
}
