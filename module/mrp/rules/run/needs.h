// What each stock is needed for, as the run finds it out from level to level.
#pragma once
#include "module/mrp/rules/run/netting.h"
#include "module/mrp/rules/run/stock_order.h"
#include <span>

namespace mrp {

struct TUretim {     // what a recipe is asked for: by the work order of a day, or for a subcontractor
    int Satir = -1;  // index of the day in TSonuc::MRP
    int Recete = -1;
    double Miktar = 0;     // times FORMUL_TOPLAMI pieces
    QDate Tarih{};         // on which the materials are needed
    QDate ReceteTarihi{};  // for which the recipe is asked; later when only some of the production is late
    int Plan = 0;          // the first plan line behind it
};

struct TIhtiyac {
    int Stok = -1;
    int Recete = -1;  // by which it is made
    QDate Tarih{};    // may be over; then it is needed on the first day of the run, "Gun"
    QDate Gun{};
    double Miktar = 0;
    bool StoktanDus = true;   // stock counts for it
    bool DepoSayilir = true;  // with what lies in the depots when the run begins
    bool YeniRevizyon = false;
    TUretim Ust{};  // of a material; a plan line has none
    bool IsPlan() const { return Ust.Satir < 0; }
};
using TIhtiyaclar = std::span<const TIhtiyac>;

class TIhtiyacListesi {
public:
    TIhtiyacListesi(const TGirdi& Girdi) : input(Girdi), last(Girdi.Stoklar.size(), -1) {}
    void Ekle(TIhtiyac Ihtiyac);
    std::vector<TIhtiyac> Al(int Stok) const;  // by day, and as the plan wants them served

private:
    struct TEntry {
        TIhtiyac need;
        int before;  // the same stock's
    };
    const TGirdi& input;
    std::vector<int> last;
    std::deque<TEntry> entries;  // many: they never move
};

// The needs of one day after the other.
template <class F> void GunGun(TIhtiyaclar needs, F action)
{
    while (!needs.empty()) {
        size_t count = 1;
        while (count < needs.size() && needs[count].Gun == needs[0].Gun)
            count++;
        action(needs.first(count));
        needs = needs.subspan(count);
    }
}

template <class T> TGunIhtiyaci Topla(const T& needs)
{
    TGunIhtiyaci sum;
    for (const auto& need : needs)
        sum.Ekle(need.Miktar, need.StoktanDus);
    return sum;
}
inline bool DepodanBaslar(TIhtiyaclar needs) { return std::ranges::any_of(needs, &TIhtiyac::DepoSayilir); }

inline double Toplam(const TSecilenler& chosen)
{
    double sum = 0;
    for (const TSecilen& each : chosen)
        sum += each.Miktar;
    return sum;
}

// What of the day's receipts is there for each need. The first one that lacks something brings a whole lot, which
// serves those after it.
template <class T> std::vector<double> Paylastir(const TStokNetleme& Netleme, TMRP Gun, double Giris, const T& needs)
{
    std::vector<double> shares(needs.size());
    TGunIhtiyaci soFar;
    double given = 0;
    for (size_t i = 0; i < shares.size() && given < Giris; i++) {
        soFar.Ekle(needs[i].Miktar, needs[i].StoktanDus);
        const double wanted = i + 1 < shares.size() ? Toplam(Netleme.Karsila(Gun, soFar)) : Giris;
        shares[i] = std::clamp(wanted - given, 0., Giris - given);
        given += shares[i];
    }
    return shares;
}

}  // namespace mrp
