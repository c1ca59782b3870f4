// One statement takes the totals of its stocks, and the order lines that it delivers, in the order of their keys.
// Several statements of one transaction would not: they take all of them beforehand, so that two documents wait for
// each other instead of blocking one another.
#pragma once
#include "module/data/dataset/xquery.h"
#include <QSet>

struct TMovement {  // what the totals come from
    QString stock, variant, order;
    int branch = 0, warehouse = 0;
    QString direction = {};
    std::vector<double> quantities = {};
    bool operator==(const TMovement&) const = default;
};
TMovement MovementOf(TXQuery& line);  // of a row of TBLSTHAR

class StockLocks {
public:
    void Add(const TMovement& movement);
    void AddStored(const QString& condition) { stored += " from tblsthar where " + condition; }
    QStringList Statements() const;  // for PostgreSQL; none when nothing moves
    void Hold() const;               // until the session's transaction ends
private:
    QSet<QString> totals, orders;
    QStringList stored;
};
