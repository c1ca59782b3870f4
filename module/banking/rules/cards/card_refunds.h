// Refunds of what the company paid, to its cards or in cash: with a return invoice, or of a quick payment. Their
// movements stand under keys of their own, so the payment keeps its rows untouched: those of a return under its key,
// those of a quick payment under one key a refund, by which each can be cancelled alone.
#pragma once
#include "module/banking/rules/cards/card_records.h"

class TKKIadeObject {  // works inside the caller's transaction, which has locked the supplier
public:
    TKrediObjInputRec FInputRec;  // the return, or the quick payment
    std::vector<TIadeKalemBilgi> IadeList;
    bool FCariyeYaz = false;
    bool Kayitli = false;  // the return, as it was opened, has refunds
    // A return takes its earlier posting back first; the refunds of a quick payment are added to those that it has.
    void IadeHesaplaraIsle();
    void IadeIptal(const std::vector<int>& FirmaIncKeyNo = {});  // keys of FIRMAKKIADE; none: all refunds
    void Yenile()
    {
        FInputRec = {};
        IadeList.clear();
        Kayitli = false;
    }
private:
    bool OfReceipt() const { return FInputRec.KaynakMdl == kmKasa; }
    int WriteMatch(const TIadeKalemBilgi& item) const;
    int WriteRefund(const TIadeKalemBilgi& item, const TTahsilatList& line, int match) const;
    void PayStatements(const TIadeKalemBilgi& item, const TTahsilatList& line, int refund) const;
    void PostMovements(const TIadeKalemBilgi& item, const std::vector<int>& refunds) const;
    void TakeBack(const std::vector<int>& only) const;
};

// Raises when all refunds together are more than was paid under the key, with one card or in sum. Whoever writes
// payments or refunds holds the supplier before he asks: else two could each find the other's rows missing.
void NeedRefundsWithinPayment(const QString& Entegrefkey);
