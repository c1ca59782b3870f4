/*
 * Finds what the line in the editor costs and writes it into the three price columns of the row,
 * while form.FGnlKalem holds the rest of the line. A change of goods, quantity, currency or cost
 * first has to be allowed to move the price; then the price lists, the conditions or the cost give
 * a new one. It is put into the row before the currency, rate and amount parts are called, since
 * they work from what stands there. Taking the price of a stock also leaves its list rows and
 * terms in the form, where a later search for another currency finds them.
 */
#include "module/invoice/form/editor/edited_price.h"
#include "module/conditions/conditions.h"
#include "module/conditions/terms_now.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/extras/line_variants.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/as_sent.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/row_columns.h"

// ---- In the row

TLinePrice TEditedPrice::Shown() const
{
    // The row holds what the fields show now, which may be ahead of FGnlKalem. A currency of 0
    // means that the price is in lira.
    return {row.Number("STHAR_BF"), row.Number("STHAR_DOVFIAT"), row.Integer("STHAR_DOVTIP")};
}

void TEditedPrice::Show(const TLinePrice& price)
{
    // The three columns are written together, so that a price in lira leaves no foreign amount or
    // currency of an earlier one behind.
    row.Set("STHAR_DOVTIP", price.currency);
    row.Set("STHAR_DOVFIAT", price.foreign);
    row.Set("STHAR_BF", price.lira);
}

TGnlKalem TEditedPrice::Priced() const
{
    const TLinePrice shown = Shown();
    // A copy, so that callers can change the currency or price in it without touching the line of
    // the form.
    TGnlKalem line = form.FGnlKalem;
    line.STra_BF = shown.lira;
    line.STra_DOVFIAT = shown.foreign;
    line.STra_DOVTIP = shown.currency;
    return line;
}

TGnlKalem TEditedPrice::Unpriced() const
{
    // Unit and goods come from the editor, the rest from the record. The price members are copied
    // too, so whoever must not be led by them clears them first, as FindLiraPrice does.
    TGnlKalem line = form.FGnlKalem;
    line.Olcubr = uint8_t(row.Integer("OLCUBR"));
    Goods(line) = form.Line->Goods();
    return line;
}

void TEditedPrice::Offer(const TListPrice& asked, bool inCurrency) { Show(form.PriceNow->ForLine(asked, inCurrency)); }

void TEditedPrice::Take(const TLinePrice& price)
{
    // A price with a currency is written as it is; one in lira goes through TakeLira, which may
    // turn it into the currency of the line.
    price.currency ? Show(price) : TakeLira(price.lira);
    form.Currency->EnsureRateAndLira();
    if (price.said) {
        form.Currency->ShowBasis(price.WithSaid());
        form.ForeignAsItCame = price.foreign;
        // Read back from the row after the rate and the lira were settled. A price that came in a
        // currency leaves 0 here, as its lira are not what was asked.
        form.LiraOfForeign = price.currency ? 0 : row.Number("STHAR_BF");
    }
    form.PriceFields->ShowAmount();
}

void TEditedPrice::TakeLira(double price)
{
    // The price shown tells which currency to stay in. It has to be replaced in the row before the
    // prices are worked out from the lira that were said.
    const TLinePrice own = form.PriceNow->InCurrencyOf(Shown(), {price});
    Show(own);
    if (own.currency)
        form.Currency->PricesFromSaid({price});
}

void TEditedPrice::GoByList(int list)
{
    // An empty line takes the choice, so that nothing but the number of the list gets into the
    // edited one.
    TGnlKalem line;
    ChooseList(line, list, form.Kosul->ListOfLines(GnlFat->Ust));
    form.Line->SetList(line.Listeno);
}

// ---- What the price may follow

static const TSpecialParam orderedQuantityPriceStays{
    "FATURA", "KOSULMIKTARFIYATGUNCELLEME", 43640, "Lines of an order keep the price that depends on the quantity."},
    linkedPriceRenewed{"FATURA", "BAGLIBELGEDE_FIYAT_GUNCELLE", 43641,
        "Lines that came from another document can take new prices too."};

//                         new line    from a source    stored line    from a source
//     other goods         yes         yes              unless S       unless S
//     another quantity    yes         if R             yes            unless S and Q
//     cost, currency      yes         yes              unless S       if R, unless S
//
// S: StoredPriceStays, Q: orderedQuantityPriceStays, R: linkedPriceRenewed
bool TEditedPrice::MayFollowGoods() const { return row.IsNew() || !StoredPriceStays.IsOn(); }

bool TEditedPrice::MayFollowQuantity() const
{
    // This comes before the table above: where it holds, even a line without a source keeps its
    // price.
    if (form.PriceDueNotFixedPerLine(row.Text("STHAR_SIPNUM")) && form.FirstLineFlag())
        return false;  // orders fix the prices of the whole document
    if (!form.Line->HasSource())
        return true;
    // For a stored line from a source, S alone still lets the price follow, and so does Q alone;
    // both together hold it. For a new one R decides by itself.
    return row.IsNew() ? linkedPriceRenewed.IsOn() : !StoredPriceStays.IsOn() || !orderedQuantityPriceStays.IsOn();
}

bool TEditedPrice::MayFollowCost() const
{
    // With S on, a stored line keeps its price whatever R says. With S off, R matters only if the
    // line has a source.
    return row.IsNew() || (!StoredPriceStays.IsOn() && (!form.Line->HasSource() || linkedPriceRenewed.IsOn()));
}

// ---- Goods that are entered

void TEditedPrice::StockEntered()
{
    TGnlKalem& line = form.FGnlKalem;
    const TCariMas& customer = GnlFat->Ust.Cari;
    // Decided once, before anything below changes the row or the line.
    const bool conditions = form.ConditionsApply(), isChanged = row.IsNew() || form.LineCodeChanged(line.STra_KOD);
    line.Olcubr = uint8_t(row.Integer("OLCUBR"));  // it may have a price of its own
    // With compound interest the terms are taken again even for the same goods. What follows, the
    // unit field and the price of the stock included, is skipped on this way.
    if (conditions && (isChanged || CompoundInterest.IsOn()))
        return TakeOfCondition(isChanged);
    // Without that setting the terms are emptied, so that those of the goods entered before do not
    // stay.
    if (conditions)  // what follows goes by them, where the company wants it
        form.Kosuldetay = TermsRenewedAlways.IsOn() ? form.Kosullar->Evaluate(line) : TKosulDetay();
    else if (MeanTermAnyway.IsOn() && customer.VADE_GUNU != 0)
        form.FGun = int16_t(customer.VADE_GUNU);

    line.KartonBF = line.CardPrices.Lists[4];
    OpenUnitField();
    if (!isChanged)  // it keeps its price
        return;
    // Has to come before the special tax price, which compares its currency with the one that this
    // puts into the row.
    TakeOfStock();
    if (line.SigaraStok && customer.SigaraCari)
        row.Set("STHAR_GCMIK2", line.KartonBF);
    if (IsGumusTevkifatOzelFiyat() && line.Kul_Mik != 0)
        TakeSpecialTaxPrice();
}

void TEditedPrice::TakeOfCondition(bool isChanged)
{
    const TUstBilgiler& header = GnlFat->Ust;
    // A code that the line already has is not overwritten by that of the header.
    if (isChanged && row.Text("KOSULKODU").trimmed().isEmpty()
        && (GnlPrm->KosulKoduFatseri != 'E' || !header.Kod2.isNull()))
        row.Set("KOSULKODU", QString(header.KosulKodu));
    // With compound interest, documents other than orders take over the code of the condition at
    // most, and no terms.
    if (CompoundInterest.IsOn() && !GnlFat->IsSiparis())
        return;
    // EAbort passes on without a message. Other errors are shown as a warning and the stock code
    // gets the focus back; then they are thrown on, so that the caller stops as well.
    try {
        form.Kosullar->TakeTermsOfStock(form.FGnlKalem);
    } catch (const EAbort&) {
        throw;
    } catch (const std::exception& error) {
        HataForm->Ekle(true, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        FocusAndSelect(form.Kod, false);
        throw;
    }
}

void TEditedPrice::TakeOfStock()
{
    TGnlKalem& line = form.FGnlKalem;
    const TGnlKalem asked = Unpriced();
    TTermsNow now(*GnlFat, asked, *form.Kosul);
    now.KnowCard(asked);
    const TOffer offer = now.Asked(asked);
    line.SONGIRBFIAT = offer.terms.SONGIRBFIAT;  // the card may have that of another variant, or of this document
    *form.FiyManObj = now.Listed(asked, offer);
    // These terms and the list rows above stay in the form after the call; FindPriceIn searches
    // those rows again.
    form.Kosuldetay = offer.row;
    const TListPrice& price = offer.price;
    // True only where the layout has a currency field. That the card or the price found has a
    // currency is passed on as part of the question.
    const bool staysInLira = form.DovTip && form.Currency->StaysInLira(line.DOVTIP > 0 || price.currency > 0);
    Offer(price, form.Currency->LinesMayHaveOne() && !staysInLira);
    // Without a currency field the price offered above is final.
    if (!form.DovTip)
        return;
    form.Currency->OpenFields();
    // A price that was said in some currency needs the rate first, because the prices are worked
    // out from it.
    if (price.said != 0) {
        form.Currency->EnsureRateAndLira();
        form.Currency->PricesFromSaid({price.said, price.saidIn});
    }
    // If other export lines are in currency 2 and YDovtip is 1, the line goes to 2; if there are
    // none, to 1.
    const int ofOthers = form.Currency->OfOtherExportLines(), ofExport = ofOthers ? ofOthers : form.YDovtip;
    if (GnlFat->Ust.Tipi == ftIhracat && ofExport && !staysInLira && !OnlyMoves(*GnlFat))
        TakeCurrency(ofExport);
}

// The price on which special consumption tax is taken, where the company keeps one of its own.
void TEditedPrice::TakeSpecialTaxPrice()
{
    TGnlKalem& line = form.FGnlKalem;
    const int list = GetGumusTevkifatOzelFiyatTipi(*GnlFat);
    // Here the card gives the price, and no foreign amount goes with it.
    if (NeededSession().Company().FiatSistemi != 'E' || OnlyMoves(*GnlFat)) {
        row.Set("OTVFIYAT", CardPriceOf(line, list));
        return;
    }
    const QString group = PricesOfGroup.IsOn() ? GnlFat->Ust.Cari.FIYATGRUBU : QString();
    const TListPrice found = PriceForLine(line, GetStockPrice(form.PriceNow->Question(line, list, group)));
    // Needs the currency that TakeOfStock has just put into the row; a price in lira, with
    // currency 0, does not count as being in the line's.
    const bool isOfLine = form.dovOTVFiyat && found.currency && found.currency == row.Integer("STHAR_DOVTIP");
    // Found at 10 with a rate of 30, it is kept as 300 lira, rounded as prices are, beside the 10.
    // In another currency only the lira are kept, with a foreign price of 0.
    if (isOfLine)  // it follows the rate of the line
        form.Line->SetSpecialTaxPrice(GnlFat->FiyatYuvarla(found.price * form.Rate->Proposed()), found.price);
    else
        form.Line->SetSpecialTaxPrice(form.Currency->ToLira(found), 0);
}

void TEditedPrice::OpenUnitField() const
{
    // The right is not applied while the user is in the field, as that could close it under him.
    if (!form.FarkliBirim || form.FarkliBirim->Focused())
        return;
    const auto& units = form.FGnlKalem.OBR;
    // The two units are joined for the test, so one of them is enough to open the field.
    ApplyControlRight(form.FarkliBirim, !(units[2] + units[3]).isEmpty(), &form.NFDList);
    if (auto* picker = dynamic_cast<TRehberBtn*>(form.FindComponent("FarkliBirimRehBtn")))
        picker->SetEnabled(false);
}

// ---- The same goods otherwise

void TEditedPrice::Keep(const TGnlKalem& before)
{
    Show(form.PriceNow->StandingOn(before));
    BasisColumns(ColumnWriter{*form.KalemQ}, before);
    // The rate is what the two prices imply: 300 lira for 10 gives 30. Without a foreign price it
    // is 0, which also avoids dividing by zero.
    form.Rate->SetWithPrices(before.STra_DOVFIAT ? before.STra_BF / before.STra_DOVFIAT : 0);
    form.PriceFields->ShowAmount();
}

// None: it stays as it is.
std::optional<TLinePrice> TEditedPrice::PriceAfterChange(const TGnlKalem& had)
{
    // Both states go through the same conversion, so that a difference between them comes from the
    // goods.
    const TGnlKalem line = form.Yapilar->Prices.AsPriced(form.Line->Record()),
                    before = form.Yapilar->Prices.AsPriced(had);
    if (NeededSession().Company().FiatSistemi != 'E' || line_editor::ReturnsInvoice(form) || !MayFollowGoods()
        || form.PriceNow->IsTyped(before))
        return {};
    // One line is asked about, so the first answer is its own; it is empty if nothing was agreed.
    const std::optional<TGnlKalem> whole = AgreedWholes(*GnlFat, {&line}).front();
    // With an agreed whole the units are compared. Without one, a new line that came from a source
    // keeps its price.
    if (whole ? whole->Olcubr != line.Olcubr : row.IsNew() && form.Line->HasSource())
        return {};  // it was agreed for another unit
    const TGnlKalem& stored = form.FEskiKalem;
    const auto goods = [](const TGnlKalem& of) { return std::tie(of.STra_KOD, of.Yapkod, of.Olcubr); };
    // Whoever changes the variant and then changes it back gets the stored price again, not
    // today's.
    if (!row.IsNew() && goods(line) == goods(stored))
        return form.PriceNow->StandingOn(stored);
    if (whole)
        return form.PriceNow->OfPart(*whole);
    const TLinePrice now = form.PriceNow->Of(line);
    // If the goods cost 12 before and after, a price of 11 that stands in the row is left alone.
    if (now.IsSame(form.PriceNow->Of(before)))  // the change is no reason for another price
        return {};
    return now;
}

void TEditedPrice::Follow(const TGnlKalem& before)
{
    const std::optional<TLinePrice> price = PriceAfterChange(before);
    if (!price)
        return;
    // The terms are taken after the price, because they go by it.
    Take(*price);
    form.Kosullar->TakeTermsOfPrice();
}

// ---- Another currency

// What the goods cost in lira, where lists, cards or a purchase say so. None: nobody does.
TListPrice TEditedPrice::FindLiraPrice()
{
    // The caller gets the lira that stand in the row, so the line keeps its price when it may not
    // follow.
    if (!MayFollowCost())
        return {row.Number("STHAR_BF")};
    TGnlKalem line = Unpriced();
    // Currency and basis are cleared in the copy, so that the search is not led back to the
    // foreign price which the user is leaving.
    line.STra_DOVTIP = line.DOVTIP = 0;
    line.FiyatEsasi = PriceBasis::Other;
    TTermsNow now(*GnlFat, line, *form.Kosul);
    now.KnowCard(line);
    const TListPrice price = now.Asked(line).price;
    // A price that turns out to be said, or to be in a currency, is no answer here and comes back
    // empty.
    return price.said != 0 || price.currency ? TListPrice() : price;
}

TListPrice TEditedPrice::FindPriceIn(int currency) const
{
    const TListPrice found = PriceForLine(form.FGnlKalem, {.Satirlar = *form.FiyManObj}, currency);
    // The search may return a price in a currency other than the one asked for; that counts as
    // none.
    return found.currency == currency
        ? WithFeatures(found, form.FGnlKalem, form.PriceNow->Question(form.FGnlKalem, 1, {}))
        : TListPrice();
}

void TEditedPrice::TakeCurrency(int currency)
{
    // Taken before the row changes, because the last step still needs the old price and its
    // currency.
    const TLinePrice shown = Shown();
    TGnlKalem line = Priced();
    form.PriceNow->TakeCurrency(line, currency);
    if (line.STra_DOVTIP == shown.currency)
        return;
    Show(form.PriceNow->StandingOn(line));
    form.Currency->EnsureRateAndLira();
    // A line shown at 100 lira passes on 100 in currency 0; one at 10 in currency 1 passes on 10
    // in 1.
    form.Currency->PricesFromSaid({shown.currency ? shown.foreign : shown.lira, shown.currency});
}

void TEditedPrice::TakeCustomersCurrency()
{
    if (const int own = CurrencyForCustomer(*GnlFat, Priced()))
        TakeCurrency(own);
}

// ---- At cost

TLinePrice TEditedPrice::AtCost(double quantity, TLinePrice price) const
{
    const auto cost = PriceAtCost(
        *GnlFat, form.FGnlKalem, quantity, {price.currency ? price.foreign : price.lira, price.currency});
    // Take a price of 10 in currency 1, at 300 lira, and a cost of 250 lira. A request or offer
    // keeps the 10 and gets 250 lira; other documents get 250 lira alone and leave the currency.
    // If no cost is found, the price returns unchanged.
    if (cost && cost->currency)
        price.foreign = cost->price;
    else if (cost && IsRequestOrOffer(AltFat))
        price.lira = cost->price;
    else if (cost)  // whatever its sales price is in
        price = {cost->price};
    return price;
}

void TEditedPrice::TakeCost()
{
    // A changed stock code takes the cost even where MayFollowCost would refuse.
    if (!GoesByCost(*GnlFat) || !(form.LineCodeChanged(row.Text("STOK_KODU")) || MayFollowCost()))
        return;
    Show(AtCost(form.Line->Goods(), Shown()));
    if (!Shown().currency)
        form.FGnlKalem.Yed_Bf = Shown().lira;
    if (GnlFat->IsDepoBelgesi())
        row.Set("STHAR_IAF", Shown().lira);
}

// It stood there before the quantity, and may have been typed. Only goods that are taken lot by lot cost something
// else, and those of an e-invoice.
void TEditedPrice::TakeCostOfQuantity()
{
    const double before = form.QuantityAsEntered;
    // Comes first, because the test below compares the cost with the price that stands in the row
    // after it.
    KeepAmountAsSent(before);
    // Compared at the decimals of prices: with two of them, 12.341 and 12.344 are the same cost.
    const auto hasCostOf = [this](double quantity) {
        const int decimals = GnlFat->NDSVal[ndstFiyat];
        return RoundToDecimals(AtCost(quantity, {}).lira, decimals) == RoundToDecimals(Shown().lira, decimals);
    };
    const QChar way = CostingOn(*GnlPrm, GnlFat->Ust.Tarih);
    const bool byLots = GoesByCost(*GnlFat) && (way == 'C' || way == 'D');
    // A price equal to the cost of the former quantity was not typed, so it may be replaced. One
    // that differs stays, unless the line has no price at all.
    if (!Shown() || (byLots && hasCostOf(before)))
        TakeCost();
}

void TEditedPrice::TakeReturnCost()
{
    // The cost is worked out in the record, so the value of the row is copied there and back
    // again.
    form.FGnlKalem.STra_IAF = row.Number("STHAR_IAF");
    form.PriceNow->GiveReturnCost(form.FGnlKalem);
    row.Set("STHAR_IAF", form.FGnlKalem.STra_IAF);
}

// ---- As sent

void TEditedPrice::KeepAmountAsSent(double before)
{
    const TGnlKalemDetay& sent = form.FGnlKalem.KalemDetay;
    const TLinePrice shown = Shown();
    const auto priceOf = [&](double goods) {  // a waybill asks for no sum yet: two more pieces than sent cost theirs
        // With 5 sent, a waybill line of 7 keeps the price that came, while one of 10 goes by
        // PriceAsSent. An invoice does so at any quantity.
        const bool isPack = IsInvoice(AltFat) || goods >= 2 * sent.GelenMiktar;
        return isPack ? PriceAsSent(sent, goods) : sent.GelenFiyat;
    };
    const double price = shown.currency ? shown.foreign : shown.lira, asked = priceOf(before),
                 follows = priceOf(form.Line->Goods());
    // If 10 is expected for the old quantity and 10.5 is shown, somebody typed it and it stays.
    // Differences that vanish at seven decimals do not count.
    if (follows == asked || RoundToDecimals(price - asked, 7) != 0 || !CameWithEDocument(*GnlFat, form.FEskiKalem))
        return;
    // From 10 to 8 in a currency the factor is 0.8: 300 lira become 240, and the rate stays at 30.
    const double change = follows / price;
    Show(shown.currency ? TLinePrice{RoundToDecimals(shown.lira * change, 8), follows, shown.currency}
                        : TLinePrice{follows});
    form.Rate->SetWithPrices(shown.currency ? shown.lira / shown.foreign : 0);
    // A discount given as an amount shrinks by the same factor, 2 to 1.6, so its share of the
    // price stays the same.
    if (form.FGnlKalem.Isk_Flag == itTutar) {  // it comes off each of them
        row.Restate("STHAR_SATISK", RoundToDecimals(row.Number("STHAR_SATISK") * change, 8));
        form.FGnlKalem.KalemDetay.Iskonto1DovTut *= change;
    }
    form.PriceFields->ShowAmount();
}
