/*
 * Lets the user answer e-waybills from a list, look at an answer, and make a purchase waybill from
 * one or undo that match. The popup handler ties menu items to deeds, and the click handlers pass
 * the same deeds to Do, together with a lambda that works on a row. The lambda returns false if
 * the user gave up or only looked, and true once the work has been carried out. What a row allows
 * comes from DeedsOf, so menu and clicks follow one rule.
 */
#include "module/edoc/screens/documents/waybill_list_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/dialogs/accounts/customer_choice.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/answers/answering.h"
#include "module/edoc/engine/documents/matches.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/answers/receipt_forms.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"

TIrsaliyeBazliListeleme::TIrsaliyeBazliListeleme(TComponent* owner, TDirection direction)
    : TBelgeBazliListe(owner, "IrsaliyeBazliListeleme", direction == Received ? 5027 : 5028,
        {.waybills = true, .received = direction == Received})
{
    IrsBazPopUpMenu->OnPopup = Method(this, &TIrsaliyeBazliListeleme::IrsBazPopUpMenuPopup);
    cxzarf2->SetPopupMenu(IrsBazPopUpMenu);
}

TDocumentDeeds TIrsaliyeBazliListeleme::DeedsOf(const TEDocumentRow& row) const
{
    // The rule depends on the waybill's age, so the day is handed in.
    return DeedsForWaybill(row, QDate::currentDate());
}

void TIrsaliyeBazliListeleme::IrsBazPopUpMenuPopup(TComponent*)
{
    using enum TDocumentDeed;
    OfferFor({{UygulamaYant1, Answer}, {HepsiKabul1, Answer}, {HepsiRed1, Refuse}, {KalemBazndaRedKabul1, Answer},
        {YantDetayGrntle1, ShowAnswer}, {AlrsaliyesiOlutur1, MakePurchase}, {ErsaliyeEletirmeptali1, UndoMatch},
        {AraTablodaKaytOlutur1, TDocumentDeed::RebuildRows}});
    // Comes after OfferFor so that it has the last word, whatever the row allows.
    if (NeededSession().State().KorvanUrunNumarasi != 0)  // smaller products do not answer
        for (TMenuItem* item : UygulamaYant1->Items())
            item->Enabled = false;
}

// ---- Answers

void TIrsaliyeBazliListeleme::SendResponse(TYanitFlag flag)
{
    Do(flag == fgRed ? TDocumentDeed::Refuse : TDocumentDeed::Answer, [&](TEDocumentRow& row) {
        // An empty text means that the answer is in time. A partial acceptance counts as a refusal
        // here, since only fgKabul does not refuse.
        if (const QString late = LateWaybillAnswer(
                row.KayitTarihi, {.number = row.GibFatirsNo, .refuses = flag != fgKabul, .now = Today()});
            !late.isEmpty()) {
            ShowMessageDialog(late, mkNotice);
            return false;
        }
        NeedHeader(row);  // the answer names its lines
        TEIrsaliyeYanitObj answer(row.UUID, flag, row.ZarfId);
        // The user is asked only if the answer could be filled; giving up leaves before anything
        // is sent.
        if (!answer.ObjeDoldur() || !AskReceiptAnswer(this, answer))
            return false;
        const auto log = [this](const QString& line) { WriteErrorToInvoiceLog(line); };
        // Only handed over here: the response is prepared when SendWaybillAnswer calls it.
        const auto make = [&] { TApplicationResponseManager().PrepareDespatchResponse(answer); };
        if (SendWaybillAnswer(row.ZarfId, row.UUID, log, make))
            log(Msg(1253, "The operation is complete."));
        // The purchase was made before this answer and is not changed by it, so the user has to
        // correct its quantities.
        if (flag == fgParcali && row.IsMatched())
            ShowMessageDialog(Msg(31535, "Purchase waybill %1 still has all of its goods").arg(row.FatirsNo), mkNotice);
        return true;
    });
}

void TIrsaliyeBazliListeleme::YantDetayGrntle1Click(TComponent*)
{
    Do(TDocumentDeed::ShowAnswer, [this](TEDocumentRow& row) {
        // Of several answers to this waybill the newest is shown. Any state but "1" counts as
        // approved.
        ShowEDocument(this,
            {.xml = edoc::ReadXml(
                 "select xmlveri from tblefatyanit where refzarfid = $1 order by tarih desc limit 1", {row.UUID}),
                .kind = rkReceiptAdvice,
                .approved = row.Durum != "1"});
        return false;
    });
}

// ---- Purchases

// Only an answer makes a difference between what was sent and what was taken.
static TEirsMiktarFlag QuantityPolicy(TComponent* owner, bool answered)
{
    const int policy = GetCachedParamQuery(PRM_EFAT)->Integer("EIRSMIKPOL");
    // A fixed policy is taken only if it is one of the two known ones; any other value falls back
    // to the quantities sent.
    if (policy != emfSorulsunMik)
        return policy == emfKabulMik || policy == emfKabulFazlaMik ? TEirsMiktarFlag(policy) : emfIrsMik;
    if (!answered)
        return emfIrsMik;
    const auto question = NewDialog<TfrmEirsmikPol>(owner);
    // Cancelling the question does not stop the purchase; it goes on with the quantities sent.
    return question->ShowModal() == mrOk ? TEirsMiktarFlag(question->SelectedMiktar) : emfIrsMik;
}

void TIrsaliyeBazliListeleme::AlrsaliyesiOlutur1Click(TComponent*)
{
    // Declared before errors, which points to it, and so destroyed after it.
    TErrorWindow window(this);
    THataForm errors(&window);
    // Lives outside the lambda, so that the purchase can be opened after Do has finished with the
    // row. It stays null if none was made.
    std::unique_ptr<TGnlFat> purchase;
    Do(TDocumentDeed::MakePurchase, [&](TEDocumentRow& row) {
        const QString supplier = FindCustomersByTaxNumber(row.SenderVNo, TCardChoice::AskOrTell);
        if (supplier.isEmpty())
            return false;
        TEfaturaManager manager;
        manager.AltFat = afAIrs;
        manager.HataForm = &errors;
        purchase = manager.EirsaliyeToIrsaliye(
            row.ZarfId, row.EFatIncKeyNo, supplier, QuantityPolicy(this, row.YanitVar));
        if (!purchase)
            RaiseWarning(Msg(5108, "No purchase waybill was made."));
        TellPurchase(*purchase, Msg(3762, "The purchase was made.") + ' ' + purchase->Ust.FatIrs_No, manager.Missing);
        return true;
    });
    if (purchase)
        OpenPurchase(*purchase);
}

void TIrsaliyeBazliListeleme::ErsaliyeEletirmeptali1Click(TComponent*)
{
    Do(TDocumentDeed::UndoMatch, [](TEDocumentRow& row) {
        UndoDocumentMatch(row, true);
        ShowMessageDialog(Msg(-1644, "The work is done."), mkNotice);
        return true;
    });
}
