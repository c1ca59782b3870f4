// The e-waybill: a DespatchAdvice with its style sheet, from a saved waybill or from the API tables. Failures are
// EKorvanWarning. Nothing is written but by `store`.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"
struct TGnlEIrsaliye;

// The document takes the caller's carrier and drivers, when he has some, and its customer's name for e-documents.
UblNode BuildDespatch(TEDocConversion& conversion, TGnlFat& waybill);

UblNode BuildApiDespatch(TEDocConversion& conversion, const TGnlEIrsaliye& waybill);
// Loads the sales waybill of this key from the API tables, builds it, and answers what `store` answers.
QByteArray ConvertApiWaybill(int incKeyNo, TEDocCodes& codes, const TEDocStore& store);
