// The rate that is proposed where money in a foreign currency comes in or goes out.
#pragma once
#include <QDateTime>
#include <QString>

struct TDovizKur {
    int DovTip = 0;  // 0 is lira
    double Kur = 0;  // for one unit
    bool Known() const { return DovTip > 0 && Kur > 0; }
};

// Kinds of rates count from 1: buying, selling, effective buying, effective selling.
constexpr int CevrimSecilsin = -99;             // no kind is asked for
int VarsayilanCevrim(const QString& CariKodu);  // that of the customer's card, else the company's, else buying

struct TGunlukKur {
    double Kur = 0;         // 0: the day has none
    bool CariOzel = false;  // it was agreed with the customer
};
TGunlukKur GunlukKurOku(
    int DovTip, const QDateTime& Tarih, int Cevrim, const QString& CariKodu = {});  // of that very day
