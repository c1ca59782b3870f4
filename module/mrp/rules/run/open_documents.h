// What is still to come of orders to suppliers, work orders and purchase requests.
#pragma once
#include "module/mrp/rules/run/input.h"

namespace mrp {

struct TAcikBelge {
    TStockKey Stok{};
    TAcikBelgeler Gelen{};
};
// Of the kinds that count in this run, in all its companies, due from "ilk" to "son". An invalid day is no limit.
std::vector<TAcikBelge> AcikBelgeleriOku(const TGirdiKaynagi& Kaynak, QDate ilk, QDate son);

struct TAcikBelgeSatiri {  // one of them, with what is still to come
    char Tip = 'S';        // S order to a supplier, T purchase request, I work order
    TTextId No = 0;
    TTextId CariKodu = 0;
    int InckeyNo = 0;  // of the line of an order or a request
    QDate Tarih{};
    double Miktar = 0;
};
// The same documents one by one, of one stock in the session's company, by day.
std::vector<TAcikBelgeSatiri> StokunAcikBelgeleri(const TGirdiKaynagi& Kaynak, TStockKey Stok, QDate ilk, QDate son);

// Orders to suppliers that should have brought something of these stocks by now and count as still to come, with their
// days: the goods of some may be here, by documents that name no order. Of the session's company.
QStringList GecikenSiparisler(
    const TGirdiKaynagi& Kaynak, const std::vector<TStokMas>& Stoklar, QDate ilk, QDate bugun);

struct TSaticiSiparisi {
    TStockKey Stok{};
    TTextId CariKodu = 0;
    TTarihliMiktar Siparis{};
};
// What was ordered from suppliers, delivered or not, due from "ilk" on. A closed order is what came of it.
std::vector<TSaticiSiparisi> SaticiSiparisleriniOku(const TGirdiKaynagi& Kaynak, QDate ilk);

// The companies whose balances count: an empty name for the session's own, and those that the options name.
QStringList SirketListesi(const TMRPProcessOptions& Secenekler);

}  // namespace mrp
