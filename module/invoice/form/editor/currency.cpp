#include "module/invoice/form/editor/currency.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/editor/rate.h"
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

// All fields are still there. The layout of the company may free some of them later, so whoever uses one then asks.
TCurrencyFields::TCurrencyFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    form.DovFiyat->OnEnter = Method(this, &TCurrencyFields::DovFiyatEnter);
    form.DovFiyat->OnExit = Method(this, &TCurrencyFields::DovFiyatExit);
    form.DovKur->OnEnter = Method(this, &TCurrencyFields::DovKurEnter);
    form.DovKur->OnExit = Method(this, &TCurrencyFields::DovKurExit);
    form.dovOTVFiyat->OnExit = Method(this, &TCurrencyFields::dovOTVFiyatExit);
}

// ---- Which currency lines may have

bool TCurrencyFields::LinesMayHaveOne() const { return form.DovTip && TakesCurrency(*GnlFat); }

int TCurrencyFields::OfOtherExportLines() const
{
    if (!IsTradeKind(AltFat) || IsTransfer(AltFat) || GnlFat->Ust.Tipi != ftIhracat)
        return 0;
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    const auto other = std::ranges::find_if(lines, [this](const TGnlKalemPtr& line) {
        return line.get() != form.FAktifKalem && !line->IsInParcel();  // which follows its parcel
    });
    return other != lines.end() ? (*other)->STra_DOVTIP : 0;
}

// The field of the currency is closed, and not by a field right. Where nobody may type prices it is closed for all
// lines: there foreign goods keep their currency all the same.
bool TCurrencyFields::StaysInLira(bool goodsAreForeign) const
{
    return !form.DovTip->Enabled() && !RecordTreeHasCode(form.DovTip, &form.NFDList)
        && (!goodsAreForeign || form.PriceEntryAllowed());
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
    form.Rate->Clear();
    if (form.dovOTVFiyat)
        form.dovOTVFiyat->SetText("0");
}

// ---- The prices

void TCurrencyFields::ShowBasis(const TListPrice& price)
{
    TGnlKalem line;
    NoteBasis(line, price);
    BasisColumns(ColumnWriter{*form.KalemQ}, line);
}

double TCurrencyFields::ToLira(const TListPrice& price) const
{
    return price && price.currency
        ? GnlFat->FiyatYuvarla(price.price * NeedRate(form.Rate->Of(price.currency), form.FGnlKalem.STra_KOD))
        : price.price;
}

void TCurrencyFields::LiraFromForeign()
{
    row.Set("FIYATESASI", QString(PriceBasis::Foreign));
    const double price = GnlFat->FiyatYuvarla(double((long double)row.Number("STHAR_DOVFIAT") * form.Rate->Shown()));
    row.Set("STHAR_BF", form.FGnlKalem.STra_HTUR == 'E' ? std::abs(price) : price);
}

void TCurrencyFields::PricesFromSaid(const TListPrice& said)
{
    if (!form.DovKur)
        return;
    const double lira = ToLira(said), rate = form.Rate->Shown(),
                 foreign = rate > 0 ? lira / rate : 0;  // 0: until it is typed
    row.Restate("STHAR_BF", lira);
    row.Set("STHAR_DOVFIAT", form.ForeignAsItCame = foreign);
    if (foreign != 0)
        ShowBasis(
            {.price = foreign, .currency = row.Integer("STHAR_DOVTIP"), .said = said.price, .saidIn = said.currency});
}

// The Enter key usually skips the field of the rate (lines/line_road.cpp): the lira must be right without it.
void TCurrencyFields::EnsureRateAndLira()
{
    if (row.Integer("STHAR_DOVTIP") == 0 || !form.DovKur)
        return;
    const bool isProposed = form.Rate->ProposeIfMissing();
    if (row.Number("STHAR_DOVFIAT") != 0
        && (row.Number("STHAR_BF") == 0 || (isProposed && form.DovFiyat && form.DovFiyat->Enabled())))
        LiraFromForeign();
}

// ---- Foreign price or rate are left

// False: there is nothing to settle, or the user is told what he typed there.
bool TCurrencyFields::PrepareToSettle()
{
    if (!form.KalemQ->Active())
        return false;
    if (row.Integer("STHAR_DOVTIP") == 0 && row.Number("STHAR_DOVFIAT") != 0)
        row.Set("STHAR_DOVTIP", form.FGnlKalem.DOVTIP);  // he types one in the currency of its card
    if (row.Integer("STHAR_DOVTIP") == 0 || !form.DovKur)
        return false;
    const int fault = !IsAmount(form.DovKur->Text()) ? 9153 : form.Rate->Shown() < 0 ? 21900 : 0;
    if (fault)
        form.RefuseField(form.DovKur, fault);
    return !fault;
}

// Who has typed neither keeps all three, the lira to the last decimal, and their rate is not offered to the next line.
void TCurrencyFields::SettlePrices(bool foreignTyped)
{
    if (foreignTyped)
        form.Rate->Renew();
    EnsureRateAndLira();
    const double foreign = row.Number("STHAR_DOVFIAT");
    // Foreign price and rate are as they came together (ForeignAsItCame, rate.h).
    const bool isUntouched = foreign != 0 && RoundToDecimals(foreign - form.ForeignAsItCame, 9) == 0
        && RoundToDecimals(row.Number("STHAR_BF") / foreign, GnlFat->NDSVal[ndstKur]) == form.Rate->Shown();
    if (foreignTyped || !isUntouched) {
        if (foreign == 0 && !foreignTyped)  // a rate beside lira alone: the foreign price gives way
            PricesFromSaid({row.Number("STHAR_BF")});
        else
            LiraFromForeign();
        form.Rate->ConvertDiscountAndSpecialTax();
        form.Rate->NoteForNextLine();
    }
    if (foreignTyped && foreign == 0)  // the lira are 0 by now: typed as such, they are a gift (IsTypedAsGift)
        row.Type("STHAR_BF", 0);
    form.YDovtip = int16_t(row.Integer("STHAR_DOVTIP"));
    form.PriceFields->ShowAmount();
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
    if (!PrepareToSettle())
        return;
    if (form.PriceEntryAllowed())
        form.FYeniKalemdeFiyatiBozma = false;
    SettlePrices(row.TakeTyped("STHAR_DOVFIAT"));
    form.Kosullar->TakeTermsOfPrice();
}

void TCurrencyFields::DovKurEnter(TComponent*) { EnsureRateAndLira(); }

void TCurrencyFields::DovKurExit(TComponent*)
{
    if (PrepareToSettle())
        SettlePrices(false);
}

// The special price of silver. Who only passes the field leaves one that was said in lira.
void TCurrencyFields::dovOTVFiyatExit(TComponent*)
{
    if (!std::exchange(form.dovOTVFiyat->Modified, false))
        return;
    const double foreign = TextToFloat(form.dovOTVFiyat->Text());
    form.Line->SetSpecialTaxPrice(GnlFat->FiyatYuvarla(foreign * form.Rate->Shown()), foreign);
}

// ---- Lira are left

void TCurrencyFields::SettleAfterLira(bool typed)
{
    if (typed)
        form.Rate->Renew();
    const TGnlKalem& before = form.FEskiKalem;
    const double price = row.Number("STHAR_BF"), foreign = row.Number("STHAR_DOVFIAT"), rate = form.Rate->Shown();
    if (price <= 0 || row.Integer("STHAR_DOVTIP") <= 0 || rate == 0)
        return;
    if (!typed && !row.IsNew() && price == before.STra_BF && foreign == before.STra_DOVFIAT)
        return;
    switch (ChoiceOf(form.Sabitle)) {
    case ddsKur:  // the rate gives way
        if (foreign != 0) {
            form.ForeignAsItCame = foreign;
            form.Rate->Change(price / foreign);
        }
        break;
    case ddsTutar: break;  // the lira give way, once foreign price or rate are left
    default:  // ddsDovTutar, or no such field: the foreign price gives way, unless the lira may have come from it
        if (!typed
            && RoundToDecimals(foreign * rate, GnlFat->NDSVal[ndstFiyat])
                == RoundToDecimals(price, GnlFat->NDSVal[ndstFiyat]))
            return;
        row.Set("STHAR_DOVFIAT", form.ForeignAsItCame = price / rate);
        row.Set("FIYATESASI", QString(PriceBasis::Lira));
    }
}
