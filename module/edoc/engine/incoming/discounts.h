// The allowances and charges of a received invoice, sorted into the discounts and extra costs of a purchase. What has
// no place is left out, and the total then tells.
#pragma once
#include "module/edoc/rules/model/ubl_node.h"
#include "module/invoice/document/header_record.h"
#include <QList>
class TGnlFat;
struct TGnlKalem;

struct TSenderHabits {
    bool writesPercent = false;                         // 15 for 15 %, where others write 0.15
    bool omitsRate = false;                             // the rate follows from amount and base
    static TSenderHabits Of(const QString& taxNumber);  // as the settings list them
};

// With what a charge adds to it. Many senders write it with two decimals: what the line amounts to tells the others.
long double PriceOf(const UblNode& invoiceLine);

class TIncomingDiscounts {
public:
    TIncomingDiscounts(const UblNode& invoice, TGnlFat& purchase, TSenderHabits habits);
    void TakeHeader();
    void TakeLine(const UblNode& invoiceLine, TGnlKalem& line) const;
    void TakeMarketFee() const;  // after the header

    // Rates may not tell all: free goods, amounts off a price, decimals that the sender has cut. But each line tells
    // what it amounts to, and the purchase can have the one discount for each of its lines that leaves just this. What
    // comes off the whole may be in that already, or has an amount, too.
    void NoteAmount(const UblNode& invoiceLine);  // of the line that was added last
    bool CanGoByAmounts() const;
    // Otherwise the total may agree all the same: what comes off one line alone would make all goods cheaper. Some
    // senders state lines without what comes off the whole, some with it.
    bool LeavesLinesAsStated() const;
    static constexpr int kReadings = 4;
    void TakeNextReading();  // after the last one the first again

private:
    bool LeavesLinesAsStated(long double whole) const;  // its part that is left
    bool IsMarketInvoice() const;
    void TakeMarketCharge(const UblNode& allowance) const;
    void TakeListedRates(const QList<double>& rates, TGnlKalem& line) const;

    const UblNode invoice;
    TGnlFat& purchase;
    const TSenderHabits habits;
    int reading = 0;
    bool linesGoByAmounts = false;
    Numbered<TGenIsk, 3> byRates, byAmounts;  // off the whole
    std::vector<long double> grossOfLines;
    std::vector<std::array<double, 6>> otherOfLines;  // those that are not in force now, by line of the purchase
};

QList<double> ParseBracketDiscounts(const QString& reason);  // "[10 + 2,5]"
QList<double> ParseIskDiscounts(const QString& reason);      // "ISK:10!2.5!"
