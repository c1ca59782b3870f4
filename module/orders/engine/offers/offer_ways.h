// The six ways from a request to an offer or an order, and from an offer to an order.
#pragma once
#include "module/invoice/document/kinds.h"

enum TTekSipOlTip : uint8_t {
    fromAlTeklifToSiparis,
    fromSatTeklifToSiparis,
    fromAlTalepToSiparis,
    fromSatTalepToSiparis,
    fromAlTalepToTeklif,
    fromSatTalepToTeklif
};

struct TOfferWay {
    TAltFat source, target;
    int program;  // of module 40
};
inline constexpr TOfferWay OfferWays[] = {{afAlTeklif, afASip, 7}, {afSatTeklif, afSSip, 9}, {afAlTalep, afASip, 6},
    {afSatTalep, afSSip, 8}, {afAlTalep, afAlTeklif, 10}, {afSatTalep, afSatTeklif, 11}};

inline const QString kSundryCustomer(15, '0');  // muhtelif cari: a request for which nobody is chosen yet
