// A producer receipt of the session's branch as it was saved, with its deductions shared out over its lines.
#pragma once
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/parties/parties.h"
#include "module/edoc/engine/producer/parameters.h"

struct TEmustKalemItem {
    int Sira = 0;  // from 1
    QString StokKod, StokAdi, StokOlcuBr;
    double StokMiktar = 0, StokBF = 0, StokBrutTutar = 0;
    double StokStopaj = 0, StokStopajOran = 0, StokFon = 0, StokBorsa = 0, StokBagKur = 0, StokMera = 0;

    long double StokVergiToplam() const
    {
        return (long double)StokStopaj + StokFon + StokBorsa + StokBagKur + StokMera;
    }
};

class TEMustGenelItem {
public:
    explicit TEMustGenelItem(const QString& number) : Fatirs_no(number) {}
    bool BulVeGetir();  // false: it is not there, or has no lines
    long double VergiToplami() const { return (long double)Stopaj + Borsa + Mera + BagKur + Fon + Avans + OzelKesTop; }

    QString Fatirs_no, Gib_fatirs_no, CariKod;
    QDateTime Tarih;
    TProducerCard Producer;
    double BrutTutar = 0, Stopaj = 0, Fon = 0, Borsa = 0, Mera = 0, BagKur = 0, OzelKesTop = 0, Avans = 0;
    // Per cent, as they were taken.
    double StopajOran = 0, FonOran = 0, BorsaOran = 0, MeraOran = 0, BagKurOran = 0;
    bool MalBazStopaj = false;  // the income tax was taken by the rate of each stock
    bool EbelgeKont = false, KesintiDahil = false;
    std::vector<TEmustKalemItem> Kalemler;

private:
    void UstBilgiGetir(const CachedRows& row, const PARAM_Yapi& prm);
    bool IsTaxOfStocks(const CachedRows& lines, int decimals) const;
    TEmustKalemItem LineOf(const CachedRows& rows, int i, int decimals) const;
    void CorrectPrices(int decimals);
    double ownBagkurRate = 0;  // of a receipt that keeps its own amount
};

// Its e-document, once it is stored.
struct TEMustahsilRecord {
    QByteArray XMLVERI;
    bool Printed = false;
};
std::optional<TEMustahsilRecord> GetEMustahsilRecord(int IncKeyNo);
bool EMustahsilExists(const QString& FatirsNo);

// For this folder: the receipt's row of MUSTAHSI, and its stock movements in their order, each with its card.
CachedRows ReadProducerHeaderRow(const QString& FatirsNo);
CachedRows ReadProducerLineRows(const CachedRows& header);
QString ProducerLineName(const CachedRows& lines, int row);
