// For lines and vouchers that name an order: is there one, which VAT has it, what does its balance cover, and the
// accounts of such amounts. A direction is 'C' (issue), or 'G' or 'A' (receipt).
#pragma once
#include <QDateTime>
#include <optional>

struct TOrderReference {
    QString Number, Customer;
    QChar Direction;
};
struct TFoundOrder {
    int Kind;        // 6 or 7, its FTIRSIP
    bool OtherKind;  // not that of the direction
};
std::optional<TFoundOrder> OrderExistsAnyKind(const TOrderReference& order);
bool OrderExistsForDirection(const TOrderReference& order);

double OrderLineVatRate(const TOrderReference& order, bool isReturn);  // of its first line; 0 without one
double OrderLineVatAmount(const TOrderReference& order, double amount, bool isReturn);

struct TOrderCover {
    QString EntegreRefKey;  // the voucher itself, which does not count
    double Amount = 0;
    QDateTime Date;
    bool IsReturn = false;
    int OrderKind = 0;  // 6 turns the sign of the balance
};
// The part of the amount, without VAT, that the customer's balance on the order leaves to be posted.
double UkrCoveredNetAmount(const TOrderReference& order, const TOrderCover& cover);
double CoveredAmount(double balance, double amount, bool isReturn);  // the same with VAT

struct TVoucherSide {
    QChar Direction;
    bool IsReturn = false, SecondAccount = false;
};
QString AmountAccountCode(const TVoucherSide& side);
QString ReversedAmountAccountCode(TVoucherSide side);  // of the other direction
QString VatAccountCode(const TVoucherSide& side);

struct TTableCondition;
QString SelectOrderNumber(const TTableCondition& restriction);  // the user picks one; empty: none
