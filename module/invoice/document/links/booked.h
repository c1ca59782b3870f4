// What stands in the books for a supplier's document already: a purchase on any of his cards, or a general voucher that
// credits him with it. Its e-document may have lost the link to that, or never had one. Every way of booking asks here.
#pragma once
#include "module/core/sql/questions.h"
#include "module/invoice/document/document.h"

struct TSuppliersDocument {
    QString official;                   // his number
    QString customer;                   // the card that it is to be booked on, and
    QString taxNumber;                  // his, where the document tells it; either may be empty
    QString kinds;                      // letters of the documents that it may stand as
    const TUstBilgiler* own = nullptr;  // the one that is being saved: it may stand there
};
struct TBookedAs {
    QString number, customer;
    bool isVoucher = false;
    QString Explain(const TSuppliersDocument& document) const;  // for the user
};
TQuestion<std::optional<TBookedAs>> BookedAlready(const TSuppliersDocument& document);
// For the user, where the transport that names this invoice of its carrier has posted what it cost; else nothing.
QString PostedByTransport(const QStringList& itsNumbers, const QString& carrier);
