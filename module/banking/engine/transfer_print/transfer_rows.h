// Stored transfers with all that a print, a mail or an instruction says of them, by one statement.
#pragma once
#include "module/banking/rules/accounts/bank_log.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"

struct TTransferList {  // what the transfer form lists: one own account, one kind, one direction
    TBnkLogTraOpType Kind = dtCariHvl;
    QString Account{};
    QChar BA = 'A';
    // On BNKLOGTRA. A reverse record stands in the list of the record that it reverses.
    SqlPiece Condition(bool withReversals) const;
};

struct TTransferChoice {  // of such a list; without either, none of it
    QString DekontNo{};
    QDateTime Tarih{};
    bool Empty() const;
};

// The columns of BNKLOGTRAEKR. Beside them: H_... the own account, K_... the counterpart's bank branch, C_... the
// customer, DOVIZISMI.
CachedRows ReadTransferRow(const QString& ReferansNo);
CachedRows ReadTransferRows(const TTransferList& list, const TTransferChoice& choice, bool withReversals);

QString TransferLogKey(const QString& ReferansNo);  // in the print log
