// A purchase may bill goods of waybills beside its lines: no line was made of them. They are set aside for it all the
// same, so that they move the stock once (billed/waybill_rows.h).
#pragma once
#include "module/invoice/document/links/named_waybills.h"

// That a purchase bills beside its lines: they were set aside for it, or are open and named by the e-invoice that it is
// to be tied to.
QStringList WaybillsBeside(const TGnlFat& invoice);

// Whose lines are gone from a purchase. It stands for them all the same: their goods were put right on it.
QStringList WaybillsWithoutLine(const TGnlFat& invoice);

// Of a saved invoice with lines of its own: the goods of these waybills that it bills as well are set aside for it, no
// more and no less, and its lines follow them into their warehouses. Inside a transaction, behind HoldWaybills.
void SetWaybillsAside(TGnlFat& invoice, const QStringList& waybills);

// The invoice does not stand for its e-invoice after all: what was set aside for the sake of that waits again, except
// where lines of the invoice were made of it.
void GiveBackNamedWaybills(TGnlFat& invoice);

// Behind the save of a waybill that was typed: its goods are in stock already where such purchases were entered first.
std::vector<TBillingInvoice> SetAsideForItsInvoices(
    TGnlFat& waybill, const QString& official, const QString& senderTaxNumber);

// Whether it bills goods that no waybill has given it, and that are open in these.
bool LacksGoodsOf(const TGnlFat& invoice, const QStringList& waybills);

// They stand between the purchase and their orders: its links name them in the place of these.
void LinkWaybillsBeside(TGnlFat& purchase);
