// Whether a row in memory lies within a range that somebody typed, as TFilterConditions::Within asks the database.
#pragma once
#include "module/core/sql/conditions.h"
#include "platform/base/turkish.h"

inline bool IsWithin(const QString& text, const TTextBounds& bounds)
{
    return (bounds.from.isEmpty() || !ComesBefore(text, bounds.from))
        && (bounds.to.isEmpty() || !ComesBefore(bounds.to, text));
}
