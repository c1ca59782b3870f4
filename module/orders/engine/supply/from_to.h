// A range that the user gives in two fields.
#pragma once
#include "module/core/sql/literals.h"

template <class T> struct TFromTo {  // both ends belong to it
    T first{}, last{};
};

inline QString AndWithin(const QString& column, const TFromTo<QDateTime>& days)
{
    return Sql(" And %1 Between %2 And %3", SqlPiece{column}, days.first, days.last);
}

inline QString AndWithin(const QString& column, const TFromTo<QString>& codes)  // an empty end is open
{
    const auto end = [&](const char* comparison, const QString& code) {
        return code.trimmed().isEmpty()
            ? QString()
            : Sql(" And %1 %2 %3", SqlPiece{column}, SqlPiece{comparison}, code);
    };
    return end(">=", codes.first) + end("<=", codes.last);
}
