// How the production of customer orders stands: for each line what was ordered and delivered, its open work orders,
// what came out of production, and on request the operations of those work orders as planned and as recorded.
#pragma once
#include "module/core/sql/conditions.h"

// One operation of a work order.
struct TSipUretPlanTra {
    QString Siparis;  // the order and its line
    QString Tip;      // planned and recorded, only planned, only recorded
    QString IsEmriNo, StokKodu, StokAdi, YapKodu, YapAcik, OpKodu, OpAdi, MakKodu, MakAdi, IstKodu, IstAdi;
    double PlanMiktar = 0;
    QDateTime PlanBasTar, PlanBitTar;
    double GercekMiktar = 0;
    QDateTime GercekBasTar, GercekBitTar;
};

// A line of an order; with details there is one row for each of its open work orders.
struct TSipUretPlanMas {
    QString SipNo;
    int SipKont = 0;
    QString StokKodu, StokAdi, YapKodu, YapAcik, CariKodu, CariAdi, Tip;
    double SiparisMik = 0, TeslimatMik = 0, SipBakiyeMik = 0;
    QDateTime YuklemeTar, SipTesTar;
    QString IsemriNo;
    QDateTime IsemriTesTar;
    double IsemriMik = 0, UretimMik = 0;
    double UakMik = 0;  // of the operation that recorded the most
    std::vector<std::unique_ptr<TSipUretPlanTra>> Detaylar;
};
using TSipUretPlanMasList = std::vector<std::unique_ptr<TSipUretPlanMas>>;

enum class TSipUretPlanTip : uint8_t { Any, Open, Closed };

struct TSipUretPlanKisit {
    TTextBounds SipNo{}, StokKodu{}, CariKodu{};
    TNumberBounds SipKont{};
    TSipUretPlanTip SipTip = TSipUretPlanTip::Any;
    bool SadeceFarkVeren = false;  // delivered is not what was ordered
    bool IsEmriDetay = false;
    TTextBounds IsemriNo{};  // counts only with details
};
TSipUretPlanMasList ReadOrderPlan(const TSipUretPlanKisit& Kisit);
