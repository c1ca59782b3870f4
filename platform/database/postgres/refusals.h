// What the server refuses, in words for whoever asked.
#pragma once
#include "platform/database/postgres/answers.h"

namespace db {
// "answers" tells of an error, which came from that statement.
[[noreturn]] void RaiseRefusal(
    const Answers& answers, std::string_view sql, std::span<const Cell> values, const Login& login);
}
