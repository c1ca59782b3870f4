// Questions to the database that do not wait for one another's answers go there in one round trip.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include <functional>
#include <tuple>

template <class T> struct TQuestion {
    using TAnswer = std::function<T(const CachedRows& rows)>;
    TQuestion(db::Bound statement, TAnswer answer) : Statement(std::move(statement)), Answer(std::move(answer)) {}
    TQuestion(const QString& sql, TAnswer answer) : TQuestion(db::Bound{sql.toStdString()}, std::move(answer)) {}
    db::Bound Statement;
    TAnswer Answer;
};

template <class T> T Ask(const TQuestion<T>& question)
{
    return question.Answer(CachedRows(Database().run(question.Statement)));
}

template <class... T> std::tuple<T...> AskTogether(const TQuestion<T>&... questions)
{
    auto results = Database().runMany(std::vector{questions.Statement...});
    auto next = results.begin();
    return {questions.Answer(CachedRows(std::move(*next++)))...};
}
