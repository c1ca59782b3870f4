// What waybills know of goods that a purchase bills beside its lines: how, where and when they have come.
#pragma once
#include "module/invoice/document/document.h"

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
