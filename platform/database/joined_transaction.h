// For work that is whole by itself, and also a part of a larger deed.
#pragma once
#include "platform/database/connection.h"

namespace db {
class JoinedTransaction {  // the open transaction, which its owner ends; without one, a transaction of its own
public:
    explicit JoinedTransaction(TKorvanBaseDbConnection& connection)
    {
        if (!connection.inTransaction())
            own.emplace(connection);
    }
    void commit()
    {
        if (own)
            own->commit();
    }
private:
    std::optional<Transaction> own;
};
}
