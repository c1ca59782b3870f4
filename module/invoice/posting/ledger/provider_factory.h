// Chooses the provider of ledger postings.
#pragma once
#include "module/core/rights/posting_way.h"
#include "module/invoice/posting/ledger/provider.h"

struct TProviderOptions {
    bool ExactSearchForEnRefKey = true;  // earlier postings have the very key; false: their keys begin with it
    bool FromTable = false;              // earlier postings of all branches count
    // Earlier postings stay until new lines come, or Finish: a voucher that many documents share is held for a shorter
    // time.
    bool LinesFollow = false;
    bool NewVoucher = false;                   // new lines do not go on in the voucher of the earlier ones
    const Connect_Rec* ConnectInfo = nullptr;  // another company's ledger; outlives the provider
    std::optional<TPostingWay> Way{};          // else the rights to the program tell when it matters
};
std::unique_ptr<TBaseARProvider> createARProvider(const TProviderOptions& options = {});
