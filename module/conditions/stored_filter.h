// Restrictions that users built over stocks or customers and that conditions keep as text. Only what the restriction
// builder writes is run: columns of the view compared with values, joined by and, or, not and brackets.
#pragma once
#include <QSet>
#include <QStringList>

bool IsStoredFilter(const QString& text, const QString& view);
// Does this key belong to the restriction? An empty one takes every key that the view has. Anything else than a
// restriction raises.
bool PassesStoredFilter(const QString& text, const QString& view, const QString& keyColumn, const QString& key);
QSet<QString> KeysPassingStoredFilter(
    const QString& text, const QString& view, const QString& keyColumn, const QStringList& keys);
