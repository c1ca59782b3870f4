// How and when an invoice is to be paid, as its design tells.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"

void BuildPaymentTermsFromDesign(UblNode invoice, const TDesignValues& design, const QString& currency);
void FillPaymentMeans(UblNode invoice, const TDesignValues& design, const QString& code);  // none without a code
void FillPublicPaymentMeans(UblNode invoice, const TDesignValues& design);                 // raises without an IBAN
void FillDesignPaymentMeans(UblNode invoice, const TDesignValues& design);  // of other invoices; none without a code
