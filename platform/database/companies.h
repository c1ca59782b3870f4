// Companies of one's own, beside those that schema.h brings along.
#pragma once
#include "platform/database/connection.h"

namespace db {
bool HasCompany(const Login& login);
std::vector<std::string> CompaniesIn(TKorvanBaseDbConnection& database);  // as the login lists them
// With the rows that every company has and what "fill" adds, in one transaction: it is there whole or not at all.
// False: there is one of that name, perhaps since a moment ago. The name has to be fit for a schema.
bool CreateCompany(const Login& login, const std::function<void(TKorvanBaseDbConnection&)>& fill);
}
