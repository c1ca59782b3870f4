// What the rows of a voucher line are called.
#pragma once
#include "module/banking/rules/vouchers/general_voucher.h"

enum class TVoucherText : uint8_t {  // as a company's own library of descriptions numbers them
    CustomerLedger = 6,
    CustomerMovement = 9,
    Withholding = 31,
    Fund = 33,
    Vat = 35,
    BankMovement = 38,
    Ledger = 94,
    Deleted = 95
};
QString OwnVoucherText(TVoucherText source, const TDekotraItem& line, const QString& text);  // the text, without one

// The line's description; where the company wants it, cut so that series, number and the tag fit into the width.
QString NumberedVoucherText(const TGenelDekont& line, int width, const QString& tag = {});
QString VoucherLedgerText(const TGenelDekont& line, TVoucherText source, const QString& tag = {});
QString VoucherMovementText(const TGenelDekont& line, TVoucherText source);

inline constexpr int ExportExpenseCount = 27;
QString ExportExpenseName(int type);  // from 1
