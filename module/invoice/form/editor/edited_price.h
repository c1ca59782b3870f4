// The price of the line in the editor: it follows what is typed there, unless somebody typed it, too. Whoever changes
// the stock of the line, its variant, unit, currency or quantity asks here.
#pragma once
#include "module/invoice/form/editor/editor_fields.h"
#include "module/invoice/form/lines/price_now.h"

class TEditedPrice : public TEditorFields {
public:
    explicit TEditedPrice(TGnlFatFrm& entry) : TEditorFields(entry) {}

    // What its goods cost
    void StockEntered();  // they have just read their card: the price, with the terms of a condition
    void TakeOfStock();   // the price alone
    // The line had another variant or unit, or was another line: it costs what it does now, or what that one did.
    void Follow(const TGnlKalem& before);
    void Keep(const TGnlKalem& before);
    void Take(const TLinePrice& price);  // lira of 0: at the rate that is shown
    bool MayFollowQuantity() const;

    // What somebody chooses
    void Offer(const TListPrice& asked, bool inCurrency);
    void TakeLira(double price);  // in the currency that the line is in, where its customer keeps one
    void GoByList(int list);      // whose price the caller gives; beyond 4: by none

    // Another currency
    TListPrice FindLiraPrice();                  // when its user leaves the one that it has
    TListPrice FindPriceIn(int currency) const;  // that the lists name beside the price that it got
    void TakeCustomersCurrency();

    // Where documents go by cost
    void TakeCost();
    void TakeCostOfQuantity();  // of a line that may have its price
    void TakeReturnCost();      // at which returned goods enter the stock again

    // What a line of an e-invoice costs, its supplier has said: whoever counts its goods anew says what one of them
    // does, unless he types that, too. "before": the quantity that the price in the row stands for.
    void KeepAmountAsSent(double before);
private:
    bool MayFollowGoods() const;
    bool MayFollowCost() const;
    std::optional<TLinePrice> PriceAfterChange(const TGnlKalem& had);

    TLinePrice Shown() const;
    void Show(const TLinePrice& price);
    TGnlKalem Priced() const;    // the line, as its price is shown
    TGnlKalem Unpriced() const;  // with its goods as they are shown, for those who are asked what they cost
    TLinePrice AtCost(double quantity, TLinePrice price) const;
    void TakeCurrency(int currency);
    void TakeOfCondition(bool isChanged);
    void TakeSpecialTaxPrice();
    void OpenUnitField() const;
};
