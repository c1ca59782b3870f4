// A collection or a payment without an invoice. Each deed is one transaction, and raises when it is refused.
#pragma once
#include "module/banking/rules/cards/card_object.h"
#include "module/core/rights/program_rights.h"
#include "platform/database/connection.h"

class TQuickReceipt {
public:
    // The receipt that register, day, number and customer name, with its stored rows. A number that was proposed may
    // be taken by the time of the save: the receipt then gets the next one.
    TQuickReceipt(bool ofPayment, const TTahsilatFormInput& header, bool numberProposed = false);

    const TTahsilatFormInput& Header() const { return head; }
    const std::vector<TTahsilatList>& Rows() const { return stored; }
    size_t RowOf(int movement) const;  // of the customer's account, by its key; the first for any other
    bool IsSettled() const;  // the bank has paid its collection, or the company a statement with it: it stays as it is

    // A new one that somebody has typed again with another register, day or customer than it had: where it stands. A
    // payment has the number of its supplier, who may share it with others.
    std::optional<TTahsilatFormInput> StandsElsewhere() const;
    // That was the wrong place: its rows come here, and the save takes them back there.
    std::vector<TTahsilatList> MoveFrom(const TTahsilatFormInput& place);

    void Save(std::vector<TTahsilatList> rows);  // without rows it is cancelled, together with its refunds
    void CloseOpenItems() { posting.OzelHesapKapatmaIslemleri(); }  // these two follow a save
    const TFisNo& Voucher() const { return posting.Voucher(); }

    // Of a payment
    double Refunded() const;
    std::map<QString, double> RefundedByCard() const;
    void Refund(const std::vector<TTahsilatList>& refunds);
    void CancelRefunds(const std::vector<int>& keys);  // of FIRMAKKIADE
private:
    TProgramNo Program() const { return {6, payment ? 17 : 15}; }
    std::vector<TTahsilatList> Read() const;
    void SetNumber(const QString& number);
    void Begin(TProgramOperation operation);
    void TakeFreeNumber();
    void Post(std::vector<TTahsilatList>& rows);
    void Cancel();
    void CommitRefunds(db::Transaction& transaction) const;
    TKrediObjInputRec Source() const;
    bool IsPostedElsewhere();  // than today's accounts of the customer and the registers say

    const bool payment, proposed;
    TTahsilatFormInput head;
    std::vector<TTahsilatList> stored;
    std::unique_ptr<TQuickReceipt> wrong;  // that this one replaces
    TKKObject posting;
};
