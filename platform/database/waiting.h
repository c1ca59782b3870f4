// Nobody waits for a user while others wait for what his transaction holds.
#pragma once
#include <string>

namespace db {
// Whatever comes before the user says so first. With a transaction of this thread open a test fails there; on a user's
// machine errors.log names the question.
void BeforeWaitingFor(const std::string& answer);
}
