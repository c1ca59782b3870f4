// Questions to the database that do not wait for one another's answers go there in one round trip.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include <functional>
#include <tuple>

template <class T> struct TQuestion {
    QString Statement;
    std::function<T(const CachedRows& rows)> Answer;
    std::vector<db::Cell> Values = {};  // $1, $2 ... in the statement
};

template <class T> T Ask(const TQuestion<T>& question)
{
    return question.Answer(CachedRows(Database().run(question.Statement.toStdString(), question.Values)));
}

template <class... T> std::tuple<T...> AskTogether(const TQuestion<T>&... questions)
{
    auto results = Database().runMany(std::vector{db::Bound{questions.Statement.toStdString(), questions.Values}...});
    auto next = results.begin();
    return {questions.Answer(CachedRows(std::move(*next++)))...};
}
