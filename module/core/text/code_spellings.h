// Cards keep a code as it was once typed, and whoever looks for them types it in his own way: these are tried in turn.
#pragma once
#include "module/core/text/text.h"
#include <QHash>

inline QStringList CodeSpellings(const QString& typed)  // as typed, in Turkish capitals, in plain ones
{
    QStringList spellings{typed, UpperCaseForDB(typed), typed.toUpper()};
    spellings.removeDuplicates();
    return spellings;
}

// The first that is known; none: as typed.
template <class T> QString SpellingAmong(const QHash<QString, T>& known, const QString& typed)
{
    for (const QString& spelling : CodeSpellings(typed))
        if (known.contains(spelling))
            return spelling;
    return typed;
}
