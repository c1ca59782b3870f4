// What is still open of the lines of an order, and how much of it the warehouses hold. For the conversions of
// orders.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/stock/balance.h"

class OrderLines {
public:
    // the lines, and what is made of them
    OrderLines(TGnlFat& document, const TUstBilgiler& header) : fat(document), target(header) {}
    // Cuts what the warehouse does not hold; the earlier lines take theirs first. Says what is missing where the
    // company wants that.
    void FitToStock(int index);
    void Prepare(int index);            // reservation, stock, deliveries and locks: marks the line when it stays behind
    void DropWhenDelivered(int index);  // marks a line with nothing left, and its parcel with it
    void TakeOpenPart(TGnlKalem& line);  // what the new line carries
    // Removes the marked lines. The orders of those that stay, or none: the error list says so.
    std::vector<TUstBilgiler> RemoveMarked();
    static bool IsReserved(const TGnlFat& document, const TGnlKalem& line);
private:
    struct TOpen {
        double goods, free;
    };
    TOpen OpenOf(const TGnlKalem& line);
    bool IsWatched(const TGnlKalem& line);
    double Balance(int index);
    double Tolerance(const TGnlKalem& line);
    void DropParcel(const TGnlKalem& line);
    bool IsOfAnotherBranch(const TGnlKalem& line) const;
    TGnlFat& fat;
    const TUstBilgiler& target;
    std::vector<double> balances;                      // read with the first question
    std::optional<TWarehousePools> pools;              // with them
    std::map<std::pair<int, int>, bool> watched;       // by warehouse and branch
    std::optional<QHash<QString, double>> tolerances;  // by stock
};

// An empty line of the document for each of the stocks that has a card, read with one statement. None: one of them was
// refused, which only happens to "checked" ones, and the error list says why.
using TEmptyLines = QHash<QString, TGnlKalem>;
std::optional<TEmptyLines> EmptyLinesOf(TGnlFat& document, QStringList stocks, uint8_t priceList, bool checked);
