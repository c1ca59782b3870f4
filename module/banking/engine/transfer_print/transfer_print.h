// Transfers on paper, and by mail to the customer's contacts.
#pragma once
#include "module/banking/engine/transfer_print/transfer_rows.h"
#include "module/ui/mail/print_job.h"

inline constexpr int kBankDesigns = 21, kMergedDesigns = 1000;  // as DIZAYNTIPI and the print log name them

void HavaleEftBasimCagir(const QString& ReferansNo);
void HavaleEftBasimCagir(const TTransferList& list, const TTransferChoice& choice);  // one job, a page for each
void HavaleEftDizaynYazdir(const QString& ReferansNo);  // after a save: mails it to those who ask for transfers

class TBankaBasimObj : public TDizaynBasimObj {
public:
    TBankaBasimObj(const QString& ReferansNo, bool mail);
protected:
    int GetModulID() const override { return kBankDesigns; }
    QString GetDLLName() const override;
    void EPostaHazirlik() override;
    void BasimHazirlik() override {}
    void StandartEPosta() override;
    void DizaynEPosta() override;
    bool DizaynBasim() override;
    QString PdfPassword() const override;
private:
    const CachedRows record;
};
