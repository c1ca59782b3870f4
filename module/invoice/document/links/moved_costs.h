// Slips and transfers move goods at what these cost, and follow when that changes: a purchase comes late, is put right
// or deleted, or bears other expenses. What somebody has typed stays (IsMovedAtCost).
#pragma once
#include <QDate>
#include <QStringList>

// Behind the commit of whatever has changed the costs of these stocks from that day on. Each document is saved by
// itself. One that cannot change any more, as its month is closed, keeps its costs: the answer says so to the user, a
// line each.
QStringList FollowCosts(const QStringList& stocks, const QDate& since);
QStringList FollowCostsOf(const QList<int>& movements);  // rows of TBLSTHAR that cost something else by now
