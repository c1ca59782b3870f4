// The scenario of an invoice (ProfileID) and its type within it (InvoiceTypeCode).
#pragma once
#include "module/edoc/engine/ubl/conversion.h"

struct TInvoiceKind {
    QString Profile, TypeCode;
};
TInvoiceKind InvoiceKindOf(const TGnlFat& document, const TEDocOptions& options);  // raises for what cannot be

bool TaxesAreDeferred(const TGnlFat& document);  // sold to an exporter, who owes none of them; proformas as well
bool IsPublicSectorInvoice(const TGnlFat& document, const TEDocOptions& options);
bool IsTobaccoInvoice(const TGnlFat& document, const TEDocOptions& options);
bool IsSgkTaxNumber(const QString& taxNumber);  // of the social security institution

bool HasWithholdingCost(const TGnlFat& document);                    // withheld VAT stands as a negative extra cost 2
bool HasInvoiceWithholding(const TGnlFat& document, int lineIndex);  // -1: of any line
