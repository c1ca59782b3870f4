// The recipe of a product and of all that is made for it, as lists of lines, from a few statements.
#pragma once
#include "module/mrp/rules/recipes/recipe_item.h"

struct TReceteEngineSorusu {
    QString RevNo{};
    TOprBilType OprBil = obtBilesen;
    bool OtomatigeDikkatEt = false;  // also recipes of the parts that are made by themselves
    QString IsEmriNo{};              // whose own recipe comes before that of the product
    QDate Gun{};                     // for which the recipe is wanted; none: today
    bool OtoRecBakma = false;        // every part that is a product counts as made by itself
};

class TReceteEngine {
public:
    using TLines = std::vector<TReceteKalem>;
    explicit TReceteEngine(const TReceteEngineSorusu& asked);

    // Null: there is no such recipe, or it is not known yet and BastanYukle is off. The list stays as long as the
    // engine.
    const TLines* FindIt(
        const QString& MKod, const QString& MYapKod, bool BastanYukle = true, int UstReceteId = 0, int mAltRecNo = 0);
    bool IsEmrindenMi() const { return fromWorkOrder; }
    const std::map<TReceteKey, TLines>& All() const { return lists; }
    void Clear();

private:
    void Load(TInckeynoSource table, const TReceteKey& recipe);
    void TakeLoaded();
    TReceteKalem Item(const TCapacityReceteKalem& line) const;
    const TLines* Known(const TReceteKey& recipe) const;

    const TReceteEngineSorusu question;
    TTextIds ids;
    TReceteSeviyeleri levels;
    std::map<TReceteKey, TLines> lists;
    bool fromWorkOrder = false;
};

// What the cards of a material say, for a statement in which s, e and y are STSABIT, ESNSTMAS and ESNYAPMAS. The reader
// takes the columns in this order.
extern const char* const MaterialCardColumns;
class TRowReader;
void TakeMaterialCard(TRowReader& row, TReceteKalem& line);
