// Prices of stocks: from the price lists, where the company keeps them, and from the stock card. A failed read raises:
// it is never a price of 0.
#pragma once
#include "platform/base/value_types.h"
#include <QDateTime>
#include <QHash>
#include <optional>
#include <vector>

struct TFiyatObje {  // one row of a price list
    double Fiyat = 0, DovFiyat = 0;
    QString YapKod;  // empty: all variants
    int OlcuBr = 0;
    int SubeKodu = -1;  // -1: every branch
    int DovTip = 0;     // 0: local currency
    bool SelectedFiyat = false;
};

// The rows that are valid for a stock, the newest first; the line then takes the one that fits its variant, unit and
// currency.
class TFiyatManager {
public:
    void Yenile() { FFiyatList.clear(); }
    void DoEkle(TFiyatObje FiyatObj);
    int FiyatAdedi() const { return int(FFiyatList.size()); }
    const TFiyatObje& GetFiyat(int Index) const { return FFiyatList.at(size_t(Index)); }
    // currency as a number, empty: any; unit 0: any
    bool SelectPrice(int SubeKodu, const QString& YapKod, const QString& DovTip, int OlcuBr);
    const TFiyatObje* Find(int SubeKodu, const QString& YapKod, const QString& DovTip, int OlcuBr) const;
    // Of the session's branch. A row of the unit goes before one of the first unit, and in each that of the variant
    // before one for all. The price of another variant, or of another larger unit, is none.
    const TFiyatObje* FindForLine(const QString& variant, int unit, std::optional<int> currency) const;
    const TFiyatObje* SelectedFiyat() const;  // null: none
    double GetSelectedPrice() const { return SelectedFiyat() ? SelectedFiyat()->Fiyat : 0; }
private:
    std::vector<TFiyatObje> FFiyatList;
};

struct TFiyatSorgusu {
    QChar A_S = 'S';  // A purchase, S sales
    QString StokKodu;
    QString CariKodu;  // his price group decides
    QDateTime Tarih;
    int FiyatNo = 1;     // 1 to 4; 0 counts as 1
    QString FiyatGrubu;  // decides instead of the customer's with FiyatGrubuKullan
    bool FiyatGrubuKullan = false;
    int SubeKodu = -1;                      // -1: rows of all branches
    TFiyatManager* FiyatManager = nullptr;  // gets the valid rows, where price lists are kept in detail
};
struct TStokFiyati {       // of the newest valid row
    bool Bulundu = false;  // false: no list has a price, or the company keeps none
    double Fiyat = 0;
    double DovFiyat = 0;  // fourth price of the row
    int DovTip = 0;
    bool Varyantin = false;    // the row names the variant that was asked for
    TFiyatManager Satirlar{};  // all valid rows, where price lists are kept in detail
    // The row that is meant for this variant and unit, in the named currency if there is one. Without such rows the
    // newest.
    TStokFiyati Of(const QString& YapKod, int OlcuBr, std::optional<int> currency = {}) const;
};
TStokFiyati GetStockPrice(const TFiyatSorgusu& Sorgu);
// the same for many stocks in one statement, without the manager; stocks without a price are missing
QHash<QString, TStokFiyati> GetStockPrices(const TFiyatSorgusu& Sorgu, const QStringList& Stoklar);
// Dovizli: the price in foreign currency
double GetStockCardPrice(QChar A_S, const QString& StokKodu, int FiyatNo, bool Dovizli);
