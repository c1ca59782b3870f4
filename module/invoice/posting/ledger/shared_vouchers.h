// A posting that is written at once has a ledger voucher of its own, or joins that of others: the company may collect
// the postings of a day, or the invoices of some days, and these by user and operation type.
#pragma once
#include "module/invoice/posting/ledger/voucher_rows.h"
class TKorvanBaseDbConnection;

struct TVoucher : TFisNo {
    int lastLine = 0;
    bool isNew = false;
};

class SharedVouchers {
public:
    SharedVouchers();  // as the company's ledger parameters say
    TVoucher VoucherFor(TKorvanBaseDbConnection& ledger, const Enteg_rec& firstLine, const QString& branch) const;
    bool IsClosed(TKorvanBaseDbConnection& ledger, const TFisNo& voucher) const;  // it takes no more lines
    // Once it has run, the last line of a voucher stays the last until the transaction ends.
    db::Bound LockStatement() const;
    const bool byUser, byOperationType;
private:
    bool IsShared() const { return byDay || daysOfInvoices; }
    QString JoinableVoucher(const Enteg_rec& first, const QString& branch) const;
    const bool byDay, numberedByDay, numberedByBranch;
    int daysOfInvoices = 0, mostInvoices = 0;  // invoices of so many days share a voucher, up to this number of them
};

db::Bound LastLineStatement(const TFisNo& voucher);
int WholeNumber(const db::Result& row, size_t column);
bool ClosesVouchers();  // somebody looks through them, and marks what he has checked
