#include "module/banking/dialogs/cheques/currency_dialog.h"
#include "module/banking/rules/accounts/daily_rate.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"
#include "platform/ui/questions.h"

const TPickerDef TDoviz_oku::Currencies{"KUR", {{"SIRA", "#34020"}, {"ISIM", "#-201"}, {"BIRIM", "#-202"}}, "#-200"};

TDoviz_oku::TDoviz_oku(TComponent* owner, const TDovizTutari& eski, const TDovizSorusu& soru)
    : TKorForm(owner, "Doviz_oku", {.tag = 35200, .border = bsDialog, .catalogue = 1}), Eski(eski), Soru(soru)
{
    Position = poScreenCenter;
    for (const QString& kind : {Msg(100, 368, "Buying"), Msg(100, 370, "Selling"), Msg(100, 372, "Eff. buying"),
             Msg(100, 374, "Eff. selling")})
        cevrim_tipi->Items.Add(kind);
    cevrim_tipi->SetColumns(4);
    Tarih->SetEditMask(GetDateEditMask());
    scr_doviz_tipi->SetReadOnly(true);
    scr_doviz_tipi->TabStop = false;
    MakeCancelButton(*iptal);
}

void TDoviz_oku::DoShow()
{
    TKorForm::DoShow();
    const bool mayChoose = Soru.TipSecilebilir && Eski.DovTip <= 0;
    doviz_tipi->SetText(QString::number(Eski.DovTip));
    doviz_tipi->SetEnabled(mayChoose);
    EnableLabelOf(*doviz_tipi);
    static_cast<TControl*>(FindComponent("SpeedButton1"))->SetEnabled(mayChoose);
    tutar->SetFloat(Eski.DovTutar > 0 ? Eski.DovTutar : 0);
    kur->SetFloat(Eski.DovTutar > 0 ? Eski.TLTutar / Eski.DovTutar : 0);
    Tarih->SetDate(Soru.Tarih);
    NeedDay();
    cariCevrim = VarsayilanCevrim(Soru.CariKod);
    cevrim_tipi->ShowItemIndex(cariCevrim - 1);
    if (Eski.DovTip != 0)
        doviz_tipiExit(this);
}

void TDoviz_oku::NeedDay()
{
    if (IsZeroDate(Tarih->Date()))
        Tarih->SetDate(NeededSession().Company().MhHesEnt == 'E' ? NeededSession().WorkDate() : Today());
}

void TDoviz_oku::doviz_tipiEnter(TComponent*)
{
    if (doviz_tipi->Text().trimmed().isEmpty())
        doviz_tipi->SetText("0");
}

void TDoviz_oku::doviz_tipiExit(TComponent*)
{
    if (ActiveControl() == iptal)
        return;
    if (doviz_tipi->AsInteger() == 0) {  // lira: there is nothing more to ask
        ModalResult = mrOk;
        return;
    }
    TXQuery currency;
    if (!currency.RecSQL(Sql("Select ISIM From KUR Where SIRA = %1", doviz_tipi->AsInteger()))) {
        ShowMessageDialog(Msg(-209, "There is no currency of this number"), mkError);
        return FocusLater(doviz_tipi);
    }
    scr_doviz_tipi->SetText(currency.Fields(0).AsString());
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
    FocusLater(kur->Enabled() ? kur : tutar);
}

// With a new currency an agreed rate is of the customer's kind. Behind the day the kind counts that the user chose.
void TDoviz_oku::KurGoster(bool currencyWasChosen)
{
    if (cevrim_tipi->ItemIndex() < 0)
        return;
    const auto rateOf = [this](int kind) {
        return GunlukKurOku(doviz_tipi->AsInteger(), Tarih->Date(), kind, Soru.CariKod);
    };
    TGunlukKur rate = rateOf(cevrim_tipi->ItemIndex() + 1);
    if (rate.CariOzel && currencyWasChosen)
        rate = rateOf(cariCevrim);
    kur->SetFloat(std::max(rate.Kur, 0.0));
    kur->SetEnabled(!rate.CariOzel || !GetCachedParamQuery(PRM_CARI)->IsOn("CARIKUR_DEGIS"));
}

void TDoviz_oku::kurExit(TComponent*)
{
    if (kur->Text().trimmed().isEmpty() || IsFloatText(kur->Text()))
        return;
    ShowMessageDialog(Msg(468, "The rate must be a number"), mkError);
    FocusLater(kur);
}

void TDoviz_oku::tutarExit(TComponent*)
{
    if (tutar->Text().trimmed().isEmpty() || IsFloatText(tutar->Text()))
        return;
    ShowMessageDialog(Msg(35202, "The amount must be a number"), mkError);
    FocusLater(tutar);
}

void TDoviz_oku::tamamClick(TComponent*)
{
    const int currency = doviz_tipi->AsInteger();
    const double amount = tutar->AsFloat(), rate = kur->AsFloat();
    if (currency > 0 && (amount <= 0 || rate <= 0)) {
        ShowMessageDialog(Msg(100, 387, "Enter the foreign amount and its rate"), mkError);
        return FocusLater(rate <= 0 && kur->Enabled() ? kur : tutar);
    }
    if (currency > 0)
        Sonuc = {currency, amount, RoundToDecimals((long double)rate * amount, GetNDSVal()[ndstTutar]), rate};
    ModalResult = mrOk;
}

std::optional<TDovizTutari> DovizKurOku(const TDovizTutari& Eski, const TDovizSorusu& Soru)
{
    const auto dialog = NewDialog<TDoviz_oku>(nullptr, Eski, Soru);
    return dialog->ShowModal() == mrOk ? std::optional(dialog->Sonuc) : std::nullopt;
}
