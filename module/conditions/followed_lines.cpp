// Prices, discounts, free goods and days of lines, when what their customer is offered has changed.
#include "module/conditions/customer_terms.h"
#include "module/conditions/group_conditions.h"
#include "module/conditions/line_terms.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/open_quantities.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

// Who brought the goods, and when, says nothing of what was paid for them last.
static bool ArePaidLast(const TOffer& had, const TOffer& gets) { return had.isPaidLast && gets.isPaidLast; }

// The days and the due date say the same thing in two ways, so they are taken together.
static void TakeDays(TGnlKalem& line, const TGnlKalem& from)
{
    line.STra_ODEGUN = from.STra_ODEGUN;
    line.Vadetar = from.Vadetar;
}

// What another document has agreed gives way, but for what somebody is known to have typed there.
static void TakeAsOffered(TGnlKalem& line)
{
    // Goes through the term numbers from Price to FreeGoods, so a term numbered between them gives
    // way too. Only unknown ones are marked as offered, which lets the comparisons that follow
    // replace them.
    for (int term = LineTerm::Price; term <= LineTerm::FreeGoods; term++)
        if (WhoSaid(line, term) == SaidBy::Unknown)
            NoteWhoSaid(line, term, SaidBy::Offer);
}

// Compares price, currency, days and the six discounts exactly. Quantities are left out, so a
// change in free goods alone does not count.
static bool HasOtherTerms(const TGnlKalem& line, const TGnlKalem& before)
{
    const auto terms = [](const TGnlKalem& of) {
        return std::tie(of.STra_BF, of.STra_DOVTIP, of.STra_DOVFIAT, of.KKMalF, of.STra_ODEGUN, of.Vadetar);
    };
    bool differs = terms(line) != terms(before);
    for (int slot = 1; slot <= 6; slot++)
        differs = differs || !HasDiscount(line, before, slot);
    return differs;
}

namespace {
// Brings lines to what their customer is offered now. "before" holds the offers from before the
// change and "now" those after it; a line that differs from its former offer is how typed terms
// are recognized. What concerns the whole document is gathered once in the constructor, so an
// object serves one pass over the lines.
class TFollowedLines {
public:
    TFollowedLines(TGnlFat& document, const TOffersBefore& before, const TEarnedGifts& earned,
        const TOccasion& occasion, const TCustomerTerms::TStays& stays);
    void Follow(TGnlKalem& line);
private:
    // Takes a copy, because the quantity is raised for the question.
    TOffer OfferNow(TGnlKalem line);

    void FollowPrice(TGnlKalem& line);
    bool PriceStays(const TGnlKalem& line) const { return stays.prices || stays.pricesOf.contains(&line); }
    bool TakePriceNow(TGnlKalem& line);  // false: it keeps its own
    bool IsAskedAnother(const TGnlKalem& line, const TOffer& offered, const TOffer& gets) const;
    int CurrencyOf(const TGnlKalem& line, const TListPrice& asked) const;
    void TakePrice(TGnlKalem& line, const TListPrice& listed, int currency, double rate);
    void RestatePrice(TGnlKalem& line);
    int CurrencyToKeep(const TGnlKalem& line) const;
    bool HasOwnRate(const TGnlKalem& line) const;

    void FollowOtherTerms(TGnlKalem& line);
    void FitParcel(const TGnlKalem& parcel, const TGnlKalem& was);

    TGnlFat& document;
    const TUstBilgiler& header;
    const TEarnedGifts& earned;
    const TOccasion occasion;
    // A reference to the caller's object, which has to outlive this one.
    const TCustomerTerms::TStays& stays;

    const TOffersBefore& before;
    TComparedOffers now;
    // Must stay below "now": members are made in this order and destroyed in reverse, and this one
    // is obtained from it.
    const std::unique_ptr<TKosul::TReadTogether> together;
    const bool sameCondition, sameList;

    const TWholeOrders ordered;
    const std::map<int, TWaybillPart> billed;
    TParcelFitter parcels;
    QSet<int> repricedParcels;  // what they hold is offered at another price, or none of it is saved yet
};
}

// Two empty condition codes do not count as the same condition. The list counts as the same only
// if the price group, the condition code and the price date are unchanged too.
TFollowedLines::TFollowedLines(TGnlFat& document, const TOffersBefore& before, const TEarnedGifts& earned,
    const TOccasion& occasion, const TCustomerTerms::TStays& stays)
    : document(document), header(document.Ust), earned(earned), occasion(occasion), stays(stays), before(before),
      now(document, before.header), together(now.ReadTogether()),
      sameCondition(!header.KosulKodu.isEmpty() && header.KosulKodu == before.header.KosulKodu
          && header.KosulTarihi == before.header.KosulTarihi),
      sameList(now.List() == before.list && header.Cari.FIYATGRUBU == before.header.Cari.FIYATGRUBU
          && header.KosulKodu == before.header.KosulKodu && PriceDate(header) == PriceDate(before.header)),
      ordered(document, LinesOf(document)), billed(PartsOnInvoices(document)), parcels(document)
{
    // One differing price or currency inside is enough to mark the parcel. Koli_Inc of the
    // contents is the IncKeyNo of the parcel, by which FitParcel looks it up.
    for (const auto& [line, asked] : before.inParcels) {
        const TListPrice gets = now.Alone(*line);
        if (!document.Onaylandimi() || gets.price != asked.price || gets.currency != asked.currency)
            repricedParcels += line->Koli_Inc;
    }
}

// Goods of a waybill earn free ones and steps together, whatever part of them is billed by now.
TOffer TFollowedLines::OfferNow(TGnlKalem line)
{
    // If 6 are billed, 1 of them free, a line with 4 left asks for 4 + 5 = 9. The 5 are then taken
    // off the goods again, and of 2 free ones earned by the 9 there remains 1.
    const auto found = billed.find(line.IncKeyNo);
    const TWaybillPart part = found == billed.end() ? TWaybillPart() : found->second;
    const double paid = part.quantity - part.free;
    Goods(line) += paid;
    TOffer offer = now.OfPart(line, ordered);
    Goods(offer.terms) -= paid;
    // Invoices may already have given more free goods than are earned now, which must not turn
    // negative.
    FreeGoods(offer.terms) = std::max(0.0, FreeGoods(offer.terms) - part.free);
    return offer;
}

void TFollowedLines::Follow(TGnlKalem& line)
{
    // Agreed terms are not compared at all. At most the price is restated at a new rate.
    if (!occasion.agreedGivesWay && now.IsAgreed(line)) {
        if (now.RenewsRate(line) && !stays.prices)
            RestatePrice(line);
        return;
    }
    // Kept from before the first change, for the comparison in FitParcel.
    const TGnlKalem was = line;
    if (occasion.agreedGivesWay && !occasion.typedGivesWay)
        TakeAsOffered(line);
    // The former turnover discount is removed before the other terms are compared, and marked as
    // offered so that the new one can be taken at the end.
    if (before.HadTurnover(&line)) {
        LeaveTurnover(line);
        NoteWhoSaid(line, TermOfTurnover(), SaidBy::Offer);
    }
    // The price goes first because discounts and free goods may depend on the amount it makes.
    FollowPrice(line);
    FollowOtherTerms(line);
    if (WhoSaid(line, TermOfTurnover()) != SaidBy::User)
        now.TakeTurnover(line);
    if (line.KoliStok && !OnlyMoves(document))
        FitParcel(line, was);
}

void TFollowedLines::FollowPrice(TGnlKalem& line)
{
    // If all prices stay, nothing happens. If only this one stays, or no new price is taken, the
    // old price is still brought to the right currency and rate.
    if (!stays.prices && (PriceStays(line) || !TakePriceNow(line)))
        RestatePrice(line);
}

bool TFollowedLines::TakePriceNow(TGnlKalem& line)
{
    const TOffer* offered = before.Of(&line);
    // Without a former offer nobody can tell a typed price from an offered one, so the line keeps
    // its own.
    if (!offered)
        return false;
    const TOffer gets = OfferNow(line);
    if (!IsAskedAnother(line, *offered, gets))
        return false;
    const int currency = CurrencyOf(line, gets.price);
    // A typed rate survives only within the same currency. It is recovered from the prices: 70 in
    // lira for 2 gives 35.
    const bool rateStays = currency == line.STra_DOVTIP && line.STra_DOVFIAT != 0 && HasOwnRate(line);
    const double rate = rateStays ? line.STra_BF / line.STra_DOVFIAT : currency ? now.Rates()(currency) : 1;
    // With no rate the line keeps its price, unless everything is worked out anew; then the
    // missing rate is left to NeedRate.
    if (rate <= 0 && !occasion.isAnew)
        return false;
    TakePrice(line, gets.price, currency, NeedRate(rate, line.STra_KOD));
    // Comes after TakePrice, which has marked the price as a plain offer.
    if (gets.isHisLast)
        NoteWhere(line, LineTerm::Price, SaidBy::LastPurchase);
    return true;
}

bool TFollowedLines::IsAskedAnother(const TGnlKalem& line, const TOffer& offered, const TOffer& gets) const
{
    // No new price, a last price paid both then and now, or a typed price that need not give way:
    // each leaves the line alone.
    if (!gets.price || ArePaidLast(offered, gets)
        || (!occasion.typedGivesWay && IsTypedPrice(document, line, offered.price)))
        return false;
    const bool isSame = gets.price.price == offered.price.price && gets.price.currency == offered.price.currency
        && CurrencyOf(line, gets.price) == line.STra_DOVTIP;
    // An equal offer is still taken when the terms are worked out anew, or when the list has
    // changed and the line no longer shows the former price.
    return occasion.isAnew || !isSame || (!sameList && !HasPrice(document, line, offered.price));
}

// A price asked in a foreign currency keeps it. One in lira goes over to the customer's currency,
// unless currencies are not followed or a line without one only moves goods; the result is then 0,
// for lira.
int TFollowedLines::CurrencyOf(const TGnlKalem& line, const TListPrice& asked) const
{
    const bool staysInLira = document.Prm.DOVIZ_TAKIP != 'E' || (!line.STra_DOVTIP && OnlyMoves(document));
    return asked.currency || staysInLira ? asked.currency : CurrencyForCustomer(document, line);
}

void TFollowedLines::TakePrice(TGnlKalem& line, const TListPrice& listed, int currency, double rate)
{
    const double asked = AskedOf(line, listed);
    const bool isForeign = listed.currency || listed.saidIn;
    // The price as it was said grows in step with the asked one: listed at 100, said as 50 and
    // asked at 120, it becomes 60.
    GivePrice(line,
        isForeign ? TListPrice{asked, currency, false, listed.said * asked / listed.price, listed.saidIn}
                  : AskedInLira(asked, currency, rate),
        rate);
    // Copied after GivePrice, which sets STra_BF.
    if (document.IsDepoBelgesi() && GoesByCost(document))
        line.STra_IAF = line.STra_BF;
    // Noted last, for the price the line now has, so that it is not taken for a typed one later.
    NotePrice(document, line, SaidBy::Offer);
}

// Somebody typed it.
bool TFollowedLines::HasOwnRate(const TGnlKalem& line) const
{
    // Compared with the rate from before the change. Against the new rate, an untouched line would
    // look typed as soon as rates move.
    return line.STra_DOVTIP && HasTypedRate(document, line, before.Rate(line.STra_DOVTIP));
}

// A price that stays is said in a currency that the customer takes, at his rate.
void TFollowedLines::RestatePrice(TGnlKalem& line)
{
    const int currency = CurrencyToKeep(line);
    const bool hasOwnRate = HasOwnRate(line);
    // Nothing to do in the same currency if the rate was typed or the price does not go by a rate.
    // Past this point, a typed rate means that the currency changes.
    if (currency == line.STra_DOVTIP && (hasOwnRate || !GoesByRate(document, line)))
        return;
    if (hasOwnRate)  // which made its lira
        line.FiyatEsasi = PriceBasis::Lira;
    GiveRates(document, line, currency, now.Rates());
}

int TFollowedLines::CurrencyToKeep(const TGnlKalem& line) const
{
    if (document.Prm.DOVIZ_TAKIP != 'E' || OnlyMoves(document))
        return line.STra_DOVTIP;
    const TOffer* offered = before.Of(&line);
    // A line without a former offer is treated as asked in lira.
    const bool wasAskedInLira = !offered || !offered->price.currency;
    // The currency came with the former customer and the new one keeps none, so the line returns
    // to lira.
    if (wasAskedInLira && KeepsCurrency(before.header.Cari) && !KeepsCurrency(header.Cari))
        return 0;
    const int customers = CurrencyForCustomer(document, line);
    return customers ? customers : line.STra_DOVTIP;
}

// Discounts, free goods and days.
void TFollowedLines::FollowOtherTerms(TGnlKalem& line)
{
    // Remembered because FollowTerms may change it even on a line of gifts. Their number depends
    // on the line that earns them, so it is put back below.
    const double free = FreeGoods(line);
    if (const TOffer* offered = before.Of(&line))
        FollowTerms(line, offered->terms, OfferNow(line).terms,  // a range may go by the new amount
            sameCondition && !occasion.isAnew, occasion.typedGivesWay && now.HasCondition());
    if (occasion.agreedGivesWay)
        TakeDays(line, OfferNow(line).terms);
    if (FreeGoods(line) != free && EarnerOf(earned, line))  // they follow what that earns
        FreeGoods(line) = free;
}

// What it holds goes with it, but stays as somebody may have corrected it where nothing has changed.
void TFollowedLines::FitParcel(const TGnlKalem& parcel, const TGnlKalem& was)
{
    // The contents share the price anew only if one of them is offered differently and the
    // parcel's own price is free to change.
    const bool sharesAnew = !PriceStays(parcel) && repricedParcels.contains(parcel.IncKeyNo);
    if (sharesAnew || HasOtherTerms(parcel, was))
        parcels.Fit(parcel, was, sharesAnew);
}

void TCustomerTerms::FollowLines(const TOccasion& occasion, const TStays& stays)
{
    const TUstBilgiler& header = document.Ust;
    TFollowedLines followed(document, had, earned, occasion, stays);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        // Only lines that carried the former condition move to the new one; a line under another
        // keeps it. The dates are set on all lines, even those passed over just below.
        if (line->Stra_KosulK == before.KosulKodu)
            line->Stra_KosulK = header.KosulKodu;
        line->Stra_KosTar = header.KosulTarihi;
        line->Stra_FiyatTar = header.FiyatTarihi;
        if (!HasOwnPrice(document, *line))
            continue;
        try {
            // A warning for one line does not hold up the rest while the document is being typed.
            // When it is thrown on, the earlier lines are already changed and the group discounts
            // are not written.
            followed.Follow(*line);
        } catch (const EKorvanWarning& refusal) {
            if (document.Onaylandimi() || occasion.isAnew)
                throw;
            if (document.FHata)  // whoever is typing it sees to that line
                document.FHata->Ekle(true, 0, 0, THataTip::htIkaz, QString::fromUtf8(refusal.what()));
        }
    }
    WriteGroupDiscounts(document, ReadGroupConditions(document));  // last: they go by the new amounts
}

// The prices lead here: they stay as they are, and discounts, free goods and days are worked out
// from them. Without a condition nothing is done.
void TCustomerTerms::FollowPrices()
{
    if (IsUnderCondition(document.Ust))
        FollowLines(Occasion::Change, {.prices = true});
}

// Days follow only where they still equal the former offer. If 30 were offered, a line with 30
// takes the new days and one with 45 keeps its own.
void TCustomerTerms::FollowDaysOfLines()
{
    TComparedOffers offers(document, before);
    // Not used by name, but held until the loop has ended.
    const auto together = offers.ReadTogether();
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (const TOffer* offered = had.Of(line.get()); offered && line->STra_ODEGUN == offered->terms.STra_ODEGUN)
            if (const auto gets = offers.IfAny(*line))
                TakeDays(*line, gets->terms);
}

// True as soon as one typed price would be lost to a new offer. Agreed lines do not count, and the
// new offer is only asked for once the price is known to be typed.
bool TCustomerTerms::HasTypedPrices()
{
    TComparedOffers offers(document, before);
    const auto together = offers.ReadTogether();
    for (const TGnlKalem* line : LinesOf(document)) {
        const TOffer* offered = had.Of(line);
        if (!offered || offers.IsAgreed(*line) || !IsTypedPrice(document, *line, offered->price))
            continue;
        // A typed price that equals the new offer is no loss and is passed over.
        if (const auto gets = offers.IfAny(*line);
            gets && gets->price && !ArePaidLast(*offered, *gets) && !HasPrice(document, *line, gets->price))
            return true;
    }
    return false;
}

bool TCustomerTerms::HasTypedTerms() const
{
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        const TOffer* offered = had.Of(line.get());
        // A line without a former offer skips the loop, as there is nothing to compare it with.
        for (int term = 1; offered && term <= LineTerm::FreeGoods; term++)
            if (IsTyped(*line, term, [&] { return HasTerm(*line, offered->terms, term); }))
                return true;
    }
    return false;
}

// Parcels whose price differs from what is offered now, typed or not. The pointers lead to lines
// of the document and hold only while those lines exist.
std::vector<const TGnlKalem*> TCustomerTerms::ParcelsToPrice()
{
    std::vector<const TGnlKalem*> parcels;
    TComparedOffers offers(document, before);
    for (const TGnlKalem* line : LinesOf(document))
        if (line->KoliStok && !offers.IsAgreed(*line))
            if (const auto gets = offers.IfAny(*line); gets && gets->price && !HasPrice(document, *line, gets->price))
                parcels.push_back(line);
    return parcels;
}
