// From a user's name and password to a session.
#pragma once
#include "platform/database/connection.h"
#include <QString>
#include <optional>
class CachedRows;
class TBasisClass;

struct TLoginRequest {
    QString user, password;
    int branch = 0;
    QString company;                // empty: the one of the machine settings
    std::optional<int> language{};  // 0 Turkish, 1 English: kept for him; none: the one that he has chosen before
};
std::unique_ptr<TBasisClass> LogIn(const TLoginRequest& request);  // EKorvanWarning says why not
// in a database other than the machine's
std::unique_ptr<TBasisClass> LogIn(const TLoginRequest& request, const db::Login& database);
// For work that a user has ordered beforehand, as a scheduled task: no password is asked. Never for a number from
// outside.
std::unique_ptr<TBasisClass> LogInAs(int user, int branch, const db::Login& company);
// His row of TBLKULLANP. Without Turkish keys an İ is typed as I, and old names were stored so: the name as it was
// typed comes first. Of a user's rows the branch's own does, then the one for all branches.
CachedRows UserNamed(TKorvanBaseDbConnection& connection, const QString& name, int branch);
QString PasswordHash(const QString& password);  // salted and slow, as TBLKULLANP holds it
bool PasswordFits(const QString& password, const std::string& storedHash);
