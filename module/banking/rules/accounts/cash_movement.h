// Deleting a movement of a cash register with its other side. Balance and limits stand in banking/cash_registers.h.
#pragma once
#include <QString>

struct TDeletedSafeResult {
    bool IsDeleted = false;
    QString Description{};  // why not
};
// The row of KASA, the customer's, bank's or other register's row, and the ledger lines. It never raises; after a
// failure a caller who holds the transaction rolls it back.
TDeletedSafeResult KasaHareketSil(int Sira);
