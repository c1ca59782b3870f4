#include "module/invoice/form/lines/price_now.h"
#include "module/conditions/conditions.h"
#include "module/conditions/terms_now.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/divided_goods.h"
#include "module/invoice/lines/last_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/row_columns.h"
#include "module/invoice/lines/who_said.h"

// ---- In the row

TLinePrice TPriceNow::Shown() const
{
    const TEditedRow row{*form.KalemQ};
    return {row.Number("STHAR_BF"), row.Number("STHAR_DOVFIAT"), row.Integer("STHAR_DOVTIP")};
}

void TPriceNow::Show(const TLinePrice& price)
{
    const TEditedRow row{*form.KalemQ};
    row.Set("STHAR_DOVTIP", price.currency);
    row.Set("STHAR_DOVFIAT", price.foreign);
    row.Set("STHAR_BF", price.lira);
}

static bool SamePrice(const TLinePrice& a, const TLinePrice& b)
{
    const double difference = a.currency ? a.foreign - b.foreign : a.lira - b.lira;
    return a.currency == b.currency && RoundToDecimals(difference, 8) == 0;
}

// Who keeps an account in dollars gets goods that are priced in lira for their worth at the line's own rate.
TLinePrice TPriceNow::InCurrencyOf(const TLinePrice& shown, TLinePrice price) const
{
    if (price.currency || !shown.currency || shown.lira == 0 || shown.foreign == 0 || !KeepsCurrency(GnlFat->Ust.Cari))
        return price;
    return {price.lira, price.lira / shown.lira * shown.foreign, shown.currency};
}

void TPriceNow::TakeLira(double price)
{
    const TLinePrice own = InCurrencyOf(Shown(), {price});
    Show(own);
    if (own.currency)
        form.TakeSaidPrice({price});
}

void TPriceNow::GoByList(int list)
{
    ChooseList(form.FGnlKalem, list, form.ListOfLines());
    TEditedRow{*form.KalemQ}.Set("LISTE_NO", QString(form.FGnlKalem.Listeno));
}

// In its currency the lira follow from the rate, when that is known; else the line gets what it is worth on its day.
static TLinePrice ForLine(TGnlFatFrm& f, const TListPrice& found, bool inCurrency)
{
    return found.currency && inCurrency ? TLinePrice{0, found.price, found.currency} : TLinePrice{f.InLira(found)};
}

void TGnlFatFrm::OfferPrice(const TListPrice& found, bool inCurrency)
{
    const TEditedRow row{*KalemQ};
    const TLinePrice price = ForLine(*this, found, inCurrency);
    row.Set("STHAR_DOVTIP", price.currency);
    row.Set("STHAR_DOVFIAT", price.foreign);
    row.Set("STHAR_BF", price.lira);
}

double TGnlFatFrm::InLira(const TListPrice& price)
{
    return price && price.currency
        ? GnlFat->FiyatYuvarla(price.price * NeedRate(RateOn(RateDay(), price.currency), FGnlKalem.STra_KOD))
        : price.price;
}

bool TGnlFatFrm::LinesTakeCurrency() const { return DovTip && TakesCurrency(*GnlFat); }

// ---- Lists and cards

int TGnlFatFrm::ListOfLines()
{
    return ConditionsApply() ? Kosul->ListFor(GnlFat->Ust) : std::max<int>(ListPriceNumber(), 1);
}

static bool StoredPriceMayChange(const TGnlFatFrm& form)
{
    return !StoredPriceStays.IsOn() || TEditedRow{*form.KalemQ}.IsNew();
}

// Is the price looked up in the lists now? A saved line keeps its price unless its stock changed or the price may be
// renewed.
bool TGnlFatFrm::PriceFromLists(bool isNewOrChanged)
{
    return NeededSession().Company().FiatSistemi == 'E'
        && (AltFat < afDepo || AltFat == afASip || AltFat == afSSip || GnlFat->IsTalepTeklif()) && !FirstLineFlag()
        && (isNewOrChanged ? StoredPriceMayChange(*this) : PriceUpdateAllowed() && PriceEntryAllowed());
}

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
    const bool foreign = number > 4 || GnlPrm->satisfiat_dovfiat == 'E';
    return WithFeatures(
        {CardPriceOf(line, number), foreign ? line.DOVTIP : 0}, line, Question(line, std::min(number, 4), {}));
}

TListPrice TPriceNow::InCurrency(int currency) const
{
    const TListPrice found = PriceForLine(form.FGnlKalem, {.Satirlar = *form.FiyManObj}, currency);
    return found.currency == currency
        ? WithFeatures(found, form.FGnlKalem, Question(form.FGnlKalem, 1, {}))
        : TListPrice();
}

// What comes back has the currency and the price that it went at.
int TPriceNow::ForeignPriceOfCard() const { return GoesOut(AltFat) != IsReturn(GnlFat->Ust.Tipi) ? 6 : 5; }

void TPriceNow::TakeCurrencyOfCard(TGnlKalem& line) const
{
    if (!form.DovTip || line.DOVTIP == 0 || form.LinesTakeCurrency())
        return;
    if (line.Yed_Bf == 0) {  // the card has no other price than the foreign one
        const double price = form.InLira({line.Fiyatlar[ForeignPriceOfCard()], line.DOVTIP});
        for (int list = 1; list <= 4; list++)
            line.Fiyatlar[list] = price;
        line.STra_BF = line.Yed_Bf = CardPriceOf(line, 1);
    } else if (GnlPrm->satisfiat_dovfiat == 'E') {  // all its prices are meant in its currency
        for (int list = 1; list <= 4; list++)
            line.Fiyatlar[list] = form.InLira({line.Fiyatlar[list], line.DOVTIP});
        line.STra_BF = line.Yed_Bf = form.InLira({line.Yed_Bf, line.DOVTIP});
    }
    line.DOVTIP = 0;
}

// What the line knows of the last purchase may be that of the stock in another variant, or of this document.
double TPriceNow::OfPurchase(TGnlKalem& line, int list, double otherwise)
{
    if (const auto paid = TLastPrices(*GnlFat, {&line}).OfPurchase(line))
        line.SONGIRBFIAT = *paid;
    return PurchasePrice(
        *GnlFat, line, PriceInTermsOf(*GnlFat, line, line.SONGIRBFIAT, PriceHolds::NoTax, line.STra_KDV),
        [&](int ofCard) { return CardPriceOf(line, ofCard); }, list, otherwise, form.PriceUpdateAllowed());
}

// "price" is what stands there.
TLinePrice TPriceNow::OfStock(TGnlKalem& line, const TTerms& terms, bool isOther, bool fromCurrency, TLinePrice price)
{
    const TUstBilgiler& header = GnlFat->Ust;
    if ((GoesOut(AltFat) || AltFat == afAmbarG) && AltFat <= afSatTeklif) {
        const int chosen = ListOf(line, 0);
        if (line.DOVTIP == 0 && (chosen || !LastPriceProposed.IsOn()))
            price.lira = chosen ? CardPriceOf(line, chosen) : line.Yed_Bf;
        if (!TEditedRow{*form.KalemQ}.IsNew() && PriceFollowsChoice.IsOn())
            price.lira = CardPriceOf(line, ListOf(line, 1));
    }
    const bool fromLists = form.PriceFromLists(isOther);
    const int listOfLine = ListOf(line, terms.listOfLine), list = listOfLine > 0 ? listOfLine : form.ListOfLines();
    if (fromLists) {
        const TFiyatSorgusu asked = Question(line, list, terms.group);
        const std::optional<int> currency = fromCurrency ? std::optional(form.DovTip->Text().toInt()) : std::nullopt;
        price = ForLine(form, AskedPrice(*GnlPrm, line, asked, GetStockPrice(asked), currency),
            form.LinesTakeCurrency() && !fromCurrency);
    }
    bool paidInLira = false;
    if (TLastPrices::AreProposed(*GnlFat) && price.lira == 0) {
        if (const TListPrice last = TLastPrices(*GnlFat, {&line}).OfCustomer(line))
            price = ForLine(form, last, form.LinesTakeCurrency());
        paidInLira = price.lira != 0 && header.Tipi != ftIhracat;
        if (!price)
            price.lira = line.Yed_Bf;
    }
    const bool purchase = OneOf(AltFat, {afAFat, afAIrs, afASip, afAlTalep, afAlTeklif})
        && !IsReturn(header.Tipi);  // what a customer brings back was sold
    const bool salesReturn = (AltFat == afSFat || AltFat == afSIrs) && IsReturn(header.Tipi)
        && !line_editor::ReturnsInvoice(form);
    if ((purchase && (!price || (form.PriceUpdateAllowed() && !fromLists)) && GnlPrm->satisfiat_dovfiat != 'E'
            && GnlPrm->FiyatlarListeden == 'H')
        || salesReturn)
        price.lira = OfPurchase(line, list, price.lira);
    if (form.DovTip)
        price = WithCurrency(line, list, fromCurrency || paidInLira, price);
    else if (isOther && !fromLists && IsTradeKind(AltFat) && !IsTransfer(AltFat) && line.DOVTIP > 0
        && (GnlPrm->satisfiat_dovfiat == 'E' || price.lira == 0))
        price = ForLine(form, PriceOnCard(*GnlPrm, PriceSide(header), line, list), false);
    const TGnlKalem& old = form.FEskiKalem;  // a saved line keeps its price where nobody knows another one
    return price || isOther ? price : TLinePrice{old.STra_BF, old.STra_DOVFIAT, old.STra_DOVTIP};
}

void TPriceNow::TakeOfStock(TGnlKalem& line, const TTerms& terms, bool isOther, bool fromCurrency)
{
    TLinePrice shown = Shown();
    if (form.Fiyat && form.Fiyat->Text().isEmpty())
        shown.lira = line.Yed_Bf;
    const TLinePrice price = OfStock(line, terms, isOther, fromCurrency, shown);
    Show(price);
    if (form.DovTip)
        OpenCurrencyFields(line, fromCurrency);
    if (price.said) {
        form.FollowCurrency();
        form.TakeSaidPrice(price.said);
    }
}

// ---- Currencies

// Of the line in the editor. Any other one names the currency that it has.
bool TPriceNow::CurrencyClosed(bool foreign) const
{
    return !form.DovTip->Enabled() && !RecordTreeHasCode(form.DovTip, &form.NFDList)
        && (!foreign || form.PriceEntryAllowed());
}

void TPriceNow::OpenCurrencyFields(const TGnlKalem& line, bool fromCurrency)
{
    const bool foreign = line.DOVTIP > 0 || Shown().currency > 0;
    const bool wanted = GnlFat->Ust.Cari.DOVIZ_TIPI != 0;  // the documents of this customer are in his currency
    if (auto* picker = dynamic_cast<TRehberBtn*>(form.FindComponent("DovTipRehBtn")))
        ApplyPickerRight(picker, fromCurrency || ((foreign || wanted) && form.PriceEntryAllowed()), &form.NFDList);
    for (TWinControl* field : std::initializer_list<TWinControl*>{
             form.DovFiyat, form.DovKur, IsGumusTevkifatDovizliOzelFiyat() ? form.dovOTVFiyat.get() : nullptr})
        ApplyControlRight(field, form.DovTip->Enabled(), &form.NFDList);
    if (!CurrencyClosed(foreign))
        return;
    form.SetDovKurText("0");
    if (form.dovOTVFiyat)
        form.dovOTVFiyat->SetText("0");
}

// "given": the currency is given up, or the last price was in lira. That stands.
TLinePrice TPriceNow::WithCurrency(const TGnlKalem& line, int list, bool given, TLinePrice price)
{
    if (CurrencyClosed(line.DOVTIP > 0 || price.currency > 0))
        return {price.lira};
    if (given)
        return price;
    const bool listed = NeededSession().Company().FiatSistemi == 'E',
               exported = GnlFat->Ust.Tipi == ftIhracat && form.YDovtip != 0;
    const bool dispatched = AltFat < afDepo || AltFat == afASip || AltFat == afSSip;
    const int currency = exported && dispatched ? form.YDovtip : line.DOVTIP;
    // A list, or the last price, has its own currency.
    const bool named = price.foreign != 0 && (listed || TLastPrices::AreProposed(*GnlFat));
    if (line.IncKeyNo > 0 && !form.PriceUpdateAllowed())
        return {price.lira, line.STra_DOVFIAT, line.STra_DOVTIP};
    if ((dispatched || AltFat == afSatTeklif) && exported && line.DOVTIP != form.YDovtip) {
        TListPrice asked{price.foreign, price.currency};
        if (!asked)
            asked = {price.lira, GnlPrm->satisfiat_dovfiat == 'E' ? line.DOVTIP : 0};
        if (asked && asked.currency != form.YDovtip) {
            price.foreign = form.InLira(asked) / NeedRate(form.RateOn(form.RateDay(), form.YDovtip), line.STra_KOD);
            price.said = asked;
        }
        price.currency = form.YDovtip;
    } else if (named)
        return price;
    else if (GnlPrm->satisfiat_dovfiat == 'E' && currency) {  // the card's sales price is meant in its currency
        price.currency = currency;
        if (dispatched || AltFat == afSatTeklif) {
            if (listed)
                price.foreign = price.lira;
            if (price.foreign == 0)
                price.foreign = CardPriceOf(line, list >= 1 && list <= 4 ? list : 1);
        }
        if (price.foreign != 0)
            price.lira = 0;
    } else if (!listed || !(dispatched || GnlFat->IsTalepTeklif())) {
        price.currency = currency;
        price.foreign = currency ? CardPriceOf(line, ForeignPriceOfCard()) : 0;
        if (currency && price.foreign != 0)
            price.lira = 0;  // it follows from the rate
    }
    return price;
}

// ---- At cost

TLinePrice TPriceNow::AtCost(const TGnlKalem& line, double quantity, TLinePrice price)
{
    const auto cost = PriceAtCost(
        *GnlFat, line, quantity, {price.currency ? price.foreign : price.lira, price.currency});
    if (cost && cost->currency)
        price.foreign = cost->price;
    else if (cost && IsRequestOrOffer(AltFat))
        price.lira = cost->price;
    else if (cost)  // whatever its sales price is in
        price = {cost->price};
    return price;
}

void TPriceNow::TakeCost()
{
    const TEditedRow row{*form.KalemQ};
    if (!GoesByCost(*GnlFat) || !form.PriceUpdateAllowed())
        return;
    Show(AtCost(form.FGnlKalem, row.Number(form.QuantityColumn()), Shown()));
    if (!Shown().currency)
        form.FGnlKalem.Yed_Bf = Shown().lira;
    if (GnlFat->IsDepoBelgesi())
        row.Set("STHAR_IAF", Shown().lira);
}

// It stood there before the quantity, and may have been typed. Only goods that are taken lot by lot cost something
// else, and those of an e-invoice.
void TPriceNow::TakeCostOfQuantity()
{
    KeepAmountAsSent(form.QuantityAsEntered);
    const TLinePrice shown = Shown();
    const QChar way = CostingOn(*GnlPrm, GnlFat->Ust.Tarih);
    const bool byLots = way == 'C' || way == 'D';
    const int decimals = GnlFat->NDSVal[ndstFiyat];
    if (shown
        && !(byLots && GoesByCost(*GnlFat)
            && RoundToDecimals(AtCost(form.FGnlKalem, form.QuantityAsEntered, {}).lira, decimals)
                == RoundToDecimals(shown.lira, decimals)))
        return;
    TakeCost();
}

void TPriceNow::KeepAmountAsSent(double before)
{
    const TEditedRow row{*form.KalemQ};
    const TGnlKalemDetay& sent = form.FGnlKalem.KalemDetay;
    const TLinePrice shown = Shown();
    const auto priceOf = [&](double goods) {  // a waybill asks for no sum yet: two more pieces than sent cost theirs
        const bool isPack = IsInvoice(AltFat) || goods >= 2 * sent.GelenMiktar;
        return isPack ? PriceAsSent(sent, goods) : sent.GelenFiyat;
    };
    const double price = shown.currency ? shown.foreign : shown.lira, asked = priceOf(before),
                 follows = priceOf(row.Number(form.QuantityColumn()));
    if (follows == asked || RoundToDecimals(price - asked, 7) != 0 || !CameWithEDocument(*GnlFat, form.FEskiKalem))
        return;
    const double change = follows / price;
    Show(shown.currency ? TLinePrice{RoundToDecimals(shown.lira * change, 8), follows, shown.currency}
                        : TLinePrice{follows});
    form.TakeRate(shown.currency ? shown.lira / shown.foreign : 0);
    if (form.FGnlKalem.Isk_Flag == itTutar) {  // it comes off each of them
        row.Set("STHAR_SATISK", RoundToDecimals(row.Number("STHAR_SATISK") * change, 8));
        form.FGnlKalem.KalemDetay.Iskonto1DovTut *= change;
    }
    form.ShowLineAmount();
}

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

void TPriceNow::TakeReturnCost()
{
    const TEditedRow row{*form.KalemQ};
    form.FGnlKalem.STra_IAF = row.Number("STHAR_IAF");
    GiveReturnCost(form.FGnlKalem);
    row.Set("STHAR_IAF", form.FGnlKalem.STra_IAF);
}

// ---- The line as it stands

TLinePrice TPriceNow::Of(const TGnlKalem& line)
{
    const bool inCurrency = form.LinesTakeCurrency();
    if (!form.ConditionsApply())
        return ForLine(form, TTermsNow(*GnlFat, line).Of(line).price, inCurrency);
    const TLinePrice price = ForLine(form, form.Kosullar->PriceOf(line), inCurrency);
    return GoesByCost(*GnlFat) ? AtCost(line, Goods(line), price) : price;
}

bool TPriceNow::IsTyped(const TGnlKalem& line)
{
    return ::IsTyped(line, LineTerm::Price, [&] {
        const TLinePrice shown{line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP};
        return SamePrice(shown, InCurrencyOf(shown, Of(line)));
    });
}

bool TPriceNow::IsPaidLast(TGnlKalem line)
{
    if (!line.Yapkod.isEmpty())  // what it knows is that of the stock
        OfPurchase(line, 1, 0);
    return CostsAsPaidLast(*GnlFat, line);
}

void TPriceNow::Give(TGnlKalem& line, TLinePrice price)
{
    const bool inLira = !price.currency;
    price = InCurrencyOf({line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP}, price);
    if (!price)  // nobody knows another one
        return;
    line.STra_DOVTIP = price.currency;
    line.STra_DOVFIAT = price.foreign;
    line.Yed_Bf = line.STra_BF = inLira ? price.lira : form.InLira({price.foreign, price.currency});
    NoteBasis(line, {price.foreign, price.currency, false, inLira ? price.lira : 0});
    NotePrice(*GnlFat, line, SaidBy::Offer);
    if (GnlFat->IsDepoBelgesi() && GoesByCost(*GnlFat))
        line.STra_IAF = line.STra_BF;
}

void TPriceNow::TakeCustomersCurrency(TGnlKalem& line) const
{
    const int own = CurrencyForCustomer(*GnlFat, line);
    if (!own || own == line.STra_DOVTIP || !form.DovTip)
        return;
    line.FiyatEsasi = {};  // it costs what stands there
    GiveRates(*GnlFat, line, own,
        [&](int currency) { return NeedRate(form.RateOn(form.RateDay(), currency), line.STra_KOD); });
}

void TPriceNow::TakeCustomersCurrency()
{
    TGnlKalem line = form.Line->Record();
    const TListPrice asked{line.STra_DOVTIP ? line.STra_DOVFIAT : line.STra_BF, line.STra_DOVTIP};
    TakeCustomersCurrency(line);
    Show({line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP});
    form.FollowCurrency();
    if (line.STra_DOVTIP != asked.currency)
        form.TakeSaidPrice(asked);
}

void TPriceNow::Keep(const TGnlKalem& before)
{
    Show({before.STra_BF, before.STra_DOVFIAT, before.STra_DOVTIP});
    BasisColumns(ColumnWriter{*form.KalemQ}, before);
    form.TakeRate(before.STra_DOVFIAT ? before.STra_BF / before.STra_DOVFIAT : 0);
    form.ShowLineAmount();
}

void TPriceNow::Follow(const TGnlKalem& had)
{
    const TGnlKalem line = form.Yapilar->AsPriced(form.Line->Record()), before = form.Yapilar->AsPriced(had);
    if (NeededSession().Company().FiatSistemi != 'E' || line_editor::ReturnsInvoice(form) || !StoredPriceMayChange(form)
        || IsTyped(before))
        return;
    const std::optional<TGnlKalem> whole = AgreedWholes(*GnlFat, {&line}).front();
    const bool isNew = TEditedRow{*form.KalemQ}.IsNew();                               // its quantity may follow
    if (whole ? whole->Olcubr != line.Olcubr : isNew && form.LineHasLinkedDocument())  // it was agreed for another unit
        return;
    const TGnlKalem& stored = form.FEskiKalem;
    const auto goods = [](const TGnlKalem& of) { return std::tie(of.STra_KOD, of.Yapkod, of.Olcubr); };
    const auto priceOf = [](const TGnlKalem& of) { return TLinePrice{of.STra_BF, of.STra_DOVFIAT, of.STra_DOVTIP}; };
    const bool isBack = !isNew && goods(line) == goods(stored);
    const TLinePrice now = isBack ? priceOf(stored) : whole ? priceOf(*whole) : Of(line);
    if (!isBack && !whole && SamePrice(now, Of(before)))  // what it has of old is not the reason
        return;
    now.currency ? Show(now) : TakeLira(now.lira);
    form.FollowCurrency();
    form.ShowLineAmount();
    form.ApplyConditionOfPrice();
}

// ---- Goods that are entered

// The price on which special consumption tax is taken, where the company keeps one of its own.
static void TakeSpecialTaxPrice(TGnlFatFrm& f, TGnlKalem& line, const QString& group)
{
    const TEditedRow row{*f.KalemQ};
    const int list = GetGumusTevkifatOzelFiyatTipi(*f.GnlFat);
    if (!f.PriceFromLists(true)) {
        row.Set("OTVFIYAT", CardPriceOf(line, list));
        return;
    }
    const TListPrice found = PriceForLine(line, GetStockPrice(f.Prices->Question(line, list, group)));
    const bool foreign = f.DovTip && f.dovOTVFiyat && found.currency != 0;
    if (foreign) {
        line.KalemDetay.DovOtvFiyat = found.price;
        f.dovOTVFiyat->SetFloat(found.price);
    }
    row.Set("OTVFIYAT", foreign ? 0 : f.InLira(found));
}

void TGnlFatFrm::RecalcLinePrice(TGnlKalem& line, TControl* trigger)
{
    const TEditedRow row{*KalemQ};
    TUstBilgiler& ust = GnlFat->Ust;
    const bool fromCurrency = trigger && trigger == DovTip, conditions = ConditionsApply(),
               changed = row.IsNew() || LineCodeChanged(line.STra_KOD);
    const bool compound = CompoundInterest.IsOn();
    line.Olcubr = uint8_t(row.Integer("OLCUBR"));  // it may have a price of its own

    // A document under conditions hands the line to them.
    if (conditions && (changed || compound)) {
        if (changed && row.Text("KOSULKODU").trimmed().isEmpty()
            && (GnlPrm->KosulKoduFatseri != 'E' || !ust.Kod2.isNull()))
            row.Set("KOSULKODU", QString(ust.KosulKodu));
        if (!compound || GnlFat->IsSiparis())
            try {
                ApplyConditionTermsToLine(&line, fromCurrency);
            } catch (const EAbort&) {
                throw;
            } catch (const std::exception& error) {
                HataForm->Ekle(true, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
                FocusAndSelect(Kod, false);
                throw;
            }
        return;
    }
    TPriceNow::TTerms terms;
    if (conditions) {
        Kosul->DetayVer({.Kalem = &line,
                            .OdemeGun = ust.OdemeGunu,
                            .Tarih = ust.KosulTarihi,
                            .VarsayilanFiyatTarihi = ust.FiyatTarihi},
            Kosuldetay);
        terms = {Kosuldetay.ListeFiyat, Kosuldetay.FIYATGRUBU};
        if (!TermsRenewedAlways.IsOn()) {
            Kosuldetay = TKosulDetay();
            Kosul->FKosulDetay.IskOranlari = TIskontolar();
        }
    } else {
        if (PricesOfGroup.IsOn())
            terms.group = ust.Cari.FIYATGRUBU;
        if (MeanTermAnyway.IsOn() && ust.Cari.VADE_GUNU != 0)
            FGun = int16_t(ust.Cari.VADE_GUNU);
    }

    line.KartonBF = line.Fiyatlar[4];
    if (FarkliBirim && !FarkliBirim->Focused()) {
        ApplyControlRight(FarkliBirim, !(line.OBR[2] + line.OBR[3]).isEmpty(), &NFDList);
        if (auto* picker = dynamic_cast<TRehberBtn*>(FindComponent("FarkliBirimRehBtn")))
            picker->SetEnabled(false);
    }
    Prices->TakeOfStock(line, terms, changed, fromCurrency);
    if (line.SigaraStok && ust.Cari.SigaraCari)
        row.Set("STHAR_GCMIK2", line.KartonBF);
    if (IsGumusTevkifatOzelFiyat() && line.Kul_Mik != 0 && changed)
        TakeSpecialTaxPrice(*this, line, terms.group);
}
