// All that comes back for what was sent to the server at once.
#pragma once
#include "platform/database/postgres/results.h"
struct pg_conn;

namespace db {
struct Sent {
    std::string_view text;                // of the caller
    size_t before = 0;                    // so many statements stand before it, and he gets no answers to them
    bool rowByRow = false;                // for a reader: it ends before it is too large
    std::function<void()> sendRows = {};  // called when the server asks for the rows of a COPY
};
struct Answers {
    std::vector<std::unique_ptr<Result>> results{};
    Answer refusal{};  // the first error, if there was one
    bool tooLarge = false, changedTable = false;
};
Answers ReadAnswers(pg_conn* server, const Sent& sent);
}
