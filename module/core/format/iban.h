// Check digits of international account numbers (ISO 13616).
#pragma once
#include <QString>

bool IBANCheckDigitsFit(const QString& IBAN);  // of digits and capitals
