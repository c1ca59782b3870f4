// Users, their groups and rights by program, as an administrator keeps them. A user has a row in each of his branches,
// a group in every one; a right that is given here holds in all of them.
#pragma once
#include "module/core/session/session_state.h"
#include <vector>

class TKorvanBaseDbConnection;

struct TAccount {
    int Number = 0;  // above 0 a user, below -1 a group; 0: not stored yet
    bool IsGroup = false;
    QString Name, FullName, Email, Phone;
    int Group = 0;  // 0: none
    bool Administrator = false, Active = true;
    int Deputy = 0;                 // has his rights, and decides on what waits for him; 0: nobody
    QDateTime AwayFrom, AwayUntil;  // on these days
    std::vector<int> Branches;
    bool operator==(const TAccount&) const = default;
};
inline constexpr int Everybody = -1;

struct TProgramRights {
    int Module = 0, Program = 0;
    bool View = false, Record = false, Change = false, Delete = false, Excel = false, Print = false;
    QString PostAtOnce, Reverse;  // E or H; empty: as the company does
    QDateTime First, Last;        // the days that may be written; both or none
    int From = 0;                 // whose row decides: his own, his group's, everybody's; 0: there is none
    bool Any() const { return View || Record || Change || Delete || Excel || Print; }
};

inline constexpr int ShortestPassword = 6;

// Within a transaction: nobody else changes an account until it ends. EKorvanWarning unless the user is an
// administrator, whatever his session says: that may be older.
void HoldAccounts();
std::vector<TAccount> ReadAccounts();                             // users, then groups, by their names
std::vector<TProgramRights> ReadRights(const TAccount& account);  // that he, his group or everybody has
// With the rights that were changed, in one transaction. An empty password leaves the stored one. EKorvanWarning when
// somebody has changed the account since it was read, and when no administrator would be left. Returns its number.
int SaveAccount(const TAccount& account, const TAccount& asRead, const QString& password = {},
    const std::vector<TProgramRights>& rights = {});
void DeleteGroup(int group);  // EKorvanWarning while it has users

QString ApprovalPathsOf(int user);  // on which records wait for him
QString TasksOf(int user);          // that run by themselves with his rights

void DropOwnRights(const TAccount& account);  // those of his group count again

void ChangeOwnPassword(const QString& old, const QString& wanted);
// Without a session, for the owner of the database. EKorvanWarning when there is no such administrator.
QStringList AdministratorsOf(TKorvanBaseDbConnection& company);
void GiveNewPassword(TKorvanBaseDbConnection& company, const QString& administrator, const QString& password);
