// Columns that users define for themselves are SQL that stands in a table. Such a text may calculate and look up a
// value; it can do nothing else, whoever wrote it there.
#pragma once
#include <QString>

// One expression: columns, values, arithmetic, CASE, well-known functions, and sub-selects on the company's tables as
// its branches see them. No further statement, no comment, no function with an effect.
bool IsColumnExpression(const QString& text);
