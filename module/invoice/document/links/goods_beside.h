// Goods of waybills that a purchase bills beside its lines: no line was made of them, and they are set aside for it all
// the same, so that they move the stock once.
#pragma once
#include "module/invoice/document/links/named_waybills.h"

// That a purchase bills beside its lines: they were set aside for it, or are open and named by the e-invoice that it is
// to be tied to.
QStringList WaybillsBeside(const TGnlFat& invoice);

// How many pieces of each stock have their lots there: lines of the purchase need none for these.
QHash<QString, double> LotsBeside(const TGnlFat& invoice);

// Where the goods of open waybills lie, by stock; nothing for those that lie in several warehouses.
QHash<QString, int> WarehousesOfWaybills(const TGnlFat& invoice, const QStringList& waybills);

// Of a line of a received invoice whose goods somebody has named: how many came on each day, and where to, by the
// waybills that it bills beside its lines, in the order in which it takes them, and last those that no waybill has
// brought.
struct TDelivery {
    double pieces = 0;
    int warehouse = 0;
};
std::vector<TDelivery> PiecesByDelivery(const TGnlFat& invoice, const TGnlKalem& line);

// The header of a purchase names one project. Where the goods of its waybills came for that and for others, too, each
// line without a project of its own is of that of its goods. Before the first save; returned are lines to be added.
bool AreOfSeveralProjects(const TGnlFat& invoice);
std::vector<TGnlKalem> ShareByProjects(TGnlFat& invoice);

// Whose lines are gone from a purchase. It stands for them all the same: their goods were put right on it.
QStringList WaybillsWithoutLine(const TGnlFat& invoice);

// Where goods of an e-invoice were put right, its waybill had the wrong name for them, too: what the invoice holds of
// it becomes what its lines bill, at what they cost, and waits as that if the invoice gives it back. Inside the save of
// the invoice, behind its lines.
void PutHeldGoodsRight(TGnlFat& invoice);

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
bool LacksGoodsOf(TGnlFat& invoice, const QStringList& waybills);

// They stand between the purchase and their orders: its links name them in the place of these.
void LinkWaybillsBeside(TGnlFat& purchase);
