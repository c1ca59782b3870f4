// The stocks that a schedule plans, with what planning knows of them. A line plans one stock, or all of a group.
#pragma once
#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/mrp/rules/schedule/order_terms.h"
#include "platform/database/connection.h"

namespace mps {

using TLines = std::vector<TStockItem*>;

class TPlannedStocks {
public:
    // Adds a line to the schedule for all that is asked.
    TPlannedStocks(
        TMPSEngine& engine, const TMPSOptions& options, const TMrpPar& par, const std::vector<TMPSKod>& asked);
    const TLines& LinesOf(TStockKey stock) const;  // that plan it: its own, or those of its groups
    const QString& NameOf(TStockKey stock) const { return names.at(stock.stock); }

private:  // each is made of those above it: the order counts
    QStringList AddLines(TMPSEngine& engine, const TMPSOptions& options, const TMrpPar& par,
        const std::vector<TMPSKod>& asked);  // answers the codes of their stocks
    std::unordered_map<TStockKey, TLines> lines;
    std::unordered_map<TTextId, QString> names;

public:
    const QStringList codes;
    const db::Cell array;  // of them, to bind
    const TPlanKayitlariEngine records;
    TOrderTerms terms;
};

}  // namespace mps
