// What a company needs to number and send e-documents: given when it is made, or when it begins with them later.
#pragma once
#include "platform/database/connection.h"
#include <QString>

// Their three letters begin with these two: F for e-invoices, A for e-archive, I for e-waybills.
void GiveEDocumentSeries(TKorvanBaseDbConnection& connection, int branch, const QString& letters);
// With it the series Y for answers to e-waybills, and the company's mailboxes as the authority's lists name them, until
// their next renewal. Where they name the company already, they are right; so is what the branch has. The head office
// must have its tax number and its e-mail address.
void BeginEDocuments(TKorvanBaseDbConnection& connection, int branch, const QString& letters);
