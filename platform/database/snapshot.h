// For work that reads many tables which must fit together.
#pragma once
#include "platform/database/connection.h"

namespace db {
// Until the end of the block all reads see the database as the first one found it, whatever others save meanwhile.
// Within an open transaction nothing changes.
class Snapshot {
public:
    explicit Snapshot(TKorvanBaseDbConnection& owner);
    ~Snapshot();
    Snapshot(const Snapshot&) = delete;

private:
    TKorvanBaseDbConnection* connection = nullptr;
};
}
