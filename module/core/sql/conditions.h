// What stands after WHERE, put together from the fields of a filter. A bound that is empty adds nothing.
#pragma once
#include "module/core/format/dates.h"
#include "module/core/sql/literals.h"
#include <optional>

// Collects the parts of a WHERE text and joins them with And when Text is called. Add takes a
// finished condition; Equal, Within and IfBothEnds end in Compare, which asks IsGiven by the
// value's type and writes column, sign and value through Sql. These calls return the object, so
// they can be chained.
template <class T> struct TRangeBounds {  // both ends belong to it
    T from{}, to{};
};
using TTextBounds = TRangeBounds<QString>;
using TDateBounds = TRangeBounds<QDateTime>;
using TNumberBounds = TRangeBounds<std::optional<double>>;

class TFilterConditions {  // columns are the program's own names, never what somebody typed
public:
    TFilterConditions& Add(const QString& condition)
    {
        // The brackets keep an Or inside the condition from reaching past the And that joins the
        // parts.
        if (IsGiven(condition))
            parts += '(' + condition + ')';
        return *this;
    }
    TFilterConditions& Equal(const QString& column, const QString& value) { return Compare(column, "=", value); }
    template <class T> TFilterConditions& Within(const QString& column, const TRangeBounds<T>& bounds)
    {
        return Compare(column, ">=", bounds.from).Compare(column, "<=", bounds.to);
    }
    TFilterConditions& IfBothEnds(const QString& column, const TTextBounds& codes)
    {
        return IsGiven(codes.from) && IsGiven(codes.to) ? Within(column, codes) : *this;
    }
    // Without parts this is 1 = 1, so that a statement may write WHERE in front of it regardless.
    SqlPiece Text() const { return {parts.isEmpty() ? QString("1 = 1") : parts.join(" And ")}; }

private:
    static bool IsGiven(const QString& text) { return !text.trimmed().isEmpty(); }
    static bool IsGiven(const QDateTime& day) { return !IsZeroDate(day); }
    // Zero is a bound like any other number; a missing one is stopped earlier, by the optional's
    // Compare.
    static bool IsGiven(double) { return true; }
    TFilterConditions& Compare(const QString& column, const char* sign, const auto& value)
    {
        if (IsGiven(value))
            parts += Sql("%1 %2 %3", SqlPiece{column}, SqlPiece{sign}, value);
        return *this;
    }
    TFilterConditions& Compare(const QString& column, const char* sign, const std::optional<double>& number)
    {
        return number ? Compare(column, sign, *number) : *this;
    }
    QStringList parts;
};
