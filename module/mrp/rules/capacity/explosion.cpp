/*
 * Walks the recipe of each selected requirement depth first: a product is placed, then its parts,
 * each tied to the piece its product ended with. The routings found are kept by stock and shared
 * by all requirements, while branch holds the products above the current part.
 */
#include "module/mrp/rules/capacity/explosion.h"
#include "module/mrp/rules/capacity/routing.h"
#include <algorithm>

void TCapacityExplosion::PrepareMasterContainerItem(const std::function<void()>& Devam)
{
    for (int i = 0; i < int(model.Requirements.size()); i++) {
        Devam();
        PrepareMasterContainerItemForMps(i);
    }
}

void TCapacityExplosion::PrepareMasterContainerItemForMps(int requirement)
{
    const TCapacityRequirementItem& item = model.Requirements.at(size_t(requirement));
    if (!item.Secim)
        return;
    const TCapacityWork product{.Requirement = requirement, .Stok = item.Mamul, .Miktar = item.Miktar};
    // Without a routing or a quantity the product gives -1, and its parts are left out. A part
    // without a routing gives back the piece that needs it, so its own parts are still placed.
    if (const int placed = Place(product); placed >= 0)
        PrepareContainerItem(product, placed);
}

int TCapacityExplosion::Place(const TCapacityWork& work)
{
    // A stock without a route is remembered too, as an empty entry.
    const auto [found, isNew] = routings.try_emplace(work.Stok);
    if (isNew)
        if (const TRota* route = recipes.RotaGetir({.product = work.Stok}))
            found->second = RoutingOn(model, *route);
    return placing.PrepareOperationMachineList(work, found->second ? &*found->second : nullptr);
}

void TCapacityExplosion::PrepareContainerItem(const TCapacityWork& product, int placed)
{
    TCapacityReceteGetirEngine::TLineList lines;
    recipes.ReceteGetir(lines, {.product = product.Stok});
    branch.push_back(product.Stok);
    for (const TCapacityReceteKalem* line : lines) {
        const TStockKey part = line->Part();
        if (std::ranges::find(branch, part) != branch.end())  // it would go into itself
            continue;
        // With 4 for a formula of 2, a product quantity of 10 needs 20; a fixed line stays at 4.
        const double quantity =
            line->MiktarSabitle ? line->Miktar : line->Miktar / line->MamulFormulToplami * product.Miktar;
        const TCapacityWork work{.Requirement = product.Requirement,
            .Stok = part,
            .Miktar = quantity,
            .Ust = product.Stok,
            .prevCapacityContainerItem = placed};
        if (const int ofPart = Place(work); ofPart >= 0)
            PrepareContainerItem(work, ofPart);
    }
    branch.pop_back();
}
