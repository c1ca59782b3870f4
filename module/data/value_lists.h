// Lists of values as a multiple-choice picker writes them: CR "(" 'A','B' ")" CR.
#pragma once
#include <QStringList>

bool IsMultiValueText(const QString& text);
QString StripMultiValueMarks(const QString& text);
QStringList ValuesOfList(const QString& list);      // of 'A','B' without the marks
QString QuoteUnlessValueList(const QString& text);  // a value list unchanged, any other text in quotes
bool IsWrittenList(const QString& text);            // "('A','B')"
QStringList FilterValues(const QString& text);      // one code, or those of a picker in any of its forms, also "A;B"
// false for an empty text
bool CheckFilterValueExists(const QString& table, const QString& field, const QString& text);
