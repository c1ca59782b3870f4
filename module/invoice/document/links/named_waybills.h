// A supplier's e-invoice names the waybills that it bills. Whichever of the two is entered last finds the other: the
// goods move the stock once, and the waybill waits for no other invoice.
#pragma once
#include "module/invoice/document/document.h"

struct TNamedWaybill {  // as the sender writes it: his own number, the official one, or the end of it
    QString number;
    QDate day;
    bool Is(const QString& own, const QString& official, const QDate& itsDay) const;
};
int EInvoiceOf(const TGnlFat& purchase);  // that a stored one was made of, or tied to: key of TBLEFATURA; 0: none
std::vector<TNamedWaybill> WaybillsNamedBy(int eInvoice);

struct TEnteredWaybill {
    QString number, official, customer, invoice;  // the invoice that took all of it
    QDateTime day;
    bool unfinished = false;
    bool waits = false;    // for its approval
    bool receipt = false;  // a warehouse receipt: no invoice takes its goods over
    QString elsewhere;     // the other branch where it was entered: invoices take nothing from there
    bool Open() const { return invoice.isEmpty() && !receipt; }
    // to the user, who knows the invoice by that number; the others of its waybills may be of another branch
    QString ExplainBranch(const QString& invoice, bool isPart = false) const;
};
// Those that were entered, for this supplier or for another card of the same taxpayer.
std::vector<TEnteredWaybill> EnteredWaybills(const std::vector<TNamedWaybill>& named, const TGnlFat& invoice);

// Those of the "waybills" that e-invoices name, too, which nobody has entered yet. They come last: these have no other.
QStringList WaybillsForOthers(const TGnlFat& invoice, const QStringList& waybills);

// The purchases that were made of e-invoices which name this waybill. Those that name others, too, come last: they can
// take their goods from those.
struct TBillingInvoice {
    QString number, customer;
    bool isWaybill = false;  // it was for export, and became a waybill itself: no other one belongs to it
    int branch = 0;
    QString elsewhere;  // the name of that branch, where it is another one
    bool operator==(const TBillingInvoice&) const = default;
    bool Bills(const QStringList& goods) const;
    bool MayTake(const TUstBilgiler& waybill) const;
    // What the user is told of the waybill, which he knows by that number
    QString Explain(const TUstBilgiler& waybill, const QString& itsNumber) const;
};
// "goods" are the stocks of its lines; none: nobody has said them yet. Freight, or the work on them, is a bill of its
// own.
std::vector<TBillingInvoice> InvoicesThatBill(
    const TUstBilgiler& waybill, const QString& senderTaxNumber, const QStringList& goods = {});
QString TaxNumberOf(const TUstBilgiler& header);  // his that it is for
// Whether or not anybody has entered these.
QStringList PurchasesThatName(const std::vector<TNamedWaybill>& waybills, const TGnlFat& invoice);

// Before the header of a waybill: their saves hold it after their own. Answers their numbers, with those that its user
// has named.
QStringList HoldInvoicesThatBill(const TUstBilgiler& waybill, const QStringList& answered = {});

// The purchases whose e-invoices name waybills that its own names, itself among them. Those that name others, too, come
// last.
QStringList InvoicesThatShareWaybills(const TGnlFat& invoice);
