// Closes lines of requests or offers, and with its last open line a document. Inside the caller's transaction.
#pragma once
#include "module/core/sql/literals.h"
#include "module/orders/engine/offers/offer_conversion.h"

class TOfferClosing {
public:
    // Keys of lines: those that went into the new document, and those that are no rivals of them.
    TOfferClosing(TAltFat kind, const QStringList& taken, TRivalOffers rivals, const QStringList& spared);
    void LockHeaders() const;  // of both, in one order: two users may each order the other's rival
    void CloseTaken() const { Close(takenLines); }
    void CloseRivals() const { Close(rivalLines); }
private:
    void Close(const QString& lines) const;
    QString takenLines, rivalLines;  // conditions on a line L; empty: there are none
};
