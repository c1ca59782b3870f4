// What was paid last for the goods of a document: by its customer, or when they were bought. All of them are read at
// once.
#pragma once
#include "module/invoice/lines/list_prices.h"

// What goods cost that are bought, or go back to their supplier: as they were paid last, or as the list of the document
// and their card ask. "onCard": what that list of the card does; "otherwise": what comes back costs without a rule.
double PurchasePrice(const TGnlFat& document, const TGnlKalem& line, double last,
    const std::function<double(int list)>& onCard, int list, double otherwise);

class TLastPrices {
public:
    TLastPrices(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines);
    static bool AreProposed(const TGnlFat& document);  // where lists say nothing, as the company wants it
    TListPrice OfCustomer(const TGnlKalem& line);      // as this document says it
    // A piece of the first unit, without VAT, in this variant. A purchase that is corrected tells nothing itself: what
    // was typed into it would pass for what is offered. None: the goods have never been here.
    std::optional<double> OfPurchase(const TGnlKalem& line);
private:
    using TGoods = std::pair<QString, QString>;  // a stock, and its variant
    struct TPaid {
        double price = 0, rate = 0;  // rate: 0 in lira
        int currency = 0;
        PriceHolds taxes = PriceHolds::NoTax;
        double vat = 0;
    };
    const TGnlFat& document;
    std::set<TGoods> goods;
    std::optional<std::map<QString, TPaid>> paid;  // by stock
    std::map<TGoods, std::optional<double>> bought;
};
