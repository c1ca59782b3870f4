// Cancelling a document: first everything that may refuse it, then one transaction that takes back all it wrote.
// Private to the files cancel*.cpp.
#pragma once
#include "module/banking/rules/cards/payment_lines.h"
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
    bool MayDeleteSent(const TSentVerdict& sent) const;
    QString Successors() const;  // empty: nothing was made of it
    QString PostedFreight(bool ofWaybills) const;
    void LoadLines() const;
    struct TBilledWaybills {
        QStringList numbers;
        QList<QDateTime> days;
        bool whole = false;  // or parts of them alone
    };
    TBilledWaybills BilledWaybills() const;
    TQuestion<bool> HasWaybillsQuestion() const;
    bool WereSent(const QStringList& waybills) const;  // as e-waybills
    bool DecideOnWaybills();                           // false: the user may not delete them

    void LeaveTiedWaybills();
    QStringList TiedWaybills() const;
    void Archive();
    void GiveBackWaybills();
    void FindPostedWaybills();
    TKalemSorgusu LinesOf(const TUstBilgiler& header) const;
    void LockStocks(const std::optional<TUstBilgiler>& counterpart);
    void DeleteWithLines(const TUstBilgiler& header, int failure);
    void DeleteFrom(const char* table, const QString& condition);
    void Change(const char* table, const QString& text);
    void DeleteSideRecords();
    void ForgetTransport();
    void RemoveMarks();
    void HoldReturnedPurchase() const;
    void TakeBackAccount();
    void TakeBackPayments();
    void TakeBackLedger();

    TGnlFat& fat;
    TFaturaDocNumber* const controller;
    const bool withChecks, shown;
    const TFaturaIptal mode;
    bool billsWaybills = false;         // lines of theirs name the invoice
    bool keepWaybills = false;          // of the invoice; else they go with it
    bool moveDepots = false;            // linked depot movements go back to the waybill
    std::vector<db::Bound> statements;  // one block
    TKayitliOdeme paid;                 // by card, cheque or transfer, as it was typed
    QStringList postings;               // keys of others that go with it: exchange differences that it billed, waybills
};
