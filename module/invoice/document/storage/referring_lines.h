// Other documents name a document by its number: deliveries their order, invoices their waybill, returns their invoice.
// Which lines do, and how they keep up when it gets another number.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"

// These lines, as conditions. "line" is the alias of TBLSTHAR.
SqlPiece DeliveriesOf(const TUstBilgiler& order, const char* line);
SqlPiece InvoicedOfWaybill(const TUstBilgiler& waybill);  // in TBLSTHAR
SqlPiece SentByTransfer(const TUstBilgiler& transfer);    // in TBLKALEMDETAY: lines of other branches' orders
// In TBLSIPATRA: lines of orders to suppliers, for the goods of a customer's order, or of these lines (STRA_SIPKONT) of
// it.
SqlPiece PurchasesFor(const TUstBilgiler& order, const QStringList& lines = {});
// Offers and orders name the request that they come from, orders their offer as well.
SqlPiece OrdersMadeOf(const TUstBilgiler& offer);    // in TBLSIPATRA
SqlPiece OffersMadeOf(const TUstBilgiler& request);  // in TBLTEKLIFTRA
const char* ColumnOfOffer(TAltFat offer);            // that names it
QString WeighingsOf(const TUstBilgiler& document);   // in TBLTARTIMBLG: its slips of the weighbridge

// Before a document gets another key: whoever has one of those that name it on his screen reads it again before he
// saves. He would write the old key back.
void MakeStaleThoseThatName(const TUstBilgiler& document);

// Deleted documents that name it find it when they are restored. Of a document that was deleted itself, only those that
// were deleted before it: the others may mean one that had its number since.
std::vector<std::string> ChangesInArchive(const TUstBilgiler& from, const TUstBilgiler& to, int deletedAs = 0);
