// A stored document gets another number or another customer. The document object in hand keeps what it was read as.
#pragma once
#include "module/invoice/document/header_record.h"
class TGnlFat;

struct TKeyChange {
    TGnlFatNo number;               // empty: stays
    QString customer;               // empty: stays; for slips the account that they are made out to
    QString official;               // official number; empty: follows the number
    TCariKodu delivery;             // another delivery customer
    bool keepDelivery = false;      // the delivery customer stays, whoever pays
    bool allLineTexts = false;      // slips: lines with an account of their own get the new one, too
    std::optional<int> contract{};  // none: a customer who stays keeps his, another one has none
    QStringList papers{};           // of his that have the same goods: TInvoicedWaybills::AnsweredPapers
    bool ownTransaction = true;     // else the caller's: then the new movements stay open on the accounts
};
// With everything that refers to it, and posted again. False: nothing was written, and the error list says why. What
// fails inside the caller's transaction raises: he has to take it back.
bool ChangeDocumentKey(TGnlFat& document, const TKeyChange& change);

// The lines of a slip that went to its account, and those that are posted to that one's ledger account, follow it to
// another. Only expenses have one of their own.
struct TSlipAccount {
    QChar place;  // what it is: TUstBilgiler::CikisYeri
    QString code;
};
void GiveLinesToAccount(TGnlFat& slip, const TSlipAccount& from, const TSlipAccount& to, bool allLineTexts = false);
