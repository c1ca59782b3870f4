// New e-archive invoices of other taxpayers, from the service into the company's tables.
#pragma once
#include "module/edoc/engine/archive/incoming_service.h"
#include "module/edoc/engine/records/archive_records.h"
#include <optional>

// The session's branch at the service. None: one of the four is missing.
std::optional<TIncomingEArchiveUserInfo> StoredIncomingUser();
void StoreIncomingUser(const TIncomingEArchiveUserInfo& user);  // enciphered

class TGelenEArsivManager {  // keeps its sign-in, so that one serves a screen as long as it is open
public:
    explicit TGelenEArsivManager(TIncomingEArchiveUserInfo user) : fGelenEArsivService(std::move(user)) {}
    // Those issued in the period. What cannot be fetched or stored is told, and the others go on. False: the service
    // let nobody sign in.
    bool GetIncomingEarchives(const TArsivKisit& filter);
    // A sentence, or "3|#|12" for the third of twelve.
    std::function<void(const QString& message)> fOnReportProgress = [](const QString&) {};

private:
    TGelenEArsivService fGelenEArsivService;
};

// At most two months back, a week at a time. `Report` hears an empty text after each week.
void FetchIncomingEArchives(TGelenEArsivManager& manager, TArsivKisit filter);
QDate FirstDayOfIncomingEArchives();
