// What variants cost that are chosen together for one line: in their window, in the editor, and on the line that each
// of them becomes.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/invoice/lines/list_prices.h"

struct TVariantPrice {
    enum TWhose {
        OfLine,     // what the line costs already holds for this variant, too
        OfGoods,    // nobody named any: it costs what such goods cost by themselves
        OfVariant,  // named: its own, asked when it was chosen
        OfUser      // named: typed for it
    } whose;
    TListPrice named{};
};

class TVariantPrices {
public:
    explicit TVariantPrices(TGnlFatFrm& entry) : form(entry) {}

    // While they are chosen
    void NoteShown();  // the editor has a price that none of them has named
    TListPrice Ask(const QString& variant, const QString& priceGroup) const;
    void Show(std::vector<TKombinasyonKalemRec>& chosen);  // the first in the editor. Who has no price may get its own
    TGnlKalem AsPriced(TGnlKalem line) const;  // the one in the editor, in the variant that its price is for

    // When they become lines. atOwnPrice: nobody typed what the line costs
    static TVariantPrice PriceOf(const TKombinasyonKalemRec& chosen, const TGnlKalem& line, bool atOwnPrice);
    std::vector<TVariantPrice> PricesOf(
        std::vector<TKombinasyonKalemRec> chosen, const TGnlKalem& shown, bool atOwnPrice) const;
    void Give(const TVariantPrice& price, TGnlKalem& line) const;
private:
    bool NeedOwn(const std::vector<TKombinasyonKalemRec>& chosen) const;
    bool IsTypedOver(const TKombinasyonKalemRec& first, const TGnlKalem& shown) const;
    void TakeNamed(TGnlKalem& line, const TListPrice& named) const;
    double InLira(const TKombinasyonKalemRec& chosen) const;

    TGnlFatFrm& form;
    struct {
        QString variant;     // that the price in the editor was for before the first one was shown there
        double ofFirst = 0;  // that price, where it is what the first one costs by itself
    } shown;
};
