/*
 * Keeps digits and '*', then stars out the middle: 16 digits get six stars. Masking twice changes
 * nothing.
 */
#include "module/core/format/card_numbers.h"

QString KartNoKodla(const QString& KartNo)
{
    QString digits;
    for (const QChar c : KartNo)
        if (c.isDigit() || c == '*')
            digits += c;
    return digits.size() <= 10 ? digits : digits.left(6) + QString(digits.size() - 10, '*') + digits.right(4);
}
