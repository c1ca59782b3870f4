// What the register of reduced VAT is told of an invoice: a purchase once, a sale once for each rate below 18 %.
#pragma once
#include "module/invoice/document/document.h"

struct TIndKDVKayit {
    QDateTime Tarih;
    QString Seri, No, CariIsim, KimlikNo, VergiDairesi, Donem;  // period: "202403"
    double EkDeger = 0, KkegMatrah = 0;
    bool Satis = false;
    double KdvOrani = 0;  // of a sale, with the goods at that rate
    QString Mallar, Miktarlar;
};
std::vector<TIndKDVKayit> IndKDVKayitlari(const TGnlFat& Fat);
