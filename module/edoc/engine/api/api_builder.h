// An invoice of the API tables as a UBL-TR invoice, under the present rules or the older ones. Each routine answers
// what `store` answers and raises EKorvanWarning; once the work has begun, its text names the step.
#pragma once
#include "module/edoc/engine/records/api_invoice.h"
#include "module/edoc/engine/ubl/conversion.h"

// Amounts are shown in the invoice's own currency, whatever the options say. `designNo` counts with Dorbex alone.
QByteArray FaturaToEfaturaAPIUBL(
    const TGnlEFatura& source, TEDocOptions options, TEDocCodes& codes, const TEDocStore& store, int designNo = -1);
// Loads the sales invoice of this key first.
QByteArray ConvertApiInvoice(
    int incKeyNo, const TEDocOptions& options, TEDocCodes& codes, const TEDocStore& store, int designNo = -1);
