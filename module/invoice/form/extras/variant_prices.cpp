#include "module/invoice/form/extras/variant_prices.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_in_hand.h"
#include "module/invoice/lines/who_said.h"
#include <QScopedValueRollback>

// ---- While they are chosen

void TVariantPrices::NoteShown() { shown = {TEditedRow{*form.KalemQ}.Text("YAPKOD")}; }

TListPrice TVariantPrices::Ask(const QString& variant, const QString& priceGroup) const
{
    TGnlKalem line = form.Line->Record();
    line.Yapkod = variant;
    auto& group = form.GnlFat->Ust.Cari.FIYATGRUBU;
    const QScopedValueRollback own(group);
    group = priceGroup;
    const TLinePrice price = form.PriceNow->Of(line);
    return price.foreign != 0 ? TListPrice{price.foreign, price.currency} : TListPrice{price.lira};
}

// Where others have a price, or where only their features have any: the line has none, or that of the first.
bool TVariantPrices::NeedOwn(const std::vector<TKombinasyonKalemRec>& chosen) const
{
    const TEditedRow row{*form.KalemQ};
    const bool somePriced = std::ranges::any_of(chosen, [](const auto& each) { return each.Fiyat > 0; }),
               onlyByThemselves = row.Number("STHAR_BF") == shown.ofFirst
        && (shown.ofFirst != 0 || row.Number("STHAR_DOVFIAT") == 0);
    return (somePriced || onlyByThemselves)
        && !CameWithEInvoice(*form.GnlFat, form.FEskiKalem);  // else their supplier asks for none
}

void TVariantPrices::Show(std::vector<TKombinasyonKalemRec>& chosen)
{
    const TEditedRow row{*form.KalemQ};
    const bool needOwn = NeedOwn(chosen);
    for (TKombinasyonKalemRec& each : chosen) {
        if (needOwn && each.Fiyat <= 0) {
            const TListPrice own = Ask(each.YapKod, form.GnlFat->Ust.Cari.FIYATGRUBU);
            each.Fiyat = own.price;
            each.DovTip = own.currency;
            each.OwnPrice = true;
        }
        if (!each.DovTip)
            each.DovTip = row.Integer("STHAR_DOVTIP");
    }
    const TKombinasyonKalemRec& first = chosen[0];
    if (first.Fiyat <= 0)
        return;
    form.EditedPrice->Offer({first.Fiyat, first.DovTip}, form.Currency->LinesMayHaveOne());
    form.Currency->EnsureRateAndLira();
    shown.ofFirst = first.OwnPrice ? row.Number("STHAR_BF") : 0;
}

TGnlKalem TVariantPrices::AsPriced(TGnlKalem line) const
{
    if (form.dbyapkod && !form.dbyapkod->KombKalemler.empty())  // the row shows the first of them
        line.Yapkod = shown.variant;
    return line;
}

// ---- When they become lines

static bool Costs(const TGnlKalem& line, const TListPrice& price)
{
    return price.price == (line.STra_DOVTIP ? line.STra_DOVFIAT : price.currency ? 0 : line.STra_BF);
}

static TVariantPrice Unnamed(bool atOwnPrice) { return {atOwnPrice ? TVariantPrice::OfGoods : TVariantPrice::OfLine}; }

TVariantPrice TVariantPrices::PriceOf(const TKombinasyonKalemRec& chosen, const TGnlKalem& line, bool atOwnPrice)
{
    const TListPrice named{chosen.Fiyat, chosen.DovTip};
    if (!named)
        return Unnamed(atOwnPrice);
    if (chosen.KeyValue && Costs(line, named))  // the window only gives back what its line costs
        return {TVariantPrice::OfLine};
    return {chosen.OwnPrice ? TVariantPrice::OfVariant : TVariantPrice::OfUser, named};
}

double TVariantPrices::InLira(const TKombinasyonKalemRec& chosen) const
{
    return form.Currency->ToLira({chosen.Fiyat, chosen.DovTip});
}

// Since the first one was shown, its user has said what the line costs: that holds for all of them.
bool TVariantPrices::IsTypedOver(const TKombinasyonKalemRec& first, const TGnlKalem& line) const
{
    if (line.HasTypedPrice())  // be it that of the first, which may have none of its own, too
        return true;
    const double more = first.DovTip && first.DovTip == line.STra_DOVTIP
        ? first.Fiyat - line.STra_DOVFIAT
        : InLira(first) - line.STra_BF;
    return RoundToDecimals(more, form.GnlFat->NDSVal[ndstFiyat]) != 0
        && (first.Fiyat > 0 || form.PriceNow->IsTyped(line));
}

// They were named before the line got its last price and currency: what stands in the editor counts.
std::vector<TVariantPrice> TVariantPrices::PricesOf(
    std::vector<TKombinasyonKalemRec> chosen, const TGnlKalem& line, bool atOwnPrice) const
{
    if (IsTypedOver(chosen[0], line))
        return std::vector(chosen.size(), Unnamed(atOwnPrice));
    std::vector<TVariantPrice> prices;
    for (TKombinasyonKalemRec& each : chosen) {
        if (each.Fiyat > 0 && each.DovTip != line.STra_DOVTIP) {
            const double lira = InLira(each);
            each.Fiyat = line.STra_DOVTIP && line.STra_DOVFIAT ? lira / line.STra_BF * line.STra_DOVFIAT : lira;
            each.DovTip = line.STra_DOVTIP;
        }
        prices.push_back(PriceOf(each, line, atOwnPrice));
    }
    return prices;
}

void TVariantPrices::TakeNamed(TGnlKalem& line, const TListPrice& named) const
{
    const int currency = named.currency ? named.currency : line.STra_DOVTIP;
    if (currency && currency == line.STra_DOVTIP && line.STra_DOVFIAT != 0) {  // at the rate that the line has
        line.STra_BF = RoundToDecimals(line.STra_BF / line.STra_DOVFIAT * named.price, 8);
        line.Yed_Bf = line.STra_BF;
        line.STra_DOVFIAT = named.price;
    } else
        GivePrice(line, {named.price, currency}, currency ? form.Kosullar->AllTerms().Rate(currency) : 1);
}

void TVariantPrices::Give(const TVariantPrice& price, TGnlKalem& line) const
{
    switch (price.whose) {
    case TVariantPrice::OfLine: return;
    case TVariantPrice::OfGoods: return form.PriceNow->Give(line);
    case TVariantPrice::OfVariant:
    case TVariantPrice::OfUser:
        if (!Costs(line, price.named))
            TakeNamed(line, price.named);
        NoteWhoSaid(line, LineTerm::Price, price.whose == TVariantPrice::OfUser ? SaidBy::User : SaidBy::Offer);
    }
}
