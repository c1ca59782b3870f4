/*
 * Picks the provider from the session's settings: LedgerIntegration off gives the legacy one,
 * whatever way was asked for.
 */
#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/core/session/session.h"
#include "module/invoice/posting/ledger/online_provider.h"
#include "module/invoice/posting/ledger/staged_provider.h"

std::unique_ptr<TBaseARProvider> createARProvider(const TProviderOptions& options)
{
    const TBasisClass& session = NeededSession();
    if (!session.State().LedgerIntegration)
        return std::make_unique<TLegacyProvider>(options);
    TProviderOptions known = options;
    // A way the caller set wins; the rights are asked only when there is none.
    if (!known.Way)
        known.Way = PostingWayOf({session.Module(), session.Program()});
    if (known.Way->atOnce)
        return std::make_unique<TOnlineARProvider>(known);
    return std::make_unique<TOfflineARProvider>(known);
}
