// The users of the database server. Each company has one that works for it and one that only reads for its users
// (reader.h); what neither may do, as bringing tables up to date and making companies, is the program's own.
#pragma once
#include "platform/database/connection.h"
#include <set>

namespace db {
class PostgresConnection;

// It reaches its company's tables and, of what all companies share, that company's rows: whatever text an administrator
// brings to the database, as a script or by a field of a form, ends there.
std::string CompanyRole(std::string_view company);
bool WorksApart(const Login& login);  // as such a role
// The same place in that company, as its role. Where the server's administrator has still to make that, the program's
// user works in its place.
Login WorkingIn(TKorvanBaseDbConnection& server, Login login, const std::string& company);
Login ProgramsOwn(Login login);  // on a connection that goes when it is idle
std::string ProgramsUser();
// Where a text of an administrator wants to work: on the session's own server as the session does, elsewhere as he
// says.
Login AskedFor(Login asked, const Login& own);

void MakeRoles(PostgresConnection& program, const Login& login);  // those of the login's company, where it may
void GrantRights(PostgresConnection& program, const std::string& company);
bool RightsAreMissing(TKorvanBaseDbConnection& program, const std::string& company);

// Documents are numbered and tasks begun under locks by name, which anybody may take: a query that did would stop all
// companies, and so would one that fills the disk. On the private server this ends it, in the database of that
// connection; a restored one has forgotten it.
void KeepReadersFromStoppingOthers(TKorvanBaseDbConnection& program, const Login& login);

// The server's administrator has still something to do for the company of this connection of the program.
bool IsLeftToAdministrator(TKorvanBaseDbConnection& program);
inline constexpr char kLeftToAdministrator[] =
    "Sunucunun yöneticisi \"korvan --server\" komutunun yazdıklarını psql ile çalıştırsın.";
// All that he has to do for these companies, to be handed to psql: the program's database and all users, each with the
// password that the program has for it. It may run again, when a company has come or a password has changed.
std::string ScriptForServer(const Login& program, const std::set<std::string>& companies);
}
