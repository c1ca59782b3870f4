// What the line in the editor costs now, unless somebody typed it. Whoever changes its stock, variant, unit, currency
// or quantity asks here.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/invoice/lines/list_prices.h"

struct TLinePrice {  // as lines hold it: lira of 0 beside a foreign price follow from the rate
    double lira = 0, foreign = 0;
    int currency = 0;   // 0: local
    TListPrice said{};  // where it was asked in another one
    explicit operator bool() const { return lira != 0 || foreign != 0; }
};

class TPriceNow : public TFormPart {
public:
    explicit TPriceNow(TGnlFatFrm& entry) : TFormPart(entry) {}

    // At what the goods have cost where documents go by it; else under the condition, or in the lists and on the card.
    TLinePrice Of(const TGnlKalem& line);
    // A part of that order, or waybill: what has been agreed there, or what the whole costs now where the condition
    // asks for the prices of the day.
    TLinePrice OfPart(TGnlKalem whole);
    bool IsTyped(const TGnlKalem& line);  // it costs something else than it would by itself
    bool IsPaidLast(TGnlKalem line);      // nobody has said its price: it is that of the last purchase, or sale
    void Give(TGnlKalem& line) { Give(line, Of(line)); }
    void Give(TGnlKalem& line, TLinePrice price);
    // A stock in foreign currency is sold in lira to customers who have none.
    void TakeCurrencyOfCard(TGnlKalem& line) const;
    // A line that nobody types, such as scanned goods, names the currency of its customer by itself.
    void TakeCustomersCurrency(TGnlKalem& line) const;
    void TakeCustomersCurrency();        // the same for the one in the editor
    void Keep(const TGnlKalem& before);  // the one in the editor has the price of that one again
    // The line in the editor was that one of the same goods: its price goes with it, unless somebody typed one.
    void Follow(const TGnlKalem& before);

    void Offer(const TListPrice& found, bool inCurrency);  // to the one in the editor
    void GoByList(int list);      // the one in the editor, whose price the caller gives; beyond 4: by none
    void TakeLira(double price);  // in the currency that the line is in, where its customer keeps one

    bool IsAgreed() const;  // by the source of the one in the editor, whatever its quantity earns

    void TakeOfStock(TGnlKalem& line);  // that is new, and has just read its card
    TListPrice InLira();                // of the one in the editor, whose user leaves its currency
    void TakeCost();                    // where documents go by it
    void TakeCostOfQuantity();          // the same, of a line that may have its price
    // What a line of an e-invoice costs, its supplier has said: whoever counts its goods anew says what one of them
    // does, unless he types that, too. "before": the quantity that the price in the row stands for.
    void KeepAmountAsSent(double before);
    void ShareAmountAsSent();              // among the lines on which its goods stand by now, once they are all typed
    void GiveReturnCost(TGnlKalem& line);  // at which it enters the stock again, unless somebody typed one
    void TakeReturnCost();                 // the same, of the one in the editor
    TListPrice OnCard(const TGnlKalem& line, int number) const;  // of its size, as CardPriceOf counts them
    TListPrice InCurrency(int currency) const;                   // that the lists name beside the one that the line got
    TFiyatSorgusu Question(const TGnlKalem& line, int list, const QString& group) const;
private:
    bool MayChange() const;  // of the one in the editor
    TLinePrice Shown() const;
    TLinePrice InCurrencyOf(const TLinePrice& shown, TLinePrice price) const;
    void Show(const TLinePrice& price);
    void TakeCurrency(int currency);  // the one in the editor costs the same in that
    void TakeCurrency(TGnlKalem& line, int currency) const;
    bool CurrencyClosed(bool foreign) const;
    void OpenCurrencyFields(const TGnlKalem& line);
    TLinePrice AtCost(const TGnlKalem& line, double quantity, TLinePrice price);
};
