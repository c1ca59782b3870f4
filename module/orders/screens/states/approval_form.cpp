/*
 * Approves a whole customer or supplier order or takes the approval back, as the radio group says.
 * The base form handles the number and the lines; this class supplies which orders can be picked,
 * why one is refused and what the button does. After each run the form is emptied for the next
 * order.
 */
#include "module/orders/screens/states/approval_form.h"
#include "module/core/messages/catalogue.h"
#include "module/orders/engine/states/approval.h"
#include "module/ui/framework/state_change.h"

void TSipOnay_form::FormCreate(TComponent* sender)
{
    TOrderStateForm::FormCreate(sender);
    Islem_Tipi->Items.Add(Msg(1953, "Approve"));
    Islem_Tipi->Items.Add(Msg(1954, "Take approval back"));
    Islem_Tipi->ShowItemIndex(0);
    OfferKinds({afSSip, afASip});
    OfferColumns(*SiparisListesi, {"Secim", "CariIsim"}, false);
    // Approval concerns the whole order, so single lines cannot be marked and the box for all of
    // them is hidden.
    SiparisListesi->MayMark = [](int) { return false; };
    tumsi->SetVisible(false);
}

TPickerRequest TSipOnay_form::OrdersToPick() const
{
    // Type 3 is an order waiting for approval; types 2 and 6 can have it taken back.
    return {.table = "SIPREHBER",
        .columns = {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        .restriction = {Approving() ? "FTIRSIP = $1 And TIPI = 3" : "FTIRSIP = $1 And TIPI In (2, 6)",
            {QChar(AltFatKod[SipAltFat()])}}};
}

QString TSipOnay_form::Refusal(const std::optional<TOrderHeader>& order) const
{
    return ApprovalRefusal(order, lines, Approving());
}

void TSipOnay_form::Run()
{
    FocusLater(SiparisNumarasi);
    if (lines.empty())
        return;
    // Number and choice are kept here because both are gone after the reset below, while the
    // closing message still needs them.
    const QString number = lines.front()->FisNo;
    const bool approve = Approving();
    const bool done = RunStateChange([&] { SetOrderApproved(SipAltFat(), number, approve); });
    Islem_Tipi->SetItemIndex(0);
    Reset();
    if (done)
        TellOfApproval(SipAltFat(), number, approve);
}
