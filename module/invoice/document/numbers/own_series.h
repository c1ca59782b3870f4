// The series in which the company numbers its e-documents.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/links/edocument_records.h"

TEBelge SoldAs(const PARAM& prm, bool customerTakesEInvoices);
// What a form offers as the number of a new document: the next one of the company's series for the e-document that it
// becomes. The proposed one stays where it fits, where no series is set up ("GIB"), and where numbers are not checked.
TGnlFatNo InOwnSeries(const PARAM& prm, TAltFat kind, TEBelge becomes, const TGnlFatNo& proposed);
// The next number of a series of e-documents, of which only the letters were typed. Empty: there is none of that name.
TGnlFatNo NextOfSeries(const PARAM& prm, TAltFat kind, const QString& letters);
