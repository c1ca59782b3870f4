// Further cheques or notes like one that is on a slip already, as when a customer pays in instalments.
#pragma once
#include <QDateTime>
#include <QString>

struct TTopluGiris {
    int Adet = 0;
    bool SabitVade = false;  // each falls due a month later, on the day VadeGun; else VadeGun days later
    int VadeGun = 0;
};
QDateTime KopyaVadesi(const QDateTime& Vade, const TTopluGiris& Istek, int Kopya);  // copies count from 1
QString KopyaSerisi(const QString& Seri, int Kopya);  // "0099" becomes "0100"; EKorvanWarning: it is no number

// Each copy is a transaction of its own. A failure says how many were saved before it.
void CekSenetCogalt(int mdl, const QString& ScNo, const TTopluGiris& Istek);
