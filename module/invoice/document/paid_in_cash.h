// Whose money is in the cash register, and on no account: what was paid at once, and what a buyer without a card gives
// back.
#pragma once
#include "module/invoice/document/header_record.h"

inline bool IsPaidInCash(const TUstBilgiler& Ust)
{
    return Ust.Tipi == ftKapali || Ust.Tipi == ftMuhtelIf
        || ((Ust.Tipi == ftIade || Ust.Tipi == ftZIade) && Ust.Cari.Kod == kWalkIn);
}
