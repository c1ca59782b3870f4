// Configurable stocks in the editor: one variant, several at once, and the lines of a stock changed together.
#pragma once
#include "module/invoice/form/extras/variant_prices.h"

class TLineVariants : public TFormPart {
public:
    explicit TLineVariants(TGnlFatFrm& entry);
    TVariantPrices Prices{form};
    // Empty while the quantity of the line is that of the variants chosen for it.
    QString QuantityRefusal(const TGnlKalem& typed) const;
    void TakeCombination(const TKombinasyonKalemRec& chosen, const TVariantPrice& price, TGnlKalem& line);
    void TakeSize(const QString& variant);  // as if it were typed into its field
    void CarryToOtherVariants(int index);   // after that line was changed, where the company wants it
private:
    void dbYapKodEnter(TComponent*) { entered = form.dbyapkod->GetYapKod(); }
    void dbYapKodExit(TComponent*);
    void dbYapKodAfterWizard(bool) { TakeVariant(); }
    void dbYapKodBeforeCombination(TComponent*);
    void dbYapKodAfterCombination(bool done);
    void TakeVariant();
    bool ChoosesAnew() const;  // for a line of the document that has no size of this stock yet
    void OfferTyped(TCombinationRequest& request);
    void OfferLinesOfStock(TCombinationRequest& request);
    void CountInUnit(TCombinationRequest& request);

    // What becomes of the lines of a stock whose variants were chosen anew.
    struct TPlan {
        struct TWritten {
            const TKombinasyonKalemRec& variant;
            const TGnlKalem* line;  // that changes; null: a new one comes
        };
        std::vector<TWritten> written;  // in the order of the window
        std::vector<const TGnlKalem*> gone;
    };
    void RewriteLines(const std::vector<TKombinasyonKalemRec>& chosen);
    TPlan PlanLines(const std::vector<TKombinasyonKalemRec>& chosen);
    void AddLineOf(const TKombinasyonKalemRec& variant, const TGnlKalem& like, bool atOwnPrice);
    void ChangeLineTo(const TKombinasyonKalemRec& variant, const TGnlKalem* line);
    void TakeVariantAndPlace(const TKombinasyonKalemRec& variant, TGnlKalem& line, bool atOwnPrice);
    TGnlKalem InOtherSize(const TGnlKalem* line, const TKombinasyonKalemRec& size);

    void ChangeLine(const TGnlKalem* line, const std::function<void(TGnlKalem&)>& change);

    QString entered;                        // the code when its field got the focus
    std::vector<const TGnlKalem*> offered;  // the lines that the window knows, by their keys from 1
    // So many pieces make one of what it counts, and of what its prices are for.
    double quantityUnit = 1, priceUnit = 1;
};
