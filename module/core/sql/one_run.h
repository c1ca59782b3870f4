// A run works on many documents: while this lives, it asks once what the company's own cards and settings say.
//
//     const TOneRun run;
//     for (const QString& number : numbers)  // AskOnce(DefaultCashRegisterQuestion()) goes to the server once
//         Convert(number);
#pragma once
#include "module/core/sql/questions.h"
#include <map>

class TOneRun {
public:
    TOneRun();
    ~TOneRun();
    TOneRun(const TOneRun&) = delete;
private:
    friend std::shared_ptr<const CachedRows> ReadOnce(const db::Bound& statement);
    std::map<std::string, std::shared_ptr<const CachedRows>> known;
    TOneRun* const outer;
};

// For rows that no document changes, and that no save relies on. Outside a run they are read each time.
std::shared_ptr<const CachedRows> ReadOnce(const db::Bound& statement);
template <class T> T AskOnce(const TQuestion<T>& question) { return question.Answer(*ReadOnce(question.Statement)); }
