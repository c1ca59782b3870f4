// Auxiliary stock cards: copies of a card with prices of their own.
#pragma once
#include <QString>

struct TMuavinKart {
    QString AnaKod;    // the card that is copied
    double Fiyat = 0;  // sales price with VAT
    double KdvOrani = 0, Iskonto = 0, AlisKatsayisi = 1;
    QString SonrakiKod;
};
// the new code: the main one with a number behind it; EKorvanWarning when it cannot be made
QString CreateMuavinKart(const TMuavinKart& Kart);
