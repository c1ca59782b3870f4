// The recipes and routings of a plan in memory: planning and capacity explode products without asking the database.
#pragma once
#include "module/mrp/rules/capacity/options.h"
#include "module/mrp/rules/recipes/configured.h"
#include "module/mrp/rules/recipes/routes.h"
#include <optional>
class TTreeView;

class TCapacityReceteGetirEngine {
public:
    // Recipes are as they are when the plan starts. Names: with what only screens and reports show of the lines.
    TCapacityReceteGetirEngine(TTextIds& pIds, const TCapacityOptions& pOptions, bool Names = false);

    // One of these fills a new engine. A list names products, with the alternative, the work order or the revision
    // whose recipe is wanted; without a list they are those of the schedule or of the material plan, as the options
    // say.
    using TProducts = std::vector<TReceteKey>;
    void InitializeEngine(const TProducts& selected);  // for capacity, with routings
    void InitializeEngineForMps(const TProducts& products);
    void InitializeEngineForMrp();
    void InitializeEngineForTest();
    void InitializeEngineForMrpRecete();  // for materials, with what is configured
    void InitializeEngineForDDMRP(const TProducts& products);
    void InitializeEngineForIsEmriRec(const TProducts& selected);
    void InitializeEngineForIsEmriParcalama(const TProducts& selected);
    void InitializeEngineForKarsilastirmaRaporu(const TProducts& products);
    void InitializeEngineForIUP(const TProducts& scheduled);

    // Appends the lines of a recipe, and below them those of parts that are made by themselves (fTumSeviyeler: of all
    // that are made). A part that goes into itself ends there. The lines stay as long as the engine.
    using TLineList = std::vector<const TCapacityReceteKalem*>;
    void ReceteGetir(TLineList& ResultList, const TReceteKey& recipe) const;
    bool IsInOrjinalReceteMamulleriList(TStockKey product) const
    {
        return levels.IsInOrjinalReceteMamulleriList(product);
    }
    int MamSayisi() const { return int(levels.Products().size()); }
    const std::set<TStockKey>& Products() const { return levels.Products(); }

    // Null: nothing is known of the product. A plan whose times come from recipes reads what is missing.
    const TRota* RotaGetir(const TReceteKey& recipe);
    void RotaGetirEkr(TStockKey product, TTreeView& RecView);  // below its last node: "(KESIM,0010,TESTERE) "

    const TConfigReceteGetirEngine* Configured() const { return configured ? &*configured : nullptr; }
    double RecetegetirInitilalizeMilisec = 0, RotaGetirInitializeMilisec = 0;  // what loading took

private:
    void ReadUsual(const TProducts& products);
    void ReadAlternatives(const TProducts& products);
    void ReadWorkOrders(const TProducts& products);
    void ReadPlanned(TInckeynoSource table);
    void ReadOpenWorkOrders(QDate from);
    void ReadRoutes();
    void ReadConfigured();
    bool Lines(TLineList& found, const TReceteKey& recipe, bool special) const;
    void Explode(TLineList& ResultList, const TReceteKey& recipe, bool special, std::vector<TStockKey>& branch) const;

    TTextIds& ids;
    const TCapacityOptions options;
    TReceteSeviyeleri levels;
    TRotalar routes;
    std::optional<TConfigReceteGetirEngine> configured;
};
