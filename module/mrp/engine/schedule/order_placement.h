// What the saved schedule of a stock can promise to an order that is not booked yet. Nothing is written.
#pragma once
#include "module/mrp/rules/schedule/records.h"

namespace mps {

struct TMPSSiparisSorgusu {
    QString StokKodu, YapKod{};
    double Miktar = 0;                     // in the first unit of the stock; 0: as much as can be promised for the date
    QDate TeslimTarihi{};                  // none: as soon as possible
    std::vector<TOrderItem> Yazilanlar{};  // other lines of the same order, which nobody has booked yet
};

struct TMPSOneri {  // a part of the order, which becomes a line of its own
    int PeriodRef = 0;
    QDate TeslimTarihi;
    double Miktar = 0;
};

struct TMPSSiparisPlani {
    TStockItem Stok;                // with its periods; the new order is the last one, and has no SipNo
    double Miktar = 0;              // as asked, or as much as can be promised
    std::vector<double> BuSiparis;  // what each period gives to the new order; 0 in all without a quantity
    std::vector<TMPSOneri> Oneriler;
    bool PlanYetersiz = false;  // the plan does not cover the orders that are booked already

    int FirstPeriod() const;  // that gives something to the new order; -1: none does
};

// Nothing when no schedule was saved for the stock, or when it has ended. A date after its end, or before the current
// period, raises a warning.
std::optional<TMPSSiparisPlani> PlaceNewOrder(const TMPSSiparisSorgusu& Sorgu);

}  // namespace mps
