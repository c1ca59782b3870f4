// Refunds to cards of the company: a return that gives back a purchase which was paid by card.
#pragma once
#include "module/banking/card_records.h"

class TKKIadeObject {
public:
    TKrediObjInputRec FInputRec;  // the return
    std::vector<TIadeKalemBilgi> IadeList;
    bool FCariyeYaz = false;
    void IadeHesaplaraIsle();  // inside the caller's transaction; takes an earlier posting of the return back first
    void IadeIptal();
    void Yenile()
    {
        FInputRec = {};
        IadeList.clear();
    }
private:
    void TakeBack();
    void PayStatements(const TIadeKalemBilgi& item, const TTahsilatList& line, int refund);
};
