// Where transfers need an approval, the receiving side holds their quantities back: they stand in EXPORTMIK, and
// STHAR_GCMIK, which counts for the stock, is 0. The receiving branch approves a transfer, or takes that back.
#pragma once
#include <QString>
#include <optional>

struct TReceivedTransfer {
    bool local = false;       // between depots of the branch: it has one document, else each branch has its own
    QString number, account;  // as the document here has them
};

// The account of the one transfer that has this number; of several that of the only one that waits. Else none.
std::optional<QString> AccountOfTransfer(bool local, const QString& number, bool approve);

// Both raise why it cannot be done.
void CheckTransferApproval(const TReceivedTransfer& transfer, bool approve);
// In one transaction, once more on what others have left by then. The answer names periods that were posted without the
// goods, after a line break, or with them.
QString SetTransferApproval(const TReceivedTransfer& transfer, bool approve);

// The documents that may be approved, or that are: a condition on TBLFATUIRS.
QString TransfersToApprove(bool local, bool approve);
