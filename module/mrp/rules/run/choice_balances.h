// What is left of materials that can stand in for each other, while the run decides between them day after day.
#pragma once
#include "module/mrp/rules/run/materials.h"
#include "module/mrp/rules/run/needs.h"

namespace mrp {

class TSecimBakiyeleri : public TStokBakiyeleri {
public:
    TSecimBakiyeleri(const TGirdi& Girdi, const TSaticiSecimi& Saticilar, const TIhtiyacListesi& Ihtiyaclar);
    void GuneGec(QDate Gun) { today = Gun; }  // days only ascend
    double Kalan(int Stok) override;
    void Kullan(int Stok, double Miktar) override;

private:
    struct TStock {
        std::vector<TIhtiyac> needs;  // known already, of the days that are still to come
        size_t next = 0;
        TStokNetleme netting;
        QDate day{};
        TGunIhtiyaci needed{};
    };
    TStock& Today(int stock);

    const TGirdi& input;
    const TSaticiSecimi& suppliers;
    const TIhtiyacListesi& needs;
    QDate today;
    std::unordered_map<int, TStock> stocks;
};

}  // namespace mrp
