// Gifts of other stocks, each on a line of its own beside the line that earns it.
#include "module/conditions/customer_terms.h"
#include "module/conditions/group_conditions.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/numbers.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"

// In the currency that the line has by now.
static void PriceGift(TGnlKalem& gift, double lira, const TRateOf& rateOf)
{
    const int currency = gift.STra_DOVTIP;
    // A gift that has a foreign price keeps the rate contained in it: 64 in lira for 2 makes 32.
    // Otherwise the rate is looked up, and lira counts as 1.
    const double rate = gift.STra_DOVFIAT != 0 ? gift.STra_BF / gift.STra_DOVFIAT : currency ? rateOf(currency) : 1;
    // Without a rate above zero the gift keeps the price it has.
    if (rate > 0)
        GivePrice(gift, AskedInLira(lira, currency, rate), currency ? rate : 1);
}

// The quantity is compared for all the lines together, since one gift may be spread over several.
// No lines at all also count as given, so FollowGifts tests that case by itself.
static bool AreGiftsAsGiven(const std::vector<TGnlKalem*>& gifts, const TOffer& offered)
{
    return std::ranges::all_of(gifts, [&](const TGnlKalem* gift) {
        return !IsTyped(*gift, LineTerm::FreeGoods,
            [&] { return gift->STra_KOD == offered.gift && FreeGoodsOf(gifts) == offered.gifts; });
    });
}

namespace {
// Holds what the earning lines share during one pass, the comparison of offers and the fitting of
// parcels, so that it is set up once and not for each line.
class TFollowedGifts {
public:
    TFollowedGifts(TGnlFat& document, const TUstBilgiler& before)
        : offers(document, before), document(document), parcels(document)
    {}
    // The gifts of one line become those that it gets. False: it needs a line more, for another stock or variant.
    bool Follow(std::vector<TGnlKalem*>& gifts, const TOffer& had, const TOffer& gets, bool pricesAnew);

    TComparedOffers offers;
private:
    TGnlFat& document;
    TParcelFitter parcels;
};
}

bool TFollowedGifts::Follow(std::vector<TGnlKalem*>& gifts, const TOffer& had, const TOffer& gets, bool pricesAnew)
{
    const bool earns = !gets.gift.isEmpty() && gets.gifts > 0,
               isSameStock = earns && !gifts.empty() && gets.gift == gifts[0]->STra_KOD,
               isOfVariants = isSameStock && IsOfVariants(*gifts[0]);  // somebody chooses one for what is missing
    // Above zero is still to be given, below zero is to be taken back. If another stock is earned
    // now, the target is 0 and 5 gifts give -5. The rounding removes traces of binary fractions
    // that would pass for a shortage.
    const double missing = RoundToDecimals((isSameStock ? gets.gifts : 0) - FreeGoodsOf(gifts), 8);
    TakeBackGifts(document, gifts, -missing);
    for (TGnlKalem* gift : gifts) {
        // Copied before quantity and price change, because the parcel is fitted by comparing both
        // states.
        const TGnlKalem was = *gift;
        // The last line alone takes the shortage, so it is added once: with 3 missing, lines of 2
        // and 4 become 2 and 7.
        if (missing > 0 && !isOfVariants && gift == gifts.back())
            FreeGoods(*gift) = RoundToDecimals(FreeGoods(*gift) + missing, 8);
        // If goods are sold on the same line, its price is theirs too and is left alone.
        const bool isSoldToo = Goods(*gift) != 0;
        if (!isSoldToo && (pricesAnew || !IsTypedPrice(document, *gift, {had.giftPrice})))
            PriceGift(*gift, gets.giftPrice, offers.Rates());
        if (gift->KoliStok)
            parcels.Fit(*gift, was, true);
    }
    return !earns || (isSameStock && !(missing > 0 && isOfVariants));
}

std::vector<const TGnlKalem*> TCustomerTerms::FollowGifts(TChangedGifts changed)
{
    std::vector<const TGnlKalem*> needLine;
    if (agreed)
        return needLine;
    TFollowedGifts followed(document, before);
    for (const TGnlKalem* line : LinesOf(document)) {
        const TOffer* offered = had.Of(line);  // none for a line of gifts, which may be deleted by now
        if (!offered)
            continue;
        std::vector<TGnlKalem*>& gifts = earned[line];
        // Something was offered and no gift stands there, so it was turned down and is not brought
        // back.
        const bool wereRefused = gifts.empty() && !offered->gift.isEmpty() && offered->gifts != 0,
                   areChanged = !AreGiftsAsGiven(gifts, *offered);
        if (wereRefused || (areChanged && changed == TChangedGifts::Stay))
            continue;
        // No offer now becomes an empty one, by which Follow takes the gifts back.
        const TOffer gets = followed.offers.IfAny(*line).value_or(TOffer());
        if (!followed.Follow(gifts, *offered, gets, areChanged))
            needLine.push_back(line);
    }
    // Read after the loop, when the quantities of the gifts have settled.
    TGroupConditions groups = ReadGroupConditions(document);
    GiveBackSurplus(document, groups);
    return needLine;
}

void TCustomerTerms::GiveGifts()
{
    // The existing gifts follow first and in any case. The parameter tested below only decides
    // whether new lines may be added.
    const std::vector<const TGnlKalem*> earners = FollowGifts();
    GiveGroupTerms(document);
    if (document.Prm.MAL_FAZLASI_ISKONTOSU != 'E' || FreeGoodsStay.IsOn())
        return;
    TComparedOffers offers(document, before);
    TGnlKalemler& lines = document.FGnlKalemler;
    for (const TGnlKalem* earner : earners) {
        const TOffer gets = offers.Of(*earner);
        TGnlKalem& line = *lines.GetKalem(lines.KalemIndex(earner));
        // Only what GiveChosen leaves missing gets a line of its own.
        const double missing = GiveChosen(document, line, gets.gift, gets.gifts - FreeGoodsOf(earned[earner]));
        std::optional<TGnlKalem> gift =
            missing > 0 ? NewGift(document, *earner, gets.gift, missing, false) : std::nullopt;
        if (!gift)
            continue;
        gift->Stra_KosulK = earner->Stra_KosulK;
        gift->STra_DOVTIP = CurrencyForCustomer(document, *gift);
        // Cleared so that PriceGift looks the rate up and does not derive it from a price that the
        // new line was made with.
        gift->STra_DOVFIAT = 0;
        PriceGift(*gift, gets.giftPrice, offers.Rates());
        LinkFreeGoods(document, line, *gift);
        AddGift(document, *gift);
    }
}
