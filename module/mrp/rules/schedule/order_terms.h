// When the goods of a schedule are loaded, and whose order goes first: as the terms of the customer say, else those of
// the stock with all customers. Terms of a stock with one customer don't count here.
#pragma once
#include "module/mrp/rules/dates/loading_days.h"
#include "module/mrp/rules/params/plan_records.h"

namespace mps {

class TOrderTerms {
public:
    TOrderTerms(const TTextIds& ids, const TPlanKayitlariEngine& plan, QDate day);  // as they hold on that day

    // Early enough for the days on the way, on a loading day. A forecast has no customer. Terms whose loading days
    // cannot be read raise a warning with their codes.
    QDate GetAdjustedLoadDate(TStockKey stock, QDate needed, TTextId CariKod = 0);
    int GetOrderPriority(TStockKey stock, TTextId CariKod) const;
    const TCariStokRecord* InForce(TStockKey stock, TTextId CariKod = 0) const;  // exactly these; null: there are none

private:
    const TCariStokRecord* Find(TStockKey stock, TTextId CariKod) const;

    const TTextIds& ids;
    const TPlanKayitlariEngine& plan;
    const QDate day;
    std::unordered_map<const TCariStokRecord*, TYuklemeKurali> rules;  // their days are XML
};

}  // namespace mps
