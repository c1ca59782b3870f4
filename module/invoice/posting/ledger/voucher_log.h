// Vouchers that were deleted with their last line, kept whole for the archive of deleted records.
#pragma once
#include "module/invoice/posting/ledger/voucher_rows.h"
class TKorvanBaseDbConnection;

struct TSilinenFis {
    TFisNo No;
    QDateTime Tarih;
    QString Tip, Aciklama, Icerik;  // type, description, header and lines as JSON
    double Borc = 0, Alacak = 0;
    bool Kaldi = false;  // another posting took it over: nothing was deleted
};

// Before the lines of a posting go, which the condition finds. Null where the company keeps no deleted vouchers.
std::shared_ptr<TSilinenFis> ReadVoucherForLog(const TFisNo& Fis, const QString& Kayit);
// Written once the transaction is committed: a deletion that was rolled back leaves no row. A failure goes to the error
// log, the deletion holds.
void LogDeletedVoucher(std::shared_ptr<TSilinenFis> Fis);
