// Puts products on machines with everything that they are made of: the work of a product, then that of each part below
// the work that needs it.
#pragma once
#include "module/mrp/rules/capacity/engine.h"
#include "module/mrp/rules/recipes/recipe_fetch.h"
#include <functional>

class TCapacityExplosion {
public:
    // Recipes with the model's own ids, which know all products of the requirements.
    TCapacityExplosion(TCapacityModel& pModel, TCapacityEngine& pPlacing, TCapacityReceteGetirEngine& pRecipes)
        : model(pModel), placing(pPlacing), recipes(pRecipes)
    {}
    // Of all requirements that are selected. "Devam" is asked before each of them: it throws to cancel the plan.
    void PrepareMasterContainerItem(const std::function<void()>& Devam = [] {});
    void PrepareMasterContainerItemForMps(int requirement);  // of one

private:
    int Place(const TCapacityWork& work);
    void PrepareContainerItem(const TCapacityWork& product, int placed);

    TCapacityModel& model;
    TCapacityEngine& placing;
    TCapacityReceteGetirEngine& recipes;
    std::unordered_map<TStockKey, std::optional<TRouting>> routings;
    std::vector<TStockKey> branch;  // from the product down to the part in hand
};
