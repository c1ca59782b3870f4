// Postings as ledger vouchers at once. Earlier ones are deleted, or reversed by lines of their own where the user's
// program says so.
#pragma once
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/shared_vouchers.h"
#include "module/invoice/posting/ledger/voucher_log.h"
class CachedRows;

class TOnlineARProvider : public TLedgerProvider {
public:
    explicit TOnlineARProvider(const TProviderOptions& options = {}) : TLedgerProvider(options) {}
    void ProcessOldRecord(const QString& EntegrefKey) override;
    void Finish() override;
    void ProcessNewRecord(const QString& SubeKodu) override;
    void ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage) override;  // the ledger keeps no messages
private:
    struct TFormerPosting {  // the newest one that was taken back
        TVoucher voucher;    // empty: new lines do not go on there
        bool closed = false;
        QDateTime date, writtenOn;
        QString group, source, operationType, writtenBy;
        int user = 0, number = 0;
        std::string header;  // of the voucher, where it went with its last line
        std::shared_ptr<TSilinenFis> log;
    };
    void NoteFormer(const CachedRows& posted, bool reverse);
    void ProcessOldByRemoval(const CachedRows& posted);
    void ProcessOldByReversal(const CachedRows& posted, const QString& branch);
    int AppendTo(const TFisNo& voucher, std::vector<TFisSatiri> lines, const QString& branch);  // the last line
    bool GoesOn(const TFormerPosting& old, const Enteg_rec& first) const;
    void Write(
        const TVoucher& voucher, const std::vector<TFisSatiri>& lines, const QString& branch, std::string header = {});

    const SharedVouchers vouchers;
    bool archives = false;  // what is deleted
    std::optional<TFormerPosting> former;
    std::vector<CachedRows> leaving;  // postings that make room for new lines
};
