// The list prices of a stock that a user may choose from: the newest row of each price group.
#pragma once
#include <QDateTime>
#include <QString>
#include <array>
#include <vector>

struct TGrupFiyatSorgusu {
    QString StokKodu{};
    QChar A_S = 'S';  // A purchase, S sales
    QDateTime Tarih{};
    QString FiyatGrubu{};  // the customer's: the only one, or the first where the company shows all
};
struct TGrupFiyati {
    QString FiyatGrubu, Aciklama, OlcuBirimi;
    std::array<double, 4> Fiyatlar{};
    int DovTip = 0;          // 0: local currency
    bool Varyantin = false;  // of one variant: what its features cost is in it
};
std::vector<TGrupFiyati> ReadGroupPrices(const TGrupFiyatSorgusu& wanted);
