// Document kinds that the form treats alike.
#pragma once
#include "module/invoice/document/kinds.h"

using TAltFatlar = TSetOf<TAltFat>;
inline const TAltFatlar InvoiceKinds{afSFat, afAFat}, WaybillKinds{afSIrs, afAIrs},
    PurchaseKinds{afAFat, afAIrs},  // have the numbers of their suppliers
    TransferKinds{afDepo, afLokalDepo}, OrderKinds{afASip, afSSip}, SlipKinds{afAmbarG, afAmbarC},
    OfferKinds{afAlTalep, afAlTeklif, afSatTalep, afSatTeklif},  // requests and offers
    TradeKinds{afSFat, afAFat, afSIrs, afAIrs, afASip, afSSip, afAlTalep, afAlTeklif, afSatTalep,
        afSatTeklif};  // with a customer or supplier
inline constexpr int ForeignTradeModule = 48;
