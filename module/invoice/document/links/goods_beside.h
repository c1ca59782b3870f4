// A purchase may bill goods of waybills beside its lines: no line was made of them. An invoice has a typed line of 10
// screws, and its e-invoice names waybill W1, which brought 8:
//     open       the 8 of W1 wait for an invoice
//     aside      this one takes them: they stay on W1 under a kind of their own, and move the stock with the line, once
//     beside     ... while no line was made of them; else they are aside as the source of a line
//     whole      ... and W1 was taken as such, not single lines of it
//     lacking    2 that it bills and no waybill has given it: W2 may bring them
//     too many   it is corrected to 7: the 8 go back to W1, it takes 7 of them, and 1 is open
// A waybill is "tied" to the invoice that has its goods aside, and "held" while a transaction locks it.
#pragma once
#include "module/invoice/document/links/named_waybills.h"

// That a purchase bills beside its lines: they were set aside for it, or are open and named by the e-invoice that it is
// to be tied to.
QStringList WaybillsBeside(const TGnlFat& invoice);

// A line was made of the screws of W1, and its user has deleted it, as nails had come. The purchase stands for W1 all
// the same, though none of its lines names that.
QStringList WaybillsWithoutLine(const TGnlFat& invoice);

// Of a saved invoice with lines of its own: the goods of these waybills that it bills as well are set aside for it, no
// more and no less, and its lines follow them into their warehouses. Inside a transaction, after HoldWaybills.
void SetWaybillsAside(TGnlFat& invoice, const QStringList& waybills);

// The invoice does not stand for its e-invoice after all: what was set aside for the sake of that waits again, except
// where lines of the invoice were made of it.
void GiveBackNamedWaybills(TGnlFat& invoice);

// After the save of a waybill that was typed: its goods are in stock already where such purchases were entered first.
// Answers all that bill it, also those that may not take its goods (TBillingInvoice::MayTake).
std::vector<TBillingInvoice> SetAsideForItsInvoices(
    TGnlFat& waybill, const QString& official, const QString& senderTaxNumber);

// Whether it bills goods that no waybill has given it, and that are open in these.
bool LacksGoodsOf(const TGnlFat& invoice, const QStringList& waybills);

// They stand between the purchase and their orders: its links name them in the place of these.
void LinkWaybillsBeside(TGnlFat& purchase);
