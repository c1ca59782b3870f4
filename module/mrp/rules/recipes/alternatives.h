// Which materials really go into a product: those that a revision brings, and those that may take a material's place.
#pragma once
#include "module/mrp/rules/recipes/balance_cache.h"

// A material in the place of another one, as STOKURMALT and BILDEG have it.
struct TSubstitute {
    QString MamulKodu, MamYapKod, OpNo;  // in this product and operation; none: in all
    QString BilesenKodu, BilYapKod;      // the material of the recipe
    TReceteKalem Card;                   // the other one, with what its card says
    double Planlama_Orani = 0, Miktar = 0, FireMiktar = 0, SabitFire = 0;
    int Oncelik = 0, DEPO_KODU = 0;
    bool ReplacesQuantity = true;  // Miktar stands for that of the recipe; else it is multiplied with it

    // of a revision
    QString Set{};  // of recipes, into which it is carried
    QChar RevizyonPolitikasi = 'H';
    QChar YeniDurum;  // I: the line ends, and nothing follows; Y: another material, as much as of the old one
    bool YeniMiktarSabit = false;
    QChar YeniUSK = 'H', YeniDAT = 'H', YeniACF = 'H';
};

struct TSubstitutes {  // of the materials of a recipe, in the order in which they were defined
    std::vector<TSubstitute> alternatives, revisions;

    // First by priority, then what is defined for the product and the operation before what holds for all. With a
    // priority only those that have it.
    std::vector<const TSubstitute*> AlternativesOf(const TReceteKalem& line, int priority, bool byShare) const;
    const TSubstitute* RevisionOf(const TReceteKalem& line) const;  // null: the line has none
};

struct TAlternatifSorusu {
    int Oncelik = 0;  // wished; 0: none
    TAlternativeType Tip = atDAT;
    const TUretimBaseParam& Prm;
    TBalanceCache& Bakiye;  // only read
    TNDSVal NDSVal{};
    bool OtoRecBakma = false;
};
// The lines that stand for one line of a recipe; none: it stays as it is. A revision may replace the line itself.
// Raises a warning when a revision allows no new material and the old one does not suffice.
std::vector<TReceteKalem> PrepareAlternativeList(
    TReceteKalem& Recete, const TSubstitutes& substitutes, const TAlternatifSorusu& question);
