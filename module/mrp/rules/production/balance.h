// How much of a material production can use: what lies in its depots, less what other work orders have reserved.
#pragma once
#include <QDateTime>
#include <QString>
#include <vector>

struct TStokYapKod {
    QString StokKodu, YapKod{};  // no variant: all of them together
};

struct TUretimBakiyeSorgusu {
    bool Hareketlerden = false;    // the sum of the movements of these days; else what is there now
    QDateTime BasTar{}, BitTar{};  // none: without a limit
    bool UretimYerleri = false;    // only branches and depots of production, unless the depot is none of them
    int DepoKodu = 0;              // 0: all that the session sees
    std::vector<int> Depolar{};    // these, in place of the one
    QString FabrikaKodu{}, IsEmriNo{};
    QString Sirket{};  // another company than the session's
};
// In the order of the stocks, with the same few statements for one of them and for thousands. Where the company gives
// out material by reservation alone (USK_ISEMRIBAKTAKIP E), a work order has what is reserved for it.
std::vector<double> GetUretimStokBakiyeleri(const std::vector<TStokYapKod>& Stoklar, const TUretimBakiyeSorgusu& Sorgu);
inline double GetUretimStokBakiye(const TStokYapKod& Stok, const TUretimBakiyeSorgusu& Sorgu = {})
{
    return GetUretimStokBakiyeleri({Stok}, Sorgu)[0];
}

// The least that is kept of each stock, with one statement; 0 where the company does not watch it.
std::vector<double> GetAsgariStoklar(const std::vector<TStokYapKod>& Stoklar);
inline double GetAsgariStok(const TStokYapKod& Stok) { return GetAsgariStoklar({Stok})[0]; }
