// Taking back what vouchers wrote, in the caller's transaction. A locked customer or bank account refuses by name, as
// an EKorvanWarning.
#pragma once
#include "module/banking/rules/vouchers/voucher_line.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/ledger/provider.h"

// Each takes a condition on its table of all branches.
void RemoveStockMovements(const SqlPiece& condition);  // with their serials
void RemoveCustomerMovements(const SqlPiece& condition);
void RemoveBankMovements(const SqlPiece& condition);

// Locks the header of the session's branch. Nothing: there is no such voucher; else whether it was posted.
std::optional<bool> LockVoucher(const QString& series, int number);
void RemoveVoucherMovements(const std::vector<TDekotraItem>& lines);  // of one voucher, as the next one
bool WithdrawVoucherKey(TBaseARProvider& ledger, const QString& key, int branchOfLine);  // false: it had no posting
struct TWithdrawnPostings {
    std::unique_ptr<TBaseARProvider> provider;  // takes the postings that follow them
    std::vector<TDekotraItem> unposted;         // lines of which the ledger had nothing
};
TWithdrawnPostings WithdrawVoucherPostings(const std::vector<TDekotraItem>& lines);

// Header, lines, movements and postings. The caption names the program in the ledger's note of a voucher that it never
// had. False: there is no such voucher.
bool DeleteVoucher(const QString& series, int number, const QString& caption);
