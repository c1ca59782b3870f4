/*
 * Makes a capacity plan in a fixed order: periods first, then all that Read takes from the
 * database, then the work is placed on the machines, and last the result is compared with the
 * lines of the schedule. The steps share one model, each building on what the earlier ones put
 * there.
 */
#include "module/mrp/engine/capacity/capacity_planning.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/calendar/capacity_time.h"
#include "module/mrp/rules/capacity/explosion.h"
#include "module/mrp/rules/capacity/set_up.h"
#include "platform/base/errors.h"
#include "platform/database/snapshot.h"

static void Refuse(const QString& message, const TCapacityOptions& options)
{
    RaiseWarning(message.arg(DateText(options.fStartDate.startOfDay()), DateText(options.fEndDate.startOfDay())));
}

void TCapacityPlanning::Calculate(const std::function<void()>& Devam)
{
    // A repeated call starts from an empty model.
    model = {};
    InitializePeriods(model, options);
    if (model.Periods.empty())
        Refuse(Msg(39433, "The capacity plan has no period"), options);
    TCapacityReceteGetirEngine recipes(model.Ids, options);
    // One snapshot, so that machines, shifts, requirements and recipes fit together; the placing
    // runs after it has ended.
    db::InSnapshot(Database(), [&] { Read(recipes); });

    TCapacityEngine placing(model, options);
    TCapacityExplosion(model, placing, recipes).PrepareMasterContainerItem(Devam);
    allProcessed = placing.SetProcessedStatus();
    moved = MpsTraMiktarKontrol(model, input.Lines());
}

void TCapacityPlanning::Read(TCapacityReceteGetirEngine& recipes)
{
    const auto time = TCapacityShiftPlanEngine::Load(options);
    InitializeMachines(model, options);
    if (model.Centers.empty())
        RaiseWarning(Msg(39435, "There is no machine to plan"));
    InitializeOperations(model);
    bool somebodyWorks = false;
    InitializeContainers(model, [&](const TCapacityCenter& center, const TCapacityPeriodItem& period) {
        const double seconds = time.CalculateCapacity(center, period);
        // The callback returns the capacity and notes on the way whether it is above zero
        // anywhere; one such period of one center is enough.
        somebodyWorks |= seconds > 0;
        return seconds;
    });
    if (!somebodyWorks)
        Refuse(Msg(39432, "No station works in the time of the plan"), options);
    input.InitializeRequirementItems(model, options);

    // A set, so a product that three selected requirements ask for is handed over once. It can be
    // filled only after InitializeRequirementItems.
    std::set<TReceteKey> products;
    for (const TCapacityRequirementItem& requirement : model.Requirements)
        if (requirement.Secim)
            products.insert({.product = requirement.Mamul});
    recipes.InitializeEngine({products.begin(), products.end()});
}
