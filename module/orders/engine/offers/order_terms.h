// What an order gets anew when it is made of offers or requests: by the company's settings (group TEKLIF) its prices,
// condition and due days, and what the user asked for in the run.
#pragma once
#include "module/orders/engine/offers/offer_conversion.h"
class TGnlFat;

bool OffersTakeConditions();  // the condition decides on prices and rates

// Raises for a stock that is barred for the customer, and for a currency without a rate.
void GiveOrderTerms(TGnlFat& order, const TOfferRun& run);
