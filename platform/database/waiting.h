// Nobody waits for a user while others wait for what his transaction holds.
#pragma once
#include <string>
class TKorvanBaseDbConnection;

namespace db {
// Whatever comes before the user says so first. With a transaction of this thread open a test fails there; on a user's
// machine errors.log names the question.
void BeforeWaitingFor(const std::string& answer);

// Of transactions that begin and end within the block: who only reads holds nobody up. He may calculate, or wait for a
// user who looks at his rows, as long as he likes.
class OnlyReading {
public:
    explicit OnlyReading(TKorvanBaseDbConnection& connection);
    ~OnlyReading();
    OnlyReading(const OnlyReading&) = delete;

private:
    TKorvanBaseDbConnection& connection;
};
}
