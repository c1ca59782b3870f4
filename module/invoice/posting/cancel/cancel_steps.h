// Cancelling a document: first everything that may refuse it, then one transaction that takes back all it wrote.
// Private to the files cancel*.cpp.
#pragma once
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/rights/posting_way.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/posting/posting_key.h"

class DocumentCancel {
public:
    DocumentCancel(TGnlFat& document, TFaturaDocNumber* number, bool checks, bool shown, TFaturaIptal way)
        : fat(document), controller(number), withChecks(checks), shown(shown), mode(way)
    {}
    bool Allowed();  // asks the user where there is one
    void Delete();   // inside the caller's transaction; a failure raises
private:
    bool Refuse(const QString& text) const;  // notes why; false
    bool Refuse(int message, int module = 1) const;
    bool Ask(const QString& question) const;
    // The document's values, in conditions of all steps: %1 its number, %2 its customer, %3 its kind, %4 its branch.
    db::Bound OfDocument(const QString& text) const;
    bool HasRow(const char* table, const QString& condition) const;
    bool MayChange() const;
    struct TMadeOfIt {
        TSentVerdict sent;
        bool difference = false;  // its prices were put right
        QString returns;
    };
    TMadeOfIt MadeOfIt() const;
    bool IsFree(const TMadeOfIt& made) const;
    bool GoodsMayGo(const QString& returns);
    bool MayDeleteSent(const TSentVerdict& sent) const;
    bool Confirmed() const;
    bool CellsMayMove();
    QString Successors() const;  // empty: nothing was made of it
    QString PostedFreight(bool ofWaybills) const;
    void LoadLines() const;
    QString LinesTakenAs(const QStringList& kinds) const;
    QString LinesItBills() const;
    struct TBilledWaybills {
        QStringList numbers;
        QList<QDateTime> days;
        bool whole = false, parts = false;  // there are waybills that it bills as a whole, and in parts
        bool Any() const { return whole || parts; }
    };
    TQuestion<TBilledWaybills> BilledWaybillsQuestion() const;
    bool WereSent(const QStringList& waybills) const;  // as e-waybills
    bool DecideOnWaybills();                           // false: the user may not delete them

    // The steps of Delete, in their order.
    void Hold();
    void LockStocks();
    void NeedNoSuccessors() const;
    void LeaveTiedWaybills();
    void Archive();
    void GiveBack();
    void GiveBackWaybills();
    void FindPostedWaybills();
    void DeleteRows();
    void DeleteWithLines(const TUstBilgiler& header, int failure);
    void DeleteSideRecords();
    void ForgetTransport();
    void RemoveMarks();
    void FollowWaybills();
    void HoldReturnedPurchase() const;
    void TakeBackAccount();
    void TakeBackPayments();
    void ForgetOfficialNumber();
    void TakeBackLedger();

    QStringList TiedWaybills() const;
    TKalemSorgusu LinesOf(const TUstBilgiler& header) const;
    void QueueDelete(const char* table, const QString& condition);
    void QueueUpdate(const char* table, const QString& text);

    TGnlFat& fat;
    TFaturaDocNumber* const controller;
    const bool withChecks, shown;
    const TFaturaIptal mode;
    std::optional<TUstBilgiler> counterpart;  // the receipt of a transfer, or the sale of goods that went straight on
    bool tagged = false;
    bool archives = false;  // deleted documents, of some kinds
    TPostingWay postingWay;
    TBilledWaybills billed;
    bool keepWaybills = false;      // of the invoice; else they go with it
    bool moveDepots = false;        // linked depot movements go back to the waybill
    std::vector<db::Bound> queued;  // DeleteRows runs them, as one block
    TKayitliOdeme paid;             // by card, cheque or transfer, as it was typed
    QStringList otherPostings;      // keys of others that go with it: exchange differences that it billed, waybills
};
