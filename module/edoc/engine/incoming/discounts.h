// The allowances and charges of a received invoice, sorted into the discounts and extra costs of a purchase. What has
// no place is left out, and the total then tells.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include <QList>
class TGnlFat;
struct TGnlKalem;

struct TSenderHabits {
    bool writesPercent = false;                         // 15 for 15 %, where others write 0.15
    bool omitsRate = false;                             // the rate follows from amount and base
    static TSenderHabits Of(const QString& taxNumber);  // as the settings list them
};

class TIncomingDiscounts {
public:
    TIncomingDiscounts(const UblNode& invoice, TGnlFat& purchase, TSenderHabits habits);
    void TakeHeader();
    void TakeLine(const UblNode& invoiceLine, TGnlKalem& line) const;
    void TakeMarketFee() const;  // after the header

private:
    bool IsMarketInvoice() const;
    void TakeMarketCharge(const UblNode& allowance) const;
    void TakeListedRates(const QList<double>& rates, TGnlKalem& line) const;

    const UblNode invoice;
    TGnlFat& purchase;
    const TSenderHabits habits;
};

QList<double> ParseBracketDiscounts(const QString& reason);  // "[10 + 2,5]"
QList<double> ParseIskDiscounts(const QString& reason);      // "ISK:10!2.5!"
