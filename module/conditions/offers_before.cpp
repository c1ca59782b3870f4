#include "module/conditions/offers_before.h"
#include "module/conditions/group_conditions.h"
#include "module/conditions/line_terms.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"

TComparedOffers::TComparedOffers(TGnlFat& document, const TUstBilgiler& other) : TTermsNow(document)
{
    if (IsReturn(document.Ust.Tipi) == IsReturn(other.Tipi))
        LeaveLastPurchases();
}

bool HasOwnPrice(const TGnlFat& document, const TGnlKalem& line)
{
    const bool sharesParcels = line.IsInParcel() && !OnlyMoves(document);  // there each stock has its own cost
    return !sharesParcels && line.KalemDetay.IadeFaturaNo.isEmpty();
}

bool IsTypedPrice(const TGnlFat& document, const TGnlKalem& line, const TListPrice& offered)
{
    return IsTyped(line, LineTerm::Price, [&] { return HasPrice(document, line, offered); });
}

TOffersBefore::TOffersBefore(TGnlFat& document, const TUstBilgiler& header)
    : header(header), rate(ReadOnce([&document, customer = QString(header.Cari.Kod), day = RateDayOf(header)](int of) {
          return RateOn({.currency = of, .day = day, .customer = customer, .kind = document.Prm.DOVIZ_TAKIP_HANGISI});
      }))
{
    const TUstBilgiler now = document.Ust;
    const auto back = Under(document, this->header);  // "header" may be the document's own
    TComparedOffers asked(document, now);
    discounts = asked.Discounts();
    condition = asked.Condition();
    list = asked.List();
    auto together = asked.ReadTogether();
    for (const TGnlKalem* line : LinesOf(document)) {
        if (HasOwnPrice(document, *line)) {
            TGnlKalem whole = *line;
            if (asked.GiveBackTurnover(whole))
                ofBudget += line;
            if (std::optional<TOffer> offered = Goods(whole) != 0 ? asked.IfAny(whole) : std::nullopt)
                offers.emplace(line, *std::move(offered));
        } else if (line->IsInParcel())
            inParcels.emplace(line, asked.Alone(*line));
    }
    together.reset();  // else gifts have no price
    for (const TGnlKalem* line : LinesOf(document))
        if (const auto offered = offers.find(line); offered != offers.end() && offered->second.gifts != 0)
            offered->second.giftPrice = asked.Of(*line).giftPrice;
    TakeGroupDiscounts(document);
}

// What its group gave a line counts as offered to it, too.
void TOffersBefore::TakeGroupDiscounts(TGnlFat& document)
{
    for (const auto& [line, given] : GroupDiscounts(document, ReadGroupConditions(document)))
        if (const auto offered = offers.find(line); offered != offers.end())
            for (const auto& [slot, rate] : given)
                if (HasRate(*line, slot, rate)) {
                    TGnlKalem& terms = offered->second.terms;
                    LineDiscount(terms, slot) = LineDiscount(*line, slot);
                    if (slot == 1)
                        terms.Isk_Flag = line->Isk_Flag;
                }
}

const TOffer* TOffersBefore::Of(const TGnlKalem* line) const
{
    const auto offered = offers.find(line);
    return offered == offers.end() ? nullptr : &offered->second;
}
