// Kind, number and customer are the key of a document. Many tables hold it.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"

// Inside a transaction: all rows that belong to the document "from", and all references to it, get the key of "to". The
// kind stays. Its header row takes over official number, delivery customer and contract of "to" as well. Postings keep
// the old key: the next save of the document replaces them.
void MoveDocumentKey(TGnlFat& document, const TUstBilgiler& from, const TUstBilgiler& to);

// Deleted documents that were made of it, or brought its goods back, find it when they are restored. Of a document that
// was deleted itself, only those that were deleted before it: the others may mean one that had its number since.
void FollowInArchive(const TUstBilgiler& from, const TUstBilgiler& to, int deletedAs = 0);

// Before that: other documents that name it, and would write its old key back. Whoever has one of them on his screen
// reads it again before he saves.
void RaiseThoseThatName(const TUstBilgiler& document);
// And behind its own header the waybills of an invoice, or the lines of an order or offer, in the order in which
// whoever bills or delivers them holds them.
void HoldWaybillsAndLines(const TGnlFat& document, const TUstBilgiler& stored);

// Lines of orders to suppliers, in TBLSIPATRA, for the goods of a customer's order, or of these lines (STRA_SIPKONT) of
// it.
SqlPiece PurchasesFor(const TUstBilgiler& order, const QStringList& lines = {});
QString WeighingsOf(const TUstBilgiler& document);  // condition for its slips of the weighbridge, in TBLTARTIMBLG
