// What may stand in for the parts of recipes: other materials, and those that a revision brings.
#pragma once
#include "module/mrp/rules/recipes/levels.h"
#include <span>

namespace mrp {

struct TNerede {          // for which lines something is defined
    TStockKey Mamul{};    // of this product; none: of all
    TTextId OpNo = 0;     // in this operation; none: in all
    TStockKey Bilesen{};  // with this part
    // 0 for the product and the operation, 1 the product, 2 the operation, 3 all; -1: it is another line's
    int Yakinlik(const TCapacityReceteKalem& Satir) const;
};

struct TAlternatifKaydi : TNerede {
    TStockKey Yerine{};
    double Planlama_Orani = 0, Miktar = 0, SabitFire = 0;
    int Oncelik = 0;
    bool Miktar_Kat_Sabit = true;
};

struct TRevizyonKaydi : TNerede {
    TTextId RevNo = 0;
    TStockKey Yeni{};
    char YENIDURUM = ' ';  // I the part goes, Y only the part changes
    bool MiktarSab = false, Carpan = true;
    double Miktar = 0, PLOran = 0;
    int Oncelik = 0;
    char MrpAltPol = 'H', MrpPol = 'H';
};

struct TRevizyonAmaci {
    char Amac = 'X';  // R: recipes have lines of their own for it; P: planning changes them
    bool SadeceMamul = false;
};

class TMalzemeKurallari {
public:
    static TMalzemeKurallari Oku(TTextIds& ids);

    // By priority, the nearest first; none where the product has alternative recipes.
    std::vector<const TAlternatifKaydi*> Alternatifler(
        const TCapacityReceteKalem& Satir, TStockKey Bilesen, char MrpAltPol) const;
    // What the revision of that number makes of the line, or the set of revisions that ended it; null: nothing
    const TRevizyonKaydi* Revizyon(const TCapacityReceteKalem& Satir, TTextId RevNo) const;
    const TRevizyonKaydi* SetRevizyonu(const TCapacityReceteKalem& Satir) const;
    TRevizyonAmaci Amac(TTextId RevNo) const;

private:
    const TRevizyonKaydi* Nearest(const TCapacityReceteKalem& line, std::span<const TTextId> revisions) const;
    void ReadRevisions(const db::Result& changes, const db::Result& purposes, TTextIds& ids);
    void ReadAlternatives(const db::Result& rows, const db::Result& products, TTextIds& ids);

    std::unordered_map<TStockKey, std::vector<TAlternatifKaydi>> alternatives;  // by part
    std::unordered_map<TStockKey, std::vector<TRevizyonKaydi>> changes;
    std::unordered_map<TTextId, std::vector<TTextId>> revisionsOfSet;
    std::unordered_map<TTextId, TRevizyonAmaci> purposes;
    std::set<TStockKey> withAlternativeRecipes;
};

}  // namespace mrp
