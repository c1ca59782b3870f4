// The materials that a document takes out of a depot for a product: semi-finished products by what goes into them,
// others in the place of what a revision or a shortage replaces.
#pragma once
#include "module/mrp/rules/recipes/alternatives.h"
#include "module/mrp/rules/recipes/recipe_engine.h"
#include "module/stock/reservations.h"

class TDatReceteGetir {
public:
    explicit TDatReceteGetir(const TDATReceteParam& parameter);
    // Raises a warning when a material is used up that nothing may replace, or when a quantity is divided by 0.
    std::vector<TReceteKalem> ReceteListesiGetir();

private:
    struct TScrapBand {
        QString HAMKOD, HAMYAPKOD, MAMKOD, MAMYAPKOD;  // no product: in all
        double ALTLIMIT = 0, USTLIMIT = 0, FIREORANI = 0;
    };
    bool FetchLevel(const TReceteKalem* part, double quantity);
    static TScrapBand ReadScrap(TRowReader& row);
    void ReadWhatGoesWith();
    void PrepareLine(TReceteKalem& line, double quantity) const;
    void TakeReservations(TReceteKalem& line) const;
    void AddToResult(TReceteKalem line);

    const TDATReceteParam prm;
    TReceteEngine engine;
    TDATBalanceCache balances;
    const TNDSVal decimals;
    const bool countsSets;
    TMaterialAmounts reserved;  // for the work order; where sets are counted, what is free
    TSubstitutes substitutes;
    std::set<std::pair<QString, QString>> withAlternativeRecipes;
    std::vector<TScrapBand> scrap;
    std::set<TReceteKey> knownRecipes;  // for which all of that was read, and their materials
    std::set<QString> known;
    std::set<std::pair<QString, QString>> branch;  // products on the way down
    std::vector<TReceteKalem> result;
    int count = 1;  // of the products that were taken apart
};
