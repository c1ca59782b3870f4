// What a line costs now, unless somebody typed its price. The one in the editor asks editor/edited_price.h.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/invoice/lines/list_prices.h"

struct TLinePrice {  // as lines hold it: lira of 0 beside a foreign price follow from the rate
    double lira = 0, foreign = 0;
    int currency = 0;   // 0: local
    TListPrice said{};  // as a list asks 80 euros, where this line costs 100 dollars; none: it was said in its currency

    explicit operator bool() const { return lira != 0 || foreign != 0; }
    bool IsSame(const TLinePrice& other) const;
    TListPrice WithSaid() const;  // as NoteBasis takes it
};

class TPriceNow : public TFormPart {
public:
    explicit TPriceNow(TGnlFatFrm& entry) : TFormPart(entry) {}

    // At what the goods have cost where documents go by it; else under the condition, or in the lists and on the card.
    TLinePrice Of(const TGnlKalem& line);
    // A part of that order, or waybill: what has been agreed there, or what the whole costs now where the condition
    // asks for the prices of the day.
    TLinePrice OfPart(TGnlKalem whole);
    TLinePrice StandingOn(const TGnlKalem& line) const;
    bool IsTyped(const TGnlKalem& line);   // it costs something else than it would by itself
    bool RepeatsLastPaid(TGnlKalem line);  // as the line is typed, it notes that the last purchase, or sale, said so
    void Give(TGnlKalem& line) { Give(line, Of(line)); }
    void Give(TGnlKalem& line, TLinePrice price);

    // As a line holds what is asked. In its currency the lira follow from the rate, when that is known; else the line
    // gets what it is worth on its day.
    TLinePrice ForLine(const TListPrice& asked, bool inCurrency) const;
    // Who keeps an account in dollars gets goods that are priced in lira for their worth at the line's own rate.
    TLinePrice InCurrencyOf(const TLinePrice& ofLine, TLinePrice price) const;
    void TakeCurrency(TGnlKalem& line, int currency) const;  // it costs the same in that
    // Where lines name no currency: what the card has read into the line in dollars, it costs in lira.
    void CardPricesToLira(TGnlKalem& line) const;
    // A line that nobody types, such as scanned goods, names the currency of its customer by itself.
    void TakeCustomersCurrency(TGnlKalem& line) const;

    // What an e-invoice asked for a line is shared among those on which its goods stand by now, once all are typed.
    void ShareAmountAsSent();
    void GiveReturnCost(TGnlKalem& line);  // at which it enters the stock again, unless somebody typed one

    TListPrice OnCard(const TGnlKalem& line, int number) const;  // of its size, as CardPriceOf counts them
    TFiyatSorgusu Question(const TGnlKalem& line, int list, const QString& group) const;
private:
    bool CostsAsCustomerPaid(const TGnlKalem& line);
};
