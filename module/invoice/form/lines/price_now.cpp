#include "module/invoice/form/lines/price_now.h"
#include "module/conditions/conditions.h"
#include "module/conditions/terms_now.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/divided_goods.h"
#include "module/invoice/lines/last_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"

bool TLinePrice::IsSame(const TLinePrice& other) const
{
    const double difference = currency ? foreign - other.foreign : lira - other.lira;
    return currency == other.currency && RoundToDecimals(difference, 8) == 0;
}

TListPrice TLinePrice::WithSaid() const
{
    return {.price = currency ? foreign : lira,
        .currency = currency,
        .said = said ? said.price : lira,
        .saidIn = said.currency};
}

// ---- What it costs

TLinePrice TPriceNow::Of(const TGnlKalem& line)
{
    return ForLine(TTermsNow(*GnlFat, line, *form.Kosul).Of(line).price, form.Currency->LinesMayHaveOne());
}

TLinePrice TPriceNow::StandingOn(const TGnlKalem& line) const
{
    const TListPrice said = SaidPrice(*GnlFat, line);
    return {.lira = line.STra_BF,
        .foreign = line.STra_DOVFIAT,
        .currency = line.STra_DOVTIP,
        .said = said.currency == line.STra_DOVTIP ? TListPrice() : said};
}

TLinePrice TPriceNow::OfPart(TGnlKalem whole)
{
    if (form.ConditionsApply() && IsRenewed(*form.Kosul, *GnlFat, whole))
        TTermsNow(*GnlFat, whole, *form.Kosul).Renew(whole, TTermsNow::Renewed::TermsOfTyped);
    return StandingOn(whole);
}

bool TPriceNow::IsTyped(const TGnlKalem& line)
{
    return ::IsTyped(line, LineTerm::Price, [&] {
        const TLinePrice price = StandingOn(line);
        return price.IsSame(InCurrencyOf(price, Of(line)));
    });
}

bool TPriceNow::RepeatsLastPaid(TGnlKalem line)
{
    const bool isPurchase = PriceSide(GnlFat->Ust) == 'A';
    if (isPurchase && !line.Yapkod.isEmpty())  // what it knows is that of the stock
        line.SONGIRBFIAT = TLastPrices(*GnlFat, {&line}).OfPurchase(line).value_or(line.SONGIRBFIAT);
    return (isPurchase && CostsAsLastBought(*GnlFat, line)) || CostsAsCustomerPaid(line);
}

// Or as this supplier was paid.
bool TPriceNow::CostsAsCustomerPaid(const TGnlKalem& line)
{
    if (!TLastPrices::AreProposed(*GnlFat) || WhoSaidPrice(line) == SaidBy::User || IsMadeOfOthers(*GnlFat, line))
        return false;
    const auto offer = TTermsNow(*GnlFat, line, *form.Kosul).IfAny(line);
    return offer && offer->isHisLast && HasPrice(*GnlFat, line, offer->price);
}

void TPriceNow::Give(TGnlKalem& line, TLinePrice price)
{
    if (price.currency)
        price.lira = 0;  // it follows from the rate
    price = InCurrencyOf(StandingOn(line), price);
    if (!price)  // nobody knows another one
        return;
    line.STra_DOVTIP = price.currency;
    line.STra_DOVFIAT = price.foreign;
    line.Yed_Bf = line.STra_BF = price.lira != 0 ? price.lira : form.Currency->ToLira({price.foreign, price.currency});
    NoteBasis(line, price.WithSaid());
    NotePrice(*GnlFat, line, SaidBy::Offer);
    if (GnlFat->IsDepoBelgesi() && GoesByCost(*GnlFat))
        line.STra_IAF = line.STra_BF;
}

// ---- In its currency

TLinePrice TPriceNow::ForLine(const TListPrice& asked, bool inCurrency) const
{
    const TListPrice said{.price = asked.said, .currency = asked.saidIn};
    return asked.currency && inCurrency
        ? TLinePrice{.foreign = asked.price, .currency = asked.currency, .said = said}
        : TLinePrice{.lira = form.Currency->ToLira(asked), .said = said};
}

TLinePrice TPriceNow::InCurrencyOf(const TLinePrice& ofLine, TLinePrice price) const
{
    if (price.currency || !ofLine.currency || ofLine.lira == 0 || ofLine.foreign == 0
        || !KeepsCurrency(GnlFat->Ust.Cari))
        return price;
    return {.lira = price.lira, .foreign = price.lira / ofLine.lira * ofLine.foreign, .currency = ofLine.currency};
}

void TPriceNow::TakeCurrency(TGnlKalem& line, int currency) const
{
    if (currency == line.STra_DOVTIP || !form.DovTip)
        return;
    line.FiyatEsasi = {};  // it costs what stands there
    GiveRates(*GnlFat, line, currency, [&](int of) { return NeedRate(form.Rate->Of(of), line.STra_KOD); });
}

void TPriceNow::TakeCustomersCurrency(TGnlKalem& line) const
{
    if (const int own = CurrencyForCustomer(*GnlFat, line))
        TakeCurrency(line, own);
}

void TPriceNow::CardPricesToLira(TGnlKalem& line) const
{
    if (!form.DovTip || line.DOVTIP == 0 || form.Currency->LinesMayHaveOne())
        return;
    if (line.Yed_Bf == 0) {  // the card has no other price than the foreign one
        const bool asSold = GoesOut(AltFat) != IsReturn(GnlFat->Ust.Tipi);  // what comes back costs what it went at
        const double price = form.Currency->ToLira(
            {asSold ? line.CardPrices.ForeignSale : line.CardPrices.ForeignPurchase, line.DOVTIP});
        for (int list = 1; list <= 4; list++)
            line.CardPrices.Lists[list] = price;
        line.STra_BF = line.Yed_Bf = CardPriceOf(line, 1);
    } else if (GnlPrm->satisfiat_dovfiat == 'E') {  // all its prices are meant in its currency
        for (int list = 1; list <= 4; list++)
            line.CardPrices.Lists[list] = form.Currency->ToLira({line.CardPrices.Lists[list], line.DOVTIP});
        line.STra_BF = line.Yed_Bf = form.Currency->ToLira({line.Yed_Bf, line.DOVTIP});
    }
    line.DOVTIP = 0;
}

// ---- Lists and cards

// The prices of a group, or those of the customer.
TFiyatSorgusu TPriceNow::Question(const TGnlKalem& line, int list, const QString& group) const
{
    const TUstBilgiler& header = GnlFat->Ust;
    return {.A_S = PriceSide(header),
        .StokKodu = line.STra_KOD,
        .CariKodu = header.Cari.Kod,
        .Tarih = PriceDate(header),
        .FiyatNo = list,
        .FiyatGrubu = group.isEmpty() ? QString(header.Cari.FIYATGRUBU) : group,
        .FiyatGrubuKullan = !group.isEmpty(),
        .SubeKodu = NeededSession().Branch(),
        .FiyatManager = form.FiyManObj.get()};
}

TListPrice TPriceNow::OnCard(const TGnlKalem& line, int number) const
{
    if (HidesPrices(GnlFat->Ust))
        return {};
    const bool foreign = number > 4 || GnlPrm->satisfiat_dovfiat == 'E';
    return WithFeatures(
        {CardPriceOf(line, number), foreign ? line.DOVTIP : 0}, line, Question(line, std::min(number, 4), {}));
}

// ---- What others have said

void TPriceNow::ShareAmountAsSent()
{
    TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    const TGnlKalem* sent = form.DeletedAsSent.empty() ? nullptr : &form.DeletedAsSent.front();
    for (const TGnlKalemPtr& line : lines)
        if (line->KalemDetay.GelenMiktar > 0)
            sent = line.get();
    if (!sent || !form.YeniKalemEklendi || !CameWithEDocument(*GnlFat, *sent))
        return;
    const auto isTyped = [this](const TGnlKalem& line) {  // an order offers its own price
        return line.STra_SIPNUM.isEmpty() ? IsTyped(line) : line.HasTypedPrice();
    };
    auto shared = ShareAmongLines(lines, form.DeletedAsSent, isTyped);
    if (!shared.empty())
        form.Edit->Change([&] {
            for (auto& [place, line] : shared)
                *lines[place] = std::move(line);
            return true;
        });
}

// What a customer gives back enters the stock at its cost: that of the day, until its invoice is named.
void TPriceNow::GiveReturnCost(TGnlKalem& line)
{
    double& known = line.KalemDetay.IadeMaliyeti;
    if (form.IadeMlyt && !GoesOut(AltFat) && IsReturn(GnlFat->Ust.Tipi)
        && (line.STra_IAF == 0 || line.STra_IAF == known))
        line.STra_IAF = known = ReturnCost(*GnlFat, line, GnlFat->Ust.Tarih, 1);
}
