// A stored document gets another number or another customer, or a copy. The document object in hand keeps what it was
// read as.
#pragma once
#include "module/invoice/document/header_record.h"
#include <functional>
class TFaturaDocNumber;
class TGnlFat;

struct TKeyChange {
    TGnlFatNo number;            // empty: stays
    QString customer;            // empty: stays; for slips the account that they are made out to
    QString official;            // official number; empty: follows the number
    TCariKodu delivery;          // another delivery customer
    bool keepDelivery = false;   // the delivery customer stays, whoever pays
    bool allLineTexts = false;   // slips: lines with an account of their own get the new one, too
    int contract = 0;            // of the new customer
    QStringList papers{};        // of his that have the same goods: TInvoicedWaybills::AnsweredPapers
    bool ownTransaction = true;  // else the caller's
};
// With everything that refers to it, and posted again. False: nothing was written, and the error list says why.
bool ChangeDocumentKey(TGnlFat& document, TKeyChange& change, TFaturaDocNumber* controller = nullptr);

// The lines of a slip that went to its account, and those that are posted to that one's ledger account, follow it to
// another. Only expenses have one of their own.
struct TSlipAccount {
    QChar place;  // what it is: TUstBilgiler::CikisYeri
    QString code;
};
void GiveLinesToAccount(TGnlFat& slip, const TSlipAccount& from, const TSlipAccount& to, bool allLineTexts = false);

struct TDocumentCopy {
    TGnlFatNo number;  // on return that of the copy
    QString customer;  // empty: the same; an account, as above
    QDateTime date;    // invalid: the same
    QString official;
    bool onlyOpen = false;         // orders, requests, offers: without what was delivered or is being loaded
    bool emptyLines = false;       // ... with the lines that have nothing left
    bool closeSource = false;      // ... and the source is closed
    std::optional<bool> domestic;  // ... for this side of the border
    std::optional<bool> formB;
    bool keepDelivery = false;
    int contract = 0;  // of another customer
    bool ownTransaction = true;
    std::optional<TAltFat> kind{};  // none: the same. Another kind brings its own parameters
    std::function<void(TGnlFat& made, const TGnlFat& source)> adapt{};  // last changes, before the totals
    std::function<void(const TGnlFat& made)> beside{};                  // in the transaction; may raise
};
// Saved as an unfinished document: the user confirms its totals. False as above.
bool CopyDocument(TGnlFat& document, TDocumentCopy& copy, TFaturaDocNumber* controller = nullptr);
