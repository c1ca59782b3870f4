/*
 * Finds the rows that pay a document. AskDocumentPayment takes the input from the document and
 * either opens the collection or payment form, or, where no window may open, settles the rows from
 * what is stored and the document's total. The form's answers go back into the document only after
 * the user confirms. The entry at the end makes the same question available as a document screen.
 */
#include "module/banking/dialogs/payments/document_payment.h"
#include "module/banking/dialogs/payments/collection_form.h"
#include "module/banking/dialogs/payments/payment_form.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/ui/framework/modal.h"

// Shared by both forms. The scope has to live as long as the modal form, so that it runs under its
// own program number. The caller's input is overwritten after mrOk and stays untouched if the user
// goes back.
template <class F>
static std::optional<TKartListe> RunQuickForm(int program, TTahsilatFormInput& input, bool mustAddUp, TComponent* owner)
{
    const ProgramScope cash(6, program);
    const auto form = NewDialog<F>(owner, input, mustAddUp);
    if (form->ShowModal() != mrOk)
        return {};
    input = form->Input();
    return TKartListe{.Satirlar = form->Rows()};
}

std::optional<TKartListe> HizliTahsilatYap(TTahsilatFormInput& Input, bool TutarKontrol, TComponent* Owner)
{
    return RunQuickForm<TfrmHizliTahsilat>(15, Input, TutarKontrol, Owner);
}

std::optional<TKartListe> HizliOdemeYap(TTahsilatFormInput& Input, bool TutarKontrol, TComponent* Owner)
{
    return RunQuickForm<TfrmHizliOdeme>(17, Input, TutarKontrol, Owner);
}

// In the currency of the document, for a register or an account that is kept in it.
static TTahsilatList InCash(const TGnlFat& document, const TTahsilatFormInput& input)
{
    TTahsilatList cash{.Tutar = input.TopTutar};
    // The sign of the foreign amount is dropped, and zero is kept out because the rate divides by
    // it. A total of 3000 over 100 in foreign currency gives a rate of 30.
    if (const double foreign = std::fabs(document.Ust.DovizTut); input.DovTip > 0 && foreign > 0) {
        cash.DovTip = input.DovTip;
        cash.DovTutar = foreign;
        cash.Kur = RoundToDecimals((long double)input.TopTutar / foreign, document.NDSVal[ndstKur]);
        // The customer's own currency fields are filled when his account is kept in the document's
        // currency.
        if (document.Ust.Cari.DOVIZ_TIPI == input.DovTip) {
            cash.CariDovTip = cash.DovTip;
            cash.CariDovizTutar = foreign;
        }
    }
    return cash;
}

static TKartListe PaymentWithoutUser(const TGnlFat& document, const TTahsilatFormInput& input, bool mustAddUp)
{
    TKartListe stored{
        .Satirlar = document.Cards.KrediKartiVar() ? TahsilatKayitlariOku(input) : OdemeKayitlariOku(input)};
    long double left = input.TopTutar;
    for (const TTahsilatList& line : stored.Satirlar)
        left -= line.Tutar;
    // Rounded before the comparison, so that a remainder far below the last decimal does not count
    // as a difference.
    const bool fits = !mustAddUp || RoundToDecimals(left, document.NDSVal[ndstTutar]) == 0;
    const bool onlyCash = std::ranges::all_of(
        stored.Satirlar, [](const auto& line) { return line.TahTipi == ttNakit; });
    // Stored cash of 80 against a total of 100 is replaced by one cash row of 100. A stored card
    // row of 80 is returned unchanged, and so is a mix of card and cash. Where the rows need not
    // add up, stored cash stays too.
    const bool inCash = stored.Satirlar.empty() || (onlyCash && !fits);
    return inCash ? TKartListe{.Satirlar = {InCash(document, input)}} : stored;
}

std::optional<TKartListe> AskDocumentPayment(TComponent* owner, TGnlFat& document)
{
    TTahsilatFormInput input = document.Cards.PaymentInput();
    // These two types demand the full total; for the others a part is accepted.
    const bool mustAddUp = document.Ust.Tipi == ftKapali || document.Ust.Tipi == ftMuhtelIf;
    if (NeededSession().State().NoUIMode)
        return PaymentWithoutUser(document, input, mustAddUp);
    auto rows = (document.Cards.KrediKartiVar() ? HizliTahsilatYap : HizliOdemeYap)(input, mustAddUp, owner);
    // The input is a copy, so the answers must be carried back to the document one by one. After a
    // cancel it keeps its old ones.
    if (rows) {
        document.Cards.KKYeniBelgeMi = input.YeniBelgeMi;
        document.Cards.TahsilatBasim = input.Basim;
        document.Cards.TahsilatCekSenNo = input.CekSenNo;
    }
    return rows;
}

static const TScreenEntry paymentScreen{TDocScreen::QuickPayment, [](const TScreenCall& call) {
                                            const auto rows = AskDocumentPayment(call.owner, call.document);
                                            // The caller's rows are replaced on a yes; false tells
                                            // it that the user went back.
                                            if (rows)
                                                *call.payments = *rows;
                                            return rows.has_value();
                                        }};
