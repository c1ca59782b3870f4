// Purchase waybills may go to the ledger before their invoice: their goods wait on an account there. An invoice that
// was made of such waybills alone has its goods on that account, and its header says so; any other has them as bought.
// A voucher beside its own takes back what the waybills had posted for them, and brings the goods of the first kind to
// their accounts. So the ledger has them as they were billed, whatever their waybills say.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/posting/ledger/posting_record.h"

bool IsPostedWaybill(const TUstBilgiler& header);
QString PostedGoodsKey(const TUstBilgiler& invoice);  // of that voucher

// Inside a transaction, after what posts and what sets waybills aside: the save of an invoice or a waybill, whatever
// gives an invoice other goods of waybills, and the end of a waybill.
void BalancePostedGoods(const TGnlFat& document);

// Waybills that lose a part of their goods with a deleted document: their own rest, or what an invoice had billed. The
// others stay posted.
class TShrunkPostings {
public:
    explicit TShrunkPostings(const TGnlFat& deleted);  // while its lines are there
    void Post() const;                                 // after its own posting

private:
    const int branch;
    std::vector<std::pair<QString, std::vector<Enteg_rec>>> vouchers;
};
