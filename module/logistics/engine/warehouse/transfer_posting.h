// Posts a month of depot transfers to the ledger (1/54): goods leave the account that their stock has in the sending
// branch and reach that of the receiving one; a difference account balances each branch. The head office posts all
// branches of its business unit, another branch its own.
#pragma once
#include "module/logistics/engine/warehouse/period_posting.h"
#include "module/logistics/rules/warehouse/posting_period.h"

class TKorXDepTransMuh {
public:
    explicit TKorXDepTransMuh(TOrtam Ortam) : FOrtam(Ortam) {}

    QString FYilKodu, FAyKodu;          // as typed
    bool FMuhtelifTipHarDahEt = false;  // transfers of the miscellaneous type too
    bool FEntBilMerkezdeOlus = false;   // one voucher of the head office for all branches
    QString FFarkTransferMuhKodu;       // difference account
    THesapTipi FCikisHesapTipi = htAlHes, FGirisHesapTipi = htAlHes;
    TMuhasebelestirmeTipi FMuhTipi = mtKumule;
    TTurKisitlamasi FTurKisitlamasi = tkHepsi;

    // Replaces what an earlier run of the same stocks posted: all branches or none, and offers to do so for other
    // months that have changed since. Every failure is raised.
    void Calistir();
    const std::vector<TEntFisRec>& MuhFisList() const { return written; }  // of the last run
    bool Posted() const { return posted; }
    const QString& WhyNot() const { return whyNot; }  // empty: there was nothing to do
private:
    void Post(const std::vector<int>& branches, const TPostingPeriod& period);
    std::vector<TPeriodPosting::TVoucher> Vouchers(
        const std::vector<int>& branches, const TPostingPeriod& period) const;
    QString Statement(const std::vector<int>& branches, const TPostingPeriod& period, const SqlPiece& which) const;
    const TOrtam FOrtam;
    std::vector<TEntFisRec> written;
    bool posted = false;
    QString whyNot;
};
