#include "module/mrp/engine/capacity/capacity_planning.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/calendar/capacity_time.h"
#include "module/mrp/rules/capacity/explosion.h"
#include "module/mrp/rules/capacity/set_up.h"
#include "platform/base/errors.h"
#include "platform/database/snapshot.h"

void TCapacityPlanning::Calculate(const std::function<void()>& Devam)
{
    model = {};
    InitializePeriods(model, options);
    if (model.Periods.empty())
        RaiseWarning(Msg(39433, "The capacity plan has no period")
                         .arg(DateText(options.fStartDate.startOfDay()), DateText(options.fEndDate.startOfDay())));
    TCapacityReceteGetirEngine recipes(model.Ids, options);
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
    InitializeOperations(model);
    InitializeContainers(model, [&](const TCapacityCenter& center, const TCapacityPeriodItem& period) {
        return time.CalculateCapacity(center, period);
    });
    input.InitializeRequirementItems(model, options);

    std::set<TReceteKey> products;
    for (const TCapacityRequirementItem& requirement : model.Requirements)
        products.insert({.product = requirement.Mamul});
    recipes.InitializeEngine({products.begin(), products.end()});
}
