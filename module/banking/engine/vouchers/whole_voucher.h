// Whole general vouchers of the session's branch: each is saved, posted or deleted entirely or not at all.
#pragma once
#include "module/banking/rules/vouchers/general_voucher.h"
#include "module/invoice/posting/ledger/voucher_rows.h"

// Sets what the table does not hold, such as due dates and serials.
using TPrepareVoucherLine = std::function<void(TGenelDekont& line)>;

// Numbers the voucher and its lines, stores and posts them, and answers the number. These three join an open
// transaction, and raise.
int SaveNewVoucher(const QString& series, std::vector<TDekotraItem> lines, const TPrepareVoucherLine& prepare = {});
// The same under a number that the caller has taken (voucher_numbers.h). Answers the ledger's voucher, without a number
// where those are made later.
TFisNo SaveVoucherAs(
    const QString& series, int number, std::vector<TDekotraItem> lines, const TPrepareVoucherLine& prepare = {});
// Posts a stored voucher, in the place of what it has posted before.
TFisNo DekontEntegreEt(const QString& series, int number, const TPrepareVoucherLine& prepare = {});

struct TDeletedReceiptResult {
    bool IsDeleted = false;
    QString Description, SerialNo, ReceiptNo;
};
// A failure is not raised: the result tells it. After one, a caller with an open transaction rolls back.
TDeletedReceiptResult DekontSil(
    const QString& series, const QString& number, const QString& caption, bool withExportExpenses = false);
