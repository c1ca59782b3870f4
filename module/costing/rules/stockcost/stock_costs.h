// What a stock costs on any day, from a single read of its movements: the one cost engine of documents, reports and
// prints.
#pragma once
#include "module/core/sql/literals.h"
#include "module/costing/rules/stockcost/movement_costs.h"
#include <QHash>
#include <QSet>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>

// The cost methods, in the order in which users are offered them.
enum class TCostMethod : uint8_t { LastNet, LastGross, Weighted, Moving, Purchase, Lifo, Fifo, Monthly };

// Whose movements count: the session's branch, the branches that its reports may show, or the company as one.
enum class TCostScope : uint8_t { Branch, ReportBranches, Company };

// Whether movements bear the costs that vouchers spread over them (module/costing): all, none, or only those of
// invoices. Unassigned becomes yes.
enum TEkMaliyetVar : uint8_t { emvUnassigned, emvYes, emvNo, emvSerbestDagHaric };
const char* HareketTablosu(TEkMaliyetVar mode);  // the movements of all branches: TBLSTHAR, or a view with its columns
// What a customer gives back is valued at its cost, so its share belongs there.
SqlPiece CostOfReturn(TEkMaliyetVar mode);

// Of the document that is being typed.
struct TTypedGoods {
    QSet<int> rows{};   // of movements that are typed anew: their goods have not left yet
    double before = 0;  // what other lines take first
    int issue = 0;      // of goods that come back: the movement they had left with, by which LIFO and FIFO know them
};

struct TCostSource {
    QString stock;
    TCostScope scope = TCostScope::Branch;
    TEkMaliyetVar EkMaliyetVar = emvUnassigned;
    int warehouse = 0;  // 0: all. A company that keeps no costs by warehouse knows none for a single one.
    QString variant{};  // empty: all
    TTypedGoods typed{};
};

class TStockCosts {
public:
    explicit TStockCosts(const TCostSource& source);
    TStockCosts(const TStockCosts& read, const TTypedGoods& typed);  // for other rows of the same stock
    // Where nothing is left, or the card has no price: what the last ones cost. 0: nothing has come at a price. The
    // weighted average is that of the year, or of the time since that day, with what was on hand by then. LIFO and FIFO
    // give the average of the pieces that leave next: without a number, of all that are there.
    TUnitCost Cost(TCostMethod method, const QDate& day, double leaving = HUGE_VAL, const QDate& since = {}) const;
    // Of goods that left before any came: what the first ones cost. What comes later still changes nothing.
    double FirstPrice(bool gross = false) const;
    // For reports. Of goods that were sold before any came: the card's purchase price, or what the first ones cost.
    TUnitCost MaliyetFiyatiBul(TCostMethod method, const QDate& day, const QString& variant = {}) const;
    // The same for goods that have left with this movement, at that time.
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
    std::vector<TLifoFifoKalem> Kalanlar(TCostMethod method, const QDate& day) const;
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
    mutable std::map<int, double> grossPrices;                       // by movement
    mutable std::map<TCostMethod, std::map<int, TUnitCost>> issued;  // the same, read when first asked
    mutable std::optional<std::unordered_map<int, TWhenLeft>> left;  // too
    const TCostSource source;
    std::vector<TCostMovement> movements;  // oldest first
    QDate typedOn;  // a stored row that is typed anew: what came later that day was not there yet
    size_t beforeTyped = 0;
    bool typedBringPrice = false;
    double purchasePrice = 0;
    using TSaidCosts = std::unordered_map<int, TSaidCost>;  // by movement
    std::shared_ptr<std::optional<TSaidCosts>> elsewhere = std::make_shared<std::optional<TSaidCosts>>();
    mutable std::optional<QHash<QString, TLastPrices>> remembered;  // by variant; read when first asked
};

// One row each, where a whole day counts. 0: there is none.
double SonGirisFiyati(const TCostSource& source, const QDate& day, bool gross);
double SonAlisFiyati(const QString& stock, const QDate& day);  // of purchases alone

// A company may keep one monthly average for all its branches; its head office sees that one.
TCostScope ScopeOfCosts(TCostMethod method, TCostScope wanted);
bool SubeBazindaMaliyetMi();  // every branch has costs of its own
