/*
 * Keeps the lines of a schedule in a map by stock key and takes them from loading through planning
 * to saving. ReCreate empties the map and has LoadSchedule fill it again, ProcessAllMPS calculates
 * what is in it, and SaveMPS writes the lines whose keys it is given. The state of the saved
 * schedule is remembered at loading and compared before that schedule is replaced.
 */
#include "module/mrp/engine/schedule/mps_engine.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/mrp/engine/schedule/loading.h"
#include "module/mrp/engine/schedule/saving.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

namespace mps {

static TMPSParams ParamsOf(const TMrpPar& par, const TMPSOptions& options)
{
    TMPSParams params = MPSParamsOf(par, options.KumuleTip, options.OrderSmoothingPolicy);
    params.ForwardSmoothingUntilDueDate = options.ForwardSmoothingUntilDueDate;
    return params;
}

TMPSEngine::TMPSEngine(const TMPSOptions& options, const std::vector<TMPSKod>& StockList)
    : TMPSEngine(InitMrpPar(true), options)
{
    ReCreate(StockList);
}

TMPSEngine::TMPSEngine(const TMrpPar& par, const TMPSOptions& pOptions)
    : TMPSEngine(ParamsOf(par, pOptions), pOptions.StartDate, pOptions.EndDate,
        WorkingDays(par, pOptions.StartDate, pOptions.EndDate))
{
    // The constructor it delegates to sets only the dates and KumuleTip; the other options have to
    // be here before ReCreate passes them to LoadSchedule.
    options = pOptions;
}

TMPSEngine::TMPSEngine(const TMPSParams& pParams, QDate start, QDate end, std::span<const QDate> workingDays)
    : params(pParams), options{.StartDate = start, .EndDate = end, .KumuleTip = pParams.KumuleTip},
      periods(BuildLinePeriods(params, start, end, workingDays))
{}

void TMPSEngine::ReCreate(const std::vector<TMPSKod>& StockList)
{
    stocks.clear();
    // Taken before the load, so that a schedule saved by somebody else in the meantime differs
    // from it when SaveMPS compares.
    savedSchedule = SavedScheduleState();
    LoadSchedule(*this, {.Schedule = options}, StockList);
}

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

void TMPSEngine::SaveMPS(const std::vector<TStockKey>& StockItemKeyList)
{
    // An unknown key raises its warning here, before the lock is taken or anything is written.
    std::vector<TStockItem*> lines;
    for (const TStockKey key : StockItemKeyList)
        lines.push_back(&Stock(key));
    const TPlanningLock nobodyElsePlans(TMRPPlants::Load(), {});
    db::JoinedTransaction transaction(Database());
    if (savedSchedule)
        CheckSavedSchedule(*savedSchedule);
    const TSavedKeys keys = ReplaceSavedSchedule(*this, options, lines);
    const std::string state = SavedScheduleState();
    transaction.commit();

    // Set after the commit, so that a failed save leaves the state for the next comparison as it
    // was.
    savedSchedule = state;
    keys.Apply();
}

}  // namespace mps
