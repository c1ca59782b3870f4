// What documents read of stocks and warehouses.
#pragma once
#include "module/invoice/document/document.h"
struct PARAM;
struct TTypedGoods;
class TStocksRead;

bool GetDepoCYedek1(TXQuery& q, int Depo, bool Atla);               // warehouse without cells
bool IsDepoCYedek1Cached(const QString& Depo, QStringList& Cache);  // with cells, cached
bool GetDepoEksiBakiye(int Depo, TXQuery& q, int Sube);             // may go below 0
bool IsDepoEksiBakiyeE(int Depo, TXQuery& q, int Sube);             // the stricter reading
void GetDepoSYedek2(TXQuery& q, int Depo, QString& Grup);           // shared-balance group
// Over-delivery rate
// by stock
QHash<QString, double> GetFazTesOranlari(
    TXQuery& q, const TCariKodu& CariKod, const QStringList& Stoklar, const PARAM& Prm, const QDateTime& Tarih);
double GetFazTesOran(
    TXQuery& q, const TCariKodu& CariKod, const QString& StokKodu, const PARAM& Prm, const QDateTime& Tarih);
struct TMaliyetSorgusu {
    const TGnlFat& Fat;
    TGnlKalem& Kalem;  // gets the price: Yed_Bf, or the foreign one where a currency is given
    double Miktar = 1;
    int DovTip = 0;
    TStocksRead* Read = nullptr;
};
double GetStokPhBakiye(const TMaliyetSorgusu& Sorgu);  // cost price of a line; 0: not known
// The same, and the line stays as it is.
double CostOfLine(
    const TGnlFat& document, const TGnlKalem& line, double quantity, int currency = 0, TStocksRead* read = nullptr);
// Rows of the document say nothing of what its goods had cost. Whoever takes the oldest or the newest goods gets those
// that the lines above have left, stored or not.
TTypedGoods GoodsAbove(const TGnlFat& document, const TGnlKalem& line, const QString& stock);
// Price of a variant
double GetEnsFiyat(TXQuery& q, const QString& StokKodu, const QString& YapKod, const QString& FiyatGrubu, int DovTip,
    int ListeNo, QChar Taraf, const QDateTime& Tarih);
double GetFireStokSaha(TXQuery& q, const QString& StokKodu);   // wastage of a stock
double GetFireCariSaha(TXQuery& q, const TCariKodu& CariKod);  // wastage of a customer
// Name of an expense code
bool GetMasrafAciklama(TXQuery& q, QChar Tur, const QString& Kod, bool KodIle, QString& Sonuc);
// The same for a typed one, which becomes that of its card
bool FindExpense(TXQuery& q, QChar place, QString& typed, bool withCode, QString& name);
// Expense code of a stock
void GetMasrafKodu(TXQuery& q, const QString& StokKodu, const QString& Varsayilan, QString& Kod, const QString& Mod);
