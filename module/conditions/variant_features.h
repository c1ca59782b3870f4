// What makes the variants of a configurable stock: its features with their values, and the code for one value of each.
#pragma once
#include <QStringList>
#include <map>
#include <vector>

struct TEsnOzDeger {
    QString DegerKod, DegerAcik;
    bool OnDegerMi = false;
};  // OnDegerMi: proposed
struct TEsnOzellik {
    QString Kod, Aciklama;
    bool Dinamik = false;  // values are typed, too
    std::vector<TEsnOzDeger> Degerler;
};
std::vector<TEsnOzellik> StokOzellikleri(const QString& stock);  // in their order; empty: the stock has none

// One value for each feature, in the same order.
using TVaryant = QStringList;
// the last feature varies fastest
std::vector<TVaryant> OzellikKombinasyonlari(const std::vector<TEsnOzellik>& features);
// codes that the stock has
std::map<TVaryant, QString> VaryantKodlari(const QString& stock, const std::vector<TEsnOzellik>& features);
// The code for these values, made where there is none yet. EKorvanWarning when the user may not or the numbers are used
// up.
QString VaryantKodu(const QString& stock, const std::vector<TEsnOzellik>& features, const TVaryant& values);
