// How the open customer orders of a stock can be met: from stock now, from goods that come later (supplier orders and
// work orders), and what remains to be produced or bought.
#pragma once
#include <QDateTime>
#include <QString>
#include <functional>

struct TPlanlamaSorgusu {
    QString StokKodu{};            // empty: all stocks
    QString YapKod{};              // empty: all variants
    int IlkDepo = 0, SonDepo = 0;  // both 0, or below: all warehouses
    QDateTime SinirTarihi{};       // orders that are due by then
    int IlkSube = 0, SonSube = 0;
    QString IsEmriIlk{}, IsEmriSon{}, IsEmriKucuk{}, IsEmriBuyuk{};  // numbers of work orders: from, to, below, above
    std::function<void(const QString&)> OnStatus{};
};
// Fills PLANLAMA_RAPORU_ICMAL (a row a stock, variant and branch) and PLANLAMA_RAPORU_DETAY (a row an order line), in
// place of the last answer. Both show each connection its own rows. Lines are served by delivery date, order and line.
void BuildPlanningReport(const TPlanlamaSorgusu& wanted);
