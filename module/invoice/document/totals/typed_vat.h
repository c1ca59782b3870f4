// VAT that somebody types over the calculated one, as the supplier's paper has it.
#pragma once
#include "module/invoice/document/document.h"

// By rate, as the lines yield it.
double VatOfRates(const TGnlFat& document);
// Others round line by line, so a kurus a line, or a cent of the document's currency, is rounding. More is a slip.
bool IsMoreThanRounding(const TGnlFat& document, long double difference);
