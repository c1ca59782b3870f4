// One stock from day to day: what it has, what it lacks, and what is left for the next day on which it is needed.
#pragma once
#include "module/mrp/rules/run/suppliers.h"

namespace mrp {

struct TGunIhtiyaci {
    double Miktar = 0;
    double Stoksuz = 0;        // of it for plan lines for which stock does not count
    bool StokSayilir = false;  // some of it can be taken from stock

    void Ekle(double quantity, bool fromStock)
    {
        Miktar += quantity;
        Stoksuz += fromStock ? 0 : quantity;
        StokSayilir |= fromStock;
    }
};

class TStokNetleme {
public:
    // "DepodanBaslar": it begins with what lies in the depots.
    TStokNetleme(const TStokMas& Stok, bool DepodanBaslar, const TAyarlar& Ayarlar, const TSaticiSecimi& Saticilar);

    TMRP Devir(QDate Tarih) const;                                      // what a day begins with; days only ascend
    TSecilenler Karsila(TMRP& Gun, const TGunIhtiyaci& Ihtiyac) const;  // what has to come, if this is needed
    void Kapat(TMRP& Gun, const TSecilenler& Gelenler);                 // the next day begins with what is left

private:
    const TStokMas* stock;
    const TAyarlar* settings;
    const TSaticiSecimi* suppliers;
    double balance = 0;
    double needed = 0;  // until now
    size_t nextDocument = 0;
    TKapasiteler capacityUsed;
};

}  // namespace mrp
