/*
 * Asks for a currency and its rate, and decides when a known rate may stay and when the day's rate
 * is read. The dialog works on its own copies of the old rate and the question, which its handlers
 * change as the user goes on. Currency, date, customer and kind of rate all feed KurOku, and
 * tamamClick puts the answer in Sonuc. Below it are the entry points for callers and a separate
 * question about a balance open in lira.
 */
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/questions.h"
#include "platform/ui/chosen_field.h"

TDoviz_oku_b::TDoviz_oku_b(TComponent* owner, const TDovizKur& eski, const TKurSorusu& soru)
    : TKorForm(owner, "Doviz_oku_b", {.tag = 34019, .border = bsDialog, .catalogue = 1}), Eski(eski), Soru(soru)
{
    rate_fields::SetUp(*cevrim_tipi, *Tarih, *scr_doviz_tipi);
    MakeCancelButton(*iptal);

    // Only vouchers of these two kinds choose their customer here.
    CariPanel->SetVisible(KorMdlNo == 11 && (KorPrgNo == 12 || KorPrgNo == 14));
    LinkLabelOf(*Cari_Kod, {5, 9}, "CARI_KOD");
    static_cast<TControl*>(FindComponent("CariRehberBtn"))->OnClick = Method(this, &TDoviz_oku_b::Cari_KodExit);
    auto* currencies = static_cast<TControl*>(FindComponent("doviz_tipi_rehber"));
    currencies->OnClick = Method(this, &TDoviz_oku_b::doviz_tipiExit);
    currencies->SetEnabled(Soru.DovizDegisir);
    doviz_tipi->SetEnabled(Soru.DovizDegisir);
}

void TDoviz_oku_b::DoShow()
{
    // The fields are filled before ChooseKind and KurOner, since reading a rate takes currency,
    // date and kind from the controls.
    TKorForm::DoShow();
    Cari_Kod->SetText(Soru.CariKodu);
    doviz_tipi->SetText(QString::number(Eski.DovTip));
    kur->SetFloat(Eski.Kur);
    Tarih->SetDate(Soru.Tarih);
    ChooseKind();
    if (Eski.DovTip != 0 && ShowCurrency())
        KurOner();
}

void TDoviz_oku_b::ChooseKind()
{
    const int kind = Soru.CevrimTipi == CevrimSecilsin ? VarsayilanCevrim(Soru.CariKodu) : Soru.CevrimTipi;
    // Kinds 1 to 4 are items 0 to 3. Any other value selects nothing, and KurOku then reads no
    // rate.
    cevrim_tipi->ShowItemIndex(kind >= 1 && kind <= 4 ? kind - 1 : -1);
}

bool TDoviz_oku_b::ShowCurrency() { return rate_fields::ShowCurrency(*doviz_tipi, *scr_doviz_tipi, mkNotice); }

// The old rate holds only for its own currency and the day asked about, and only if it is above
// zero.
bool TDoviz_oku_b::KurOkunmali() const
{
    return Eski.Kur <= 0 || doviz_tipi->AsInteger() != Eski.DovTip || Tarih->Date().date() != Soru.Tarih.date();
}

void TDoviz_oku_b::KurOner()
{
    // Without EskiKurKalir the rate is read each time; with it, an old rate that still fits is
    // kept.
    if (!Soru.EskiKurKalir || KurOkunmali())
        KurOku();
}

void TDoviz_oku_b::KurOku()
{
    if (doviz_tipi->AsInteger() == 0 || cevrim_tipi->ItemIndex() < 0)
        return;
    if (!Tarih->Date().isValid())
        Tarih->SetDate(Soru.Tarih);
    rate_fields::ShowRate(
        *kur, GunlukKurOku(doviz_tipi->AsInteger(), Tarih->Date(), cevrim_tipi->ItemIndex() + 1, Soru.CariKodu));
}

void TDoviz_oku_b::Cari_KodExit(TComponent*)
{
    // Stored first because ChooseKind and KurOku look the customer up in Soru.
    Soru.CariKodu = Cari_Kod->Text().trimmed();
    ChooseKind();
    if (!Soru.CariKodu.isEmpty())
        doviz_tipi->SetEnabled(!GetCachedParamQuery(PRM_CARI)->IsOn("DOVCARI_BELGEDE")
            || TXQuery().RecSQL(Sql("Select 1 From CASABIT Where CARI_KOD = %1 And DOVIZLIMI = 'E'", Soru.CariKodu)));
    FocusLater(ChosenOr(doviz_tipi->Enabled() ? static_cast<TWinControl*>(doviz_tipi) : cevrim_tipi));
}

void TDoviz_oku_b::doviz_tipiExit(TComponent*)
{
    // Without this, leaving an empty currency field for the cancel button would count as lira and
    // close the dialog with OK.
    if (ActiveControl() == iptal)
        return;
    if (doviz_tipi->AsInteger() == 0) {  // lira: there is nothing more to ask
        doviz_tipi->SetText("0");
        tamamClick(this);
    } else if (ShowCurrency())
        KurOner();
}

void TDoviz_oku_b::cevrim_tipiClick(TComponent*)
{
    // The old rate belonged to the earlier kind. At 0 it makes KurOkunmali true from now on, so
    // later changes cannot bring it back into use.
    Eski.Kur = 0;
    KurOku();
}

void TDoviz_oku_b::TarihExit(TComponent*)
{
    if (!Tarih->Date().isValid())
        Tarih->SetDate(Soru.Tarih);
    // Unlike KurOner this does not ask EskiKurKalir: on another day the old rate no longer
    // applies.
    if (KurOkunmali())
        KurOku();
}

void TDoviz_oku_b::kurExit(TComponent*)
{
    rate_fields::NeedNumber(*kur, Msg(468, "The rate must be a number"), mkNotice);
}

void TDoviz_oku_b::tamamClick(TComponent*)
{
    Sonuc = {doviz_tipi->AsInteger(), kur->AsFloat()};
    ModalResult = mrOk;
}

TDovizKur DovizKuruSor(const TDovizKur& Eski, const TKurSorusu& Soru)
{
    const std::unique_ptr<TDoviz_oku_b, TFreeDialog> dialog(
        TKorForm::DilCreate<TDoviz_oku_b>({.module = Soru.ModulNo}, nullptr, Eski, Soru));
    // Cancelling returns a default TDovizKur and not the old rate, so the caller has to keep its
    // own value.
    return dialog->ShowModal() == mrOk ? dialog->Sonuc : TDovizKur();
}

TDovizKur DovizKuruSorIslemTarihli(const TDovizKur& Eski, bool DovizDegisir, int CevrimTipi)
{
    // Companies with MhHesEnt 'E' use the session's work date, the others today's date.
    const QDateTime day = NeededSession().Company().MhHesEnt == 'E' ? NeededSession().WorkDate() : Today();
    return DovizKuruSor(Eski, {.DovizDegisir = DovizDegisir, .Tarih = day, .CevrimTipi = CevrimTipi});
}

// Shows the rate of the day while an invoice is marked as one for an exchange difference; the invoice keeps its own.
static bool ShowRateOfDocument(const TScreenCall& call)
{
    // The rate of 0 forces a fresh reading, and the answer is dropped.
    DovizKuruSorIslemTarihli({call.document.Ust.DovizTip, 0}, true);
    return false;
}
static const TScreenEntry exchangeRateScreen{TDocScreen::ExchangeRate, ShowRateOfDocument};

bool StaysInLira(const QString& customer, bool incoming, const QString& posting)
{
    TXQuery q;
    // The document's own posting is left out, but only in this branch, as the same key in another
    // one is a different posting. Is Distinct From also keeps rows without a key, which <> would
    // drop.
    q.RecSQL(Sql("Select Sum(Coalesce(BORC, 0) - Coalesce(ALACAK, 0)) From TBLCAHAR Where CARI_KOD = %1"
                 " And Coalesce(DOVIZ_TURU, 0) = 0 And (SUBE_KODU <> %3 Or ENT_REF_KEY Is Distinct From %2)",
        customer, posting, int(NeededSession().Branch())));
    const int decimals = GetNDSVal()[ndstTutar];
    // Incoming documents look at a debit balance and outgoing ones at a credit balance. With 200
    // debit and 500 credit, an outgoing one finds 300 open and asks; an incoming one gets -300 and
    // returns false without asking.
    const double open = RoundToDecimals(q.Fields(0).AsExtended() * (incoming ? 1 : -1), decimals);
    return open > 0
        && ShowMessageDialog(
               Msg(34902, "%1 is open on this account in lira").arg(FormatNDSValue(open, decimals)), mkYesNo)
        == mrYes;
}
