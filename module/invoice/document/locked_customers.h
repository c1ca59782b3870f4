// IsCariKilitli (customer_reads.h) for two documents, in one round trip.
#pragma once
#include "module/invoice/document/document.h"

struct TReceiver {
    TCariKodu customer;
    TAltFat kind;
};
TCariKodu LockedReceiver(const TReceiver& first, const TReceiver& second);  // empty: neither
