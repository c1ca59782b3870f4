// The e-producer receipt: a CreditNote with its style sheet. The company that buys stands as the supplier, the farmer
// as the customer. Failures are EKorvanWarning. Nothing of the receipt is written but by `store`.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"
class TEMustGenelItem;

UblNode BuildProducerReceipt(TEDocConversion& conversion, const TEMustGenelItem& receipt);

// Loads the receipt of this number, asks its design, builds it, and answers what `store` answers.
using TDesignOfProducer = std::function<TDesignChoice(const QString& CariKod)>;
QByteArray ConvertProducerReceipt(
    const QString& number, TEDocCodes& codes, const TDesignOfProducer& designOf, const TEDocStore& store);
