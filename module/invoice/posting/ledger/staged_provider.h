// Postings as rows in MUHAGEC, from which vouchers are made later. A row that is taken back stays, marked as replaced.
#pragma once
#include "module/invoice/posting/ledger/ledger_provider.h"

class TStagedProvider : public TLedgerProvider {
public:
    void ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage) override;
protected:
    using TLedgerProvider::TLedgerProvider;
    void Write(std::vector<Enteg_rec> lines, const QString& SubeKodu);  // one round trip
    // Rows that wait, and what only the ledger has: a voucher without rows was written at once, by the company's former
    // setting, and whoever made it takes it back. False: there is neither.
    bool TakeBackAll(const QString& EntegrefKey);
};

// For companies whose vouchers are made from the rows alone.
class TLegacyProvider : public TStagedProvider {
public:
    explicit TLegacyProvider(const TProviderOptions& options = {}) : TStagedProvider(options) {}
    void ProcessOldRecord(const QString& EntegrefKey) override;
    void ProcessNewRecord(const QString& SubeKodu) override;
};

// For companies whose ledger may hold the vouchers made of earlier rows. These are reversed by rows of their own, or
// replaced when vouchers are made again.
class TOfflineARProvider : public TStagedProvider {
public:
    explicit TOfflineARProvider(const TProviderOptions& options = {}) : TStagedProvider(options) {}
    void ProcessOldRecord(const QString& EntegrefKey) override;
    void ProcessNewRecord(const QString& SubeKodu) override;
private:
    bool ProcessOldByReversal(const QString& EntegrefKey);  // false: nothing stands in the ledger
    // " from muhfis where ...": what the ledger has of a record, and has not reversed
    QString Standing(const QString& EntegrefKey) const;
    bool corrects = false;  // a record that was posted before; else whatever its key finds was another's
    bool replaces = false;  // earlier rows
};
