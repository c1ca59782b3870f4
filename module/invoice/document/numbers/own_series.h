// The series in which the company numbers its e-documents.
#pragma once
#include "module/invoice/document/document.h"

// What a form offers as the number of a new document: the next one of the company's series for the e-document that it
// becomes. The proposed one stays where it fits, and where no series is set up ("GIB"). Who may use other numbers types
// them. An invoice is electronic if its customer takes e-invoices, else it goes to the e-archive; other kinds are
// e-waybills.
TGnlFatNo InOwnSeries(const PARAM& prm, TAltFat kind, bool electronic, const TGnlFatNo& proposed);
// The same for an export waybill, whose e-invoice bears its number.
TGnlFatNo InExportSeries(TAltFat kind, const TGnlFatNo& proposed);
// The next number of a series of e-documents, of which only the letters were typed. Empty: there is none of that name.
TGnlFatNo NextOfSeries(const PARAM& prm, TAltFat kind, const QString& letters);
