// Conditions that stand in tables, settings and files as text. Only plain ones may run: columns compared with values,
// joined by and, or, not and brackets, as the restriction builder writes them. Functions, sub-selects, comments and
// further statements are none.
#pragma once
#include <QString>
#include <functional>

// without the table's alias, in capital letters
bool IsPlainCondition(const QString& text, const std::function<bool(const QString& column)>& isColumn);
