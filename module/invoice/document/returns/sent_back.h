// Returns that come as e-invoices.
#pragma once
#include "module/invoice/document/document.h"

// A customer's e-invoice refers to our invoices by their official numbers: each line is given the one that holds its
// goods. False: some goods are in none of them, or only in several together, and somebody has to decide.
bool NameReturnedInvoices(TGnlFat& document, QStringList officialNumbers);
// The same for the line that is being typed, whose goods have got another name since. False: it brings back none.
bool NameReturnedInvoice(TGnlFat& document, TGnlKalem& typed, const TGnlKalem* replaced);
// What our e-invoice calls the invoices that the lines name: a supplier does not know the numbers that we gave his.
QHash<QString, QString> OfficialNumbersOfReturned(const TGnlFat& document);
