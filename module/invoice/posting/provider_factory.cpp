/*
 * Chooses the provider for ledger lines: the legacy one where the session has no ledger
 * integration, otherwise the online or the offline one, as the user's flag for the current module
 * and program says.
 */
#include "module/invoice/posting/provider_factory.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/invoice/posting/online_provider.h"
#include "module/invoice/posting/staged_provider.h"

std::unique_ptr<TBaseARProvider> createARProvider(const TProviderOptions& options)
{
    const TBasisClass& session = NeededSession();
    if (!session.State().LedgerIntegration)
        return std::make_unique<TLegacyProvider>(options);
    if (GetUserProgramYedek3Flag({session.Module(), session.Program()}))
        return std::make_unique<TOnlineARProvider>(options);
    return std::make_unique<TOfflineARProvider>(options);
}
