// The rows of a SELECT as they are asked for, all as they were when it began. It reads on a connection of its own, so
// that no transaction of the user waits for it. PostgreSQL only.
#pragma once
#include "platform/database/connection.h"

class TSteppedReading {
public:
    static bool Possible(const QString& sql);  // one statement that only reads
    TSteppedReading(std::shared_ptr<TKorvanBaseDbConnection> connection, const QString& sql, bool asUser);
    std::unique_ptr<db::Result> Read(int rows);  // fewer than asked for: that was all
private:
    struct Reader;  // the transaction that the open readings of a connection share
    std::shared_ptr<Reader> reader;
    std::string name, declaration;  // the declaration goes with the first rows
    bool asUser;                    // by a reader's connection, which takes one statement at a time
    size_t read = 0;                // its bytes
};
