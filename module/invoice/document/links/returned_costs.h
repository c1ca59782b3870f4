// What customers give back is valued at what it had cost (STHAR_IAF), which the form works out of receipts. Whoever
// puts a price of these right, or types one late, has the cost of such returns follow. One that somebody has typed
// stays.
#pragma once
#include <QDate>
#include <QList>
#include <QString>
#include <vector>
class TGnlFat;

class TReturnedCosts {
public:
    explicit TReturnedCosts(const TGnlFat& receipt);  // before it is saved; the returns stay held
    void Follow() const;                              // behind the save, in its transaction
private:
    struct TReturned {
        int key, branch;
        QString stock;
        QDate sold;
        double pieces, cost;
        QList<int> rows;  // of this stock that didn't count: those of its document, and later returns
        bool Costs(double other) const;
        double CostNow() const;
    };
    std::vector<TReturned> returned;  // the oldest first: later ones build on them
};
