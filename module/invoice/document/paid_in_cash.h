// Whose money is in the cash register, and on no account: what was paid at once, and what a buyer without a card gives
// back.
#pragma once
#include "module/invoice/document/header_record.h"

inline bool IsPaidInCash(const TUstBilgiler& Ust)
{
    return Ust.Tipi == ftKapali || Ust.Tipi == ftMuhtelIf || (IsReturn(Ust.Tipi) && Ust.Cari.Kod == kWalkIn);
}

// A buyer without a card pays at once. Whoever takes his purchase over has paid for it.
inline void FollowBuyer(TUstBilgiler& invoice)
{
    const bool walkIn = invoice.Cari.Kod == kWalkIn;
    if (walkIn && (invoice.Tipi == ftAcik || invoice.Tipi == ftKapali))
        invoice.Tipi = ftMuhtelIf;
    else if (!walkIn && invoice.Tipi == ftMuhtelIf)
        invoice.Tipi = ftKapali;
}
