// What PostgreSQL answers to one statement.
#pragma once
#include "platform/database/connection.h"
struct pg_result;

namespace db {
struct ClearAnswer {
    void operator()(pg_result* answer) const;
};
using Answer = std::unique_ptr<pg_result, ClearAnswer>;

std::unique_ptr<Result> ResultOf(Answer answer);
std::unique_ptr<Result> EmptyResult();

// Rows that come one by one, so that they end before there are too many.
class GatheredRows {
public:
    bool add(const pg_result* row);  // false: with it there would be too much
    Answer take(Answer end);         // all of them; an answer without rows is its own end

private:
    Answer rows;
};
}
