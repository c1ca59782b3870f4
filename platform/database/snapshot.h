// Reading while others write.
#pragma once
#include "platform/database/connection.h"

namespace db {
// In a transaction in which all statements see the database as it was at the first one.
void InSnapshot(TKorvanBaseDbConnection& connection, const std::function<void()>& read);
// For conditions that somebody stored: whatever they call, nothing can be written. A statement that holds one binds at
// least one value, so that the server takes no second statement with it.
void InReadOnlySnapshot(TKorvanBaseDbConnection& connection, const std::function<void()>& read);
}
