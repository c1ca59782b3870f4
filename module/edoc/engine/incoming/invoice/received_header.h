// The header of the purchase that a received invoice becomes.
#pragma once
#include "module/edoc/engine/incoming/invoice/received_kind.h"
#include "module/edoc/engine/incoming/purchase.h"

// What it is, its profile and its term.
void TakeReceivedHeader(const UblNode& invoice, const TReceivedKind& kind, TGnlFat& purchase);

// The sender's card, or the one with the code. A user may make the card of a new supplier. False: there is none, and
// the error list says so.
bool TakeSender(const TIncomingImport& job, const TReceivedDocument& received, const TReceivedKind& kind,
    const TPurchaseInMaking& draft, QString code);
