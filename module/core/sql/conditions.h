// What stands behind WHERE, put together from the fields of a filter. A bound that is empty adds nothing.
#pragma once
#include "module/core/sql/literals.h"
#include <optional>

template <class T> struct TRangeBounds {
    T from{}, to{};
};
using TTextBounds = TRangeBounds<QString>;
using TDateBounds = TRangeBounds<QDateTime>;
using TNumberBounds = TRangeBounds<std::optional<double>>;

class TFilterConditions {  // columns are the program's own names, never what somebody typed
public:
    void Add(const QString& condition)
    {
        if (!condition.trimmed().isEmpty())
            parts += '(' + condition + ')';
    }
    void Equal(const char* column, const QString& value) { Compare(column, "=", value); }
    template <class T> void Within(const char* column, const TRangeBounds<T>& bounds)
    {
        Compare(column, ">=", bounds.from);
        Compare(column, "<=", bounds.to);
    }
    SqlPiece Text() const { return {parts.isEmpty() ? QString("1 = 1") : parts.join(" And ")}; }

private:
    void Compare(const char* column, const char* sign, const QString& value)
    {
        if (!value.isEmpty())
            parts += Sql("%1 %2 %3", SqlPiece{column}, SqlPiece{sign}, value);
    }
    void Compare(const char* column, const char* sign, const QDateTime& day)
    {
        if (day.isValid())
            parts += Sql("%1 %2 %3", SqlPiece{column}, SqlPiece{sign}, day);
    }
    void Compare(const char* column, const char* sign, std::optional<double> number)
    {
        if (number)
            parts += Sql("%1 %2 %3", SqlPiece{column}, SqlPiece{sign}, *number);
    }
    QStringList parts;
};
