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

// No answer that a reader gets takes more memory than this, and no list that he reads in steps.
constexpr size_t kMostRead = 500'000'000;
size_t MemoryOf(const Result& answer);
[[noreturn]] void RaiseTooLarge(std::string sql);

// CurrentConnection() as a reader, on the session's branch.
TKorvanBaseDbConnection& CurrentReader();
}
