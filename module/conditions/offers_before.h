// What a document was offered by another header than the one that it gets: for whoever has its lines follow. Terms that
// both headers bring stay as they are, whatever lists and conditions have become since.
#pragma once
#include "module/conditions/terms_now.h"
#include <QScopeGuard>
#include <QSet>

// The document has that header until the end of the block.
inline auto Under(TGnlFat& document, const TUstBilgiler& header)
{
    return qScopeGuard([&document, now = std::exchange(document.Ust, header)] { document.Ust = now; });
}

// Offers that are held against those by another header. What was paid last for goods is the same whoever brings them,
// and when: it is read where a return becomes a purchase.
struct TComparedOffers : TTermsNow {
    TComparedOffers(TGnlFat& document, const TUstBilgiler& other);
};

class TOffersBefore {
public:
    TOffersBefore(TGnlFat& document, const TUstBilgiler& header);
    const TOffer* Of(const TGnlKalem* line) const;  // null: a line of gifts, or without a price of its own
    bool HadTurnover(const TGnlKalem* line) const { return ofBudget.contains(line); }
    double Rate(int currency) const { return rate(currency); }

    const TUstBilgiler header;
    std::map<const TGnlKalem*, TListPrice> inParcels;  // what goods in parcels ask by themselves
    TIskontolar discounts;
    TKosulGenel condition;
    int list = 1;
private:
    void TakeGroupDiscounts(TGnlFat& document);
    std::map<const TGnlKalem*, TOffer> offers;
    QSet<const TGnlKalem*> ofBudget;  // their offers are for the whole
    TRateOf rate;
};

bool HasOwnPrice(const TGnlFat& document, const TGnlKalem& line);  // it is no part of a parcel's, or of an invoice's
bool IsTypedPrice(const TGnlFat& document, const TGnlKalem& line, const TListPrice& offered);
