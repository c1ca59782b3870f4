// Fees of the wholesale produce market, as the totals and the window of expenses calculate them.
#pragma once
#include "module/invoice/document/extension_records.h"

struct TMarketFee {  // one expense of the record; rates are per cent
    const char* name;
    double &rate, &vatRate, &amount, &vat;
    void ApplyRates(double gross, int decimals) const;  // both amounts, each rounded as it is printed
};
std::vector<TMarketFee> MarketFees(TGnlFatHalEk& record);  // the nine that count
void SumMarketFees(TGnlFatHalEk& record);
