// Order lines with each of their deliveries, and what is left after it: in goods, in lira and in currency.
#pragma once
#include "module/reports/engine/orders/order_lines.h"
class TXQuery;

enum class TOrderApproval { Any, Approved, Waiting };  // in the order of their lists
enum class TDeliveryPlan { Any, Planned, Firm };

struct TLinkedDeliveryOptions {
    TOrderLineOptions lines{};
    TOrderApproval approval = TOrderApproval::Any;
    TDeliveryPlan plan = TDeliveryPlan::Any;
    TTextBounds numbers{}, customers{}, stocks{}, producers{}, projects{}, deliveryCustomers{};
    TStockCardRanges cards{};
    QDateTime firstDay{}, lastDay{}, firstDelivery{}, lastDelivery{};
    int firstDepot = 0, lastDepot = 0;  // 0: no bound
    QString variantCondition{};
    TNumberRange before{}, delivered{}, remaining{}, remainingAmount{};  // of a row
    bool amounts = true, currency = false, afterDiscounts = false;
    bool deliveryDates = false, deliveryCustomer = false, producer = false;
};

QString LinkedDeliveriesStatement(const TLinkedDeliveryOptions& options);

struct TOrderPart {
    long double quantity = 0, amount = 0, currency = 0;
};

class TDeliveryWalk {  // through the rows of that statement
public:
    explicit TDeliveryWalk(const TLinkedDeliveryOptions& chosen) : options(chosen) {}
    bool Take(TXQuery& row);  // false: the options leave this row out

    struct TColumns {  // quantities in the chosen unit
        TOrderPart before, delivered, returned, remaining;
    };
    TColumns shown;
    bool firstOfLine = false;  // no row of this order line was shown before
    TColumns totals;           // `before` and `remaining` count once a line
private:
    struct TPrices {
        long double lira = 0, currency = 0;
    };
    TPrices PricesOf(double gross, double net, double currency) const;
    void BeginLine(TXQuery& row);
    TColumns Move(TXQuery& row);
    void Count();
    const TLinkedDeliveryOptions& options;
    int line = 0;
    bool parcel = false, lineShown = false, lineOpen = false;
    long double factor = 1;
    TPrices orderPrices;
    TOrderPart open;     // of the line, before the next row
    TOrderPart counted;  // what the totals hold of the line's remainder
};
