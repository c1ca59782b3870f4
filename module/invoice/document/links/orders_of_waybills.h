// An invoice with lines of its own may be tied to its waybills afterwards: they are set aside, and it moves their
// goods. What these had delivered of an order is delivered by its lines from then on. Each such line says in YEDEK13
// for which row of a waybill it does so.
#pragma once
#include "module/invoice/document/document.h"

// Inside a transaction, behind the rows that were set aside. A sale raises when it has no line for such goods of the
// waybills that are "added" now; what was corrected since, and a purchase, which stays as the supplier has billed it,
// only tell the user.
void DeliverOrders(TGnlFat& invoice, const QStringList& added = {});
// Before waybills are given back, which deliver their orders themselves again. Those that stay want DeliverOrders anew.
void LeaveOrders(TGnlFat& invoice);
// Before that, where the invoice may have been entered first: what it delivered of orders by itself was brought by its
// waybills, which deliver it from then on.
void HandOrdersToWaybills(const TGnlFat& invoice);

// Lines that were made of a waybill, of whose goods these waybills have more: the invoice bills all of them beside its
// lines from then on, so that it can give back what another one needs. Lots stay with their lines.
void BillBesideLines(TGnlFat& invoice, const QStringList& waybills);
// Its lines follow the waybills that it bills beside them into their warehouses, and are divided where they have to.
void FollowWarehouses(TGnlFat& invoice);

// Behind all changes to what is set aside, or to the lines: their goods moved on the days of those waybills. Costs and
// lots go by that (k_goods_day).
void DateByWaybills(const TGnlFat& invoice);
void DateInvoicesOf(const TGnlFat& waybill);  // of those that have some of its goods: it has another day
