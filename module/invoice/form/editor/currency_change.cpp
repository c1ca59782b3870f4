// The field DovTip: the line goes to another currency, or back to lira. What it costs in another one, KeptPrice
// answers; in lira OfferInLira does, and then the line's kind of price, if it has one (TakePriceOfKindInLira).
// CurrencyBefore (form/visits.h) is the one that it had when the field was entered.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/edited_price.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/editor/quantity.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_in_hand.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/row_columns.h"
#include "module/invoice/params/param_record.h"

TCurrencyChange::TCurrencyChange(TGnlFatFrm& entry) : TEditorFields(entry)
{
    form.DovTip->OnEnter = Method(this, &TCurrencyChange::DovTipEnter);
    form.DovTip->OnExit = Method(this, &TCurrencyChange::DovTipExit);
}

void TCurrencyChange::DovTipEnter(TComponent*) { form.CurrencyBefore = int16_t(row.Integer("STHAR_DOVTIP")); }

void TCurrencyChange::DovTipExit(TComponent*)
{
    if (!form.KalemQ->Active())
        return;
    const int currency = row.Integer("STHAR_DOVTIP");
    const bool isAnother = currency != form.CurrencyBefore;
    if (row.TakeTyped("STHAR_DOVTIP") && !isAnother && form.Rate->Renew())
        PricesAtRenewedRate();
    if (!isAnother && !form.ControlOrderCheck(form.DovTip))  // another one counts whichever way he goes on
        return;
    if ((currency || isAnother) && !AcceptCurrency(currency))
        return;
    if (isAnother && form.CurrencyBefore != 0)  // the special price of silver stays what it was worth
        form.Line->SetSpecialTaxPrice(row.Number("OTVFIYAT"), 0);
    currency ? TakeForeign(currency) : GoToLira();
}

// Who types the same currency again means the rate of the day as it is by now.
void TCurrencyChange::PricesAtRenewedRate()
{
    TGnlKalem line = form.Line->Record();
    GiveRates(*GnlFat, line, row.Integer("STHAR_DOVTIP"), [this](int of) { return form.Rate->Of(of); });
    row.Restate("STHAR_BF", line.STra_BF);
    row.Restate("STHAR_DOVFIAT", form.ForeignAsItCame = line.STra_DOVFIAT);
    BasisColumns(ColumnWriter{*form.KalemQ}, line);
}

// False: the user is told why not, and stays in the field. A line of an export gets the currency of the others.
bool TCurrencyChange::AcceptCurrency(int currency)
{
    if (currency && !GetDovizIsim(*form.Query2, currency)) {
        if (form.ImportDataFlag)
            HataForm->Ekle(true, 0, 0, THataTip::htIkaz, GetModuleMessageText(823, 255));
        form.RefuseField(form.DovTip, 9152);
        return false;
    }
    if (currency > 0)
        form.ShowLineNote(Msg(2481, "Currency:") + ' ' + TEditedRow{*form.Query2}.Text("ISIM"));
    if (const int ofOthers = form.Currency->OfOtherExportLines(); ofOthers != 0 && ofOthers != currency) {
        HataForm->Ekle(true, 0, 0, THataTip::htIkaz, Msg(1870, "All lines of an export document have one"));
        row.Set("STHAR_DOVTIP", ofOthers);
        TakeForeign(ofOthers);
        FocusAndSelect(form.DovTip, true);
        return false;
    }
    return true;
}

// ---- To a foreign one

static const TSpecialParam storedLinesFollowForeignPrice{
    "FATURA", "DOVTLFIYATHESAPLA", 43633, "Stored lines work out the price in lira from the foreign one"};

void TCurrencyChange::TakeForeign(int currency)
{
    if (currency == form.CurrencyBefore)
        form.Currency->EnsureRateAndLira();
    else
        TakeAnother(currency);
    // Nobody can leave a closed price field: what follows from leaving it is done here. In finished documents only if
    // the company wants it.
    if (form.DovFiyat && !form.DovFiyat->Enabled() && (!GnlFat->Onaylandimi() || storedLinesFollowForeignPrice.IsOn()))
        form.Currency->DovFiyatExit(form.DovFiyat);
}

void TCurrencyChange::TakeAnother(int currency)
{
    const TListPrice binding = BindingPrice(), listed = form.EditedPrice->FindPriceIn(currency);
    if (!listed)
        NeedRateForLira();
    const TListPrice kept = KeptPrice(binding, bool(listed));
    if (listed)
        row.Set("STHAR_DOVFIAT", listed.price);
    else if (kept.currency == currency)
        row.Set("STHAR_DOVFIAT", kept.price);
    form.Currency->EnsureRateAndLira();
    if (kept && kept.currency != currency)  // at the rate of the day
        form.Currency->PricesFromSaid(kept);
}

// What the line has cost binds another currency, too, if it is a price that is noted as said in lira or in a third
// currency (PriceBasis, lines/list_prices.h), a list's foreign price, or lira that somebody typed for a customer who
// keeps a currency. Nothing else does: dollars that somebody typed are meant in the new currency.
TListPrice TCurrencyChange::BindingPrice()
{
    TGnlKalem before = form.Line->Record();
    before.STra_DOVTIP = form.CurrencyBefore;
    if (!before.FiyatEsasi.isNull() && before.FiyatEsasi != PriceBasis::Foreign && !before.HasTypedPrice())
        return SaidPrice(*GnlFat, before);
    // No basis, the foreign price itself, or typed lira: what counts is who gave the price.
    const bool typed = form.PriceNow->IsTyped(before);
    if (form.CurrencyBefore > 0)
        return typed ? TListPrice() : TListPrice{before.STra_DOVFIAT, form.CurrencyBefore};
    return KeepsCurrency(GnlFat->Ust.Cari) && before.STra_DOVFIAT == 0 && typed
        ? TListPrice{before.STra_BF}
        : TListPrice();
}

// What the line costs in another currency, by what it has cost. It goes to euros; a dollar is worth 30 lira, a euro 36:
//
//                                              a list names 12 euros    none does
//     300 lira that bind (BindingPrice)        300 lira: 8.33 euros     300 lira: 8.33 euros
//     10 dollars that a list said              12 euros                 10 dollars: 8.33 euros
//     10 dollars that somebody typed           12 euros                 10 euros
//     300 lira of a list, or typed for a
//     customer who keeps no currency           12 euros                 300 lira: 8.33 euros
//
// Empty: the list counts, or the figure that stands there.
TListPrice TCurrencyChange::KeptPrice(const TListPrice& binding, bool isListed)
{
    if (isListed)
        return binding.currency ? TListPrice() : binding;
    return binding || !HasLiraAlone() ? binding : TListPrice{row.Number("STHAR_BF")};
}

bool TCurrencyChange::HasLiraAlone() const
{
    return form.CurrencyBefore == 0 && row.Number("STHAR_BF") != 0 && row.Number("STHAR_DOVFIAT") == 0;
}

// Refuses the line where there is none, if the customer's account is in foreign currency (DOVIZ_TIPI). Else the user
// may go on and type the rate, also for one whose domestic documents alone are in a currency, which he keeps, too
// (KeepsCurrency).
void TCurrencyChange::NeedRateForLira()
{
    if (HasLiraAlone() && GnlFat->Ust.Cari.DOVIZ_TIPI != 0)
        NeedRate(form.Rate->Proposed(), form.FGnlKalem.STra_KOD);
}

// ---- Back to lira

void TCurrencyChange::GoToLira()
{
    if (form.CurrencyBefore != 0)
        ReturnToLira();
    SkipForeignFields();
    if (form.CurrencyBefore != 0 && form.FiyatTipi && form.FiyatTipi->Visible())
        TakePriceOfKindInLira();
}

void TCurrencyChange::SkipForeignFields()
{
    if (TWinControl* next = form.DovKur ? form.FindNext(form.DovKur, true) : nullptr; next
        && form.ControlOrderCheck(form.DovTip)
        && form.TabPosition(form.ActiveControl()) <= form.TabPosition(form.DovKur))
        form.KorFormFocus(next);
}

// Goods that had a currency may have another kind of price in lira. If that kind has a currency of its own, its price
// is converted; if it leaves no price at all, the lira stay.
void TCurrencyChange::TakePriceOfKindInLira()
{
    const double liraBefore = row.Number("STHAR_BF");
    form.PriceFields->TakeOfKind();
    const int named = row.Integer("STHAR_DOVTIP");
    if (const double foreign = row.Number("STHAR_DOVFIAT"); foreign != 0)
        form.EditedPrice->Offer({foreign, named ? named : form.CurrencyBefore}, false);
    else if (row.Number("STHAR_BF") == 0)
        row.Set("STHAR_BF", liraBefore);
}

void TCurrencyChange::ReturnToLira()
{
    const TListPrice foreign{row.Number("STHAR_DOVFIAT"), form.CurrencyBefore};
    const bool saidInLira = row.Text("FIYATESASI") == QString(PriceBasis::Lira);
    OfferInLira(foreign);
    NoteLeftPrice(foreign, saidInLira);
    row.Set("STHAR_DOVFIAT", 0);
    row.Set("STHAR_DOVTIP", 0);
    form.Rate->Clear();
}

// The price is looked up again. Where nothing names one in lira, the foreign one counts at the rate of its day.
void TCurrencyChange::OfferInLira(const TListPrice& foreign)
{
    const TListPrice listed = GnlPrm->satisfiat_dovfiat == 'E' ? TListPrice() : form.EditedPrice->FindLiraPrice();
    if (listed || foreign)
        form.EditedPrice->Offer(listed ? listed : foreign, false);
    // The terms of the quantity follow. Conditions may go by the price of the card: as long as that has a currency,
    // they would bring the foreign one back.
    const int ofCard = std::exchange(form.FGnlKalem.DOVTIP, 0);
    const auto back = qScopeGuard([&] { form.FGnlKalem.DOVTIP = ofCard; });
    form.Quantity->Leave(form.DovTip);
}

// The line keeps what was said in the currency that it leaves: the price comes back with that. Lira that were worked
// out of it are no typed ones.
void TCurrencyChange::NoteLeftPrice(const TListPrice& foreign, bool saidInLira)
{
    TGnlKalem left;
    left.STra_BF = row.Number("STHAR_BF");
    left.STra_DOVFIAT = foreign.price;
    const bool isWorkedOut = !saidInLira && HasRate(*GnlFat, left, form.Rate->Of(foreign.currency));
    form.LiraOfForeign = isWorkedOut ? left.STra_BF : 0;
    form.Currency->ShowBasis({.price = left.STra_BF, .said = foreign.price, .saidIn = foreign.currency});
}
