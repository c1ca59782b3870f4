/*
 * Matches money that came in with one protested cheque or note and books the payment. The form has
 * a page for each kind, and a TPage gathers the fields of one page, so the same handlers serve
 * both. A number goes to ShowPaper, which looks the paper up, shows what is unpaid and may propose
 * an amount; a typed amount goes to WhyTooMuch, which compares it with the paper and with what is
 * left of the collection. TamamClick looks the paper up again before it saves.
 */
#include "module/banking/dialogs/cheques/protested_payment.h"
#include "module/banking/dialogs/cheques/paper_picker.h"
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/payment_papers.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/ui/questions.h"
#include <ranges>

// KarsiliksizOdemeGir does not ask this itself.
bool KarsiliksizOdenebilir()
{
    if (KarsiliksizBelgeVarMi())
        return true;
    ShowMessageDialog(Msg(35424, "No cheque or note is protested."), mkNotice);
    return false;
}

void KarsiliksizOdemeGir(const TKarsiliksizTahsilat& Tahsilat)
{
    ShowModalForm<TFrmKarsiliksizOdeme>(nullptr, Tahsilat);
}

// Currency 0 takes its name from the session without a query. A number that KUR does not have
// gives an empty name.
static QString CurrencyName(int currency)
{
    TXQuery found;
    if (currency == 0)
        return NeededSession().State().TamParaBr;
    return found.RecSQL(Sql("Select ISIM From KUR Where SIRA = %1", currency)) ? found.Fields(0).AsString() : QString();
}

// What is left is rounded to the decimals of its currency, because WhyTooMuch compares against it
// exactly. In doubles 0.3 - 0.1 gives 0.19999999999999998, and a payment of the full 0.2 would be
// refused.
TFrmKarsiliksizOdeme::TFrmKarsiliksizOdeme(TComponent* owner, const TKarsiliksizTahsilat& collection)
    : TKorForm(
        owner, "FrmKarsiliksizOdeme", {.tag = 35400, .width = 520, .height = 290, .border = bsDialog, .catalogue = 1}),
      Tahsilat(collection), FKalanTahsilat(RoundToDecimals((long double)Tahsilat.Para() - EslesmisTutar(Tahsilat),
                                GetNDSVal()[Tahsilat.DovTip ? ndstDovTutar : ndstTutar])),
      pages{{mdMusteriCek, neEslestirilmemisTahTutar, cek_no, neOdenmemisCekTutar, neOdenenCekTutar,
                neEslestirilmisTahTutar, doviz_isim_tahsilat, dov_isim_cek, dov_isim_cek2, doviz_isim_eslestah},
          {mdMusteriSenet, neEslestirilSenetTahTutar, senet_no, neOdenmemisSenetTutar, neOdenenSenetTutar,
              neEslestirilmisTahTutarSenet, doviz_isim_sentah, dov_isim_senet, dov_isim_senet2,
              doviz_isim_eslestahSenet}}
{
    Position = poScreenCenter;
    Tamam->SetKorButtonType(kbtnOk);
    Iptal->SetKorButtonType(kbtnCancel);
    MakeCancelButton(*Iptal);
    new TTypedFields(*this);
}

void TFrmKarsiliksizOdeme::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    const QString currency = CurrencyName(Tahsilat.DovTip);
    // The collection is the same for both pages, so both are filled alike. Of the fields in TPage,
    // number and paid remain open to typing.
    for (TPage& page : pages) {
        for (TKorEdit* shown : {page.left, page.unpaid, page.matched, page.leftCurrency, page.unpaidCurrency,
                 page.paidCurrency, page.matchedCurrency}) {
            shown->SetReadOnly(true);
            shown->TabStop = false;
        }
        page.left->SetFloat(FKalanTahsilat);
        page.leftCurrency->SetText(currency);
        page.matchedCurrency->SetText(currency);
        ShowMatchedAmount(page);
    }
    ProposePaper();
    for (const char* button : {"NRcek_no", "NRSenet_no"})
        dynamic_cast<TRehberBtn&>(*FindComponent(button)).OnClick = Method(this, &TFrmKarsiliksizOdeme::PickNumber);
    // With nothing left of the collection there is nothing to pay with.
    Tamam->SetEnabled(FKalanTahsilat > 0);
}

// Who has only one cheque to pay, or one note, has come for that. Of both, the cheque stands in front.
void TFrmKarsiliksizOdeme::ProposePaper()
{
    // Notes are tried first and cheques last, so with one of each the cheque's page is the one
    // activated at the end. The note's page keeps its proposal too.
    for (TPage& page : pages | std::views::reverse)
        if (const QString only = TekKarsiliksizBelge(page.mdl, Tahsilat.CariKod); !only.isEmpty()) {
            PCTahsilat->SetActivePage(SenetMi(page.mdl) ? tbSenet : tbCek);
            page.number->SetText(only);
            ShowPaper(page);
        }
    if (ActivePage().paper)
        FocusLater(ActivePage().paid);
}

// Every field but these two counts as one of the cheque page. Another field of the note page that
// gets such a handler has to be named here.
TFrmKarsiliksizOdeme::TPage& TFrmKarsiliksizOdeme::PageOf(const TComponent* field)
{
    const TPage& notes = pages[1];
    return field == notes.number || field == notes.paid ? pages[1] : pages[0];
}

TFrmKarsiliksizOdeme::TPage& TFrmKarsiliksizOdeme::ActivePage()
{
    return pages[PCTahsilat->ActivePage() == tbSenet.get() ? 1 : 0];
}

// Only another currency makes of the payment another amount.
void TFrmKarsiliksizOdeme::ShowMatchedAmount(TPage& page)
{
    const bool converted = page.paper && page.paper->DovTip != Tahsilat.DovTip;
    ShowField(*page.matched, converted);
    page.matchedCurrency->SetVisible(converted);
}

// ---- The cheque or note

void TFrmKarsiliksizOdeme::PickNumber(TComponent* button)
{
    TPage& page = pages[button->Name() == "NRSenet_no" ? 1 : 0];
    // The blank proposes all places and 'P' the third of the states BOP. These are proposals the
    // user can change in the window, so the number that comes back is checked like a typed one.
    const QString number = CekSenetSec(CekSenetTabloAdi(page.mdl), page.mdl, ' ', 'P', Tahsilat.CariKod);
    if (!number.isEmpty())
        page.number->SetText(number);
    // The paper is not looked up here; NumberExit does that when the user leaves the field.
    FocusLater(page.number);
}

void TFrmKarsiliksizOdeme::NumberExit(TComponent* field)
{
    TPage& page = PageOf(field);
    const QString typed = page.number->Text().trimmed();
    // An empty number may be left, so the user can move about freely; TamamClick insists on it.
    if (IsLeaving() || typed.isEmpty())
        return;
    page.number->SetText(GetCekSenetSeri(typed, page.mdl));
    ShowPaper(page);
    if (!page.paper)
        FocusLater(page.number);
}

// Sets the page's paper and all that derives from it. A number without a protested paper leaves
// paper empty, the amount 0 and the currency names blank.
void TFrmKarsiliksizOdeme::ShowPaper(TPage& page)
{
    page.paper = KarsiliksizBelgeBul(page.mdl, page.number->Text().trimmed());
    const double unpaid = page.paper ? page.paper->Kalan() : 0;
    const QString currency = page.paper ? CurrencyName(page.paper->DovTip) : QString();
    page.unpaid->SetFloat(unpaid);
    page.unpaidCurrency->SetText(currency);
    page.paidCurrency->SetText(currency);
    page.matched->SetFloat(0);
    ShowMatchedAmount(page);
    // An amount is proposed only in the same currency, as the smaller of two sums means nothing
    // otherwise: 500 unpaid and 300 left give 300. An amount already typed stays.
    if (page.paper && page.paper->DovTip == Tahsilat.DovTip && page.paid->AsFloat() == 0) {
        page.paid->SetFloat(std::min(unpaid, FKalanTahsilat));
        page.paid->SelectAll();
    }
    // Without a paper the button stays on, so that TamamClick can lead the user back to the
    // number. A paper with nothing unpaid turns it off.
    Tamam->SetEnabled(FKalanTahsilat > 0 && (!page.paper || unpaid > 0));
}

// ---- The payment

QString TFrmKarsiliksizOdeme::WhyTooMuch(TPage& page)
{
    const double paid = page.paid->AsFloat();
    if (!page.paper)
        return {};
    // Turns the payment into what it takes from the collection. Each comparison below thus stays
    // within one currency: paid against the paper, taken against the collection. The result is
    // also shown, so this method changes the page.
    const double taken = TahsilattanDusen(Tahsilat, page.paper->DovTip, paid);
    page.matched->SetFloat(taken);
    if (paid > page.paper->Kalan())
        return Msg(35412, "The payment is more than what is unpaid.");
    return taken > FKalanTahsilat ? Msg(35413, "The payment is more than what is left of the collection.") : QString();
}

void TFrmKarsiliksizOdeme::AmountExit(TComponent* field)
{
    TPage& page = PageOf(field);
    // Zero may be left as it is; TamamClick asks for an amount.
    if (IsLeaving() || page.paid->AsFloat() == 0)
        return;
    if (const QString refusal = WhyTooMuch(page); !refusal.isEmpty()) {
        ShowMessageDialog(refusal, mkNotice);
        FocusLater(page.paid);
    }
}

void TFrmKarsiliksizOdeme::TamamClick(TComponent*)
{
    TPage& page = ActivePage();
    if (page.number->Text().trimmed().isEmpty())
        return FocusLater(page.number);
    // Has to be read before ShowPaper, which may fill in a proposal itself. In that case the user
    // is shown the amount first, and a further click saves it.
    const bool amountSeen = page.paid->AsFloat() != 0;
    ShowPaper(page);
    if (!page.paper)
        return FocusLater(page.number);
    if (!amountSeen)
        return FocusLater(page.paid);
    FocusLater(page.paid);  // stays there when it is refused
    // A database error is shown and leaves ModalResult alone, so the window stays open with its
    // entries. Other exceptions pass through.
    try {
        KarsiliksizOdemeKaydet(Tahsilat, page.mdl, page.number->Text().trimmed(), page.paid->AsFloat());
    } catch (const EKorDataBaseError& failure) {
        ShowMessageDialog(
            Msg(-4440, "The record could not be saved:") + "\r\n" + QString::fromUtf8(failure.what()), mkNotice);
        return;
    }
    ShowMessageDialog(Msg(-1644, "The work is done"), mkNotice);
    ModalResult = mrOk;
}
