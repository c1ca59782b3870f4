/*
 * Runs the window that turns a foreign amount and its rate into lira. Leaving the currency or the
 * day looks up the rate of that day through KurGoster, unless the question is still the one whose
 * rate was kept. OK checks both numbers and fills Sonuc, which DovizKurOku returns. Currency 0
 * means lira and leaves Sonuc at its zeros.
 */
#include "module/banking/dialogs/cheques/currency_dialog.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/questions.h"
#include "platform/ui/chosen_field.h"

TDoviz_oku::TDoviz_oku(TComponent* owner, const TDovizTutari& eski, const TDovizSorusu& soru)
    : TKorForm(owner, "Doviz_oku", {.tag = 35200, .border = bsDialog, .catalogue = 1}), Eski(eski), Soru(soru)
{
    Position = poScreenCenter;
    rate_fields::SetUp(*cevrim_tipi, *Tarih, *scr_doviz_tipi);
    MakeCancelButton(*iptal);
}

void TDoviz_oku::DoShow()
{
    TKorForm::DoShow();
    // TipSecilebilir can close the field altogether. Otherwise a currency chosen before is open
    // only with TipDegisir.
    const bool mayChoose = Soru.TipSecilebilir && (Soru.TipDegisir || Eski.DovTip <= 0);
    doviz_tipi->SetText(QString::number(Eski.DovTip));
    doviz_tipi->SetEnabled(mayChoose);
    EnableLabelOf(*doviz_tipi);
    static_cast<TControl*>(FindComponent("SpeedButton1"))->SetEnabled(mayChoose);
    tutar->SetFloat(Eski.DovTutar > 0 ? Eski.DovTutar : 0);
    kur->SetFloat(0);
    Tarih->SetDate(Soru.Tarih);
    NeedDay();
    cariCevrim = VarsayilanCevrim(Soru.CariKod);
    // Kinds count from 1 and the buttons from 0, so kind 2 is button 1.
    cevrim_tipi->ShowItemIndex(cariCevrim - 1);
    // Runs the exit by hand to fetch the name and the day's rate. Currency 0 must not get there,
    // as it would close the window at once.
    if (Eski.DovTip != 0)
        doviz_tipiExit(this);
    if (Eski.DovTip <= 0 || Eski.DovTutar <= 0 || Eski.TLTutar <= 0)
        return;
    // The old rate is worked out from the amounts: 3050 lira for 100 gives 30.5. It replaces the
    // day's rate just fetched, and kept then protects it when the user merely passes through the
    // fields.
    kur->SetFloat(Eski.TLTutar / Eski.DovTutar);
    kept = Asked();
}

TDoviz_oku::TRateQuestion TDoviz_oku::Asked() const
{
    return {doviz_tipi->AsInteger(), Tarih->Date(), cevrim_tipi->ItemIndex()};
}

void TDoviz_oku::NeedDay()
{
    if (IsZeroDate(Tarih->Date()))
        Tarih->SetDate(NeededSession().Company().MhHesEnt == 'E' ? NeededSession().WorkDate() : Today());
}

void TDoviz_oku::doviz_tipiExit(TComponent*)
{
    // Whoever is on his way to Cancel must not be held back by a message.
    if (ActiveControl() == iptal)
        return;
    if (doviz_tipi->AsInteger() == 0) {  // lira: there is nothing more to ask
        ModalResult = mrOk;
        return;
    }
    if (!rate_fields::ShowCurrency(*doviz_tipi, *scr_doviz_tipi, mkError))
        return;
    NeedDay();
    KurGoster(true);
}

void TDoviz_oku::TarihExit(TComponent*)
{
    if (ActiveControl() == iptal)
        return;
    NeedDay();
    if (doviz_tipi->AsInteger() == 0 || cevrim_tipi->ItemIndex() < 0) {
        ShowMessageDialog(Msg(100, 210, "Choose the currency and the kind of its rate first"), mkError);
        return;
    }
    KurGoster(false);
    // An agreed rate may be closed to the user, and then the amount is next.
    FocusLater(ChosenOr(kur->Enabled() ? kur : tutar));
}

// With a new currency an agreed rate is of the customer's kind. After the day the kind counts that the user chose.
void TDoviz_oku::KurGoster(bool currencyWasChosen)
{
    if (cevrim_tipi->ItemIndex() < 0 || kept == Asked())
        return;
    // Once something else is asked for, the old rate is gone, even if the user returns to the
    // first currency and day.
    kept.reset();
    const auto rateOf = [this](int kind) {
        return GunlukKurOku(doviz_tipi->AsInteger(), Tarih->Date(), kind, Soru.CariKod);
    };
    TGunlukKur rate = rateOf(cevrim_tipi->ItemIndex() + 1);
    // Say the customer's kind is 1 and button 1, kind 2, is chosen: a new currency with an agreed
    // rate is read again as kind 1, while a new day keeps kind 2.
    if (rate.CariOzel && currencyWasChosen)
        rate = rateOf(cariCevrim);
    rate_fields::ShowRate(*kur, rate);
}

void TDoviz_oku::kurExit(TComponent*) { rate_fields::NeedNumber(*kur, Msg(468, "The rate must be a number"), mkError); }

void TDoviz_oku::tutarExit(TComponent*)
{
    rate_fields::NeedNumber(*tutar, Msg(35202, "The amount must be a number"), mkError);
}

void TDoviz_oku::tamamClick(TComponent*)
{
    const int currency = doviz_tipi->AsInteger();
    const double amount = tutar->AsFloat(), rate = kur->AsFloat();
    if (currency > 0 && (amount <= 0 || rate <= 0)) {
        ShowMessageDialog(Msg(100, 387, "Enter the foreign amount and its rate"), mkError);
        // The cursor goes to the rate if that is missing and open, otherwise to the amount.
        return FocusLater(rate <= 0 && kur->Enabled() ? kur : tutar);
    }
    // Only the lira are rounded: 10.5 at 32.4567 is 340.79535, or 340.80 with two decimals.
    if (currency > 0)
        Sonuc = {currency, amount, RoundToDecimals((long double)rate * amount, GetNDSVal()[ndstTutar]), rate};
    ModalResult = mrOk;
}

std::optional<TDovizTutari> DovizKurOku(const TDovizTutari& Eski, const TDovizSorusu& Soru)
{
    const auto dialog = NewDialog<TDoviz_oku>(nullptr, Eski, Soru);
    // Giving up returns nothing, which differs from a confirmed result in lira with currency 0.
    return dialog->ShowModal() == mrOk ? std::optional(dialog->Sonuc) : std::nullopt;
}
