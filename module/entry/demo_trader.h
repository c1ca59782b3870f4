// One of the two demo companies, and what its users do with the e-documents of DemoSales. All that another start of the
// program may have done already is left alone.
#pragma once
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/entry/demo_sales.h"
#include <span>

class TDemoTrader {
public:
    TDemoTrader(TBasisClass& session, const char* letters) : session(session), letters(letters) {}
    void Enter();  // with the drafts
    void Send();
    void SendLate();  // what the buyer will not download any more
    void Transfer(const char* step) const;
    void Answer(const TDemoTrader& seller);
    void SetBack(std::span<const TDemoTrader> sellers) const;  // boxes look as if they had filled from day to day

private:
    QString Number(const TDemoSale& sale) const;
    QString Official(const TDemoSale& sale) const;
    void Save(const TDemoSale& sale);
    void MakeDraft(const TDemoSale& sale);
    void SendDraft(const TDemoSale& sale);
    int ArchiveKey(const TDemoSale& sale) const;
    void Report(const TDemoSale& sale);
    void AnswerOnce(const QString& uuid, const std::function<void()>& prepare);
    void AnswerInvoice(const QString& official, TYanitFlag answer, const QString& reason = {});
    void AnswerWaybill(const QString& official);
    void BookPurchase(const QString& official);
    void TypePurchase(const QString& official, const TDemoSale& sale);

    TBasisClass& session;
    const QString letters, year = Today().toString("yyyy");
};
