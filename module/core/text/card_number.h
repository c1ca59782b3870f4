// Numbers of credit cards.
#pragma once
#include <QString>

inline bool KrediKartNoDogrula(const QString& number)  // sixteen digits that pass Luhn's check
{
    int sum = 0;
    for (int i = 0; i < number.size(); i++) {
        const int digit = number[i].unicode() - '0', counted = i % 2 ? digit : 2 * digit;
        if (digit < 0 || digit > 9)
            return false;
        sum += counted / 10 + counted % 10;
    }
    return number.size() == 16 && sum % 10 == 0;
}
