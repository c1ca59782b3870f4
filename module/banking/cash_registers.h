// Cash registers: what is in them, and what their limits allow.
#pragma once
#include <QDateTime>
#include <QString>

struct TKasaBakKont {
    QString UyariStr;       // the limit that would be broken
    QString KasaKontPol;    // what then: D refuses, U warns
    bool BakSonuc = false;  // it would be broken
};

// Up to the end of the day; Dovizli: in the register's currency
double KasaBakiye(int Sube, const QString& Kod, bool Dovizli, const QDateTime& Tarih);
// Whether a new income (IO G) or expense (C) keeps within the limits. What is in the tables already is asked about with
// amounts of 0.
TKasaBakKont KasaLimitKontrol(
    int Sube, const QString& Kod, QChar IO, const QDateTime& Tarih, double Tutar, double DovizTutar);
