// What the reports of dispatch and loading read. All hold for the session's branch.
#pragma once
#include "module/ui/reports/prequery/prequery_model.h"

// The user's restrictions name the columns of SEVKOTR; every source is given that name.
enum class TShippingRows : uint8_t {
    Dispatched,
    Loaded,
    ReadyToLoad,     // dispatch lines with something left
    ReadyToDispatch  // order lines with something left
};
inline const QString kShippingFields =
    "SUBE_KODU, TIP, TARIH, BELGENO, CARI_KODU, CARI_ISIM, TES_CARI_KODU,"
    " TES_CARI_ISIM, STOK_KODU, STOK_ADI, SEVK_MIKTARI, YUKLEME_MIKTARI, KOD1, KOD2,"
    " TESLIM_MIKTARI, SIPARIS_MIKTAR, DEPOKODU, KAMYONNO, SIPARISNO, SIPKN, SEVKACIK";
// Of the first two kinds with EARLIER: what documents of earlier days delivered of the row's order line.
QString ShippingReportStatement(const TPreQuery& data, TShippingRows rows, const QString& variantCondition);
QStringList ShippingOrderNumbers(const TPreQuery& data, TShippingRows rows, const QString& variantCondition);

QString PickingStatement(const QString& firstLoading, const QString& lastLoading);  // the shelf is RAF
struct TPickedUnits {
    double third = 0, second = 0, first = 0;
    bool operator==(const TPickedUnits&) const = default;
};
// Whole cartons, then whole packs, then the rest; or the same quantity in each unit. A ratio of 0: no such unit.
TPickedUnits InUnits(double quantity, double secondRatio, double thirdRatio, bool equivalents);

struct TShipmentWish {
    QString loading, firstDocument, lastDocument;
};
QString ShipmentStatement(const TShipmentWish& wish);       // a row for each instalment
QString ShipmentGoodsStatement(const TShipmentWish& wish);  // the lines of these documents
