// Makes the input of a run: follows the plan down its recipes, and numbers the stocks and recipes that it meets.
#pragma once
#include "module/mrp/rules/recipes/configured.h"
#include "module/mrp/rules/run/material_rules.h"
#include "module/mrp/rules/run/plan_rows.h"
#include "module/mrp/rules/run/stock_records.h"

namespace mrp {

struct TReceteIstegi {     // how a product is made for a plan row
    TReceteKey Recete{};   // with its alternative recipe and the revision of the row
    int ConfigMas_ID = 0;  // what its customer configured
    bool Tepe = false;     // a revision holds only for the planned product itself, and this is it
    auto operator<=>(const TReceteIstegi&) const = default;
};

class TGirdiKurucu {
public:
    TGirdiKurucu(const TGirdiKaynagi& Kaynak, const std::vector<TPlanKaydi>& Plan);
    TGirdi Kur();

private:
    // input_builder.cpp
    void EnterPlan();
    int StockNo(TStockKey stock);  // -1: it is not planned
    TStockKey PlannedAs(TStockKey stock);
    void ReadBalances();
    void ReadOpenDocuments();
    TStokMas* NettedAs(TStockKey stock);

    // recipe_lines.cpp
    int RecipeNo(TStockKey product, int alternative, const TReceteIstegi& of);  // -1: the stock is not made
    void FollowRecipes();
    void ReadRecipes(size_t from);
    const TReceteSeviyeleri::TLines& LinesOf(const TReceteKey& recipe) const;
    std::vector<THamMadde> Materials(const TReceteIstegi& wanted);
    THamMadde Material(const TCapacityReceteKalem& line, const TReceteIstegi& wanted);
    bool RevisionCounts(const TCapacityReceteKalem& line) const;
    bool Revise(THamMadde& material, const TCapacityReceteKalem& line, const TReceteIstegi& wanted);
    std::optional<THamMadde> FollowingRevision(
        THamMadde& material, const TCapacityReceteKalem& line, const TReceteIstegi& wanted);
    void Replace(THamMadde& material, const TRevizyonKaydi& change, const TCapacityReceteKalem& line,
        const TReceteIstegi& wanted);
    void SetPart(THamMadde& material, TStockKey part, int alternative, const TReceteIstegi& wanted);
    void FindAlternatives(
        THamMadde& material, TStockKey part, const TCapacityReceteKalem& line, const TReceteIstegi& wanted);

    const TGirdiKaynagi& source;
    const TMRPProcessOptions& options;
    const std::vector<TPlanKaydi>& plan;
    TTextIds& ids;
    const TTextId family, originalRecipe;  // FamilyVariant; revision "00000000", which asks for no revision
    const bool plansFamilies;
    TStokKayitlari records;
    TReceteSeviyeleri levels;
    TMalzemeKurallari rules;
    std::optional<TConfigReceteGetirEngine> configured;
    const bool withScrap, onlyOfRecipes;

    TGirdi input;
    std::unordered_map<TStockKey, int> stockNumbers;
    std::map<TReceteIstegi, int> recipeNumbers;
    std::vector<TReceteIstegi> recipes;  // by number
};

}  // namespace mrp
