// The arithmetic of stock costs, on movements that are in memory, oldest first.
#pragma once
#include <QDate>
#include <cmath>
#include <map>
#include <span>
#include <unordered_map>
#include <vector>

// What a movement is for the costs, by its letter in MALIYETTURU (suite/schema/views/completed_lines.sql).
enum class TMovementKind : char {
    Goods = 'J',       // bought, sold, made or counted
    Uninvoiced = 'W',  // bought, and their waybill says no price
    Return = 'L',
    Transfer = 'D',  // inside a branch
    BranchTransfer = 'B',
    Amount = 'E',       // without a quantity, as freight
    BilledAmount = 'F'  // one that a customer or supplier bills, as a price difference
};

enum class TOrigin : uint8_t { Bought, Made, Found };  // Made: or there before, or from elsewhere; Found: by a count

struct TSaidCost {
    double net = 0, currency = 0;
    int by = 0;  // the movement that tells it
};

struct TCostMovement {
    QDate day;
    bool receipt = false;
    TMovementKind kind = TMovementKind::Goods;
    double quantity = 0, net = 0, cost = 0;  // the price without VAT; what a return had cost
    double currency = 0;                     // price in the second currency of the books; of amounts the amount
    int paymentDays = 0;
    int key = 0;       // INCKEYNO
    int corrects = 0;  // the purchase, of a price difference and of goods that went back, where it is known
    double extra = 0;  // what vouchers have spread over it, in its price
    double paid = 1;   // the part of it that is no gift: 0.8 where 2 of 10 were free
    TOrigin origin = TOrigin::Bought;
    int variant = 0;  // any number for each, 0 for none
    // Nobody has said its price: the invoice hasn't come, or it went back without one. Ten pieces that wait so cost
    // what the last ones did, 12 each, until their invoice says 13. "pricedBy" is the purchase at 12.
    bool awaitsPrice = false;
    int pricedBy = 0;
    TSaidCost stored{}, elsewhere{};  // its price where nobody knows any; what other branches had paid by then
    bool IsReturn() const { return kind == TMovementKind::Return; }
    bool IsAmount() const { return kind == TMovementKind::Amount || kind == TMovementKind::BilledAmount; }
    bool IsTransfer() const { return kind == TMovementKind::Transfer || kind == TMovementKind::BranchTransfer; }
    double Price() const { return IsReturn() ? cost : net; }  // what a receipt costs: a return comes at its cost
    // Returns and transfers may come without a price, and so does what awaits one while nobody knows any: they are
    // there and leave as others do, and averages pass them over. A transfer that is still on its way has no quantity.
    bool BearsCost() const { return IsReturn() ? cost > 0 : !(IsTransfer() || awaitsPrice) || net * quantity != 0; }
    bool IsPricedReceipt() const
    {
        return receipt && !IsAmount() && quantity != 0 && Price() > (IsReturn() ? 0 : extra);
    }
    bool IsPurchase() const { return IsPricedReceipt() && kind == TMovementKind::Goods && origin == TOrigin::Bought; }
};
using TCostMovements = std::span<const TCostMovement>;

// What awaits its price costs what such goods did last, or what the first ones cost where it came before them. False:
// of some nothing had come before here, and nobody has asked elsewhere yet.
bool PriceWaiting(std::span<TCostMovement> movements);

struct TUnitCost {
    double price = 0;
    double currencyPrice = 0;  // of the averages by period and month, and of LIFO and FIFO
    double onHand = 0;
    int paymentDays = 0;  // of the last receipt, where that decides
};

// A receipt, or what issues have left of it.
struct TLifoFifoKalem {
    QDate Tarih;
    double Miktar = 0, Fiyat = 0, DovizFiyat = 0;
    bool costKnown = true;
    double Tutar() const { return Miktar * Fiyat; }
};

const TCostMovement* LastReceipt(TCostMovements movements);  // that has a price, or null

// Everything here answers price 0 where nothing bears a cost.
// Of the time since that day. It begins with what was on hand, at the average of the year before.
TUnitCost WeightedCost(TCostMovements movements, const QDate& since);
// What is on hand at the end of a month goes into the next one at the average so far.
TUnitCost MonthlyCost(TCostMovements movements, const QDate& day);
TUnitCost MovingCost(TCostMovements movements);
// By issue: the moving average at that time, and the last receipt before (-1: none).
struct TWhenLeft {
    TUnitCost moving;
    int receipt = -1;
    double there = 0;  // the part of its goods that was in stock: the others were sold before they were entered
};
std::unordered_map<int, TWhenLeft> WhenTheyLeft(TCostMovements movements);

// What is left when issues have taken the newest receipts (LIFO) or the oldest ones (FIFO); what leaves next comes
// first.
std::vector<TLifoFifoKalem> ReceiptsLeft(TCostMovements movements, bool newestLeave);
// What each issue has taken of them, by its key. One that went below zero takes from the receipts that came later.
std::map<int, TUnitCost> IssueCosts(TCostMovements movements, bool newestLeave);
// Of the pieces that leave next, after others; by default of all.
TUnitCost LayerCost(std::span<const TLifoFifoKalem> left, double leaving = HUGE_VAL, double before = 0);
