// An invoice with lines of its own may be tied to its waybills afterwards: they are set aside, and it moves their
// goods. What these had delivered of an order is delivered by its lines from then on. Each such line says in YEDEK13
// for which row of a waybill it does so.
#pragma once
#include "module/invoice/document/document.h"

// Inside a transaction, after the rows that were set aside. A sale raises when it has no line for such goods of the
// waybills that are "added" now; what was corrected since, and a purchase, which stays as the supplier has billed it,
// only tell the user.
void DeliverOrders(TGnlFat& invoice, const QStringList& added = {});
// Before waybills are given back, which deliver their orders themselves again. Those that stay want DeliverOrders anew.
void LeaveOrders(TGnlFat& invoice);
// Before that, where the invoice may have been entered first: what it delivered of orders by itself was brought by its
// waybills, which deliver it from then on.
void HandOrdersToWaybills(const TGnlFat& invoice);
