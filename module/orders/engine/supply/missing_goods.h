// Lines of customers' orders may keep goods of the stock for themselves. Of those a supplier is asked only for what is
// missing: neither there for the line, nor owed by a supplier already.
#pragma once
#include "module/invoice/lines/line_record.h"
#include <map>
#include <optional>
#include <vector>

class TMissingGoods {
public:
    // Keys of all the lines that will be asked about. Suppliers owe what was ordered for "branch". A company may count
    // its stock as it was on the day of the customer's order.
    TMissingGoods(QList<int> lines, int branch, bool onDayOfOrder);
    double Of(const TGnlKalem& line);  // the next one finds what this one leaves
    // Inside a transaction. What somebody else has claimed or taken meanwhile covers none of the lines: raises.
    void Confirm();
private:
    using TGoods = std::pair<QString, QString>;  // stock and variant
    std::map<TGoods, double> ReadStock() const;
    std::map<TGoods, double> ReadUnclaimed() const;
    double Take(const TGoods& goods, double wanted);
    const QList<int> lines;
    const int branch;
    const bool onDayOfOrder;
    std::optional<std::map<TGoods, double>> unclaimed;  // read for all lines with the first question
    struct TAnswer {
        TGoods goods;
        double wanted = 0, missing = 0;
    };
    std::vector<TAnswer> answers;
};
