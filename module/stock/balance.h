// How much of a stock is there.
#pragma once
#include <QDateTime>
#include <QString>
#include <vector>
class TXQuery;

struct TBakiyeSorgusu {
    QString StokKod, YapKod;
    int SubeKod = -1;            // -1: as the session sees the branches
    int DepoKod = 0;             // 0: all warehouses together
    bool InTransaction = false;  // the totals stay locked until the transaction ends
    bool StokAyirma = false;     // reserved quantities count as there
    QDateTime Tarih;             // the balance at the end of this day; none: as it is now
};
double StokBakiyeGetir(TXQuery& Query, const TBakiyeSorgusu& Sorgu);
// Of many stocks at once, in the order of the questions. Each names its branch; they share the day.
std::vector<double> StokBakiyeleriGetir(TXQuery& Query, const std::vector<TBakiyeSorgusu>& Sorgular);
