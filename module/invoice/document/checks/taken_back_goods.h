// Receipts that are taken back: their document is cancelled, or their transfer waits for its approval once more. Where
// the company keeps its stock above zero, nobody may have passed the goods on.
#pragma once
#include "module/stock/balance.h"
class TGnlFat;

class TTakenBackGoods {
public:
    TTakenBackGoods(const QList<int>& rows, int branch, const QDateTime& day);  // TItemBalance::AllBranches: any
    TTakenBackGoods(TGnlFat& document, bool waybillsStay);  // all that it has brought, unless its waybills have
    // Lists what is missing, in a window or in the text. False: they have to stay.
    bool MayGo(bool show, QString& shortfalls);
    void CheckGone();  // once they are out of the stock, whose totals are locked by that: raises what is missing
private:
    bool Suffices(bool gone, bool show, QString& shortfalls);
    TItemBalance balances;
};
