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

// A supplier's printed e-invoice may be typed with a mistake in its number. Then the same total stands there twice:
// once with the e-invoice, and once without one.
struct TSameTotal {
    double lira = 0, foreign = 0;
    QDateTime day;
    int daysApart = 0;
    bool hasEInvoice = false;  // the purchase that stands there: its number is that of one
};
struct TPurchaseThere {
    QString number, customer, official;
    QDateTime day;
};
std::vector<TPurchaseThere> PurchasesOfSameTotal(const TSuppliersDocument& document, const TSameTotal& total);

// For the user, where the transport that names this invoice of its carrier has posted what it cost; else nothing.
QString PostedByTransport(const QStringList& itsNumbers, const QString& carrier);
