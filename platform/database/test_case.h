// While a TestCase lives, the registry hands out its connection. Only platform/database includes this.
#pragma once
#include "platform/database/connection.h"

namespace db {
std::shared_ptr<TKorvanBaseDbConnection> ConnectionOfCase(const Login& login);      // null outside a test case
TKorvanBaseDbConnection* OwnConnectionOfCase();
}
