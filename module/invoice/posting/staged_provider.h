// Postings as rows in MUHAGEC, from which vouchers are made later. A row that is taken back stays, marked as replaced.
#pragma once
#include "module/invoice/posting/ledger_provider.h"

class TStagedProvider : public TLedgerProvider {
public:
    void ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage) override;
protected:
    using TLedgerProvider::TLedgerProvider;
    void Write(std::vector<Enteg_rec> lines, const QString& SubeKodu);      // one round trip
};

// For companies whose vouchers are made from the rows alone.
class TLegacyProvider : public TStagedProvider {
public:
    explicit TLegacyProvider(const TProviderOptions& options = {}) : TStagedProvider(options) {}
    void ProcessOldRecord(const QString& EntegrefKey) override;
    void ProcessNewRecord(const QString& SubeKodu) override;
};

// For companies whose ledger may hold the earlier posting already. That one is reversed by lines of its own, or replaced when the vouchers are made.
class TOfflineARProvider : public TStagedProvider {
public:
    explicit TOfflineARProvider(const TProviderOptions& options = {}) : TStagedProvider(options) {}
    void ProcessOldRecord(const QString& EntegrefKey) override;
    void ProcessNewRecord(const QString& SubeKodu) override;
private:
    void Reverse(const QString& EntegrefKey);
    bool replaces = false, reversed = false;            // the earlier posting was taken back, by lines of its own
};
