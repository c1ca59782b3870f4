#include "module/invoice/form/editor/currency.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/number_settings.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/discounts.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/editor/quantity.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/lines/line_in_hand.h"
#include "module/invoice/form/lines/shown_units.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/row_columns.h"
#include "module/invoice/params/param_record.h"

// All fields are still there. The layout of the company may free some of them later, so whoever uses one then asks.
TCurrencyFields::TCurrencyFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    form.DovBTar->OnExit = Method(this, &TCurrencyFields::DovBTarExit);
    form.DovTip->OnEnter = Method(this, &TCurrencyFields::DovTipEnter);
    form.DovTip->OnExit = Method(this, &TCurrencyFields::DovTipExit);
    form.DovFiyat->OnEnter = Method(this, &TCurrencyFields::DovFiyatEnter);
    form.DovFiyat->OnExit = Method(this, &TCurrencyFields::DovFiyatExit);
    form.DovKur->OnEnter = Method(this, &TCurrencyFields::DovKurEnter);
    form.DovKur->OnExit = Method(this, &TCurrencyFields::DovKurExit);
    form.dovOTVFiyat->OnExit = Method(this, &TCurrencyFields::dovOTVFiyatExit);
}

bool TCurrencyFields::IsOfLines() const { return form.DovTip && TakesCurrency(*GnlFat); }

// ---- Its rate

// That of its delivery where lines name their orders, and those keep their rates; else the base date of the document.
QDateTime TCurrencyFields::RateDay() const
{
    const bool linesNameOrders = GnlPrm->SSIPMAZ == 'E', ordersKeepRates = GnlPrm->SipKurGuncelle != 'E',
               ofOrder = linesNameOrders && ordersKeepRates && !row.Text("STHAR_SIPNUM").isEmpty();
    const QDateTime day = ofOrder ? row.Date("STHAR_TESTAR") : DateOf(form.DovBTar);
    return IsZeroDate(day) ? RateDayOf(GnlFat->Ust) : day;
}

QString TCurrencyFields::RateCustomer() const
{
    QString customer = GnlFat->Ust.Cari.Kod;
    GetDocTypeTexts(AltFat, form.CikisYeri ? form.CikisYeri->Text() : QString(), customer, customer,
        form.DCariKodu ? form.DCariKodu->Text() : QString());
    return customer;
}

double TCurrencyFields::RateOn(const QDateTime& day, int currency)
{
    return ::RateOn(
        {.currency = currency, .day = day, .customer = RateCustomer(), .kind = GnlPrm->DOVIZ_TAKIP_HANGISI});
}

bool TCurrencyFields::IsOfLine(const TKnownRate& known) const
{
    return known.rate != 0 && known.currency == row.Integer("STHAR_DOVTIP") && known.day == RateDay()
        && known.customer == RateCustomer();
}

double TCurrencyFields::RateOfLine()
{
    const int currency = row.Integer("STHAR_DOVTIP");
    if (!IsOfLine(form.RateOfDay))
        form.RateOfDay = {currency, RateOn(RateDay(), currency), RateDay(), RateCustomer()};
    return form.RateOfDay.rate;
}

// The one place that proposes a rate, whichever way a line has got its currency. Enter passes the field by: what the
// line costs in lira is seen at once all the same. A rate that was agreed, stored or typed stays with its currency.
void TCurrencyFields::Follow()
{
    const int currency = row.Integer("STHAR_DOVTIP");
    if (currency == 0 || !form.DovKur)
        return;
    const bool known = form.CurrencyOfRate == currency && ParseAmount(form.DovKur->Text()) != 0;
    if (!known) {
        form.CurrencyOfRate = currency;
        form.ForeignAsItCame = 0;
        GiveRate(RateToOffer());
    }
    if (row.Number("STHAR_DOVFIAT") != 0
        && (row.Number("STHAR_BF") == 0 || (!known && form.DovFiyat && form.DovFiyat->Enabled())))
        LiraFromForeign();
}

// 3.400 lira of 100 dollars: 34. Nobody has typed another one since the line was stored.
bool TCurrencyFields::ShowsStoredRate() const
{
    const TGnlKalem& stored = form.FEskiKalem;
    return form.DovKur && !stored.FiyatEsasi.isNull() && stored.STra_DOVTIP == row.Integer("STHAR_DOVTIP")
        && form.DovKur->AsFloat()
        == RoundToDecimals(stored.STra_BF / ForeignPriceOf(*GnlFat, stored), GnlFat->NDSVal[ndstKur]);
}

// Who types the currency or a price of a line again means the rate of its day as it is by now. One that was typed, or
// agreed elsewhere, stays.
bool TCurrencyFields::RenewRate()
{
    const TGnlKalem& before = form.FEskiKalem;
    if (!ShowsStoredRate() || IsAgreedElsewhere(*GnlFat, before))
        return false;
    const QString shown = form.DovKur->Text();
    form.RateOfDay = {};
    if (const double rate = RateOfLine(); rate > 0)
        GiveRate(rate);
    // A price that was said in a third currency goes by the rate of that one, too.
    return form.DovKur->Text() != shown || before.FiyatEsasi == PriceBasis::Other;
}

double TCurrencyFields::ShownRate() const { return form.DovKur ? TextToFloat(form.DovKur->Text()) : 0; }

void TCurrencyFields::ShowRate(const QString& text)
{
    if (form.DovKur)
        form.DovKur->SetText(text);
}

void TCurrencyFields::TakeRate(double rate)
{
    form.CurrencyOfRate = row.Integer("STHAR_DOVTIP");
    form.ForeignAsItCame = row.Number("STHAR_DOVFIAT");
    Put(form.DovKur, rate);
}

void TCurrencyFields::GiveRate(double rate)
{
    form.DovKur->SetFloat(rate);
    FollowRate();
}

// What else was said in the currency of the line: a discount by the piece, and the special price of silver.
void TCurrencyFields::FollowRate()
{
    form.Discounts->FollowRate(ShownRate());
    if (const double special = form.FGnlKalem.KalemDetay.DovOtvFiyat; special != 0)
        form.Line->SetSpecialTaxPrice(GnlFat->FiyatYuvarla(special * ShownRate()), special);
}

void TCurrencyFields::DovKurEnter(TComponent*) { Follow(); }

// Another base date brings the rates of that day into the lines: into all of them when it was typed, and did not only
// follow the date of the document.
void TCurrencyFields::DovBTarExit(TComponent*)
{
    if (AltFat >= afSSIrs && !GnlFat->IsTalepTeklif())
        return;
    const TUstBilgiler& ust = GnlFat->Ust;
    const std::optional<QDateTime> base = ParseDate(form.DovBTar->Text()), day = ParseDate(form.Tarih->Text());
    const bool used = IsStored(*GnlFat) || GnlFat->FGnlKalemler.KalemAdedi() > 0;
    const bool changed = used && base && base->date() != ust.DovBazTar.date();
    const bool open = changed && !IsEfaturaRecord(ust.FatIrs_No, ust.Cari.Kod, ust.FtIrSip, false, ust.TesCari.Kod)
        && !IsEArsivRecord(ust.FatIrs_No, ust.FtIrSip, false)
        && MayChange(KindProgram(AltFat), GetDocumentKeyText(*GnlFat), poChange);
    if (open || IsBeingMadeOf(*GnlFat, Origin::Waybills)
        || (IsBeingMadeOf(*GnlFat, Origin::Orders) && base && day && *base != *day))
        form.UpdateExchangeRates(!open || form.DovBTar->Modified);
}

// ---- Its prices

void TCurrencyFields::ShowBasis(const TListPrice& price)
{
    TGnlKalem line;
    NoteBasis(line, price);
    BasisColumns(ColumnWriter{*form.KalemQ}, line);
}

double TCurrencyFields::InLira(const TListPrice& price)
{
    return price && price.currency
        ? GnlFat->FiyatYuvarla(price.price * NeedRate(RateOn(RateDay(), price.currency), form.FGnlKalem.STra_KOD))
        : price.price;
}

void TCurrencyFields::LiraFromForeign()
{
    row.Set("FIYATESASI", QString(PriceBasis::Foreign));
    const double price = GnlFat->FiyatYuvarla(double((long double)row.Number("STHAR_DOVFIAT") * ShownRate()));
    row.Set("STHAR_BF", form.FGnlKalem.STra_HTUR == 'E' ? std::abs(price) : price);
}

void TCurrencyFields::PricesFromSaid(const TListPrice& said)
{
    if (!form.DovKur)
        return;
    const double lira = InLira(said), rate = ShownRate(), foreign = rate > 0 ? lira / rate : 0;  // 0: until it is typed
    row.Restate("STHAR_BF", lira);
    row.Set("STHAR_DOVFIAT", form.ForeignAsItCame = foreign);
    if (foreign != 0)
        ShowBasis(
            {.price = foreign, .currency = row.Integer("STHAR_DOVTIP"), .said = said.price, .saidIn = said.currency});
}

void TCurrencyFields::PricesAtRenewedRate()
{
    TGnlKalem line = form.Line->Record();
    GiveRates(*GnlFat, line, row.Integer("STHAR_DOVTIP"), [this](int of) { return RateOn(RateDay(), of); });
    row.Restate("STHAR_BF", line.STra_BF);
    row.Restate("STHAR_DOVFIAT", form.ForeignAsItCame = line.STra_DOVFIAT);
    BasisColumns(ColumnWriter{*form.KalemQ}, line);
}

// What changed decides:
//
//     the foreign price   lira are that times the rate, which is renewed if it was the stored one
//     the rate            lira are the foreign price times it; where there are lira alone, the foreign price follows
//     neither             all stay, the lira to the last decimal, and their rate is not offered again
void TCurrencyFields::SettlePrices(bool foreignTyped)
{
    if (foreignTyped)
        RenewRate();
    Follow();
    const double rate = ShownRate(), foreign = row.Number("STHAR_DOVFIAT");
    const bool asTheyCame = foreign != 0 && RoundToDecimals(foreign - form.ForeignAsItCame, 9) == 0
        && RoundToDecimals(row.Number("STHAR_BF") / foreign, GnlFat->NDSVal[ndstKur]) == rate;
    if (foreignTyped || !asTheyCame) {
        if (foreign == 0 && !foreignTyped)
            PricesFromSaid({row.Number("STHAR_BF")});
        else
            LiraFromForeign();
        FollowRate();
        form.LastRate = {row.Integer("STHAR_DOVTIP"), rate, RateDay(), RateCustomer()};
    }
    if (foreignTyped && foreign == 0)
        row.Type("STHAR_BF", 0);  // it costs nothing in lira, either
    form.YDovtip = int16_t(row.Integer("STHAR_DOVTIP"));
    form.Price->ShowAmount();
}

// Else there is nothing to settle, or the user is told what he typed there.
bool TCurrencyFields::MaySettle()
{
    if (!form.KalemQ->Active())
        return false;
    if (row.Integer("STHAR_DOVTIP") == 0 && row.Number("STHAR_DOVFIAT") != 0)
        row.Set("STHAR_DOVTIP", form.FGnlKalem.DOVTIP);  // he types one in the currency of its card
    if (row.Integer("STHAR_DOVTIP") == 0 || !form.DovKur)
        return false;
    const int fault = !IsAmount(form.DovKur->Text()) ? 9153 : ShownRate() < 0 ? 21900 : 0;
    if (fault)
        form.RefuseField(form.DovKur, fault);
    return !fault;
}

void TCurrencyFields::DovFiyatEnter(TComponent*)
{
    form.Units->Enter(form.DovFiyat);
    if (form.Units->PriceFollowsSize())
        form.DovFiyat->SelectAll();
}

void TCurrencyFields::DovFiyatExit(TComponent*)
{
    form.Units->Leave(form.DovFiyat);
    if (!MaySettle())
        return;
    if (form.PriceEntryAllowed())
        form.FYeniKalemdeFiyatiBozma = false;
    SettlePrices(row.TakeTyped("STHAR_DOVFIAT"));
    form.Kosullar->TakeTermsOfPrice();
}

void TCurrencyFields::DovKurExit(TComponent*)
{
    if (MaySettle())
        SettlePrices(false);
}

// The document's field Sabitle names the one that gives way.
void TCurrencyFields::FollowLira(bool typed)
{
    const double price = row.Number("STHAR_BF"), foreign = row.Number("STHAR_DOVFIAT"), rate = ShownRate();
    if (price <= 0 || row.Integer("STHAR_DOVTIP") <= 0 || rate == 0)
        return;
    if (!typed && !row.IsNew() && price == form.FEskiKalem.STra_BF
        && foreign == form.FEskiKalem.STra_DOVFIAT)  // nothing was typed
        return;
    switch (ChoiceOf(form.Sabitle)) {
    case ddsKur:
        if (foreign != 0) {
            form.ForeignAsItCame = foreign;
            GiveRate(price / foreign);
        }
        break;
    case ddsTutar: break;  // when the foreign price or the rate is left
    default:
        if (!typed  // the price may have come from it
            && RoundToDecimals(foreign * rate, GnlFat->NDSVal[ndstFiyat])
                == RoundToDecimals(price, GnlFat->NDSVal[ndstFiyat]))
            return;
        row.Set("STHAR_DOVFIAT", form.ForeignAsItCame = price / rate);
        row.Set("FIYATESASI", QString(PriceBasis::Lira));
    }
}

// The special price of silver. Who only passes the field leaves one that was said in lira.
void TCurrencyFields::dovOTVFiyatExit(TComponent*)
{
    if (!std::exchange(form.dovOTVFiyat->Modified, false))
        return;
    const double foreign = TextToFloat(form.dovOTVFiyat->Text());
    form.Line->SetSpecialTaxPrice(GnlFat->FiyatYuvarla(foreign * ShownRate()), foreign);
}

// ---- Another currency

void TCurrencyFields::DovTipEnter(TComponent*) { form.CurrencyBefore = int16_t(row.Integer("STHAR_DOVTIP")); }

void TCurrencyFields::DovTipExit(TComponent*)
{
    if (!form.KalemQ->Active())
        return;
    const int currency = row.Integer("STHAR_DOVTIP");
    const bool isAnother = currency != form.CurrencyBefore;
    if (row.TakeTyped("STHAR_DOVTIP") && !isAnother && RenewRate())
        PricesAtRenewedRate();
    if (!isAnother && !form.ControlOrderCheck(form.DovTip))  // another one counts whichever way he goes on
        return;
    if ((currency || isAnother) && !MayStand(currency))
        return;
    if (isAnother && form.CurrencyBefore != 0)  // the special price of silver stays what it was worth
        form.Line->SetSpecialTaxPrice(row.Number("OTVFIYAT"), 0);
    currency ? TakeForeign(currency) : LeaveInLira();
}

int TCurrencyFields::OfExport() const
{
    if (!IsTradeKind(AltFat) || IsTransfer(AltFat) || GnlFat->Ust.Tipi != ftIhracat)
        return 0;
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    const auto other = std::ranges::find_if(
        lines, [this](const TGnlKalemPtr& line) { return line.get() != form.FAktifKalem; });
    return other != lines.end() ? (*other)->STra_DOVTIP : 0;
}

// False: the user is told why not, and stays in the field.
bool TCurrencyFields::MayStand(int currency)
{
    if (currency && !GetDovizIsim(*form.Query2, currency)) {
        if (form.ImportDataFlag)
            HataForm->Ekle(true, 0, 0, THataTip::htIkaz, GetModuleMessageText(823, 255));
        form.RefuseField(form.DovTip, 9152);
        return false;
    }
    if (currency > 0)
        form.ShowLineNote(Msg(2481, "Currency:") + ' ' + TEditedRow{*form.Query2}.Text("ISIM"));
    if (const int ofOthers = OfExport(); ofOthers != 0 && ofOthers != currency) {
        HataForm->Ekle(true, 0, 0, THataTip::htIkaz, Msg(1870, "All lines of an export document have one"));
        row.Set("STHAR_DOVTIP", ofOthers);
        TakeForeign(ofOthers);
        FocusAndSelect(form.DovTip, true);
        return false;
    }
    return true;
}

static const TSpecialParam lockedForeignPriceCounts{
    "FATURA", "DOVTLFIYATHESAPLA", 43633, "Stored lines work out the price in lira from the foreign one"};

void TCurrencyFields::TakeForeign(int currency)
{
    if (currency == form.CurrencyBefore)
        Follow();
    else
        TakeAnother(currency);
    if (form.DovFiyat && !form.DovFiyat->Enabled() && (!GnlFat->Onaylandimi() || lockedForeignPriceCounts.IsOn()))
        DovFiyatExit(form.DovFiyat);
}

void TCurrencyFields::TakeAnother(int currency)
{
    const TListPrice said = SaidBefore(), listed = form.EditedPrice->InCurrency(currency),
                     kept = KeptPrice(said, bool(listed));
    if (listed)
        row.Set("STHAR_DOVFIAT", listed.price);
    else if (kept.currency == currency)
        row.Set("STHAR_DOVFIAT", kept.price);
    Follow();
    if (kept && kept.currency != currency)  // at the rate of the day
        PricesFromSaid(kept);
}

// "Said" is the price that somebody or a list named, in the currency in which he named it (lines/list_prices.h); the
// others are worked out of it. What was said of a price stays in another currency: lira, also typed ones, of a customer
// who keeps a currency, and the dollars of a list. Dollars that somebody typed are meant in the new one. None: that is
// so.
TListPrice TCurrencyFields::SaidBefore()
{
    TGnlKalem before = form.Line->Record();
    before.STra_DOVTIP = form.CurrencyBefore;
    if (!before.FiyatEsasi.isNull() && before.FiyatEsasi != PriceBasis::Foreign && !before.HasTypedPrice())
        return SaidPrice(*GnlFat, before);
    const bool typed = form.Prices->IsTyped(before);  // no basis was noted: who gave the price tells it
    if (form.CurrencyBefore > 0)
        return typed ? TListPrice() : TListPrice{before.STra_DOVFIAT, form.CurrencyBefore};
    return KeepsCurrency(GnlFat->Ust.Cari) && before.STra_DOVFIAT == 0 && typed
        ? TListPrice{before.STra_BF}
        : TListPrice();
}

// What the line costs in another currency, by what it has cost:
//
//                                            a list names the new one    none does
//     lira that were said (SaidBefore)       those lira                  those lira
//     what was said in a currency            the list                    what was said
//     lira of a list, or typed for a
//     customer who keeps no currency         the list                    those lira
//     typed in the currency that it leaves   the list                    the same figure
//
// None: the list, or the figure that stands there.
TListPrice TCurrencyFields::KeptPrice(const TListPrice& said, bool isListed)
{
    if (isListed)
        return said.currency ? TListPrice() : said;
    const double lira = row.Number("STHAR_BF");
    if (form.CurrencyBefore != 0 || lira == 0 || row.Number("STHAR_DOVFIAT") != 0)
        return said;
    if (GnlFat->Ust.Cari.DOVIZ_TIPI != 0)  // others may type the rate first
        NeedRate(RateToOffer(), form.FGnlKalem.STra_KOD);
    return said ? said : TListPrice{lira};
}

// ---- Back to lira

// Foreign price and rate are passed over. Goods that had a currency may have another kind of price in lira, and that
// kind a currency of its own.
void TCurrencyFields::LeaveInLira()
{
    if (form.CurrencyBefore != 0)
        ReturnToLira();
    if (TWinControl* next = form.DovKur ? form.FindNext(form.DovKur, true) : nullptr; next
        && form.ControlOrderCheck(form.DovTip)
        && form.TabPosition(form.ActiveControl()) <= form.TabPosition(form.DovKur))
        form.KorFormFocus(next);
    if (!form.FiyatTipi || !form.FiyatTipi->Visible() || form.CurrencyBefore == 0)
        return;
    const double price = row.Number("STHAR_BF");
    form.Price->TakeOfKind();
    const int named = row.Integer("STHAR_DOVTIP");
    if (const double foreign = row.Number("STHAR_DOVFIAT"); foreign != 0)
        form.EditedPrice->Offer({foreign, named ? named : form.CurrencyBefore}, false);
    else if (row.Number("STHAR_BF") == 0)
        row.Set("STHAR_BF", price);
}

void TCurrencyFields::ReturnToLira()
{
    const TListPrice foreign{row.Number("STHAR_DOVFIAT"), form.CurrencyBefore};
    const bool saidInLira = row.Text("FIYATESASI") == QString(PriceBasis::Lira);
    OfferInLira(foreign);
    NoteLeftPrice(foreign, saidInLira);
    row.Set("STHAR_DOVFIAT", 0);
    row.Set("STHAR_DOVTIP", 0);
    ShowRate("0");
}

// The price is looked up again. Where nothing names one in lira, the foreign one counts at the rate of its day.
void TCurrencyFields::OfferInLira(const TListPrice& foreign)
{
    const TListPrice inLira = GnlPrm->satisfiat_dovfiat == 'E' ? TListPrice() : form.EditedPrice->InLira();
    if (inLira || foreign)
        form.EditedPrice->Offer(inLira ? inLira : foreign, false);
    // The terms of the quantity follow. Conditions may go by the price of the card: as long as that has a currency,
    // they would bring the foreign one back.
    const int ofCard = std::exchange(form.FGnlKalem.DOVTIP, 0);
    const auto back = qScopeGuard([&] { form.FGnlKalem.DOVTIP = ofCard; });
    form.Quantity->Leave(form.DovTip);
}

// The line keeps what was said in the currency that it leaves: the price comes back with that. Lira that were worked
// out of it are no typed ones.
void TCurrencyFields::NoteLeftPrice(const TListPrice& foreign, bool saidInLira)
{
    TGnlKalem left;
    left.STra_BF = row.Number("STHAR_BF");
    left.STra_DOVFIAT = foreign.price;
    const bool isWorkedOut = !saidInLira && HasRate(*GnlFat, left, RateOn(RateDay(), foreign.currency));
    form.LiraOfForeign = isWorkedOut ? left.STra_BF : 0;
    ShowBasis({.price = left.STra_BF, .said = foreign.price, .saidIn = foreign.currency});
}

// ---- Which fields are open

// The field takes no currency. Where prices come from lists alone it is closed for all, and foreign goods keep theirs.
bool TCurrencyFields::StaysInLira(bool foreign) const
{
    return !form.DovTip->Enabled() && !RecordTreeHasCode(form.DovTip, &form.NFDList)
        && (!foreign || form.PriceEntryAllowed());
}

void TCurrencyFields::OpenFields()
{
    const bool foreign = form.FGnlKalem.DOVTIP > 0 || row.Integer("STHAR_DOVTIP") > 0;
    const bool wanted = GnlFat->Ust.Cari.DOVIZ_TIPI != 0;  // the documents of this customer are in his currency
    if (auto* picker = dynamic_cast<TRehberBtn*>(form.FindComponent("DovTipRehBtn")))
        ApplyPickerRight(picker, (foreign || wanted) && form.PriceEntryAllowed(), &form.NFDList);
    for (TWinControl* field : std::initializer_list<TWinControl*>{
             form.DovFiyat, form.DovKur, IsGumusTevkifatDovizliOzelFiyat() ? form.dovOTVFiyat.get() : nullptr})
        ApplyControlRight(field, form.DovTip->Enabled(), &form.NFDList);
    if (!StaysInLira(foreign))
        return;
    ShowRate("0");
    if (form.dovOTVFiyat)
        form.dovOTVFiyat->SetText("0");
}
