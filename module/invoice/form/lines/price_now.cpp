#include "module/invoice/form/lines/price_now.h"
#include "module/conditions/conditions.h"
#include "module/conditions/terms_now.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/price.h"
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
        form.Currency->TakeSaidPrice({price});
}

void TPriceNow::GoByList(int list)
{
    TGnlKalem line;
    ChooseList(line, list, form.Kosul->ListOfLines(GnlFat->Ust));
    form.Line->SetList(line.Listeno);
}

// In its currency the lira follow from the rate, when that is known; else the line gets what it is worth on its day.
static TLinePrice ForLine(TGnlFatFrm& f, const TListPrice& found, bool inCurrency)
{
    return found.currency && inCurrency
        ? TLinePrice{0, found.price, found.currency, {found.said, found.saidIn}}
        : TLinePrice{f.Currency->InLira(found)};
}

void TPriceNow::Offer(const TListPrice& found, bool inCurrency) { Show(ForLine(form, found, inCurrency)); }

// ---- Lists and cards

static bool StoredPriceMayChange(const TGnlFatFrm& form)
{
    return !StoredPriceStays.IsOn() || TEditedRow{*form.KalemQ}.IsNew();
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
    if (HidesPrices(GnlFat->Ust))
        return {};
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

void TPriceNow::TakeCurrencyOfCard(TGnlKalem& line) const
{
    if (!form.DovTip || line.DOVTIP == 0 || form.Currency->IsOfLines())
        return;
    if (line.Yed_Bf == 0) {  // the card has no other price than the foreign one
        const bool asSold = GoesOut(AltFat) != IsReturn(GnlFat->Ust.Tipi);  // what comes back costs what it went at
        const double price = form.Currency->InLira({line.Fiyatlar[asSold ? 6 : 5], line.DOVTIP});
        for (int list = 1; list <= 4; list++)
            line.Fiyatlar[list] = price;
        line.STra_BF = line.Yed_Bf = CardPriceOf(line, 1);
    } else if (GnlPrm->satisfiat_dovfiat == 'E') {  // all its prices are meant in its currency
        for (int list = 1; list <= 4; list++)
            line.Fiyatlar[list] = form.Currency->InLira({line.Fiyatlar[list], line.DOVTIP});
        line.STra_BF = line.Yed_Bf = form.Currency->InLira({line.Yed_Bf, line.DOVTIP});
    }
    line.DOVTIP = 0;
}

void TPriceNow::TakeOfStock(TGnlKalem& line)
{
    TGnlKalem asked = line;
    Goods(asked) = form.Line->Goods();
    TTermsNow now(*GnlFat, asked, *form.Kosul);
    now.KnowCard(asked);
    const TOffer offer = now.Asked(asked);
    line.SONGIRBFIAT = offer.terms.SONGIRBFIAT;  // the card may have that of another variant, or of this document
    *form.FiyManObj = now.Listed(asked, offer);
    form.Kosuldetay = offer.row;
    const TListPrice& price = offer.price;
    const bool isClosed = form.DovTip && CurrencyClosed(line.DOVTIP > 0 || price.currency > 0);
    Show(ForLine(form, price, form.Currency->IsOfLines() && !isClosed));
    if (!form.DovTip)
        return;
    OpenCurrencyFields(line);
    if (price.said != 0) {
        form.Currency->Follow();
        form.Currency->TakeSaidPrice({price.said, price.saidIn});
    }
    if (GnlFat->Ust.Tipi == ftIhracat && form.YDovtip && !isClosed && !OnlyMoves(*GnlFat))  // they have one currency
        TakeCurrency(form.YDovtip);
}

// Whoever leaves a currency: what the goods cost in lira, where lists, cards or a purchase say so. None: nobody does.
TListPrice TPriceNow::InLira()
{
    const TEditedRow row{*form.KalemQ};
    if (!MayChange())  // it was agreed
        return {row.Number("STHAR_BF")};
    TGnlKalem line = form.FGnlKalem;
    line.Olcubr = uint8_t(row.Integer("OLCUBR"));
    Goods(line) = form.Line->Goods();
    line.STra_DOVTIP = line.DOVTIP = 0;
    line.FiyatEsasi = PriceBasis::Other;
    TTermsNow now(*GnlFat, line, *form.Kosul);
    now.KnowCard(line);
    const TListPrice price = now.Asked(line).price;
    return price.said != 0 || price.currency ? TListPrice() : price;
}

// ---- Currencies

// Of the line in the editor. Any other one names the currency that it has.
bool TPriceNow::CurrencyClosed(bool foreign) const
{
    return !form.DovTip->Enabled() && !RecordTreeHasCode(form.DovTip, &form.NFDList)
        && (!foreign || form.PriceEntryAllowed());
}

void TPriceNow::OpenCurrencyFields(const TGnlKalem& line)
{
    const bool foreign = line.DOVTIP > 0 || Shown().currency > 0;
    const bool wanted = GnlFat->Ust.Cari.DOVIZ_TIPI != 0;  // the documents of this customer are in his currency
    if (auto* picker = dynamic_cast<TRehberBtn*>(form.FindComponent("DovTipRehBtn")))
        ApplyPickerRight(picker, (foreign || wanted) && form.PriceEntryAllowed(), &form.NFDList);
    for (TWinControl* field : std::initializer_list<TWinControl*>{
             form.DovFiyat, form.DovKur, IsGumusTevkifatDovizliOzelFiyat() ? form.dovOTVFiyat.get() : nullptr})
        ApplyControlRight(field, form.DovTip->Enabled(), &form.NFDList);
    if (!CurrencyClosed(foreign))
        return;
    form.Currency->ShowRate("0");
    if (form.dovOTVFiyat)
        form.dovOTVFiyat->SetText("0");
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

static const TSpecialParam orderedQuantityPriceStays{
    "FATURA", "KOSULMIKTARFIYATGUNCELLEME", 43640, "Lines of an order keep the price that depends on the quantity."},
    linkedPriceRenewed{"FATURA", "BAGLIBELGEDE_FIYAT_GUNCELLE", 43641,
        "Lines that came from another document can take new prices too."};

bool TPriceNow::IsAgreed() const
{
    const TEditedRow row{*form.KalemQ};
    return (form.PriceDueNotFixedPerLine(row.Text("STHAR_SIPNUM")) && form.FirstLineFlag())
        || (form.Line->HasSource()
            && (row.IsNew() ? !linkedPriceRenewed.IsOn()
                            : StoredPriceStays.IsOn() && orderedQuantityPriceStays.IsOn()));
}

bool TPriceNow::MayChange() const
{
    return TEditedRow{*form.KalemQ}.IsNew()
        || (!StoredPriceStays.IsOn() && (!form.Line->HasSource() || linkedPriceRenewed.IsOn()));
}

void TPriceNow::TakeCost()
{
    const TEditedRow row{*form.KalemQ};
    if (!GoesByCost(*GnlFat) || !(form.LineCodeChanged(row.Text("STOK_KODU")) || MayChange()))
        return;
    Show(AtCost(form.FGnlKalem, row.Number(form.Line->GoodsColumn()), Shown()));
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
                 follows = priceOf(row.Number(form.Line->GoodsColumn()));
    if (follows == asked || RoundToDecimals(price - asked, 7) != 0 || !CameWithEDocument(*GnlFat, form.FEskiKalem))
        return;
    const double change = follows / price;
    Show(shown.currency ? TLinePrice{RoundToDecimals(shown.lira * change, 8), follows, shown.currency}
                        : TLinePrice{follows});
    form.Currency->TakeRate(shown.currency ? shown.lira / shown.foreign : 0);
    if (form.FGnlKalem.Isk_Flag == itTutar) {  // it comes off each of them
        row.Restate("STHAR_SATISK", RoundToDecimals(row.Number("STHAR_SATISK") * change, 8));
        form.FGnlKalem.KalemDetay.Iskonto1DovTut *= change;
    }
    form.Price->ShowAmount();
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
    return ForLine(form, TTermsNow(*GnlFat, line, *form.Kosul).Of(line).price, form.Currency->IsOfLines());
}

static TLinePrice PriceOf(const TGnlKalem& line) { return {line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP}; }

TLinePrice TPriceNow::OfPart(TGnlKalem whole)
{
    if (form.ConditionsApply() && IsRenewed(*form.Kosul, *GnlFat, whole))
        TTermsNow(*GnlFat, whole, *form.Kosul).Renew(whole, TTermsNow::Renewed::TermsOfTyped);
    return PriceOf(whole);
}

bool TPriceNow::IsTyped(const TGnlKalem& line)
{
    return ::IsTyped(line, LineTerm::Price, [&] {
        const TLinePrice shown = PriceOf(line);
        return SamePrice(shown, InCurrencyOf(shown, Of(line)));
    });
}

bool TPriceNow::IsPaidLast(TGnlKalem line)
{
    if (PriceSide(GnlFat->Ust) == 'A') {
        if (!line.Yapkod.isEmpty())  // what it knows is that of the stock
            line.SONGIRBFIAT = TLastPrices(*GnlFat, {&line}).OfPurchase(line).value_or(line.SONGIRBFIAT);
        if (CostsAsPaidLast(*GnlFat, line))
            return true;
    }
    if (!TLastPrices::AreProposed(*GnlFat) || WhoSaidPrice(line) == SaidBy::User || IsMadeOfOthers(*GnlFat, line))
        return false;
    const auto offer = TTermsNow(*GnlFat, line, *form.Kosul).IfAny(line);
    return offer && offer->isHisLast && HasPrice(*GnlFat, line, offer->price);
}

void TPriceNow::Give(TGnlKalem& line, TLinePrice price)
{
    const bool inLira = !price.currency;
    price = InCurrencyOf({line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP}, price);
    if (!price)  // nobody knows another one
        return;
    line.STra_DOVTIP = price.currency;
    line.STra_DOVFIAT = price.foreign;
    line.Yed_Bf = line.STra_BF = inLira ? price.lira : form.Currency->InLira({price.foreign, price.currency});
    NoteBasis(line, {price.foreign, price.currency, false, inLira ? price.lira : 0});
    NotePrice(*GnlFat, line, SaidBy::Offer);
    if (GnlFat->IsDepoBelgesi() && GoesByCost(*GnlFat))
        line.STra_IAF = line.STra_BF;
}

void TPriceNow::TakeCurrency(TGnlKalem& line, int currency) const
{
    if (currency == line.STra_DOVTIP || !form.DovTip)
        return;
    line.FiyatEsasi = {};  // it costs what stands there
    GiveRates(*GnlFat, line, currency,
        [&](int of) { return NeedRate(form.Currency->RateOn(form.Currency->RateDay(), of), line.STra_KOD); });
}

void TPriceNow::TakeCurrency(int currency)
{
    const TLinePrice shown = Shown();
    const TListPrice asked{shown.currency ? shown.foreign : shown.lira, shown.currency};
    TGnlKalem line = form.FGnlKalem;
    line.STra_BF = shown.lira;
    line.STra_DOVFIAT = shown.foreign;
    line.STra_DOVTIP = shown.currency;
    TakeCurrency(line, currency);
    if (line.STra_DOVTIP == shown.currency)
        return;
    Show({line.STra_BF, line.STra_DOVFIAT, line.STra_DOVTIP});
    form.Currency->Follow();
    form.Currency->TakeSaidPrice(asked);
}

void TPriceNow::TakeCustomersCurrency(TGnlKalem& line) const
{
    if (const int own = CurrencyForCustomer(*GnlFat, line))
        TakeCurrency(line, own);
}

void TPriceNow::TakeCustomersCurrency()
{
    TGnlKalem line = form.FGnlKalem;
    line.STra_DOVTIP = Shown().currency;
    if (const int own = CurrencyForCustomer(*GnlFat, line))
        TakeCurrency(own);
}

void TPriceNow::Keep(const TGnlKalem& before)
{
    Show({before.STra_BF, before.STra_DOVFIAT, before.STra_DOVTIP});
    BasisColumns(ColumnWriter{*form.KalemQ}, before);
    form.Currency->TakeRate(before.STra_DOVFIAT ? before.STra_BF / before.STra_DOVFIAT : 0);
    form.Price->ShowAmount();
}

void TPriceNow::Follow(const TGnlKalem& had)
{
    const TGnlKalem line = form.Yapilar->Prices.AsPriced(form.Line->Record()),
                    before = form.Yapilar->Prices.AsPriced(had);
    if (NeededSession().Company().FiatSistemi != 'E' || line_editor::ReturnsInvoice(form) || !StoredPriceMayChange(form)
        || IsTyped(before))
        return;
    const std::optional<TGnlKalem> whole = AgreedWholes(*GnlFat, {&line}).front();
    const bool isNew = TEditedRow{*form.KalemQ}.IsNew();                         // its quantity may follow
    if (whole ? whole->Olcubr != line.Olcubr : isNew && form.Line->HasSource())  // it was agreed for another unit
        return;
    const TGnlKalem& stored = form.FEskiKalem;
    const auto goods = [](const TGnlKalem& of) { return std::tie(of.STra_KOD, of.Yapkod, of.Olcubr); };
    const bool isBack = !isNew && goods(line) == goods(stored);
    const TLinePrice now = isBack ? PriceOf(stored) : whole ? OfPart(*whole) : Of(line);
    if (!isBack && !whole && SamePrice(now, Of(before)))  // what it has of old is not the reason
        return;
    now.currency ? Show(now) : TakeLira(now.lira);
    form.Currency->Follow();
    form.Price->ShowAmount();
    form.Kosullar->TakeTermsOfPrice();
}

// ---- Goods that are entered

// The price on which special consumption tax is taken, where the company keeps one of its own.
static void TakeSpecialTaxPrice(TGnlFatFrm& f, TGnlKalem& line, const QString& group)
{
    const TEditedRow row{*f.KalemQ};
    const int list = GetGumusTevkifatOzelFiyatTipi(*f.GnlFat);
    if (NeededSession().Company().FiatSistemi != 'E' || OnlyMoves(*f.GnlFat)) {
        row.Set("OTVFIYAT", CardPriceOf(line, list));
        return;
    }
    const TListPrice found = PriceForLine(line, GetStockPrice(f.Prices->Question(line, list, group)));
    const bool foreign = f.DovTip && f.dovOTVFiyat && found.currency != 0;
    if (foreign) {
        line.KalemDetay.DovOtvFiyat = found.price;
        f.dovOTVFiyat->SetFloat(found.price);
    }
    row.Set("OTVFIYAT", foreign ? 0 : f.Currency->InLira(found));
}

void TGnlFatFrm::RecalcLinePrice(TGnlKalem& line)
{
    const TEditedRow row{*KalemQ};
    TUstBilgiler& ust = GnlFat->Ust;
    const bool conditions = ConditionsApply(), changed = row.IsNew() || LineCodeChanged(line.STra_KOD);
    const bool compound = CompoundInterest.IsOn();
    line.Olcubr = uint8_t(row.Integer("OLCUBR"));  // it may have a price of its own

    // A document under conditions hands the line to them.
    if (conditions && (changed || compound)) {
        if (changed && row.Text("KOSULKODU").trimmed().isEmpty()
            && (GnlPrm->KosulKoduFatseri != 'E' || !ust.Kod2.isNull()))
            row.Set("KOSULKODU", QString(ust.KosulKodu));
        if (!compound || GnlFat->IsSiparis())
            try {
                Kosullar->TakeTermsOfStock(line);
            } catch (const EAbort&) {
                throw;
            } catch (const std::exception& error) {
                HataForm->Ekle(true, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
                FocusAndSelect(Kod, false);
                throw;
            }
        return;
    }
    if (conditions)  // what follows goes by them, where the company wants it
        Kosuldetay = TermsRenewedAlways.IsOn() ? Kosullar->Evaluate(line) : TKosulDetay();
    else if (MeanTermAnyway.IsOn() && ust.Cari.VADE_GUNU != 0)
        FGun = int16_t(ust.Cari.VADE_GUNU);

    line.KartonBF = line.Fiyatlar[4];
    if (FarkliBirim && !FarkliBirim->Focused()) {
        ApplyControlRight(FarkliBirim, !(line.OBR[2] + line.OBR[3]).isEmpty(), &NFDList);
        if (auto* picker = dynamic_cast<TRehberBtn*>(FindComponent("FarkliBirimRehBtn")))
            picker->SetEnabled(false);
    }
    if (!changed)  // it keeps its price
        return;
    Prices->TakeOfStock(line);
    if (line.SigaraStok && ust.Cari.SigaraCari)
        row.Set("STHAR_GCMIK2", line.KartonBF);
    if (IsGumusTevkifatOzelFiyat() && line.Kul_Mik != 0)
        TakeSpecialTaxPrice(*this, line, PricesOfGroup.IsOn() ? ust.Cari.FIYATGRUBU : QString());
}
