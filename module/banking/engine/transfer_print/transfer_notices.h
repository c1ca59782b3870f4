// Telling people of a transfer. Inside a transaction nothing goes out before its commit, and nobody is told without a
// recipient.
#pragma once
#include <QString>
#include <vector>

struct TTransferNotice {  // empty: there is no such record, and nothing is announced
    QString Caption{}, ReferansNo{}, Account{};
    std::vector<std::pair<QString, QString>> Details{};  // label and value
    QString Summary{};                                   // one line
};
// Of a cancellation it is read before the record goes. The caption is that of the program.
TTransferNotice ReadTransferNotice(const QString& ReferansNo, const QString& caption);

// To the users who asked to hear of the deed, on each channel that the company has.
void AnnounceReversal(const TTransferNotice& reverseRecord);
void AnnounceCancellation(const TTransferNotice& cancelled);

void HavaleSmsGonder(const QString& ReferansNo);  // to the customer, of a transfer that has no reverse
