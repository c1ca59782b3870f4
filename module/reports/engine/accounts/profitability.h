// What documents and their lines cost, sold for and earned (kârlılık).
#pragma once
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/reports/engine/report_query.h"
class TXQuery;

struct TKarlilikSecenekleri {
    TFaturaRaporSecenekleri common{};
    TCostMethod method = TCostMethod::LastNet;
    TEkMaliyetVar EkMaliyetVar = emvYes;
    bool MaliyetFiyatiBazAlinsin = false;  // the cost price that each line has stored
    bool KarAl = false;                    // the percentage is profit over cost, not over sales
    bool byLine = false;                   // a row for each line of a stock with a card, not one for each document
    bool orders = false;
    QString orderLineKind{};  // K closed, H open, empty all
    bool TesCariBas = false;  // an order shows its delivery customer
    bool MiktarsizGoster = false, Miktar2Bas = false;
    struct TRange {
        QString column, first, last;  // of the stock card; counts with both bounds
    };
    std::vector<TRange> stockRanges{};
};

struct TKar {
    long double Maliyet = 0, Satis = 0;
    double Kar() const { return double(Satis - Maliyet); }
    std::optional<double> Yuzde(bool overCost) const;  // nothing without a base above 0
};

struct TKarSatiri : TKar {
    QString stock, name, variant, variantName;
    double Miktar = 0, Miktar2 = 0, Net_Fiyat = 0;
    int purchaseDays = 0, salesDays = 0, key = 0;
};

TReportQuery ProfitDocuments(const TPreQuery& data, const TKarlilikSecenekleri& options);
QString ProfitDocumentKey(TXQuery& row);
// The lines of all these documents, by that key and in their order.
QHash<QString, std::vector<TKarSatiri>> ReadProfitLines(
    const TPreQuery& data, const TKarlilikSecenekleri& options, const std::function<bool()>& stopped);
