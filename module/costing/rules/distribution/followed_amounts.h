// What vouchers have spread over the goods of an invoice goes by their quantities or amounts: when these are put right,
// it is spread again, as if they had been right before. Shares that somebody has typed stay, and so do those that
// returns were deducted from.
#pragma once
#include <QStringList>
class TGnlFat;
class TKorBatchInsertUpdate;

class TSpreadOverInvoice {
public:
    TSpreadOverInvoice(const TGnlFat& invoice, TKorBatchInsertUpdate& asked);  // before it is written
    void SpreadAgain() const;                                                  // after its commit
private:
    QStringList vouchers;  // whose shares are as the program had spread them
};
