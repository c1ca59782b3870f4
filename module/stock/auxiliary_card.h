// Auxiliary stock cards: copies of a card with prices of their own.
#pragma once
#include <QString>
#include <vector>

struct TMuavinKart {
    QString AnaKod;    // the card that is copied
    double Fiyat = 0;  // sales price with VAT
    double KdvOrani = 0, Iskonto = 0, AlisKatsayisi = 1;
    QString SonrakiKod;
};
// the new code: the main one with a number after it; EKorvanWarning when it cannot be made
QString CreateMuavinKart(const TMuavinKart& Kart);

struct TMuavinSatir {
    QString StokKodu, SonrakiKod;
    double Bakiye = 0, DepocuFiyati = 0, KutuFiyati = 0, Miktar = 0, MalFazlasi = 0;
};
// The cards of a main one, by the date in their SONRAKI_KOD. A sale sees only those that are in stock.
std::vector<TMuavinSatir> ReadMuavinKartlar(const QString& AnaKod, bool Alis);
