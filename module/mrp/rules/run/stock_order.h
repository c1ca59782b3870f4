// In which order stocks are netted: products before all that can go into them.
#pragma once
#include "module/mrp/rules/run/records.h"

namespace mrp {

class TStokSirasi {
public:
    explicit TStokSirasi(const TGirdi& Girdi);
    const std::vector<std::vector<int>>& Seviyeler() const { return levels; }  // the stocks of each level
    int Seviye(int Stok) const { return levelOf[size_t(Stok)]; }
    // A product would go into itself: the line is left out.
    bool DonguKapatir(int Mamul, int Ham) const { return Seviye(Ham) <= Seviye(Mamul); }

    struct TDongu {
        int Mamul, Ham;
    };
    const std::vector<TDongu>& Donguler() const { return loops; }

private:
    void Visit(int product);

    std::vector<std::vector<int>> parts;  // of each stock
    std::vector<std::vector<int>> levels;
    std::vector<int> levelOf;
    std::vector<int> finished;  // products after their parts
    std::vector<TDongu> loops;
};

// The record under which a stock is netted.
inline int PlanStogu(const TGirdi& Girdi, int Stok)
{
    const int family = Girdi.Stoklar[size_t(Stok)].Aile;
    return family < 0 ? Stok : family;
}

}  // namespace mrp
