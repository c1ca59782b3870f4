// A list as one bound value, for "= any($1::text[])" and "unnest($1::text[], $2::int[])".
#pragma once
#include "platform/database/connection.h"
#include <QStringList>

// {"A","B",NULL}, as the server reads it; "value" tells the text of an item, and an empty one is NULL
template <class T> db::Cell ArrayCell(const T& items, auto value)
{
    std::string array = "{";
    for (const auto& item : items) {
        QString text = value(item);
        if (text.isEmpty())
            array += "NULL,";
        else
            array += '"' + text.replace('\\', "\\\\").replace('"', "\\\"").toStdString() + "\",";
    }
    if (array.size() > 1)
        array.pop_back();
    return array + '}';
}
inline db::Cell ArrayCell(const QStringList& texts)
{
    return ArrayCell(texts, [](const QString& text) { return text; });
}
