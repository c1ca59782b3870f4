// Postings as ledger vouchers at once. A voucher is one posting's own, or the company collects those of a day, a user,
// an operation type, or the invoices of some days. Earlier postings are deleted, or reversed by lines of their own
// where the user's program says so.
#pragma once
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/voucher_log.h"
#include "module/invoice/posting/ledger/voucher_rows.h"
class CachedRows;

class TOnlineARProvider : public TLedgerProvider {
public:
    explicit TOnlineARProvider(const TProviderOptions& options = {});
    void ProcessOldRecord(const QString& EntegrefKey) override;
    void Finish() override;
    void ProcessNewRecord(const QString& SubeKodu) override;
    void ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage) override;  // the ledger keeps no messages
private:
    struct TFis : TFisNo {
        int SonSira = 0;
        bool Yeni = false;
    };              // a voucher with its last line
    struct TEski {  // the posting that was taken back
        TFis Fis;
        QDateTime Tarih, KayitTarihi;
        QString Guid, Tur, IslemTipi, Kaydeden;
        int Kullanici = 0, IslemSira = 0;
        bool Kapali = false;  // takes no more lines
        std::string Baslik;   // the voucher's header, where it went with its last line
        std::shared_ptr<TSilinenFis> Silinen;
    };
    void ProcessOldByRemoval(const CachedRows& posted);
    void ProcessOldByReversal(const CachedRows& posted, const QString& branch);
    bool IsClosed(const TFisNo& voucher) const;
    void AddBalancingLine(std::vector<TFisSatiri>& lines) const;
    bool GoesOn(const TEski& old, const Enteg_rec& first) const;
    TFis ChooseVoucher(const Enteg_rec& first, const QString& branch);
    void Write(
        const TFis& voucher, const std::vector<TFisSatiri>& lines, const QString& branch, std::string header = {});
    db::Bound LockStatement() const;
    QString SharedVoucher(const Enteg_rec& first, const QString& branch) const;
    bool IsShared() const { return gunBazinda || EDefterFatGun; }

    // Of the company's ledger parameters
    bool gunBazinda, gunFisNo, subeBazinda, kulbazinda, islemtipbazinda;
    int EDefterFatGun = 0, EDefterFatAdet = 0;  // invoices of so many days share a voucher, up to this number of them
    std::optional<TEski> eski;
    std::vector<CachedRows> leaving;  // postings that make room for new lines
};
