/*
 * Splits one amount into refund rows, each in cash or to a card that paid. The rows live in the
 * caller's vector, which changes as soon as a row is taken or deleted, not when the window closes.
 * What is typed goes through Typed and Fits into TakeRow, which writes the row and has ShowRefunds
 * redraw the grid and the total. ShowRefunds ends in NewRow, which clears the edited index and
 * proposes what is left. The OK button and CloseQuery both ask Distributed before they let the
 * user go.
 */
#include "module/invoice/dialogs/returns/refund_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/ui/framework/modal.h"

// The request is copied, but the rows stay a reference, so the caller's vector must outlive the
// window. FDecimal is read once, so that each rounding here uses the same number of decimals.
TFrmFirmaKKIadeTur::TFrmFirmaKKIadeTur(TComponent* owner, const TRefundRequest& asked, std::vector<TTahsilatList>& rows)
    : TKorForm(owner, "FrmFirmaKKIadeTur", {.tag = 5659, .width = 660, .height = 420, .catalogue = 1}), request(asked),
      refunds(rows), FDecimal(GetNDSVal()[ndstTutar])
{
    Position = poScreenCenter;
    MakeCancelButton(*IptalBtn);
    cbIadeTur->SetStyle(csDropDownList);
    // Cash must come first: ChosenCard takes index 0 as cash and index i as request.cards[i - 1].
    cbIadeTur->Items.Add("Nakit");
    for (const TPaidCard& card : request.cards)
        cbIadeTur->Items.Add(card.code);
    for (TKorEdit* shown : {neKalemTutar.get(), neToplamIadeTut.get()}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    if (request.QuickPayment)
        static_cast<TLabel*>(FindComponent(LabelNameOf("neKalemTutar")))->SetCaption("Ödeme Tutarı");
    FirmaKKIadeGrid->RowSelect = true;
    FirmaKKIadeGrid->AddColumn(Msg(4948, "Returned amount"), 140, taRightJustify);
    FirmaKKIadeGrid->AddColumn(Msg(5660, "Kind of refund"), 160);
    FirmaKKIadeGrid->AddColumn(Msg(5661, "Points refunded"), 110);
    FirmaKKIadeGrid->SetColWidths(0, 12);
}

void TFrmFirmaKKIadeTur::DoShow()
{
    TKorForm::DoShow();
    neKalemTutar->SetFloat(request.KalemTutar);
    ShowRefunds();
}

double TFrmFirmaKKIadeTur::Total() const
{
    long double total = 0;
    for (const TTahsilatList& refund : refunds)
        total += refund.Tutar;
    return RoundToDecimals(total, FDecimal);
}

void TFrmFirmaKKIadeTur::ShowRefunds()
{
    FirmaKKIadeGrid->ClearAllLines();
    // With no refunds one empty data row remains, so the grid's row alone does not prove that
    // there is a refund behind it.
    FirmaKKIadeGrid->SetDataRowCount(std::max(int(refunds.size()), 1));
    for (int row = 1; const TTahsilatList& refund : refunds)
        FirmaKKIadeGrid->SetRows(row++,
            {"", FormatNDSValue(refund.Tutar, FDecimal), refund.TahTipi == ttNakit ? "Nakit" : refund.SozKodu,
                refund.CRapKod1});
    neToplamIadeTut->SetFloat(Total());
    // Also needed after a deletion: an edited index kept from before would point to another row,
    // or past the end.
    NewRow(nullptr);
}

void TFrmFirmaKKIadeTur::NewRow(TComponent*)
{
    edited.reset();
    // With 600 to refund, nothing refunded before and 250 in the rows, 350 is proposed. An
    // overdrawn rest is proposed as 0.
    const double left = RoundToDecimals((long double)request.KalemTutar - request.refunded - Total(), FDecimal);
    neIadeTutar->SetFloat(std::max(left, 0.0));
    cbIadeTur->SetItemIndex(0);
    cbIadeTurChange(nullptr);
    // Taken last, once the amount, the kind and the points are set, so that TamamBtnClick can tell
    // an untouched proposal from a typed one.
    shown = Typed();
    FocusLater(neIadeTutar);
}

void TFrmFirmaKKIadeTur::EditRow(TComponent*)
{
    // On the heading row this is -1, which becomes a huge size_t, so the one comparison below
    // refuses it together with the empty row.
    const size_t row = size_t(FirmaKKIadeGrid->Row() - 1);
    if (row >= refunds.size())
        return;
    edited = row;
    neIadeTutar->SetFloat(refunds[row].Tutar);
    // A row whose SozKodu is not in the list is shown as cash.
    cbIadeTur->SetItemIndex(std::max(cbIadeTur->Items.IndexOf(refunds[row].SozKodu), 0));
    cbPuanIade->SetChecked(refunds[row].CRapKod1 == "E");
    // Comes after the tick is set, because it takes the tick away again where the card has no
    // points.
    cbIadeTurChange(nullptr);
    shown = Typed();
    FocusLater(neIadeTutar);
}

const TPaidCard* TFrmFirmaKKIadeTur::ChosenCard() const
{
    return cbIadeTur->ItemIndex() > 0 ? &request.cards.at(size_t(cbIadeTur->ItemIndex() - 1)) : nullptr;
}

void TFrmFirmaKKIadeTur::cbIadeTurChange(TComponent*)
{
    const bool points = ChosenCard() && ChosenCard()->hasPoints;
    cbPuanIade->SetEnabled(points);
    if (!points)
        cbPuanIade->SetChecked(false);
}

// A card gets back no more than it paid, and all rows together no more than is left to refund.
bool TFrmFirmaKKIadeTur::Fits(double amount) const
{
    const TPaidCard* card = ChosenCard();
    // Both sums start with the new amount. With 300 paid by the card and 250 of it in the rows,
    // another 100 makes 350 and is refused, even if the whole amount still has room.
    long double all = (long double)request.refunded + amount, onCard = amount;
    for (size_t i = 0; i < refunds.size(); i++) {
        // The row being edited is replaced, so its old amount must not count beside the new one.
        if (i == edited)
            continue;
        all += refunds[i].Tutar;
        if (card && refunds[i].SozKodu == card->code)
            onCard += refunds[i].Tutar;
    }
    // The difference is rounded before it is compared, so that a binary remainder far below the
    // last decimal does not refuse an exact fit.
    const auto within = [this](long double sum, double most) { return RoundToDecimals(sum - most, FDecimal) <= 0; };
    return amount > 0 && within(all, request.KalemTutar) && (!card || within(onCard, card->paid));
}

TTahsilatList TFrmFirmaKKIadeTur::Typed() const
{
    const TPaidCard* card = ChosenCard();
    return {.SozKodu = cbIadeTur->Text(),
        .TaksitSay = card ? card->instalments : 0,
        .Tutar = RoundToDecimals(neIadeTutar->AsFloat(), FDecimal),
        .CRapKod1 = cbPuanIade->Checked() ? "E" : "H",
        .TahTipi = card ? ttKrediKarti : ttNakit};
}

// False: the amount does not fit, and is typed again.
bool TFrmFirmaKKIadeTur::TakeRow()
{
    const TTahsilatList refund = Typed();
    if (!Fits(refund.Tutar)) {
        // An amount of zero or less is refused without a message; only the focus goes back.
        if (refund.Tutar > 0)
            ShowMessageDialog(Msg(23330, "No more can be refunded than is left."), mkNotice);
        FocusLater(neIadeTutar);
        return false;
    }
    (edited ? refunds[*edited] : refunds.emplace_back()) = refund;
    ShowRefunds();
    return true;
}

void TFrmFirmaKKIadeTur::GolgeTextEnter(TComponent*)
{
    // After a row is taken the field holds the next proposal, so 0 means that nothing is left and
    // OK comes next. The row is taken because the focus arrives in GolgeText.
    if (TakeRow() && neIadeTutar->AsFloat() == 0)
        FocusLater(TamamBtn);
}

void TFrmFirmaKKIadeTur::tbDeleteClick(TComponent*)
{
    if (const int row = FirmaKKIadeGrid->Row() - 1; row >= 0 && row < int(refunds.size()))
        refunds.erase(refunds.begin() + row);
    ShowRefunds();
}

bool TFrmFirmaKKIadeTur::Distributed() const
{
    if (request.QuickPayment || Total() >= RoundToDecimals(request.KalemTutar, FDecimal))
        return true;
    ShowMessageDialog("Tüm kalem tutarı dağıtılmadığı için ekrandan çıkamazsınız.", mkNotice);
    return false;
}

// With what is typed. The first refund may stay as it is proposed, what is left for another one is not meant.
void TFrmFirmaKKIadeTur::TamamBtnClick(TComponent*)
{
    const TTahsilatList refund = Typed();
    // If 250 of 600 is in the rows, the proposed 350 is ignored as long as nobody changes it. In
    // an empty window the proposed 600 is taken by OK alone. An edited row left as it was needs no
    // storing either.
    const bool meant = refund.Tutar != 0 && (refunds.empty() || refund != shown);
    // When TakeRow refuses, Distributed is not asked, so the user does not get a second message.
    if ((!meant || TakeRow()) && Distributed())
        ModalResult = mrOk;
}

// Without a single row the window may be left; from the first row on, the amount must be
// distributed unless QuickPayment allows a part.
bool TFrmFirmaKKIadeTur::CloseQuery() { return (refunds.empty() || Distributed()) && TKorForm::CloseQuery(); }
