// What a stock costs on any day, from a single read of its movements: the one cost engine of documents, reports and
// prints.
#pragma once
#include "module/costing/rules/stockcost/cost_source.h"
#include <QHash>
#include <functional>
#include <map>
#include <optional>
#include <unordered_map>

// The cost methods, in the order in which users are offered them.
enum class TCostMethod : uint8_t { LastNet, LastGross, Weighted, Moving, Purchase, Lifo, Fifo, Monthly };

class TPricesOfOtherBranches;

// Who asks for what, and what the answer is where that is 0:
//     Cost              documents and prints, for a day          the last receipt by then
//     CostWhenItLeft    documents, for goods that have left      what the caller says for the day
//     FirstPrice        documents, where both are 0: goods left before any came
//     MaliyetFiyatiBul  reports, for a day                       the card's purchase price, then the first receipt; for
//                                                                LastNet and LastGross the other way round
//     CostOfIssue       reports, for goods that have left        MaliyetFiyatiBul
class TStockCosts {
public:
    explicit TStockCosts(const TCostSource& source);
    TStockCosts(const TStockCosts& read, const TTypedGoods& typed);  // for other rows of the same stock
    // The weighted average is that of the year, or of the time since that day, with what was on hand by then. LIFO and
    // FIFO give the average of the pieces that leave next: without a number, of all that are there.
    TUnitCost Cost(TCostMethod method, const QDate& day, double leaving = HUGE_VAL, const QDate& since = {}) const;
    double FirstPrice(bool gross = false) const;
    TUnitCost MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant = {}) const;
    TUnitCost CostOfIssue(TCostMethod method, int key, const QDate& day, const QString& variant = {}) const;
    // What came later that day changes nothing for them. LIFO and FIFO know which ones they were. Those that were sold
    // before they were entered, and all by a method with one cost for a whole day, cost what the day says.
    TUnitCost CostWhenItLeft(TCostMethod method, int key, const std::function<TUnitCost()>& ofDay) const;
    // Without what vouchers have spread over it. Of goods that were there when they left with "issue": by then.
    double LastPurchase(const QDate& day, int issue = 0) const;
    void ChangeCost(int movement, double by);  // of a return that was read
    // When the goods of a movement came or left: an invoice may be younger than its waybill.
    QDate DayOfGoods(int key, const QDate& otherwise) const;
    // The receipts that LIFO or FIFO have left on that day, those that leave next first.
    std::vector<TLifoFifoKalem> ReceiptsLeft(TCostMethod method, const QDate& day) const;
private:
    struct TLastPrices {
        double net = 0, gross = 0;
    };
    void PriceWaitingGoods();
    void LeaveOutTyped();
    TWhenLeft WhenItLeft(int key) const;
    TCostMovements Until(const QDate& day) const;
    TLastPrices Remembered(const QString& variant) const;
    double PriceOf(const TCostMovement& receipt, bool gross) const;
    TUnitCost CostOfReceipt(const TCostMovement* receipt, TCostMethod method) const;  // null: nothing
    TUnitCost CostOfTaken(TCostMethod method, int key) const;  // by LIFO or FIFO, of the pieces that left with it
    const TCostSource source;
    std::vector<TCostMovement> movements;  // oldest first
    double cardPrice = 0;                  // for purchases
    std::shared_ptr<TPricesOfOtherBranches> elsewhere;
    // 10 pieces came in the morning, then 3 left, and then 4 more came. Who types the 3 anew finds the 10 alone on that
    // day: the 3 are left out, and only one movement stands before them.
    QDate typedOn;
    size_t beforeTyped = 0;
    bool typedBringPrice = false;
    // Read or worked out when first asked
    mutable std::map<int, double> grossPrices;                       // by movement
    mutable std::map<TCostMethod, std::map<int, TUnitCost>> issued;  // too
    mutable std::optional<std::unordered_map<int, TWhenLeft>> left;  // too
    mutable std::optional<QHash<QString, TLastPrices>> remembered;   // by variant
};

// One row each, where a whole day counts. 0: there is none.
double SonGirisFiyati(const TCostSource& source, const QDate& day, bool gross);
double SonAlisFiyati(const QString& stock, const QDate& day);  // of purchases alone

// A company may keep one monthly average for all its branches; its head office sees that one.
TCostScope ScopeOfCosts(TCostMethod method, TCostScope wanted);
bool SubeBazindaMaliyetMi();  // every branch has costs of its own
