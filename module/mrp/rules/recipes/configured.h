// What customers have configured: other parts than the recipe has, and extra ones. Read for all configurations that the
// plan or an open work order uses.
#pragma once
#include "module/mrp/rules/params/ids.h"
#include <QDate>
#include <map>
#include <vector>

struct TConfigReceteRecord {
    TStockKey MAMUL, ESK_HAM, YEN_HAM;  // in the product the new part stands for the old one; an extra part for none
    int CONFIGMAS_ID = 0;
    double YeniMiktar = 0;  // of an extra part
};

class TConfigReceteGetirEngine {
public:
    TConfigReceteGetirEngine(TTextIds& ids, QDate BasTar, QDate BitTar, const QString& FabrikaKodu);
    const TConfigReceteRecord* getChangeRecord(TStockKey product, TStockKey part, int ConfigID) const;  // null: none
    const std::vector<TConfigReceteRecord>& getEkParcaList(TStockKey product, int ConfigID) const;

private:
    std::map<std::tuple<int, TStockKey, TStockKey>, TConfigReceteRecord> changes;
    std::map<std::pair<int, TStockKey>, std::vector<TConfigReceteRecord>> extras;
};
