// Keys of rows inside a statement.
#pragma once
#include <QStringList>

// "(3,7)" for IN. No key gives (NULL), which fits nothing, also after NOT IN.
template <class Keys = std::initializer_list<int>> QString KeyList(const Keys& keys)
{
    QStringList numbers;
    for (const int key : keys)
        numbers += QString::number(key);
    return '(' + (numbers.isEmpty() ? "NULL" : numbers.join(',')) + ')';
}
