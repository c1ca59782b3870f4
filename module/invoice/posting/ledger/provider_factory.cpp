#include "module/invoice/posting/ledger/provider_factory.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/invoice/posting/ledger/online_provider.h"
#include "module/invoice/posting/ledger/staged_provider.h"

std::unique_ptr<TBaseARProvider> createARProvider(const TProviderOptions& options)
{
    const TBasisClass& session = NeededSession();
    if (!session.State().LedgerIntegration)
        return std::make_unique<TLegacyProvider>(options);
    if (GetUserProgramYedek3Flag({session.Module(), session.Program()}))
        return std::make_unique<TOnlineARProvider>(options);
    return std::make_unique<TOfflineARProvider>(options);
}
