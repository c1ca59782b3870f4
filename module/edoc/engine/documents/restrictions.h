// What a user, or the users of a group, see of the received e-invoices: one comparison for a column of the customers'
// cards or of the invoices' headers. Administrators write it as SQL.
#pragma once
#include <QStringList>

inline const QStringList kRestrictedTables{"TBLCASABIT", "TBLEFATMAS"};
QStringList ColumnsOfRestricted(const QString& table);
// Why it cannot be used, for the user; empty: it can. It is tried out.
QString ObjectionToRestriction(const QString& table, const QString& column, const QString& condition);

struct TRestrictedUser {
    int number = 0;  // above 0 a user, below -1 a group
    QString code, name;
    bool IsGroup() const { return number < -1; }
};
std::optional<TRestrictedUser> FindRestrictedUser(int number);
std::optional<TRestrictedUser> FindRestrictedGroup(const QString& code);
