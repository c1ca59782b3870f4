#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/core/messages/catalogue.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/base/errors.h"

namespace mps {

TMPSEngine::TMPSEngine(const TMPSParams& pParams, QDate pStart, QDate pEnd, std::span<const QDate> workingDays)
    : params(pParams), start(pStart), end(pEnd), periods(BuildLinePeriods(params, start, end, workingDays))
{}

TStockItem& TMPSEngine::AddStock(TStockKey key)
{
    const auto [place, isNew] = stocks.try_emplace(key);
    TStockItem& stock = place->second;
    if (isNew) {
        stock.Key = key;
        stock.Params = params;
        stock.Periods = periods;
    }
    return stock;
}

TStockItem& TMPSEngine::Stock(TStockKey key)
{
    const auto found = stocks.find(key);
    if (found == stocks.end())
        RaiseWarning(Msg(39300, "%1 is not in the schedule").arg(Ids.Text(key.stock)));
    return found->second;
}

void TMPSEngine::ProcessAllMPS()
{
    for (auto& [key, stock] : stocks)
        ProcessMPS(stock);
}

}  // namespace mps
