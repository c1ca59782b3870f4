// A saved sales invoice as a UBL-TR 1.2 invoice: e-invoice or e-archive invoice, of every profile and type.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"

// With another UBLVersion than 1 it follows the older rules.
// The document is loaded, and its totals are calculated in the currency that is to be shown (TDocumentConverter does
// both). It keeps its customer's name for e-documents and, as a tobacco invoice, the special code 806. Answers what
// `store` answers; every failure, that of `store` too, is an EKorvanWarning that names the step.
QByteArray FaturaToEfaturaUBL(
    TEDocConversion& conversion, TGnlFat& document, const TEDocStore& store, const QString& attachList = {});
