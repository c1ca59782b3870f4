// Goods that go straight on come with a purchase waybill and leave with a sales waybill. That one is renewed and
// deleted with the purchase, until it is invoiced.
#pragma once
#include "module/invoice/document/header_record.h"

void LockTransitSale(const TUstBilgiler& sale);  // after the header of the purchase, for the open transaction
bool IsTransitSaleBilled(const TUstBilgiler& sale);
