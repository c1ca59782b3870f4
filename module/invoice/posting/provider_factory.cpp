#include "module/invoice/posting/provider_factory.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/invoice/posting/staged_provider.h"
#include "platform/base/errors.h"

std::unique_ptr<TBaseARProvider> createARProvider(const TProviderOptions& options)
{
    const TBasisClass& session = NeededSession();
    if (!session.State().LedgerIntegration)
        return std::make_unique<TLegacyProvider>(options);
    if (GetUserProgramYedek3Flag({session.Module(), session.Program()}))
        RaiseWarning(GetModuleMessageText(-6313));      // vouchers at once
    return std::make_unique<TOfflineARProvider>(options);
}
