#pragma once
#include <QList>
class TXQuery;

// A warehouse by its number, which is one for the company. Where older data repeat one, the session's branch comes
// first.
bool ReadDepot(TXQuery& q, const char* columns, int Depo, int Sube = -1);  // -1: of any branch
QList<int> WarehousesOfBranch(TXQuery& q, int branch);
// That of a stock's card, where the session's branch has it, else 0: a card that branches share may name another's.
int OwnWarehouse(TXQuery& q, int onCard);
// The first wanted one that is among them, else the first of all. 0: there is none.
int WarehouseAmong(const QList<int>& all, std::initializer_list<int> wanted);
