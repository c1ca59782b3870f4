// Confirming a transport: its cost is posted and distributed over the goods that it carried. Deleting takes that back.
#pragma once
#include "module/logistics/engine/transport/freight_posting.h"
#include <optional>
class TXQuery;

struct TTransportPosting {                // what the user chose on the page of the totals
    std::optional<TEntegrasyonTip> kind;  // none: the transport is saved without a posting
    int expenseAccount = 0;               // place in GiderHesapKolonlari
    TDagitimTip distribution = TDagitimTip::dtTutar;
    double rate = 0;       // of the transport's currency
    QString cashRegister;  // of a cash payment; what follows is of a voucher
    double vatRate = 0;
    QString vatAccount;
    QDateTime dueDate;
    QString caption;  // of the program, for the ledger
};

// Saves the row that is being edited, in the place of what an earlier confirmation has posted: whole or not at all.
// EKorvanWarning says why not; the row stays as it was typed.
void ConfirmTransport(TXQuery& transport, const TTransportPosting& posting);

// Everything that a transport has left: its posting, the cost rows of the goods, and the documents, which can travel
// again. In the caller's transaction, which also deletes the transport itself. EKorvanWarning says why not.
void TakeBackTransport(const QString& number, const QString& caption);
