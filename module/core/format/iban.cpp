#include "module/core/format/iban.h"

// Country and check digits go to the end, and a letter counts as two digits, A as 10.
bool IBANCheckDigitsFit(const QString& IBAN)
{
    int remainder = 0;
    for (const QChar c : QString(IBAN.mid(4) + IBAN.left(4)))
        remainder = (c.isUpper() ? remainder * 100 + c.unicode() - 'A' + 10 : remainder * 10 + c.digitValue()) % 97;
    return remainder == 1;
}
