// What was bought is sold on: a sales invoice or waybill with the lines of another document, at sales prices.
#pragma once
#include "module/invoice/document/storage/document_copy.h"

// As CopyDocument, which it is but for kind and prices. The source stays as it is.
bool SatisBelgesiOlustur(TGnlFat& source, TAltFat kind, TDocumentCopy& copy);
