// The days after which the lines of a document are due on average, weighted by their amounts. What comes back pays for
// what goes: of an exchange that side counts which is worth more.
#pragma once
#include "module/core/format/numbers.h"

class TAverageDays {
public:
    void Add(long double amount, int days)
    {
        TSide& side = amount < 0 ? comesBack : goes;
        side.amount += std::fabs(amount);
        side.days += std::fabs(amount) * days;
    }
    double Whole() const
    {
        const TSide& side = comesBack.amount > goes.amount ? comesBack : goes;
        return side.amount < 0.0001L ? 0 : RoundToDecimals(side.days / side.amount, 0);
    }
private:
    struct TSide {
        long double amount = 0, days = 0;
    };
    TSide goes, comesBack;
};
