// A received e-invoice may have been typed in already, as a purchase invoice, a general voucher or a cash record. And
// what it stands for may be cancelled outside the system.
#pragma once
#include "module/edoc/engine/documents/document_row.h"

// False: nothing bears its number, or more than one record does. Raises when another user has booked it meanwhile.
bool MatchEInvoice(const TEDocumentRow& invoice);
void UndoDocumentMatch(const TEDocumentRow& document, bool waybill);  // what it stood for stays
QString VoucherOf(const TEDocumentRow& invoice);     // "GD/1", that it was booked as; empty: it was not
void DeleteVoucherOf(const TEDocumentRow& invoice);  // the e-invoice waits again

// The day on which the other side first answered, be it only its system; invalid: it has not.
QDateTime GetFirstResponseDate(const TEDocumentRow& invoice);

enum class TOwnDocument { Stays, IsDeleted };
// All or nothing: the invoice bears the date, and the document or voucher that it stands for goes, if that is wanted.
// It still names its number afterwards. Raises EKorvanWarning with the reason.
void CancelOutsideInvoice(const TEDocumentRow& invoice, const QDateTime& date, TOwnDocument document);
