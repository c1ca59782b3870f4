// Whose movements of a stock its costs are made of, and which of them count.
#pragma once
#include "module/core/sql/literals.h"
#include "module/costing/rules/stockcost/movement_costs.h"
#include "platform/database/connection.h"
#include <QSet>
#include <memory>

// Whose movements count: the session's branch, the branches that its reports may show, or the company as one.
enum class TCostScope : uint8_t { Branch, ReportBranches, Company };

// Whether movements bear the costs that vouchers spread over them (module/costing): all, none, or only those of
// invoices. Unassigned becomes yes.
enum TEkMaliyetVar : uint8_t { emvUnassigned, emvYes, emvNo, emvSerbestDagHaric };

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

// The movements of all branches: TBLSTHAR, or a view with its columns.
const char* MovementsWith(TEkMaliyetVar extraCosts);

// Of a movement "m" there. What a customer gives back is valued at its cost, so its share belongs there.
const char* ExtraCostOf(TEkMaliyetVar extraCosts);  // for a piece
SqlPiece CostOfPurchase(TEkMaliyetVar extraCosts);
SqlPiece CostOfReturn(TEkMaliyetVar extraCosts);

// Conditions on it. Statements call the stock $1, so that the server keeps their text.
SqlPiece IsOneOf(std::initializer_list<TMovementKind> kinds);
SqlPiece IsInBranches(TCostScope scope);
SqlPiece IsOfSource(const TCostSource& source);
SqlPiece ChangesCosts(const TCostSource& source);
inline const SqlPiece kAsked{"$1"};
std::unique_ptr<db::Result> ReadAbout(const QString& asked, const QString& statement);

bool CostingSwitch(const char* name);  // of TBLMALIYETPARAM
