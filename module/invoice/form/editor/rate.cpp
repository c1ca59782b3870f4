#include "module/invoice/form/editor/rate.h"
#include "module/core/format/numbers.h"
#include "module/core/rights/data_lock.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/editor/discounts.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/lines/line_in_hand.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"

TLineRate::TLineRate(TGnlFatFrm& entry) : TEditorFields(entry)
{
    form.DovBTar->OnExit = Method(this, &TLineRate::DovBTarExit);
}

// ---- Of a day

// That of its delivery where lines name their orders, and those keep their rates; else the base date of the document.
QDateTime TLineRate::Day() const
{
    const bool linesNameOrders = GnlPrm->SSIPMAZ == 'E', ordersKeepRates = GnlPrm->SipKurGuncelle != 'E',
               ofOrder = linesNameOrders && ordersKeepRates && !row.Text("STHAR_SIPNUM").isEmpty();
    const QDateTime day = ofOrder ? row.Date("STHAR_TESTAR") : DateOf(form.DovBTar);
    return IsZeroDate(day) ? RateDayOf(GnlFat->Ust) : day;
}

QString TLineRate::Customer() const
{
    QString customer = GnlFat->Ust.Cari.Kod;
    GetDocTypeTexts(AltFat, form.CikisYeri ? form.CikisYeri->Text() : QString(), customer, customer,
        form.DCariKodu ? form.DCariKodu->Text() : QString());
    return customer;
}

double TLineRate::On(const QDateTime& day, int currency) const
{
    return RateOn({.currency = currency, .day = day, .customer = Customer(), .kind = GnlPrm->DOVIZ_TAKIP_HANGISI});
}

bool TLineRate::IsOfLine(const TKnownRate& known) const
{
    return known.rate != 0 && known.currency == row.Integer("STHAR_DOVTIP") && known.day == Day()
        && known.customer == Customer();
}

double TLineRate::OfLine()
{
    const int currency = row.Integer("STHAR_DOVTIP");
    if (!IsOfLine(form.RateOfDay))
        form.RateOfDay = {currency, Of(currency), Day(), Customer()};
    return form.RateOfDay.rate;
}

// ---- In its field

double TLineRate::Shown() const { return form.DovKur ? TextToFloat(form.DovKur->Text()) : 0; }

void TLineRate::Clear()
{
    if (form.DovKur)
        form.DovKur->SetText("0");
}

void TLineRate::SetWithPrices(double rate)
{
    form.CurrencyOfRate = row.Integer("STHAR_DOVTIP");
    form.ForeignAsItCame = row.Number("STHAR_DOVFIAT");
    Put(form.DovKur, rate);
}

bool TLineRate::ProposeIfMissing()
{
    const int currency = row.Integer("STHAR_DOVTIP");
    if (form.CurrencyOfRate == currency && ParseAmount(form.DovKur->Text()) != 0)
        return false;
    form.CurrencyOfRate = currency;
    form.ForeignAsItCame = 0;
    Change(Proposed());
    return true;
}

void TLineRate::NoteForNextLine() { form.LastRate = {row.Integer("STHAR_DOVTIP"), Shown(), Day(), Customer()}; }

void TLineRate::Change(double rate)
{
    form.DovKur->SetFloat(rate);
    ConvertDiscountAndSpecialTax();
}

// A discount by the piece, and the special price of silver.
void TLineRate::ConvertDiscountAndSpecialTax()
{
    form.Discounts->FollowRate(Shown());
    if (const double special = form.FGnlKalem.KalemDetay.DovOtvFiyat; special != 0)
        form.Line->SetSpecialTaxPrice(GnlFat->FiyatYuvarla(special * Shown()), special);
}

// ---- As it is by now

// 3.400 lira of 100 dollars: 34. Nobody has typed another one since the line was stored.
bool TLineRate::IsAsStored() const
{
    const TGnlKalem& stored = form.FEskiKalem;
    return form.DovKur && !stored.FiyatEsasi.isNull() && stored.STra_DOVTIP == row.Integer("STHAR_DOVTIP")
        && form.DovKur->AsFloat()
        == RoundToDecimals(stored.STra_BF / ForeignPriceOf(*GnlFat, stored), GnlFat->NDSVal[ndstKur]);
}

bool TLineRate::Renew()
{
    const TGnlKalem& before = form.FEskiKalem;
    if (!IsAsStored() || IsAgreedElsewhere(*GnlFat, before))
        return false;
    const QString shown = form.DovKur->Text();
    form.RateOfDay = {};
    if (const double rate = OfLine(); rate > 0)
        Change(rate);
    // A price that was said in a third currency goes by the rate of that one, too.
    return form.DovKur->Text() != shown || before.FiyatEsasi == PriceBasis::Other;
}

// Another base date brings the rates of that day into the lines: into all of them when it was typed, and did not only
// follow the date of the document.
void TLineRate::DovBTarExit(TComponent*)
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
