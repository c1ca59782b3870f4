// Reading while others write.
#pragma once
#include "platform/database/connection.h"

namespace db {
// In a transaction in which all statements see the database as it was at the first one.
void InSnapshot(TKorvanBaseDbConnection& connection, const std::function<void()>& read);
}
