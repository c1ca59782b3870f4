// A copy of a stored document. The document object in hand keeps what it was read as.
#pragma once
#include "module/invoice/document/header_record.h"
#include <functional>
class TFaturaDocNumber;
class TGnlFat;

struct TDocumentCopy {
    TGnlFatNo number;  // on return that of the copy
    QString customer;  // empty: the same; of slips the account that they are made out to
    QDateTime date;    // invalid: the same
    QString official;
    bool onlyOpen = false;         // orders, requests, offers: without what was delivered or is being loaded
    bool emptyLines = false;       // ... with the lines that have nothing left
    bool closeSource = false;      // ... and the source is closed
    std::optional<bool> domestic;  // ... for this side of the border
    std::optional<bool> formB;
    bool keepDelivery = false;
    std::optional<int> contract{};  // none: a customer who stays keeps his, another one has none
    bool ownTransaction = true;     // else the caller's
    std::optional<TAltFat> kind{};  // none: the same. Another kind brings its own parameters
    std::function<void(TGnlFat& made, const TGnlFat& source)> adapt{};  // last changes, before the totals
    std::function<void(const TGnlFat& made)> beside{};                  // in the transaction; may raise
};
// Saved as an unfinished document: the user confirms its totals. False: nothing was written, and the error list says
// why. What fails inside the caller's transaction raises: he has to take it back.
bool CopyDocument(TGnlFat& document, TDocumentCopy& copy, TFaturaDocNumber* controller = nullptr);
