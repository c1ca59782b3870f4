// Whoever saves or deletes a receipt may change what its goods cost: a price is put right, or typed late. What was
// worked out by that follows; what somebody has typed stays.
#pragma once
#include <QDate>
#include <QList>
#include <QStringList>
#include <vector>
class TGnlFat;
class TStocksRead;

class TCostChange {
public:
    explicit TCostChange(TGnlFat& receipt);  // before it is written; what follows stays held
    // Behind that, in its transaction: what customers gave back is valued at what it had cost (STHAR_IAF). Slips and
    // transfers follow behind the commit (moved_costs.h).
    void Follow() const;
private:
    struct TReturned {
        int key, branch;
        QString stock;
        QDate sold;
        double pieces, cost;
        QList<int> rows;  // of this stock in its document
        bool Costs(double other) const;
        double CostNow(TStocksRead& stocks) const;
    };
    TGnlFat& receipt;
    std::vector<TReturned> returned;  // the oldest first
    QStringList moved;                // stocks that slips and transfers have moved since that day
    QDate since;
};
