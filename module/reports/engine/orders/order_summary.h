// The summary of orders: a line an order, with what is left of it, and the customers' open orders written into their
// cards.
#pragma once
#include "module/reports/engine/orders/order_lines.h"
class TXQuery;

struct TOrderSummaryOptions {
    TFaturaRaporSecenekleri common{};
    TOrderLineOptions lines{};
    TNumberRange remaining{};  // with differencesOnly
    bool posting = false, currency = false, deliveryCustomer = false;
    bool currencyAfterDiscounts = false;  // the delivered amount in currency
};

QString OrderSummaryStatement(const TPreQuery& data, const TOrderSummaryOptions& options);

struct TOrderAmounts {  // with VAT
    double ordered = 0, delivered = 0, returned = 0;
    double Remaining() const { return double((long double)ordered - delivered + returned); }
};

struct TOrderBalance {
    QString customer;
    QDateTime dueDate;
    TOrderAmounts lira, currency;
    bool listed = true;
    double credit = 0;  // what the customer had paid ahead, beyond the orders before this one
    double net = 0;     // what is open of the order and not covered by that
};
TOrderBalance ReadOrderBalance(TXQuery& row, const TOrderSummaryOptions& options);

// Takes back the last posting, then adds each listed order to its customer's card, and finds its credit and net
// balance: the open amount in ACIKSIPARIS, the same weighted by the days until it is due in KULL3N. One transaction.
void PostOrderBalances(std::span<TOrderBalance> orders, const QDateTime& today);
