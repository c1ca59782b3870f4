// Windows that help to find a stock and its price.
#pragma once
#include "module/stock/price_groups.h"
#include <functional>
#include <optional>
class TComponent;
class TForm;

struct TSecilenFiyat {
    TGrupFiyati Satir;
    int FiyatNo = 1;  // of its four
};
// "Fiyat Rehberi". Without currencies the line takes none, and prices in one are not offered. Nothing: none was chosen.
std::optional<TSecilenFiyat> ShowFiyatRehberi(const TGrupFiyatSorgusu& wanted, bool currencies);
// "Fiyat Güncelleme": 0 to 3 are the four prices, 4 and 5 the foreign ones.
std::optional<int> AskFiyatTipi();

void ShowDepoRehberi(const QString& stock, const QString& name);  // its balance in each branch and warehouse
// The auxiliary card that stands for a main one: a purchase chooses, a sale takes the first that is in stock.
// Empty: there is none.
QString ShowMuavinKart(const QString& mainStock, bool purchase);

// "Stok Kısıt Ekranı" stays open beside its owner, which hears of each stock that is chosen. It frees itself.
TForm* OpenHizliStokGet(TComponent* owner, std::function<void(const QString& code, const QString& name)> chosen);
