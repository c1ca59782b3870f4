// What the checks of a line read from the tables. While many lines take new values together (TLineFeed::ChangeLines)
// nothing is written, so each question is asked once, and balances are read for all lines at a time.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include <functional>
#include <map>
#include <optional>

struct TStoredMovement {  // a row of TBLSTHAR, as others see it
    QString stock, variant;
    int depot = 0;
    double goods = 0;        // a receipt that waits for its approval has none yet
    bool comesBack = false;  // when the row is deleted: it has left, and not with a waybill that stays
    bool In(const QString& ofStock, const QString& ofVariant, int inDepot) const
    {
        return stock == ofStock && variant == ofVariant && depot == inDepot;
    }
};
// None where the row is not written yet.
std::optional<TStoredMovement> ReadStoredMovement(TXQuery& query, int key);
// What deleted lines took there: their rows stay until the document is saved.
double TakenByDeletedLines(
    const TGnlFat& document, TXQuery& query, const QString& stock, const QString& variant, int depot);

class TSharedReads {
public:
    explicit TSharedReads(TGnlFat& changed) : document(changed) {}

    bool Answer(const QString& question, const std::function<bool()>& read);
    // As TGnlFat::KalemBakiye, for the stock and variant of a line of the document.
    double Balance(const QString& stock, const QString& variant, int branch, int depot, bool reserved);
    std::optional<TStoredMovement> Movement(int key);  // of either side of a line
    // What the stored row of a line holds: "goods" is an expression of its columns. Nothing: there is no such row.
    std::optional<double> Stored(const char* goods, int key);
    bool AnyLineHasStoredCells();  // of a warehouse; then each line is asked for its own
private:
    QList<int> Keys() const;                                       // of the document's rows
    using TBalances = QHash<std::pair<QString, QString>, double>;  // by stock and variant

    TGnlFat& document;
    QHash<QString, bool> answers;
    std::map<std::tuple<int, int, bool>, TBalances> places;
    std::map<std::string_view, QHash<int, double>> rows;
    std::optional<QHash<int, TStoredMovement>> movements;
};
