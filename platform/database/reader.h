// The one door for statements that hold a text of a user: his queries, own columns and stored conditions.
#pragma once
#include "platform/database/connection.h"

namespace db {
// The same place with a login of its own, which may read what its company's users see and nothing else: no password, no
// other company, no file of the server. Whatever runs there is one statement, by the protocol, in a transaction that
// only reads and is never committed.
Login ReaderOf(Login login);
bool IsReader(const Login& login);
std::string ReaderRole(std::string_view company);
std::string MakingOf(const std::string& reader, const std::string& program);  // the statement, for an administrator

// Documents are numbered and tasks begun under locks by name, which anybody may take: a query that did would stop all
// companies, and so would one that fills the disk. On the private server this ends it, in the database of that
// connection; a restored one has forgotten it.
void KeepReadersFromStoppingOthers(TKorvanBaseDbConnection& program, const Login& login);

// What the server's administrator still has to do for the company of this connection of the program; empty: nothing.
std::string LeftToAdministrator(TKorvanBaseDbConnection& program);

// CurrentConnection() as a reader, on the session's branch.
TKorvanBaseDbConnection& CurrentReader();
}
