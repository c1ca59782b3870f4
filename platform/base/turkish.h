// Turkish texts in lists: their order, and the search in them.
#pragma once
#include <QString>
#include <compare>

// Two keys compare (<) as the texts do in the Turkish alphabet without regard to case; codes with digits keep the order
// of their digits.
QString SortKey(const QString& text);
// As the columns of a database are sorted: two texts that differ are never equal.
std::strong_ordering TurkishOrder(std::string_view a, std::string_view b);
inline bool ComesBefore(const QString& a, const QString& b)
{
    return TurkishOrder(a.toStdString(), b.toStdString()) < 0;
}

// For "contains": without case, and a letter is found with and without its marks, since many people type "sube" for
// "şube".
QString SearchText(const QString& text);
void AddSearchText(std::string& to, std::string_view utf8);  // the same for texts as a database sends them
// The same as a regular expression, with which a database searches: no sign of the text has a meaning of its own.
QString SearchPattern(const QString& text);
