// The numbers by which the tax authority knows companies (ten digits) and people (eleven).
#pragma once
#include <QString>

inline bool HasTaxDigits(const QString& text, qsizetype count)
{
    return text.size() == count && std::ranges::all_of(text, [](QChar c) { return c >= u'0' && c <= u'9'; });
}

// Both end in check digits: one of a company, two of a person.
inline bool TaxNumberIsValid(const QString& text)
{
    const auto digit = [&](int i) { return text[i].unicode() - u'0'; };
    int sum = 0;
    if (HasTaxDigits(text, 10)) {
        for (int i = 0; i < 9; i++) {
            const int moved = (digit(i) + 9 - i) % 10;
            sum += moved && (moved << (9 - i)) % 9 == 0 ? 9 : (moved << (9 - i)) % 9;
        }
        return (10 - sum % 10) % 10 == digit(9);
    }
    if (!HasTaxDigits(text, 11) || text[0] == u'0')
        return false;
    int odd = 0, even = 0;
    for (int i = 0; i < 9; i++)
        (i % 2 ? even : odd) += digit(i);
    for (int i = 0; i < 10; i++)
        sum += digit(i);
    return ((odd * 7 - even) % 10 + 10) % 10 == digit(9) && sum % 10 == digit(10);
}
