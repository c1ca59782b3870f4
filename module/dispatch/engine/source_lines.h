// What lines are made from: order lines for a dispatch order, dispatch lines for a loading order.
#pragma once
#include "module/dispatch/rules/records.h"
#include "module/core/sql/key_list.h"
#include <optional>

struct PARAM;

struct TSourceLine {
    int key = 0;    // INCKEYNO of the order line, or of the dispatch line
    TSevkTra line;  // a new line that takes all that is open; its quantity may be 0 or less
    QString customer, customerName;
    QString headerDeliveryCustomer;  // of the customer's order
    double quantity = 0;
    double delivered = 0;
    double passedOn = 0;  // on dispatch orders; of a dispatch line: on loading orders
    double taken = 0;     // all that is no longer open: passed on, or delivered without that
    double rate = 0;      // over-delivery in percent
    double price = 0, vat = 0;
    bool open = false;  // not closed, and its document is completed and approved
};

// Of the session's branch. With `lock` they are locked first, in the order of their keys, and read afterwards.
std::vector<TSourceLine> ReadSourceLines(TSevkTip tip, const PARAM& prm, const std::vector<int>& keys, bool lock);
std::optional<TSourceLine> ReadSourceLine(TSevkTip tip, const PARAM& prm, const QString& number, int line, bool lock);

// Before balances are read for lines that set goods aside: two users must not count on the same goods.
void LockStockTotals(const std::vector<TSevkTra>& lines);
