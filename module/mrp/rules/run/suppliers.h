// Who delivers what a stock lacks, how much each of them, and when he has to know.
#pragma once
#include "module/mrp/rules/params/periods.h"
#include "module/mrp/rules/run/records.h"
#include <QVarLengthArray>

namespace mrp {

// Whether there is something, and not only what sums and shares of such quantities leave behind.
inline bool VarMi(double Kalan, double Miktar = 0) { return Kalan > 1e-10 + 1e-12 * std::abs(Miktar); }

struct TSecilen {  // what one of them gets
    const TStokCari* Cari;
    double Miktar;
};
struct TKapasiteKullanimi {  // what this run has ordered of a stock from a supplier in a period
    TTextId CariKodu;
    TPeriodNo Donem;
    double Miktar;
};
using TSecilenler = QVarLengthArray<TSecilen, 4>;
using TKapasiteler = std::vector<TKapasiteKullanimi>;

class TSaticiSecimi {
public:
    TSaticiSecimi(const TAyarlar& Ayarlar, const TPlanTakvimleri& Takvimler, const TTextIds& ids);
    // By their shares, or in their order by what each of them can still deliver; the last one takes what is left then.
    TSecilenler Sec(const TStokMas& Stok, QDate Tarih, double Net, const TKapasiteler& Kullanilan) const;
    void KapasiteKullan(
        const TStokMas& Stok, QDate Tarih, const TSecilenler& Secilenler, TKapasiteler& Kullanilan) const;

    QDate YuklemeTarihi(const TStokMas& Stok, const TStokCari& Cari, QDate Ihtiyac) const;  // or when it is ready
    QDate UretimBaslangici(const TStokMas& Stok, QDate Bitis, double Miktar) const;
    QDate HaberTarihi(const TStokMas& Stok, const TStokCari& Cari, QDate Yukleme, double Miktar) const;

private:
    TSecilenler OranaGoreSaticiSec(const TStokMas& Stok, double Net) const;
    TSecilenler KapasiteyeGoreSaticiSec(
        const TStokMas& Stok, QDate Tarih, double Net, const TKapasiteler& Kullanilan) const;
    QDate SiparisTarihi(const TStokCari& Cari, QDate Yukleme, double Miktar) const;
    TPeriodNo Donem(const TStokMas& Stok, const TStokCari& Cari, QDate Tarih) const;

    const bool byCapacity;
    const TPlanTakvimleri& calendars;
    const TTextIds& ids;
};

}  // namespace mrp
