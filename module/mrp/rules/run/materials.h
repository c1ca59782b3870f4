// Which materials a line of a recipe takes, when others can stand in for its own.
#pragma once
#include "module/mrp/rules/run/records.h"

namespace mrp {

class TStokBakiyeleri {  // what planning has left of each stock on the day of the need
public:
    virtual ~TStokBakiyeleri() = default;
    virtual double Kalan(int Stok) = 0;
    virtual void Kullan(int Stok, double Miktar) = 0;
};

struct TMalzeme {
    int Stok, Recete;
    double Miktar;
    bool YeniRevizyon = false;  // since the old material is used up
};

inline bool GecerliMi(const THamMadde& Satir, QDate Ihtiyac)
{
    return (!Satir.BasTar.isValid() || Satir.BasTar <= Ihtiyac) && (!Satir.BitTar.isValid() || Ihtiyac <= Satir.BitTar);
}
inline bool LooksAtBalances(char policy) { return policy == 'B' || policy == 'Y'; }
bool BakiyeyeBakar(const THamMadde& Satir);  // what is taken depends on what there is
// How much of the material one unit of the line's own stands for; 0: it cannot be told.
double BirimKarsiligi(const THamMadde& Satir, const TAlternatifMadde& Alternatif);

// For "Mamul" times FORMUL_TOPLAMI pieces. Balances are asked when the line looks at them.
std::vector<TMalzeme> MalzemeleriBul(
    const TRecete& Recete, const THamMadde& Satir, double Mamul, TStokBakiyeleri* Bakiyeler = nullptr);

}  // namespace mrp
