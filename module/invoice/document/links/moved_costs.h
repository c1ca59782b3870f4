// Slips and transfers move goods at what these cost, and follow when that changes: a purchase comes late, is put right
// or deleted, or bears other expenses. What somebody has typed stays (IsMovedAtCost).
#pragma once
#include <QDate>
#include <QStringList>

struct TFollowedCosts {  // for the user
    QStringList kept;    // documents that keep their costs, as their month is closed, and why
    QStringList posted;  // months that want to be posted again
};

// Behind the commit of whatever has changed the costs of these stocks from that day on. Each document is saved by
// itself. Sales and issues change them, too, where another cost was mixed with that of older goods: who posts slips has
// those of all stocks follow before (without a stock).
TFollowedCosts FollowCosts(const QStringList& stocks, const QDate& since);
TFollowedCosts FollowCostsOf(const QList<int>& movements);  // rows of TBLSTHAR that cost something else by now
