// A run works on many documents: while this lives, it asks once what cards and settings say. Windows that work in
// between ask for themselves, and the run asks anew after them.
//
//     const TOneRun run;
//     for (const QString& number : numbers)  // AskOnce(DefaultCashRegisterQuestion()) goes to the server once
//         Convert(number);
#pragma once
#include "module/core/sql/questions.h"
#include "platform/base/session_turns.h"
#include <map>

class TOneRun {
public:
    TOneRun();
    ~TOneRun();
    TOneRun(const TOneRun&) = delete;
private:
    friend std::vector<std::shared_ptr<const CachedRows>> ReadOnce(const std::vector<db::Bound>& statements);
    std::map<std::string, std::shared_ptr<const CachedRows>> known;
    TSessionTurn turn = SessionTurn();
    TOneRun* const outer;
};

// For rows that no document changes, and that may be as old as the run. Outside a run they are read each time. What
// isn't known yet goes to the server together.
std::vector<std::shared_ptr<const CachedRows>> ReadOnce(const std::vector<db::Bound>& statements);
inline std::shared_ptr<const CachedRows> ReadOnce(const db::Bound& statement)
{
    return ReadOnce(std::vector{statement})[0];
}

template <class... T> std::tuple<T...> AskTogetherOnce(const TQuestion<T>&... questions)
{
    const auto rows = ReadOnce(std::vector{questions.Statement...});
    auto next = rows.begin();
    return {questions.Answer(**next++)...};
}
template <class T> T AskOnce(const TQuestion<T>& question) { return std::get<0>(AskTogetherOnce(question)); }
