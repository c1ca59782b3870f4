// The plan that a run has to bring about: the rows of MRPPLAN that the options let through, most urgent first.
#pragma once
#include "module/mrp/rules/run/input.h"

namespace mrp {

struct TPlanKaydi {
    TStockKey Mamul{};
    QDate Tarih{};
    double Miktar = 0;
    TTextId SipNo = 0;
    int SipKont = 0;
    TTextId RevNo = 0;     // revision of the recipe
    int AltRecNo = 0;      // alternative recipe; 0: the usual one
    int ConfigMas_ID = 0;  // what the customer configured
    bool BAKIYE_KONTROL = false;
};

std::vector<TPlanKaydi> PlanOku(const TGirdiKaynagi& Kaynak);

}  // namespace mrp
